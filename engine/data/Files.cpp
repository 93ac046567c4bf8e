#include "engine/data/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <set>
#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/data/BackgroundWriter.h"
#include "engine/data/Disk.h"
#include "engine/data/UndoFile.h"

namespace fs = std::filesystem;

static constexpr std::string_view SET_ASIDE = ".broken-";

static std::optional<UndoFile> savedTogether;  // for as long as a Together lasts
static void UndoUnfinishedSaves();
static void WaitForSavesIn(const std::string& name);  // of a file or a folder

static std::string dataFolder;
static int folderClaim = -1;
static std::set<std::string> unreadFiles;  // that could not be set aside either: nothing may replace them

static std::string RealPath(const std::string& path) {
    char* real = realpath(path.c_str(), nullptr);
    std::string result = real ? real : "";
    std::free(real);
    return result;
}

void Files::SetFolder(std::string folder) {
    WaitForSpares();
    TakeRefusal();
    if (folderClaim >= 0) close(folderClaim);
    folderClaim = -1;
    while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
    std::error_code problem;
    fs::create_directories(folder, problem);
    dataFolder = RealPath(folder);
    if (dataFolder.empty()) throw Error("the data folder cannot be made: " + folder);
}

const std::string& Files::Folder() {
    if (dataFolder.empty()) throw Error("no data folder was chosen");
    return dataFolder;
}

