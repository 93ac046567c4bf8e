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

// Templates may name each other in a circle. So one that is asked for while another is being read is handed
// out unread: its turn comes when the other is complete, or as soon as that wants to contain it.
struct TemplateFiles {
    static inline std::vector<std::shared_ptr<Template>> open;

    static std::shared_ptr<Resource> Load(const std::string& bytes, const std::string& path) {
        if (auto circle = std::ranges::find(open, path, &Template::path); circle != open.end()) {
            static auto& neverFreed = *new std::vector<std::shared_ptr<Template>>;  // they hold each other
            return neverFreed.emplace_back(*circle);
        }
        std::string error;
        auto content = Json::Parse(bytes, &error);
        if (!content) {
            LOG_ERROR("{0}: {1}", path, error);
            return nullptr;
        }
        auto made = open.emplace_back(std::make_shared<Template>(nullptr));
        made->path = path;
        made->unread = std::make_shared<Json>(std::move(*content));
        if (open.size() == 1) ReadAll();
        return made;
    }

    static void ReadAll() {
        struct Closing {
            ~Closing() { open.clear(); }
        } closing;
        for (size_t i = 0; i < open.size(); i++) open[i]->Original();
    }
};

static const ResourceLoader<Template> TEMPLATE_LOADER(".json", &TemplateFiles::Load);

const SceneObject& Template::Original() const {
    if (auto content = std::exchange(unread, nullptr)) original = SceneFile::Read(*content, path);
    if (original) return *original;
    LOG_ERROR("{0}: the template contains itself", path);
    static const SceneObject& nothing = *new SceneObject("");
    return nothing;
}
