#include "engine/data/UndoFile.h"

#include <cerrno>

#include "engine/core/Text.h"
#include "engine/data/Disk.h"
#include "engine/data/Files.h"

// A line for each file: its path, after a plus when there was none before. The last line shows that the end
// is not cut off.
static constexpr std::string_view UNDO_END = "end";
static constexpr char IS_NEW = '+', IS_OLD = ' ';
static constexpr std::string_view FORMER = ".former";

std::string UndoFile::FormerOf(const std::string& name) { return name + std::string(FORMER); }
bool UndoFile::IsFormer(std::string_view name) { return name.ends_with(FORMER); }

static std::string WholeName(const std::string& path) { return Files::Folder() + "/" + path; }

bool UndoFile::Open(const std::vector<std::string>& names) {
    std::map<std::string, bool> opened;
    std::string text;
    for (auto& name : names) {
        if (!Disk::Delete(FormerOf(name))) return false;  // one that was left over would be put back
        std::string path = name.substr(Files::Folder().size() + 1);
        bool isNew = !Disk::IsTaken(name);
        opened[path] = isNew;
        text += (isNew ? IS_NEW : IS_OLD) + path + "\n";
    }
    if (!Disk::Write(WholeName(NAME), text.append(UNDO_END), Disk::Flush::Later)) return false;
    files = std::move(opened);
    return true;
}

bool UndoFile::KeepFormer(const std::string& name) {
    return !Disk::IsTaken(name) || Disk::Link(name, FormerOf(name)) || Disk::Move(name, FormerOf(name));
}

bool UndoFile::Close() {
    if (!Disk::Delete(WholeName(NAME))) return false;
    files.clear();
    return true;
}

bool UndoFile::Undo() {
    bool done = true;
    for (auto& [path, isNew] : files) {
        std::string name = WholeName(path), former = FormerOf(name);
        if (Disk::IsTaken(former))  // two names of one file stay two when the one is moved to the other
            done = Disk::Move(former, name) && Disk::Delete(former) && done;
        else if (isNew)
            done = Disk::Delete(name) && done;
    }
    return done && Close();
}

bool UndoFile::Read(std::string_view text) {
    files.clear();
    auto lines = Split(text, '\n');
    bool whole = lines.back() == UNDO_END;
    lines.pop_back();
    for (auto& line : lines) {
        whole = whole && line.size() > 1 && (line[0] == IS_NEW || line[0] == IS_OLD);
        if (whole) files[line.substr(1)] = line[0] == IS_NEW;
    }
    if (!whole) files.clear();
    return whole;
}

std::vector<std::string> UndoFile::Paths() const {
    std::vector<std::string> paths;
    for (auto& [path, isNew] : files) paths.push_back(path);
    return paths;
}
