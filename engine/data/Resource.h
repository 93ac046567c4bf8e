#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

// Something that is loaded once from the game's content and shared: a picture, a font, a template.
class Resource {
public:
    virtual ~Resource() = default;
    std::string path;  // as it was asked for, without extension; empty when made by code
};

// Resources by path without extension, below the content folder. A missing one is none.
class Resources {
public:
    template <class T>
    static std::shared_ptr<T> Load(std::string_view path) {
        return std::static_pointer_cast<T>(Load(path, typeid(T)));
    }

    // The file's bytes, or none. The path has its extension here.
    static std::shared_ptr<const std::string> LoadFile(std::string_view path);
    static bool Exists(std::string_view path);                      // with its extension
    static std::vector<std::string> List(std::string_view folder);  // the names of its files, sorted

    // By this path, of whatever kind.
    static std::vector<std::shared_ptr<Resource>> AlreadyLoaded(const std::string& path);

    static void SetFolder(std::string folder);
    static const std::string& Folder();
    static void Forget();  // lets go of everything that nobody else holds

    // Whoever knows a kind of resource says how one is made from the bytes of its file.
    using Loader =
        std::function<std::shared_ptr<Resource>(const std::string& bytes, const std::string& path)>;
    static void AddLoader(const std::type_info& type, std::string extension, Loader loader);

private:
    static std::shared_ptr<Resource> Load(std::string_view path, const std::type_info& type);
};

// At file scope: static const ResourceLoader<Texture> LOADER(".png", &DecodePicture);
template <class T>
struct ResourceLoader {
    ResourceLoader(std::string extension, Resources::Loader loader) {
        Resources::AddLoader(typeid(T), std::move(extension), std::move(loader));
    }
};
