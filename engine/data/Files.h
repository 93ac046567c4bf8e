#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The player's files. Paths are relative to the data folder (an absolute one may name what lies in it);
// one that would leave the folder raises an Error.
namespace Files {
void SetFolder(std::string folder);  // made when it is missing
const std::string& Folder();

// The folder and a path below it. Refuses "..", and whatever links lead outside.
std::string Join(std::string_view folder, std::string_view path);
// Whether a name can stand as one part of a path: not empty, no separator, no "." or "..", no control
// character.
bool IsPlainName(std::string_view name);

std::optional<std::string> Read(std::string_view path);
// Beside it, then renamed: whole or not at all. Folders on the way are made; only the player may read it.
bool Write(std::string_view path, std::string_view content);
// The same without waiting for the disk, for what is saved in the middle of play. A kill leaves it whole too;
// a power cut in the next seconds may cost it.
bool WriteQuickly(std::string_view path, std::string_view content);
bool Append(std::string_view path, std::string_view line);  // for logs: a kill may cut the last line off
bool SetAside(std::string_view path);                       // keeps an unreadable file as "NAME.broken-N"
bool Delete(std::string_view path);                         // a file, or a folder with all that is in it
bool Exists(std::string_view path);
std::vector<std::string> List(std::string_view folder = "");  // names, sorted; with "/" after a folder's
}  // namespace Files
