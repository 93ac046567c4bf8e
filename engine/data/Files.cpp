#include "engine/data/Files.h"

#include <fcntl.h>
#include <pthread.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <filesystem>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Log.h"

namespace fs = std::filesystem;

// A file that is being written; one that is left over was cut off and is worth nothing.
static constexpr std::string_view UNFINISHED = ".writing";

static constexpr std::string_view SPARE = ".spare", SET_ASIDE = ".broken-";

// Lies there while several files are saved together, with what each held before: a line with its path, a line
// with its size (-1: it was missing), and its bytes. A mark shows that the end is not cut off.
static constexpr std::string_view UNDO_FILE = "Undo.dat", UNDO_END = "end";

using FormerContents = std::map<std::string, std::optional<std::string>>;  // by path
static std::optional<FormerContents> savedTogether;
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

static bool IsInside(std::string_view path, std::string_view folder) {
    return path.starts_with(folder) &&
           (path.size() == folder.size() || folder.ends_with('/') || path[folder.size()] == '/');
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
        if (!IsInside(rest, folder)) return {};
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
        if (target.empty() || !IsInside(target, RealPath(std::string(folder)))) return {};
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

static bool IsNameTaken(const std::string& name) {
    struct stat found;
    return lstat(name.c_str(), &found) == 0;
}

// None when it cannot be read; errno tells why.
static std::optional<std::string> ReadWholeFile(const std::string& name) {
    int file = open(name.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (file < 0) return {};
    struct stat info;
    bool plain = fstat(file, &info) == 0 && S_ISREG(info.st_mode);
    std::string content(plain ? info.st_size : 0, '\0');
    size_t length = 0;
    ssize_t got = plain ? 1 : -1;
    while (got > 0 && length < content.size()) {
        got = read(file, content.data() + length, content.size() - length);
        if (got > 0) length += got;
    }
    int problem = plain ? errno : EISDIR;
    close(file);
    errno = problem;
    if (got < 0) return {};
    content.resize(length);
    return content;
}

std::optional<std::string> Files::Read(std::string_view path) {
    std::string name = ReachToRead(path);
    auto content = ReadWholeFile(name);
    if (!content && errno != ENOENT) LOG_ERROR("{0} cannot be read: {1}", name, std::strerror(errno));
    return content;
}

static bool RenameAside(const std::string& name) {
    Files::WaitForSaves();
    for (int number = 1;; number++) {
        std::string aside = name + std::string(SET_ASIDE) + ToText(number);
        if (IsNameTaken(aside)) continue;
        if (name == Files::Folder() || rename(name.c_str(), aside.c_str()) != 0) break;
        LOG_WARNING("{0} was set aside as {1}", name, aside);
        unreadFiles.erase(name);
        return true;
    }
    if (IsNameTaken(name)) unreadFiles.insert(name);
    return false;
}

bool Files::SetAside(std::string_view path) { return RenameAside(Reach(path)); }

bool Files::WasSetAside(std::string_view path) {
    return IsNameTaken(Reach(path) + std::string(SET_ASIDE) + "1");
}

void Files::ClearTheWay(std::string_view path) {
    if (IsInside(path, Folder())) path.remove_prefix(std::min(Folder().size() + 1, path.size()));
    std::string name = Folder();
    auto parts = Split(path, '/');
    for (auto& part : parts) {
        if (!IsPlainName(part)) return;
        name += "/" + part;
        if (!IsNameTaken(name)) return;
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
        auto content = ReadWholeFile(*name);
        if (content || errno == ENOENT) return content;
    }
    ClearTheWay(path);
    if (Exists(path)) SetAside(path);
    return {};
}

enum class Disk { Wait, GoOn };

static bool WriteAll(int file, std::string_view content, Disk disk) {
    while (!content.empty()) {
        ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        content.remove_prefix(written);
    }
    if (disk == Disk::Wait) return fsync(file) == 0;
    sync_file_range(file, 0, 0, SYNC_FILE_RANGE_WRITE);  // the bytes are on their way before the new name is
    return true;
}

static std::string UnfinishedOf(const std::string& name) { return name + std::string(UNFINISHED); }

static void DropUnfinished(const std::string& name) {
    int problem = errno;
    unlink(UnfinishedOf(name).c_str());
    errno = problem;
}

static bool WriteUnfinished(const std::string& name, std::string_view content, Disk disk) {
    DropUnfinished(name);
    int file = open(UnfinishedOf(name).c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0) return false;
    bool whole = WriteAll(file, content, disk);
    whole = close(file) == 0 && whole;
    if (!whole) DropUnfinished(name);
    return whole;
}

static bool RenameFinished(const std::string& name) {
    bool renamed = rename(UnfinishedOf(name).c_str(), name.c_str()) == 0;
    if (!renamed) DropUnfinished(name);
    return renamed;
}

static bool WriteAndRename(const std::string& name, std::string_view content, Disk disk) {
    return WriteUnfinished(name, content, disk) && RenameFinished(name);
}

static std::string FolderOf(const std::string& name) { return name.substr(0, name.rfind('/')); }

static void MakeFolderOf(const std::string& name) {
    std::error_code ignored;
    fs::create_directories(FolderOf(name), ignored);
}

// So that the new name, too, is still there after the power has failed.
static void KeepNames(const std::string& folder) {
    int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return;
    fsync(handle);
    close(handle);
}

static bool WriteWhole(std::string_view path, std::string_view content, Disk disk) {
    std::string name = Reach(path);
    MakeFolderOf(name);
    bool mayReplace = !unreadFiles.contains(name) || !IsNameTaken(name) || RenameAside(name);
    if (!mayReplace || !WriteAndRename(name, content, disk)) {
        LOG_ERROR("{0} cannot be written: {1}", name, std::strerror(errno));
        return false;
    }
    if (disk == Disk::Wait) KeepNames(FolderOf(name));
    return true;
}

bool Files::Write(std::string_view path, std::string_view content) {
    return WriteWhole(path, content, Disk::Wait);
}

// False when there is nothing new to note.
static bool NoteFormerContent(const std::string& name, FormerContents& noted) {
    std::string inFolder = name.substr(dataFolder.size() + 1);
    if (noted.contains(inFolder)) return false;
    auto former = ReadWholeFile(name);
    if (!former && errno != ENOENT) return false;  // undoing must not take it for missing
    noted.emplace(inFolder, std::move(former));
    return true;
}

static std::string UndoFileName() { return (dataFolder + "/").append(UNDO_FILE); }

// When this fails, saving still matters.
static void WriteUndoFile(const FormerContents& noted) {
    std::string undo;
    for (auto& [file, content] : noted)
        undo += Format("{0}\n{1}\n", file, content ? std::ssize(*content) : -1) + content.value_or("");
    WriteAndRename(UndoFileName(), undo.append(UNDO_END), Disk::GoOn);
}

bool Files::WriteQuickly(std::string_view path, std::string_view content) {
    if (savedTogether && NoteFormerContent(Reach(path), *savedTogether)) WriteUndoFile(*savedTogether);
    return WriteWhole(path, content, Disk::GoOn);
}

bool Files::Append(std::string_view path, std::string_view line) {
    std::string name = Reach(path);
    MakeFolderOf(name);
    int file = open(name.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (file < 0) return false;
    std::string whole = std::string(line) + "\n";
    bool done = write(file, whole.data(), whole.size()) == ssize_t(whole.size());
    return close(file) == 0 && done;
}

static std::string SpareOf(std::string_view path) { return std::string(path).append(SPARE); }

using NewContents = std::map<std::string, std::string>;  // by whole name

namespace {
// Writes beside the frames: saves in the order in which they came, and spare copies when there is nothing
// else to do. Who cannot wait for its turn does the work himself.
class BackgroundWriter {
public:
    static BackgroundWriter& Get() {
        static BackgroundWriter writer;
        return writer;
    }
    BackgroundWriter() {
        pthread_atfork([] { Get().EndThread(); }, nullptr, nullptr);  // a child would not have it
    }
    ~BackgroundWriter() { EndThread(); }

    void AddSave(NewContents files) {
        std::lock_guard lock(mutex);
        saves.push_back(std::move(files));
        WakeThread();
    }

    // Of each file only the latest content waits.
    void AddSpareOf(const std::string& name, std::string_view content) {
        std::lock_guard lock(mutex);
        spares[SpareOf(name)] = content;
        WakeThread();
    }

    void FinishSaves() {
        while (WriteSave()) {
        }
    }

    void FinishSpares() {
        while (WriteSpare()) {
        }
    }

    // Whether a spare is still to come for this file, or in this folder.
    bool OwesSpare(const std::string& name) {
        auto belongs = [&](const std::string& spare) {
            return spare == SpareOf(name) || IsInside(spare, name);
        };
        std::lock_guard lock(mutex);
        return belongs(beingSpared) ||
               std::ranges::any_of(spares, [&](auto& one) { return belongs(one.first); });
    }

    std::atomic<int> refusal = 0;  // as errno has it

private:
    void WakeThread() {
        if (!thread.joinable()) thread = std::jthread([this](std::stop_token stop) { Work(stop); });
        added.notify_one();
    }

    void EndThread() {
        if (!thread.joinable()) return;
        thread.request_stop();
        thread.join();
    }

    void Work(std::stop_token stop) {
        constexpr auto QUIET = std::chrono::milliseconds(250);
        auto hasSaves = [this] { return !saves.empty(); };
        std::unique_lock lock(mutex);
        while (added.wait(lock, stop, [this] { return !saves.empty() || !spares.empty(); })) {
            // The frame's other saves go first: they would have to wait for the disk along with a spare.
            bool isQuiet = !added.wait_for(lock, stop, QUIET, hasSaves);
            lock.unlock();
            isQuiet ? WriteSpare() : WriteSave();
            lock.lock();
        }
    }

    // Both are false when none is left, also none that another thread has begun.
    bool WriteSave() {
        std::lock_guard inOrder(saving);
        std::unique_lock lock(mutex);
        if (saves.empty()) return false;
        NewContents files = std::move(saves.front());
        saves.pop_front();
        lock.unlock();
        SaveTogether(files);
        return true;
    }

    bool WriteSpare() {
        std::lock_guard inOrder(sparing);
        std::unique_lock lock(mutex);
        if (spares.empty()) return false;
        auto spare = spares.extract(spares.begin());
        beingSpared = spare.key();
        lock.unlock();
        // After a failure the spare before stays.
        if (WriteAndRename(spare.key(), spare.mapped(), Disk::Wait)) KeepNames(FolderOf(spare.key()));
        lock.lock();
        beingSpared.clear();
        return true;
    }

    // What the disk refuses, it refuses before any of them has changed.
    void SaveTogether(const NewContents& files) {
        for (auto& [name, content] : files) {
            MakeFolderOf(name);
            if (WriteUnfinished(name, content, Disk::GoOn)) continue;
            refusal = errno ? errno : EIO;
            for (auto& file : files) DropUnfinished(file.first);
            return;
        }
        FormerContents former;
        if (files.size() > 1)
            for (auto& file : files) NoteFormerContent(file.first, former);
        if (!former.empty()) WriteUndoFile(former);
        for (auto& [name, content] : files) {
            if (RenameFinished(name))
                AddSpareOf(name, content);
            else
                refusal = errno;
        }
        if (!former.empty()) unlink(UndoFileName().c_str());
    }

    std::mutex mutex;            // of what waits
    std::mutex saving, sparing;  // whoever writes one holds it
    std::deque<NewContents> saves;
    NewContents spares;
    std::string beingSpared;
    std::condition_variable_any added;
    std::jthread thread;
};
}  // namespace

// The frame's thread changes no file while a save is under way.
static NewContents collected;              // until the end of a Together
static std::set<std::string> unconfirmed;  // asked for in the background since the last wait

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
    auto belongs = [&](const std::string& saved) { return IsInside(saved, name); };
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
    auto spare = ReadOrSetAside(SpareOf(path));
    if (!spare) return false;
    if (!accept(*spare)) {
        SetAside(SpareOf(path));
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
            if (!savedTogether->empty()) {
                WaitForSaves();
                unlink(UndoFileName().c_str());
            }
            savedTogether.reset();
            HandOver();
        }
    } finished;
    work();
}

// None when it is damaged.
static std::optional<FormerContents> ParseUndoFile(std::string_view rest) {
    auto take = [&](size_t count) {
        std::string taken(rest.substr(0, count));
        rest.remove_prefix(taken.size());
        return taken;
    };
    FormerContents files;
    while (rest != UNDO_END) {
        std::string path = take(rest.find('\n'));
        take(1);
        auto size = ParseInteger(take(rest.find('\n')));
        bool whole = take(1) == "\n" && size && *size >= -1 && *size <= std::ssize(rest);
        if (!whole || !PathInside(Files::Folder(), path)) return {};
        files[path] = *size < 0 ? std::nullopt : std::optional(take(*size));
    }
    return files;
}

static void UndoUnfinishedSaves() {
    auto undo = Files::ReadOrSetAside(UNDO_FILE);
    if (!undo) return;
    auto files = ParseUndoFile(*undo);
    if (!files) {
        Files::SetAside(UNDO_FILE);
        return;
    }
    for (auto& [path, former] : *files) {
        if (!former)
            Files::Delete(path);
        else if (Files::Write(path, *former) && Files::Exists(SpareOf(path)))
            WriteWhole(SpareOf(path), *former, Disk::Wait);
    }
    Files::Delete(UNDO_FILE);
}

bool Files::Move(std::string_view from, std::string_view to) {
    WaitForSpares();
    std::string source = Join(Folder(), from), target = Join(Folder(), to);
    auto move = [&](const std::string& old, const std::string& name) {
        if (!IsNameTaken(old)) return true;
        MakeFolderOf(name);
        if (IsNameTaken(name) && !RenameAside(name)) return false;
        return rename(old.c_str(), name.c_str()) == 0;
    };
    // The spare first: left behind alone, it would bring its file back.
    return move(SpareOf(source), SpareOf(target)) && move(source, target);
}

bool Files::Delete(std::string_view path) {
    std::string name = ReachToRead(path);
    if (name == Folder()) return false;
    if (BackgroundWriter::Get().OwesSpare(name)) WaitForSpares();
    if (!IsNameTaken(name) && !IsNameTaken(SpareOf(name))) return false;
    WaitForSaves();
    unlink(SpareOf(name).c_str());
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
        if (name.ends_with(UNFINISHED) || name.ends_with(SPARE)) continue;
        names.push_back(entry.is_directory(problem) ? name + "/" : name);
    }
    std::sort(names.begin(), names.end());
    return names;
}
