#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

// How whole files get to the disk and back, by their whole names. Files.h has what the game uses. After a
// failure errno tells why.
namespace Disk {
enum class Flush { Now, Later };  // Now: it is on the disk when the call returns

// Asked before every change, by whichever thread makes it. A test refuses one here as a failing disk does,
// or all from one on, which leaves the disk as a kill would.
inline std::function<bool()> mayChange;

bool IsInside(std::string_view name, std::string_view folder);  // or it is that folder
bool IsTaken(const std::string& name);                          // also by a link that leads nowhere
std::optional<std::string> Read(const std::string& name);

std::string FolderOf(const std::string& name);
bool MakeFolderOf(const std::string& name);
void KeepNames(const std::string& folder);  // new names, too, are still there after the power has failed

bool Move(const std::string& from, const std::string& to);      // to the same disk; what lies there goes
bool Link(const std::string& name, const std::string& second);  // two names of one file
bool Delete(const std::string& name);                           // a file; true also when there is none
bool DeleteAll(const std::string& name);                        // also a folder; false when there is none
// Keeps a file as "NAME.broken-N". Gives that name, or none.
std::string SetAside(const std::string& file, const std::string& name);
bool WasSetAside(const std::string& name);
bool IsSetAside(std::string_view name);

// Written beside, then renamed: whole, or as it was. The two halves serve who has several to write.
bool Write(const std::string& name, std::string_view content, Flush flush);
bool WriteBeside(const std::string& name, std::string_view content, Flush flush);
bool PutInPlace(const std::string& name);
void DropBeside(const std::string& name);
bool IsBeside(std::string_view name);  // one that is left over was cut off, and is worth nothing
}  // namespace Disk
