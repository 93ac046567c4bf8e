#pragma once

#include <string>
#include <string_view>

#include "engine/core/Reflection.h"
#include "engine/core/Text.h"
#include "engine/data/Files.h"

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
    if (ReadRecord(text, data)) return data;
    Files::SetAside(Trim(filePath));  // the next one takes its place
    return defaultData;
}
}  // namespace PersistentDataUtilities

// Texts that come with the game.
namespace StreamingDataUtilities {
std::string ReadTextDataSync(std::string_view filePath, std::string_view defaultTextData = "");
}
