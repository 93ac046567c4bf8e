#include "engine/data/UndoFile.h"

#include <unistd.h>

#include <cerrno>

#include "engine/core/Text.h"
#include "engine/data/Disk.h"
#include "engine/data/Files.h"

// For each file a line with its path, a line with its size (-1: it was missing), and its bytes. The mark
// shows that the end is not cut off.
static constexpr std::string_view UNDO_END = "end";

static std::string UndoFileName() { return Files::Folder() + "/" + UndoFile::NAME; }

bool UndoFile::Note(const std::string& wholeName) {
    std::string path = wholeName.substr(Files::Folder().size() + 1);
    if (noted.contains(path)) return false;
    auto former = Disk::Read(wholeName);
    if (!former && errno != ENOENT) return false;  // undoing must not take it for missing
    noted.emplace(path, std::move(former));
    return true;
}

void UndoFile::Write() const {
    std::string text;
    for (auto& [path, content] : noted)
        text += Format("{0}\n{1}\n", path, content ? std::ssize(*content) : -1) + content.value_or("");
    Disk::Write(UndoFileName(), text.append(UNDO_END), Disk::Flush::Later);
}

void UndoFile::Remove() { unlink(UndoFileName().c_str()); }

std::optional<UndoFile::Contents> UndoFile::Parse(std::string_view text) {
    auto take = [&](size_t count) {
        std::string taken(text.substr(0, count));
        text.remove_prefix(taken.size());
        return taken;
    };
    Contents files;
    while (text != UNDO_END) {
        std::string path = take(text.find('\n'));
        take(1);
        auto size = ParseInteger(take(text.find('\n')));
        bool whole = take(1) == "\n" && size && *size >= -1 && *size <= std::ssize(text);
        if (!whole) return {};
        files[path] = *size < 0 ? std::nullopt : std::optional(take(*size));
    }
    return files;
}