// The system lets go of the lock however the program ends. A disk that knows no locks cannot be claimed.
void Files::Claim() {
    WaitForSaves();
    if (folderClaim < 0) folderClaim = open(Folder().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (flock(folderClaim, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        throw Error("The game is running already, with the player's files in " + Folder());
    UndoUnfinishedSaves();
}

bool Files::IsPlainName(std::string_view name) {
    auto allowed = [](char c) { return uint8_t(c) >= 0x20 && c != 0x7F && c != '/' && c != '\\'; };
    return !name.empty() && name != "." && name != ".." && std::all_of(name.begin(), name.end(), allowed);
}

// None when it leaves the folder.
static std::optional<std::string> PathInside(std::string_view folder, std::string_view rest) {
    if (rest.starts_with('/')) {
        if (!Disk::IsInside(rest, folder)) return {};
        rest.remove_prefix(folder.size());
    }
    std::string joined(folder);
    bool exists = true;
    while (!rest.empty()) {
        std::string_view part = rest.substr(0, rest.find('/'));
        rest.remove_prefix(std::min(part.size() + 1, rest.size()));
        if (part.empty()) continue;
        if (!Files::IsPlainName(part)) return {};
        if (!joined.ends_with('/')) joined += '/';
        joined += part;
        struct stat found;
        exists = exists && lstat(joined.c_str(), &found) == 0;
        if (!exists || !S_ISLNK(found.st_mode)) continue;
        std::string target = RealPath(joined);
        if (target.empty() || !Disk::IsInside(target, RealPath(std::string(folder)))) return {};
    }
    return joined;
}

std::string Files::Join(std::string_view folder, std::string_view path) {
    auto joined = PathInside(folder, path);
    if (!joined) throw Error("a path leaves its folder: " + std::string(path));
    return std::move(*joined);
}

// The whole name of one of the player's files, for who is going to change it.
static std::string Reach(std::string_view path) {
    Files::WaitForSaves();
    return Files::Join(Files::Folder(), path);
}

// The same for who only looks: saves of other files may go on meanwhile.
static std::string ReachToRead(std::string_view path) {
    std::string name = Files::Join(Files::Folder(), path);
    WaitForSavesIn(name);
    return name;
}

std::optional<std::string> Files::Read(std::string_view path) {
    std::string name = ReachToRead(path);
    auto content = Disk::Read(name);
    if (!content && errno != ENOENT) LOG_ERROR("{0} cannot be read: {1}", name, std::strerror(errno));
    return content;
}

static bool RenameAside(const std::string& name) {
    Files::WaitForSaves();
    for (int number = 1;; number++) {
        std::string aside = name + std::string(SET_ASIDE) + ToText(number);
        if (Disk::IsTaken(aside)) continue;
        if (name == Files::Folder() || rename(name.c_str(), aside.c_str()) != 0) break;
        LOG_WARNING("{0} was set aside as {1}", name, aside);
        unreadFiles.erase(name);
        return true;
    }
    if (Disk::IsTaken(name)) unreadFiles.insert(name);
    return false;
}

bool Files::SetAside(std::string_view path) { return RenameAside(Reach(path)); }

bool Files::WasSetAside(std::string_view path) {
    return Disk::IsTaken(Reach(path) + std::string(SET_ASIDE) + "1");
}

void Files::ClearTheWay(std::string_view path) {
    if (Disk::IsInside(path, Folder())) path.remove_prefix(std::min(Folder().size() + 1, path.size()));
    std::string name = Folder();
    auto parts = Split(path, '/');
    for (auto& part : parts) {
        if (!IsPlainName(part)) return;
        name += "/" + part;
        if (!Disk::IsTaken(name)) return;
        std::error_code ignored;
        bool fits =
            &part == &parts.back() ? fs::is_regular_file(name, ignored) : fs::is_directory(name, ignored);
        if (fits && PathInside(Folder(), name)) continue;
        RenameAside(name);
        return;
    }
}

std::optional<std::string> Files::ReadOrSetAside(std::string_view path) {
    if (auto name = PathInside(Folder(), path)) {
        WaitForSavesIn(*name);
        auto content = Disk::Read(*name);
        if (content || errno == ENOENT) return content;
    }
    ClearTheWay(path);
    if (Exists(path)) SetAside(path);
    return {};
}

static bool WriteWhole(std::string_view path, std::string_view content, Disk::Flush flush) {
    std::string name = Reach(path);
    Files::ClearTheWay(path);
    Disk::MakeFolderOf(name);
    bool mayReplace = !unreadFiles.contains(name) || !Disk::IsTaken(name) || RenameAside(name);
    if (!mayReplace || !Disk::Write(name, content, flush)) {
        LOG_ERROR("{0} cannot be written: {1}", name, std::strerror(errno));
        return false;
    }
    if (flush == Disk::Flush::Now) Disk::KeepNames(Disk::FolderOf(name));
    return true;
}

bool Files::Write(std::string_view path, std::string_view content) {
    return WriteWhole(path, content, Disk::Flush::Now);
}

bool Files::WriteQuickly(std::string_view path, std::string_view content) {
    if (savedTogether && savedTogether->Note(Reach(path))) savedTogether->Write();
    return WriteWhole(path, content, Disk::Flush::Later);
}

bool Files::Append(std::string_view path, std::string_view line) {
    std::string name = Reach(path);
    Disk::MakeFolderOf(name);
    int file = open(name.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (file < 0) return false;
    std::string whole = std::string(line) + "\n";
    bool done = write(file, whole.data(), whole.size()) == ssize_t(whole.size());
    return close(file) == 0 && done;
}

// The frame's thread changes no file while a save is under way.
static BackgroundWriter::Contents collected;  // until the end of a Together
static std::set<std::string> unconfirmed;     // asked for in the background since the last wait

static void HandOver() {
    if (!collected.empty()) BackgroundWriter::Get().AddSave(std::exchange(collected, {}));
}

void Files::SaveInBackground(std::string_view path, std::string_view content) {
    std::string name = Join(Folder(), path);
    collected[name] = content;
    unconfirmed.insert(name);
    if (unreadFiles.contains(name)) WaitForSaves();  // it has to be set aside first
    if (!savedTogether) HandOver();
}

void Files::WaitForSaves() {
    auto& writer = BackgroundWriter::Get();
    writer.FinishSaves();
    unconfirmed.clear();
    for (auto& [name, content] : std::exchange(collected, {}))
        if (!Save(name, content)) writer.refusal = EIO;
}

static void WaitForSavesIn(const std::string& name) {
    auto belongs = [&](const std::string& saved) { return Disk::IsInside(saved, name); };
    if (std::ranges::any_of(unconfirmed, belongs)) Files::WaitForSaves();
}

bool Files::TakeRefusal() {
    int problem = BackgroundWriter::Get().refusal.exchange(0);
    if (problem) LOG_ERROR("A save in {0} cannot be written: {1}", dataFolder, std::strerror(problem));
    return problem != 0;
}

void Files::WaitForSpares() {
    WaitForSaves();
    BackgroundWriter::Get().FinishSpares();
}

bool Files::Save(std::string_view path, std::string_view content) {
    if (!WriteQuickly(path, content)) return false;
    BackgroundWriter::Get().AddSpareOf(Reach(path), content);
    return true;
}

bool Files::Load(std::string_view path, const std::function<bool(std::string_view)>& accept) {
    auto content = ReadOrSetAside(path);
    if (content && accept(*content)) return true;
    if (content) SetAside(path);

    WaitForSpares();
    auto spare = ReadOrSetAside(BackgroundWriter::SpareOf(path));
    if (!spare) return false;
    if (!accept(*spare)) {
        SetAside(BackgroundWriter::SpareOf(path));
        return false;
    }
    if (WriteQuickly(path, *spare)) LOG_WARNING("{0} was restored from its spare copy", path);
    return true;
}

void Files::Together(const std::function<void()>& work) {
    if (savedTogether) return work();
    savedTogether.emplace();
    struct Finished {
        ~Finished() {
            // When some are written already, the rest must come under their undo file.
            if (!savedTogether->IsEmpty()) {
                WaitForSaves();
                UndoFile::Remove();
            }
            savedTogether.reset();
            HandOver();
        }
    } finished;
    work();
}

static void UndoUnfinishedSaves() {
    auto undo = Files::ReadOrSetAside(UndoFile::NAME);
    if (!undo) return;
    auto files = UndoFile::Parse(*undo);
    bool isOurs = files && std::ranges::all_of(*files, [](auto& file) {
                      return PathInside(Files::Folder(), file.first).has_value();
                  });
    if (!isOurs) {
        Files::SetAside(UndoFile::NAME);
        return;
    }
    for (auto& [path, former] : *files) {
        if (!former)
            Files::Delete(path);
        else if (Files::Write(path, *former) && Files::Exists(BackgroundWriter::SpareOf(path)))
            WriteWhole(BackgroundWriter::SpareOf(path), *former, Disk::Flush::Now);
    }
    Files::Delete(UndoFile::NAME);
}

bool Files::Move(std::string_view from, std::string_view to) {
    WaitForSpares();
    std::string source = Join(Folder(), from), target = Join(Folder(), to);
    ClearTheWay(to);
    auto move = [&](const std::string& old, const std::string& name) {
        if (!Disk::IsTaken(old)) return true;
        Disk::MakeFolderOf(name);
        if (Disk::IsTaken(name) && !RenameAside(name)) return false;
        return rename(old.c_str(), name.c_str()) == 0;
    };
    // The spare first: left behind alone, it would bring its file back.
    return move(BackgroundWriter::SpareOf(source), BackgroundWriter::SpareOf(target)) && move(source, target);
}

bool Files::Delete(std::string_view path) {
    std::string name = ReachToRead(path);
    if (name == Folder()) return false;
    if (BackgroundWriter::Get().OwesSpare(name)) WaitForSpares();
    if (!Disk::IsTaken(name) && !Disk::IsTaken(BackgroundWriter::SpareOf(name))) return false;
    WaitForSaves();
    unlink(BackgroundWriter::SpareOf(name).c_str());
    std::error_code problem;
    return fs::remove_all(name, problem) > 0 && !problem;
}

bool Files::Exists(std::string_view path) {
    auto name = PathInside(Folder(), path);
    if (name) WaitForSavesIn(*name);
    return name && access(name->c_str(), F_OK) == 0;
}

std::vector<std::string> Files::List(std::string_view folder) {
    std::string inside = PathInside(Folder(), folder).value_or("");
    WaitForSavesIn(inside);
    std::vector<std::string> names;
    std::error_code problem;
    for (auto& entry : fs::directory_iterator(inside, problem)) {
        std::string name = entry.path().filename();
        if (Disk::IsBeside(name) || BackgroundWriter::IsSpare(name)) continue;
        names.push_back(entry.is_directory(problem) ? name + "/" : name);
    }
    std::sort(names.begin(), names.end());
    return names;
}
