/*
 * Reads and writes whole texts, with a byte-order mark put in front on writing and taken off again
 * on reading, so that callers deal with the bare text.
 */
#include "game/playerdata/PersistentData.h"

#include "engine/data/Files.h"
#include "engine/data/Resource.h"

static constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";

static std::string WithoutMark(std::string text) {
    // A text without the mark passes unchanged, so files from other editors can be read too.
    if (text.starts_with(BYTE_ORDER_MARK)) text.erase(0, BYTE_ORDER_MARK.size());
    return text;
}

bool PersistentDataUtilities::WriteTextData(std::string_view filePath, std::string_view textData) {
    filePath = Trim(filePath);
    return !filePath.empty() && Files::Write(filePath, std::string(BYTE_ORDER_MARK).append(textData));
}

std::string PersistentDataUtilities::ReadTextData(std::string_view filePath,
                                                  std::string_view defaultTextData) {
    filePath = Trim(filePath);
    // A path of nothing but blanks is not looked up at all; it gives the default text.
    auto text = filePath.empty() ? std::nullopt : Files::ReadOrSetAside(filePath);
    return text ? WithoutMark(*text) : std::string(defaultTextData);
}

std::string StreamingDataUtilities::ReadTextDataSync(std::string_view filePath,
                                                     std::string_view defaultTextData) {
    auto text = Resources::LoadFile(filePath);
    return text ? WithoutMark(*text) : std::string(defaultTextData);
}
