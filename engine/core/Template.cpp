#include "engine/core/Template.h"

#include <algorithm>

#include "engine/core/Lifecycle.h"
#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneFile.h"

std::shared_ptr<Template> Template::Of(const Ref<SceneObject>& object) {
    Copies copies;
    return std::make_shared<Template>(Lifecycle::Copy(*object, copies));
}

static std::shared_ptr<Resource> ReadTemplate(const std::string& bytes, const std::string& path) {
    static std::vector<std::string> open;
    if (std::ranges::count(open, path)) {
        LOG_ERROR("{0}: the template contains itself", path);
        return nullptr;
    }
    std::string error;
    auto content = Json::Parse(bytes, &error);
    if (!content) {
        LOG_ERROR("{0}: {1}", path, error);
        return nullptr;
    }
    struct Opened {
        explicit Opened(const std::string& path) { open.push_back(path); }
        ~Opened() { open.pop_back(); }
    } opened(path);
    return std::make_shared<Template>(SceneFile::Read(*content, path));
}

static const ResourceLoader<Template> LOADER(".json", &ReadTemplate);
