/*
 * Serves the player's files by paths below one data folder. PathInside turns a path into a whole
 * name and refuses what leads outside. Reads ask Unsaved before the disk, so a change that still
 * waits is seen; writes, except for Append, are handed to Unsaved as a FileChange. Names that
 * could not be read are kept in unreadFiles, and the next write of one passes that on. SetFolder
 * must come before whatever needs Folder, and Claim then locks the folder before it undoes an
 * unfinished save.
 */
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
#include "engine/data/Disk.h"
#include "engine/data/SpareCopies.h"
#include "engine/data/UndoFile.h"
#include "engine/data/Unsaved.h"

namespace fs = std::filesystem;

static std::string dataFolder;
// Handle of the folder, on which the lock lies; closing it lets the lock go.
static int folderClaim = -1;
static std::set<std::string> unreadFiles;  // whoever writes them sets them aside

static std::string RealPath(const std::string& path) {
    char* real = realpath(path.c_str(), nullptr);
    std::string result = real ? real : "";
    std::free(real);
    return result;
}

void Files::SetFolder(std::string folder) {
    // Waiting changes carry whole names in the old folder, so they are finished before dataFolder
    // changes.
    WaitForSpares();
    Unsaved::Get().Forget();
    if (folderClaim >= 0) close(folderClaim);
    folderClaim = -1;
    while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
    // This needs no look of its own: a folder that could not be made has no real path, and that
    // raises the Error below.
    std::error_code problem;
    fs::create_directories(folder, problem);
    dataFolder = RealPath(folder);
    if (dataFolder.empty()) throw Error("the data folder cannot be made: " + folder);
}

const std::string& Files::Folder() {
    if (dataFolder.empty()) throw Error("no data folder was chosen");
    return dataFolder;
}

bool Files::MayBeRead() {
    auto isLocked = [](const std::string& name) {
        // Only missing permission counts. Files set aside and leftovers of a write are passed
        // over, since no save is read from them.
        return access(name.c_str(), R_OK) != 0 && errno == EACCES && !Disk::IsSetAside(name) &&
               !Disk::IsBeside(name);
    };
    if (isLocked(Folder())) return false;
    std::error_code ignored;
    fs::recursive_directory_iterator file(Folder(), fs::directory_options::skip_permission_denied, ignored);
    for (; file != end(file); file.increment(ignored)) {
        // lost+found belongs to root at the top of a Linux disk and says nothing about the
        // player's files. Links are passed over, because access would judge what they point to.
        bool isOfDisk = file->path() == Folder() + "/lost+found";
        if (!isOfDisk && !file->is_symlink(ignored) && isLocked(file->path())) return false;
    }
    return true;
}

static void UndoUnfinishedSaves();

