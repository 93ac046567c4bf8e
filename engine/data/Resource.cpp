/*
 * Finds resources by type and path, has them made once and shares them from then on. Loaders are
 * registered for a type together with an extension, and loading tries them in turn on bytes that
 * come from a bundle or else from the content folder. The folder, the loaders and what was made
 * lie on one shelf that all calls share.
 */
#include "engine/data/Resource.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <typeindex>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/data/Bundle.h"
#include "engine/data/Files.h"

namespace {
struct Shelf {
    std::string folder = "content";
    struct Kind {
        std::string extension;
        Resources::Loader load;
    };
    std::multimap<std::type_index, Kind> kinds;
    std::map<std::pair<std::type_index, std::string>, std::shared_ptr<Resource>> loaded;
};
// Made on first use, because loaders at file scope register before main, in no fixed order between
// source files. It is never destroyed, so other statics can still reach it while the program ends.
Shelf& TheShelf() {
    static Shelf& shelf = *new Shelf;
    return shelf;
}
}  // namespace

void Resources::SetFolder(std::string folder) { TheShelf().folder = std::move(folder); }
const std::string& Resources::Folder() { return TheShelf().folder; }

void Resources::AddLoader(const std::type_info& type, std::string extension, Loader loader) {
    TheShelf().kinds.insert({type, {std::move(extension), std::move(loader)}});
}

// Where the file is; empty when there is none.
static std::string PlaceOf(std::string_view path) {
    try {
        std::string name = Files::Join(Resources::Folder(), path);
        std::error_code problem;
        return std::filesystem::is_regular_file(name, problem) ? name : "";
    } catch (const Error& error) {
        LOG_WARNING("There is no such resource: {0}", error.what());
        return {};
    }
}

std::shared_ptr<const std::string> Resources::LoadFile(std::string_view path) {
    if (const Bundle* bundle = Bundle::Holding(path)) return bundle->Read(path);
    std::string name = PlaceOf(path);
    // Opened at its end, so that tellg gives the size for the buffer.
    std::ifstream file(name, std::ios::binary | std::ios::ate);
    if (name.empty() || !file) return {};
    auto bytes = std::make_shared<std::string>(size_t(file.tellg()), '\0');
    file.seekg(0);
    if (!file.read(bytes->data(), std::streamsize(bytes->size()))) return {};
    return bytes;
}

bool Resources::Exists(std::string_view path) { return Bundle::Holding(path) || !PlaceOf(path).empty(); }

std::vector<std::string> Resources::List(std::string_view folder) {
    std::vector<std::string> names;
    std::error_code problem;
    // A folder that cannot be opened gives the end iterator here instead of an exception, so the
    // list is empty.
    for (auto& entry : std::filesystem::directory_iterator(Files::Join(Folder(), folder), problem))
        if (entry.is_regular_file(problem)) names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
}

void Resources::Forget() {
    // A count of 1 means that only the shelf still holds it.
    auto unused = [](auto& entry) { return entry.second.use_count() == 1; };
    while (std::erase_if(TheShelf().loaded, unused) > 0) continue;  // a template may have held a picture
}

std::shared_ptr<Resource> Resources::Load(std::string_view path, const std::type_info& type) {
    auto& shelf = TheShelf();
    // The type belongs to the key: one path may stand for a picture and a font, and the cast in
    // the template Load relies on getting its own type.
    auto key = std::pair(std::type_index(type), std::string(path));
    if (auto known = shelf.loaded.find(key); known != shelf.loaded.end()) return known->second;
    // Loaders of one type are tried in the order in which they were added.
    auto [first, last] = shelf.kinds.equal_range(type);
    for (; first != last; ++first) {
        auto bytes = LoadFile(key.second + first->second.extension);
        auto made = bytes ? first->second.load(*bytes, key.second) : nullptr;
        // Without a file, or when the loader makes nothing of it, the next extension gets its
        // turn. A failure is not remembered, so the next call looks at the files again.
        if (!made) continue;
        made->path = path;
        return shelf.loaded[key] = made;
    }
    return {};
}

std::vector<std::shared_ptr<Resource>> Resources::AlreadyLoaded(const std::string& path) {
    std::vector<std::shared_ptr<Resource>> found;
    for (auto& [key, resource] : TheShelf().loaded)
        if (key.second == path) found.push_back(resource);
    return found;
}
