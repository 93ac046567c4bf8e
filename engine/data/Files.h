#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The player's files. Paths are relative to the data folder (an absolute one may name what lies in it);
// reading, writing or deleting one that would leave the folder raises an Error.
namespace Files {
void SetFolder(std::string folder);  // made when it is missing
const std::string& Folder();
// False when some belong to another user of this computer, such as a copy that root has put back.
bool MayBeRead();
// For as long as it is this program's folder. An Error when another program has claimed it, or when the files
// may not be read: they would be taken for broken ones.
void Claim();

// The folder and a path below it. Refuses "..", and whatever links lead outside.
std::string Join(std::string_view folder, std::string_view path);
// Whether a name can stand as one part of a path: not empty, no separator, no "." or "..", no control
// character.
bool IsPlainName(std::string_view name);

std::optional<std::string> Read(std::string_view path);  // none when it is missing or cannot be read
// For a file that is going to be written again: one that cannot be read is set aside then, not replaced.
std::optional<std::string> ReadOrSetAside(std::string_view path);

// Now or not at all: false when the disk refuses it, and the file is as it was. Folders on the way are made;
// only the player may read it.
[[nodiscard]] bool Write(std::string_view path, std::string_view content);
[[nodiscard]] bool WriteWithSpare(std::string_view path, std::string_view content);
// The same without waiting for the disk. A kill leaves it whole too; a power cut in the next seconds may cost
// it.
[[nodiscard]] bool WriteQuickly(std::string_view path, std::string_view content);
[[nodiscard]] bool Save(std::string_view path, std::string_view content);  // the same, and a spare copy
[[nodiscard]] bool Append(std::string_view path, std::string_view line);   // a kill may cut the last line off

// For what the player has gained or done: another thread writes it at once, with a spare copy. What the disk
// refuses is kept until the disk takes it (Unsaved.h). Reading gives what was saved last, wherever it is.
void SaveInBackground(std::string_view path, std::string_view content);
// What the work saves, writes or deletes counts as one change, such as a price and what it bought: the disk
// takes all or nothing, however the program ends, and none of it is refused for good.
void Together(const std::function<void()>& work);
bool WaitForSaves();   // false when the disk refuses them
void WaitForSpares();  // and for the saves

// Offers the saved file, then its spare copy, until one is accepted; a damaged file is set aside, and the
// spare copy takes its place. When neither is accepted, the second function may take what is left of them.
// False when there is nothing.
bool Load(std::string_view path, const std::function<bool(std::string_view content)>& accept,
          const std::function<bool(std::string_view content)>& salvage = {});

bool SetAside(std::string_view path);  // keeps an unreadable file as "NAME.broken-N"
bool WasSetAside(std::string_view path);
// Sets aside what keeps a file from lying there: a link that leads outside, a folder in its place, or a file
// in the place of one of its folders. A path that ends in "/" means a folder.
void ClearTheWay(std::string_view path);
// A file or a folder; true also when there is none. What lies at the target is set aside.
[[nodiscard]] bool Move(std::string_view from, std::string_view to);
bool Delete(std::string_view path);  // a file, or a folder with all that is in it
// It is gone for whoever asks; the disk follows, and may keep empty folders.
void DeleteInBackground(std::string_view path);

// Neither sees what lies outside.
bool Exists(std::string_view path);
std::vector<std::string> List(std::string_view folder = "");  // names, sorted; with "/" after a folder's
}  // namespace Files
