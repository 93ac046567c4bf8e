/*
 * Wraps the system calls that read, replace, rename and delete files. New content goes to a second
 * file beside the target, and PutInPlace renames that over the target, so a reader finds the old
 * content or the new, but no mixture. Writing, renaming, linking and deleting ask mayChange first,
 * and a refusal looks to the caller like a full disk.
 */
#include "engine/data/Disk.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include "engine/core/Text.h"

static constexpr std::string_view BESIDE = ".writing";
static constexpr std::string_view SET_ASIDE = ".broken-";

static bool IsRefused() {
    if (!Disk::mayChange || Disk::mayChange()) return false;
    errno = ENOSPC;
    return true;
}

bool Disk::IsInside(std::string_view name, std::string_view folder) {
    // The name must end there or go on with a slash, or else "/data/ab" would count as inside
    // "/data/a".
    return name.starts_with(folder) &&
           (name.size() == folder.size() || folder.ends_with('/') || name[folder.size()] == '/');
}

bool Disk::IsTaken(const std::string& name) {
    struct stat found;
    return lstat(name.c_str(), &found) == 0;
}

std::optional<std::string> Disk::Read(const std::string& name) {
    // O_NONBLOCK keeps open from waiting when the name is a pipe without a writer. What fstat then
    // finds to be no regular file is reported as EISDIR.
    int file = open(name.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (file < 0) return {};
    struct stat info;
    bool plain = fstat(file, &info) == 0 && S_ISREG(info.st_mode);
    std::string content(plain ? info.st_size : 0, '\0');
    size_t length = 0;
    ssize_t got = plain ? 1 : -1;
    // A file that has shrunk since fstat gives a read of 0 bytes, which ends the loop; the content
    // is then cut to what came.
    while (got > 0 && length < content.size()) {
        got = read(file, content.data() + length, content.size() - length);
        if (got > 0) length += got;
    }
    // close may overwrite errno, which callers read when no content comes back.
    int problem = plain ? errno : EISDIR;
    close(file);
    errno = problem;
    if (got < 0) return {};
    content.resize(length);
    return content;
}

std::string Disk::FolderOf(const std::string& name) { return name.substr(0, name.rfind('/')); }

bool Disk::MakeFolderOf(const std::string& name) {
    std::error_code problem;
    std::filesystem::create_directories(FolderOf(name), problem);
    if (problem) errno = problem.value();
    return !problem;
}

void Disk::KeepNames(const std::string& folder) {
    int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return;
    fsync(handle);
    close(handle);
}

bool Disk::Move(const std::string& from, const std::string& to) {
    return !IsRefused() && rename(from.c_str(), to.c_str()) == 0;
}

bool Disk::Link(const std::string& name, const std::string& second) {
    return !IsRefused() && link(name.c_str(), second.c_str()) == 0;
}

bool Disk::Delete(const std::string& name) {
    return !IsTaken(name) || (!IsRefused() && unlink(name.c_str()) == 0);
}

bool Disk::DeleteAll(const std::string& name) {
    std::error_code problem;
    return IsTaken(name) && !IsRefused() && std::filesystem::remove_all(name, problem) > 0 && !problem;
}

std::string Disk::SetAside(const std::string& file, const std::string& name) {
    std::string aside;
    // Counts up to the first free name, so an earlier broken copy stays: with ".broken-1" there,
    // this file becomes ".broken-2".
    for (int number = 1; aside.empty() || IsTaken(aside); number++)
        aside = name + std::string(SET_ASIDE) + ToText(number);
    return Move(file, aside) ? aside : "";
}

bool Disk::WasSetAside(const std::string& name) { return IsTaken(name + std::string(SET_ASIDE) + "1"); }

bool Disk::IsSetAside(std::string_view name) { return name.find(SET_ASIDE) != name.npos; }

static bool WriteAll(int file, std::string_view content, Disk::Flush flush) {
    while (!content.empty()) {
        // write may take only a part: if 4 of 10 bytes went out, the other 6 go round again.
        ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        content.remove_prefix(written);
    }
    if (flush == Disk::Flush::Now) return fsync(file) == 0;
    sync_file_range(file, 0, 0, SYNC_FILE_RANGE_WRITE);  // the bytes are on their way before the new name is
    return true;
}

static std::string NameBeside(const std::string& name) { return name + std::string(BESIDE); }

bool Disk::IsBeside(std::string_view name) { return name.ends_with(BESIDE); }

void Disk::DropBeside(const std::string& name) {
    // The leftover is often dropped after a failure, whose reason in errno must outlast the
    // deletion.
    int problem = errno;
    Delete(NameBeside(name));
    errno = problem;
}

bool Disk::WriteBeside(const std::string& name, std::string_view content, Flush flush) {
    DropBeside(name);
    if (IsRefused()) return false;
    // O_EXCL fails when anything has this name already, which is why a leftover is dropped first.
    int file = open(NameBeside(name).c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0) return false;
    bool whole = WriteAll(file, content, flush);
    // close stands first in the condition, so the handle is given back also after a failed write,
    // and a failure of its own counts too.
    whole = close(file) == 0 && whole;
    if (!whole) DropBeside(name);
    return whole;
}

bool Disk::PutInPlace(const std::string& name) {
    bool renamed = Move(NameBeside(name), name);
    if (!renamed) DropBeside(name);
    return renamed;
}

bool Disk::Write(const std::string& name, std::string_view content, Flush flush) {
    return WriteBeside(name, content, flush) && PutInPlace(name);
}
