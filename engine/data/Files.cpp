#include "engine/data/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "engine/core/Error.h"
#include "engine/core/Log.h"

namespace fs = std::filesystem;

// A file that is being written; one that is left over was cut off and is worth nothing.
static constexpr std::string_view UNFINISHED = ".writing";

static std::string dataFolder;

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

bool Files::IsPlainName(std::string_view name) {
    auto allowed = [](char c) { return uint8_t(c) >= 0x20 && c != 0x7F && c != '/' && c != '\\'; };
    return !name.empty() && name != "." && name != ".." && std::all_of(name.begin(), name.end(), allowed);
}

std::string Files::Join(std::string_view folder, std::string_view path) {
    auto refuse = [&]() { throw Error("a path leaves its folder: " + std::string(path)); };
    std::string_view rest = path;
    if (rest.starts_with('/')) {
        if (!IsInside(rest, folder)) refuse();
        rest.remove_prefix(folder.size());
    }
    std::string joined(folder);
    bool exists = true;
    while (!rest.empty()) {
        std::string_view part = rest.substr(0, rest.find('/'));
        rest.remove_prefix(std::min(part.size() + 1, rest.size()));
        if (part.empty()) continue;
        if (!IsPlainName(part)) refuse();
        if (!joined.ends_with('/')) joined += '/';
        joined += part;

        struct stat found;
        exists = exists && lstat(joined.c_str(), &found) == 0;
        if (!exists || !S_ISLNK(found.st_mode)) continue;
        std::string target = RealPath(joined);
        if (target.empty() || !IsInside(target, RealPath(std::string(folder)))) refuse();
    }
    return joined;
}

std::optional<std::string> Files::Read(std::string_view path) {
    std::string name = Join(Folder(), path);
    int file = open(name.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) {
        if (errno != ENOENT) LOG_ERROR("{0} cannot be read: {1}", name, std::strerror(errno));
        return {};
    }
    struct stat info;
    bool plain = fstat(file, &info) == 0 && S_ISREG(info.st_mode);
    std::string content(plain ? info.st_size : 0, '\0');
    size_t length = 0;
    ssize_t got = plain ? 1 : -1;
    while (got > 0 && length < content.size()) {
        got = read(file, content.data() + length, content.size() - length);
        if (got > 0) length += got;
    }
    close(file);
    if (got < 0) {
        LOG_ERROR("{0} cannot be read", name);
        return {};
    }
    content.resize(length);
    return content;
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

static bool WriteAndRename(const std::string& name, std::string_view content, Disk disk) {
    std::string unfinished = name + std::string(UNFINISHED);
    unlink(unfinished.c_str());
    int file = open(unfinished.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0) return false;
    bool whole = WriteAll(file, content, disk);
    whole = close(file) == 0 && whole && rename(unfinished.c_str(), name.c_str()) == 0;
    int problem = errno;
    if (!whole) unlink(unfinished.c_str());
    errno = problem;
    return whole;
}

// So that the new name, too, is still there after the power has failed.
static void KeepNames(const std::string& folder) {
    int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return;
    fsync(handle);
    close(handle);
}

static bool WriteWhole(std::string_view path, std::string_view content, Disk disk) {
    std::string name = Files::Join(Files::Folder(), path);
    std::string folder = name.substr(0, name.rfind('/'));
    std::error_code ignored;
    fs::create_directories(folder, ignored);
    if (!WriteAndRename(name, content, disk)) {
        LOG_ERROR("{0} cannot be written: {1}", name, std::strerror(errno));
        return false;
    }
    if (disk == Disk::Wait) KeepNames(folder);
    return true;
}

bool Files::Write(std::string_view path, std::string_view content) {
    return WriteWhole(path, content, Disk::Wait);
}

bool Files::WriteQuickly(std::string_view path, std::string_view content) {
    return WriteWhole(path, content, Disk::GoOn);
}

bool Files::Append(std::string_view path, std::string_view line) {
    std::string name = Join(Folder(), path);
    std::error_code ignored;
    fs::create_directories(name.substr(0, name.rfind('/')), ignored);
    int file = open(name.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (file < 0) return false;
    std::string whole = std::string(line) + "\n";
    bool done = write(file, whole.data(), whole.size()) == ssize_t(whole.size());
    return close(file) == 0 && done;
}

bool Files::SetAside(std::string_view path) {
    std::string name = Join(Folder(), path);
    for (int number = 1;; number++) {
        std::string aside = name + ".broken-" + ToText(number);
        if (access(aside.c_str(), F_OK) == 0) continue;
        if (name == Folder() || rename(name.c_str(), aside.c_str()) != 0) return false;
        LOG_WARNING("{0} was set aside as {1}", name, aside);
        return true;
    }
}

bool Files::Delete(std::string_view path) {
    std::string name = Join(Folder(), path);
    std::error_code problem;
    return name != Folder() && fs::remove_all(name, problem) > 0 && !problem;
}

bool Files::Exists(std::string_view path) { return access(Join(Folder(), path).c_str(), F_OK) == 0; }

std::vector<std::string> Files::List(std::string_view folder) {
    std::vector<std::string> names;
    std::error_code problem;
    for (auto& entry : fs::directory_iterator(Join(Folder(), folder), problem)) {
        std::string name = entry.path().filename();
        if (name.ends_with(UNFINISHED)) continue;
        names.push_back(entry.is_directory(problem) ? name + "/" : name);
    }
    std::sort(names.begin(), names.end());
    return names;
}