// The system lets go of the lock however the program ends. A disk that knows no locks cannot be claimed.
void Files::Claim() {
    WaitForSaves();
    if (!MayBeRead())
        throw Error("Some of the player's files in " + Folder() + " belong to another user of this computer");
    if (folderClaim < 0) folderClaim = open(Folder().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // LOCK_NB makes a lock held elsewhere fail at once with EWOULDBLOCK. After another failure the
    // game goes on without a claim.
    if (flock(folderClaim, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        throw Error("The game is running already, with the player's files in " + Folder());
    // This must follow the lock, or it could take back a save that another running game is still
    // writing.
    UndoUnfinishedSaves();
}

bool Files::IsPlainName(std::string_view name) {
    // Without the cast, the bytes of UTF-8 letters would be negative where char is signed, and
    // would be refused as control characters.
    auto allowed = [](char c) { return uint8_t(c) >= 0x20 && c != 0x7F && c != '/' && c != '\\'; };
    return !name.empty() && name != "." && name != ".." && std::all_of(name.begin(), name.end(), allowed);
}

// None when it leaves the folder.
static std::optional<std::string> PathInside(std::string_view folder, std::string_view rest) {
    // An absolute path loses the folder and is then checked like a relative one: in "/d", the path
    // "/d/a/b" becomes "/a/b", and the empty part before its first slash is skipped.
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
        // Below a missing part nothing can exist, so the rest needs no lstat. A path to a file
        // that is still to be made passes this way.
        exists = exists && lstat(joined.c_str(), &found) == 0;
        if (!exists || !S_ISLNK(found.st_mode)) continue;
        // Both sides are compared by their real paths, so links inside the folder may point to
        // each other's places. A link that leads nowhere has no real path and is refused.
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

std::optional<std::string> Files::Read(std::string_view path) {
    std::string name = Join(Folder(), path);
    if (auto unsaved = Unsaved::Get().Find(name)) return std::move(unsaved->content);
    auto content = Disk::Read(name);
    if (!content && errno != ENOENT) LOG_ERROR("{0} cannot be read: {1}", name, std::strerror(errno));
    return content;
}

static bool RenameAside(const std::string& name) {
    Files::WaitForSaves();
    // The data folder itself is not renamed. What cannot be set aside goes into unreadFiles, so
    // that the next write still knows of it.
    std::string aside = name == Files::Folder() ? "" : Disk::SetAside(name, name);
    if (!aside.empty()) {
        LOG_WARNING("{0} was set aside as {1}", name, aside);
        unreadFiles.erase(name);
        return true;
    }
    if (Disk::IsTaken(name)) unreadFiles.insert(name);
    return false;
}

bool Files::SetAside(std::string_view path) { return RenameAside(Join(Folder(), path)); }

bool Files::WasSetAside(std::string_view path) { return Disk::WasSetAside(Join(Folder(), path)); }

void Files::ClearTheWay(std::string_view path) {
    if (Disk::IsInside(path, Folder())) path.remove_prefix(std::min(Folder().size() + 1, path.size()));
    std::string name = Folder();
    auto parts = Split(path, '/');
    // Walks down from the data folder and stops at the first missing part, since nothing below it
    // can be in the way. The last part must be a regular file, those before it folders.
    for (auto& part : parts) {
        if (!IsPlainName(part)) return;
        name += "/" + part;
        if (!Disk::IsTaken(name)) return;
        std::error_code ignored;
        bool fits =
            &part == &parts.back() ? fs::is_regular_file(name, ignored) : fs::is_directory(name, ignored);
        // The checks above follow links, so a link to a good file outside would fit; PathInside
        // turns it down.
        if (fits && PathInside(Folder(), name)) continue;
        RenameAside(name);
        return;
    }
}

std::optional<std::string> Files::ReadOrSetAside(std::string_view path) {
    if (auto name = PathInside(Folder(), path)) {
        if (auto unsaved = Unsaved::Get().Find(*name)) return std::move(unsaved->content);
        auto content = Disk::Read(*name);
        if (content) unreadFiles.erase(*name);
        if (content || errno == ENOENT) return content;
    }
    // Reached when the path leads outside or the read failed for another reason than a missing
    // file. ClearTheWay moves off what does not fit. A regular file without permission does fit,
    // so it stays, and its name is noted for the next write.
    ClearTheWay(path);
    if (auto name = PathInside(Folder(), path); name && Disk::IsTaken(*name)) unreadFiles.insert(*name);
    return {};
}

// Writing.

static FileChange ChangeOf(const std::string& name, std::string_view content) {
    // This comes before the look into unreadFiles, because setting aside changes that set: success
    // takes the name out, failure puts it in.
    Files::ClearTheWay(name);
    return {.content = std::string(content), .keepsUnread = unreadFiles.contains(name)};
}

static bool WriteWhole(std::string_view path, FileChange change) {
    std::string name = Files::Join(Files::Folder(), path);
    if (!Unsaved::Get().Write(name, std::move(change))) {
        LOG_ERROR("{0} cannot be written: {1}", name, std::strerror(errno));
        return false;
    }
    // Only a write that succeeded clears the note; after a failure the next try must still keep
    // the unread file.
    unreadFiles.erase(name);
    return true;
}

bool Files::Write(std::string_view path, std::string_view content) {
    FileChange change = ChangeOf(Join(Folder(), path), content);
    change.flush = Disk::Flush::Now;
    return WriteWhole(path, std::move(change));
}

bool Files::WriteWithSpare(std::string_view path, std::string_view content) {
    FileChange change = ChangeOf(Join(Folder(), path), content);
    change.flush = Disk::Flush::Now;
    change.hasSpare = true;
    return WriteWhole(path, std::move(change));
}

bool Files::WriteQuickly(std::string_view path, std::string_view content) {
    return WriteWhole(path, ChangeOf(Join(Folder(), path), content));
}

bool Files::Save(std::string_view path, std::string_view content) {
    FileChange change = ChangeOf(Join(Folder(), path), content);
    change.hasSpare = true;
    return WriteWhole(path, std::move(change));
}

void Files::SaveInBackground(std::string_view path, std::string_view content) {
    std::string name = Join(Folder(), path);
    FileChange change = ChangeOf(name, content);
    change.hasSpare = true;
    Unsaved::Get().Add(name, std::move(change));
    // The note can go before the disk has the file, because keepsUnread has already travelled with
    // the change.
    unreadFiles.erase(name);
}

bool Files::Append(std::string_view path, std::string_view line) {
    std::string name = Join(Folder(), path);
    Disk::MakeFolderOf(name);
    int file = open(name.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (file < 0) return false;
    // Line and newline go out in a single write at the end of the file. A short write counts as a
    // failure, though its part stays there.
    std::string whole = std::string(line) + "\n";
    bool done = write(file, whole.data(), whole.size()) == ssize_t(whole.size());
    return close(file) == 0 && done;
}

bool Files::WaitForSaves() { return Unsaved::Get().Finish(); }

void Files::WaitForSpares() {
    WaitForSaves();
    SpareCopies::Get().Finish();
}

void Files::Together(const std::function<void()>& work) {
    // The destructor ends the group also when the work throws; otherwise later changes would still
    // be counted into it.
    struct End {
        ~End() { Unsaved::Get().EndTogether(); }
    } end;
    Unsaved::Get().BeginTogether();
    work();
}

// Tries accept on the file, accept on the spare copy, salvage on the file and salvage on the spare
// copy, in this order. A spare copy that is taken is written back as the file. When all fail, what
// was read is set aside, so a later save does not replace it.
bool Files::Load(std::string_view path, const std::function<bool(std::string_view)>& accept,
                 const std::function<bool(std::string_view)>& salvage) {
    std::string spareName = SpareCopies::Of(path);
    auto content = ReadOrSetAside(path);
    if (content && accept(*content)) {
        std::string name = Join(Folder(), path);
        bool isOnDisk = !Unsaved::Get().Find(name);  // else a kill might leave the spare alone
        if (isOnDisk && !Exists(spareName)) SpareCopies::Get().Add(name, *content);
        return true;
    }
    // Without content and without a spare copy, waiting or on the disk, there is nothing to try,
    // and the wait below is saved.
    bool neverSaved = !content && !SpareCopies::Get().IsWaiting(Join(Folder(), path)) && !Exists(spareName);
    if (neverSaved) return false;
    // A spare copy that still waits must reach the disk before it can be read by its name.
    WaitForSpares();
    auto spare = ReadOrSetAside(spareName);
    auto restore = [&] {
        // The damaged file goes aside before the write would replace it. The result is true even
        // when that write fails, because the caller has already taken the content.
        if (content) SetAside(path);
        if (WriteQuickly(path, *spare)) LOG_WARNING("{0} was restored from its spare copy", path);
        return true;
    };
    if (spare && accept(*spare)) return restore();
    if (salvage && content && salvage(*content)) return true;
    if (salvage && spare && salvage(*spare)) return restore();
    if (content) SetAside(path);
    if (spare) SetAside(spareName);
    return false;
}

static void UndoUnfinishedSaves() {
    auto text = Files::ReadOrSetAside(UndoFile::NAME);
    if (!text) return;
    UndoFile undo;
    // Each path is checked before the first is used, so one that leads outside stops the whole
    // undoing, and the undo file is set aside.
    bool isOurs = undo.Read(*text) && std::ranges::all_of(undo.Paths(), [](auto& path) {
                      return PathInside(Files::Folder(), path).has_value();
                  });
    if (!isOurs)
        Files::SetAside(UndoFile::NAME);
    else if (!Unsaved::Get().UndoUnfinished(undo))
        LOG_WARNING("{0} is still to be undone", UndoFile::NAME);
}

bool Files::Move(std::string_view from, std::string_view to) {
    WaitForSpares();
    std::string source = Join(Folder(), from), target = Join(Folder(), to);
    if (!Unsaved::Get().FindIn(source).empty()) return false;  // the disk has refused them
    ClearTheWay(to);
    auto move = [&](const std::string& old, const std::string& name) {
        // Nothing at the old name counts as moved, so a file without a spare copy does not stop
        // the move.
        if (!Disk::IsTaken(old)) return true;
        Disk::MakeFolderOf(name);
        // rename would replace a file at the target, so that is set aside first; if this fails,
        // the old name stays where it is.
        if (Disk::IsTaken(name) && !RenameAside(name)) return false;
        return Disk::Move(old, name);
    };
    // The spare first: left behind alone, it would bring its file back.
    return move(SpareCopies::Of(source), SpareCopies::Of(target)) && move(source, target);
}

// Each file by itself, so that they can come back when the program is killed in between.
static bool DeleteWithTheRest(const std::string& name) {
    // Asked before the deletions are added, since Exists would already see those.
    bool isThere = Files::Exists(name);
    auto files = Unsaved::Get().FindIn(name);
    std::error_code problem;
    // symlink_status looks at a link itself, so a link to a folder is deleted as one name and what
    // it points to stays.
    bool isFolder = fs::is_directory(fs::symlink_status(name, problem));
    if (isFolder)
        for (auto& entry : fs::recursive_directory_iterator(name, problem))
            if (!entry.is_directory(problem)) files[entry.path()] = true;
    // A single file, also one that is not there, is entered by its own name. In the loop below an
    // empty FileChange stands for the deletion, of the file and of its spare copy.
    if (files.empty() && !isFolder) files[name] = true;
    for (auto& [file, stays] : files)
        for (auto& gone : {file, SpareCopies::Of(file)}) Unsaved::Get().Add(gone, {});
    return isThere;
}

bool Files::Delete(std::string_view path) {
    std::string name = Join(Folder(), path);
    if (name == Folder()) return false;
    // Within Together the disk is not touched here; the deletions join the group.
    if (Unsaved::Get().IsTogether()) return DeleteWithTheRest(name);
    WaitForSaves();
    Unsaved::Get().Drop(name);
    SpareCopies::Get().Cancel(name);
    // The spare copy goes first: if the program ended between the two, a spare copy left alone
    // would bring the file back at the next Load.
    return Disk::Delete(SpareCopies::Of(name)) && Disk::DeleteAll(name);
}

void Files::DeleteInBackground(std::string_view path) {
    Together([&] { Delete(path); });
}

bool Files::Exists(std::string_view path) {
    auto name = PathInside(Folder(), path);
    if (!name) return false;
    auto unsaved = Unsaved::Get().FindIn(*name);
    // An entry for the name itself outweighs the disk, so a deletion that still waits gives false.
    // Failing that, one waiting file below the name that is to stay makes it exist as a folder.
    if (auto itself = unsaved.find(*name); itself != unsaved.end()) return itself->second;
    return std::ranges::any_of(unsaved, [](auto& one) { return one.second; }) ||
           access(name->c_str(), F_OK) == 0;
}

std::vector<std::string> Files::List(std::string_view folder) {
    std::string inside = PathInside(Folder(), folder).value_or("");
    auto allUnsaved = Unsaved::Get().FindIn(inside);  // before the disk, which may be given them meanwhile
    // The set sorts the names and lists a file once that both waits and lies on the disk.
    std::set<std::string> names;
    std::error_code problem;
    for (auto& entry : fs::directory_iterator(inside, problem)) {
        std::string name = entry.path().filename();
        names.insert(entry.is_directory(problem) ? name + "/" : name);
    }
    for (auto& [name, stays] : allUnsaved) {
        // In "/d", a waiting "/d/a/b" leaves "a/b" and is listed as the folder "a/", while "/d/c"
        // is listed as "c". A deletion of "/d/a/b" erases nothing here, because "a/b" is no entry
        // of this list, so the folder stays.
        std::string below = name.substr(std::min(inside.size() + 1, name.size()));
        size_t slash = below.find('/');
        if (stays)
            names.insert(below.substr(0, slash == below.npos ? slash : slash + 1));
        else
            names.erase(below);
    }
    // Leaves out what the saving keeps for itself, so callers see only files they may load.
    std::erase_if(names, [](auto& name) {
        return name.empty() || Disk::IsBeside(name) || SpareCopies::Is(name) || UndoFile::IsFormer(name);
    });
    return {names.begin(), names.end()};
}
