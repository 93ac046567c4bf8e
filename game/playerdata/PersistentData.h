#pragma once

#include <string>
#include <string_view>

#include "engine/core/Reflection.h"
#include "engine/core/Text.h"
#include "engine/data/Files.h"

// Notes whether something in a record could not be understood.
struct PartialReading : Reading {
    PartialReading() { ignoresUnknownMembers = true; }
    void Complain(const std::string& problem) override {
        hasComplained = true;
        Reading::Complain(problem);
    }
    bool hasComplained = false;
};

// Texts and plain records in files of the data folder, in UTF-8 with a byte-order mark.
namespace PersistentDataUtilities {
bool WriteTextData(std::string_view filePath, std::string_view textData);  // makes the folder
std::string ReadTextData(std::string_view filePath, std::string_view defaultTextData = "");

template <class T>
bool WriteJsonData(std::string_view filePath, const T& data) {
    return WriteTextData(filePath, WriteRecord(data));
}
template <class T>
T ReadJsonData(std::string_view filePath, const T& defaultData = {}) {
    std::string text = ReadTextData(filePath);
    if (text.empty()) return defaultData;
    T data{};
    bool isWhole = true;
    auto read = [&](const Json& json, Reading&) {
        PartialReading reading;
        Codec<T>::Read(json, data, reading);
        isWhole = !reading.hasComplained;
    };
    bool isRecord = ReadRecordText(text, read);
    if (isRecord && isWhole) return data;
    Files::SetAside(Trim(filePath));
    if (!isRecord) return defaultData;
    WriteJsonData(filePath, data);  // what is left of it
    return data;
}
}  // namespace PersistentDataUtilities

// Texts that come with the game.
namespace StreamingDataUtilities {
std::string ReadTextDataSync(std::string_view filePath, std::string_view defaultTextData = "");
}
