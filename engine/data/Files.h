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
void Claim();  // for as long as it is this program's folder; an Error when another program has claimed it

// The folder and a path below it. Refuses "..", and whatever links lead outside.
std::string Join(std::string_view folder, std::string_view path);
// Whether a name can stand as one part of a path: not empty, no separator, no "." or "..", no control
// character.
bool IsPlainName(std::string_view name);

std::optional<std::string> Read(std::string_view path);  // none when it is missing or cannot be read
// For a file that is going to be written again: one that cannot be read is set aside, not taken for missing.
std::optional<std::string> ReadOrSetAside(std::string_view path);

// Beside it, then renamed: whole or not at all. Folders on the way are made; only the player may read it.
[[nodiscard]] bool Write(std::string_view path, std::string_view content);
// The same without waiting for the disk. A kill leaves it whole too; a power cut in the next seconds may cost
// it.
[[nodiscard]] bool WriteQuickly(std::string_view path, std::string_view content);
[[nodiscard]] bool Append(std::string_view path, std::string_view line);  // a kill may cut the last line off

// For what is saved in the middle of play and must not be lost: written quickly, while a spare copy goes to
// the disk in the background. The spare moves and goes with its file.
[[nodiscard]] bool Save(std::string_view path, std::string_view content);
// Offers the saved file. When that is missing or not accepted, it is set aside and the spare takes its place.
// False when neither was accepted.
bool Load(std::string_view path, const std::function<bool(std::string_view content)>& accept);
// The same for who cannot wait: another thread writes it at once, or at the end of a Together, of which the
// disk then takes all or nothing. Who reads that file or changes any lets it finish first, so that all
// happens in the order in which it was asked for.
void SaveInBackground(std::string_view path, std::string_view content);
void WaitForSaves();
bool TakeRefusal();    // whether the disk has refused a save in the background since this was last asked
void WaitForSpares();  // and for the saves
// What the work saves or writes quickly counts as one save, such as a price and what it bought. When the
// program is killed in between, the next Claim puts all of those files back as they were.
void Together(const std::function<void()>& work);

bool SetAside(std::string_view path);  // keeps an unreadable file as "NAME.broken-N"
bool WasSetAside(std::string_view path);
// Sets aside what keeps a file from lying there: a link that leads outside, a folder in its place, or a file
// in the place of one of its folders. A path that ends in "/" means a folder.
void ClearTheWay(std::string_view path);
// A file or a folder; true also when there is none. What lies at the target is set aside.
[[nodiscard]] bool Move(std::string_view from, std::string_view to);
bool Delete(std::string_view path);  // a file, or a folder with all that is in it

// Neither sees what lies outside.
bool Exists(std::string_view path);
std::vector<std::string> List(std::string_view folder = "");  // names, sorted; with "/" after a folder's
}  // namespace Files
