#include "engine/loading/Preload.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <set>
#include <thread>
#include <utility>

#include "engine/audio/Sample.h"
#include "engine/core/Lifecycle.h"
#include "engine/core/Loop.h"
#include "engine/core/Memory.h"
#include "engine/core/Reflection.h"
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/core/Workers.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/machines/StateMachine.h"
#include "engine/render/Material.h"
#include "engine/render/RenderPass.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"
#include "engine/terrain/Painting.h"
#include "engine/terrain/TerrainMap.h"

namespace {
template <class T>
std::shared_ptr<Resource> LoadAs(const std::string& path) {
    return Resources::Load<T>(path);
}

// What is read on the frame's thread.
struct Kind {
    std::string extension;
    std::shared_ptr<Resource> (*load)(const std::string& path);
    bool namesOthers;
};
const Kind KINDS[] = {{".json", LoadAs<Template>, true},     {".sprite", LoadAs<Sprite>, true},
                      {".material", LoadAs<Material>, true}, {".machine", LoadAs<MachineTemplate>, true},
                      {".glsl", LoadAs<Shader>, false},      {".ogg", LoadAs<Sample>, false}};

// Scenes, themes, skeletons and tables are JSON files, too.
bool IsTemplate(const Json& content) {
    auto isComponent = [](auto& member) { return TypeInfo::Find(member.key) != nullptr; };
    return content["template"].IsText() || !content["children"].AsItems().empty() ||
           (content["name"].IsText() && std::ranges::any_of(content.AsMembers(), isComponent));
}

// Goes through the files a step at a time. Only the terrain looks at the pixels of its pictures, and waits
// until they are unpacked; the others are when they are first painted.
class Preloader {
public:
    Preloader(const std::string& scene, const std::vector<std::string>& furtherPaths) {
        Follow("scenes/" + scene);
        for (auto& path : furtherPaths) {
            if (!path.ends_with('/')) {
                Follow(path);
                continue;
            }
            for (auto& file : Resources::List(path)) Follow(path + file.substr(0, file.find('.')));
        }
    }

    void WorkFor(std::chrono::milliseconds time) {
        auto end = std::chrono::steady_clock::now() + time;
        while (std::chrono::steady_clock::now() < end && Step()) continue;
    }

    // Of what is known so far: a file may name others.
    float Progress() const {
        size_t known = seen.size() + readable + pictures.size() + paintings.size();
        size_t left = unvisited.size() + unread.size() + (pictures.size() - unpacked) +
                      (paintings.size() - painted) + terrain.has_value();
        return 1 - float(left) / float(known);
    }

    void Finish() {
        while (Step()) continue;
        workers.Wait();
        while (Step()) continue;
        for (auto& picture : pictures) picture->PackAgain();
    }

    // The new scene has them, too, but seldom shows them: the sketchbook's desk and pages.
    void SetLargestAside() {
        constexpr int LARGEST = 1'100'000;  // pixels: more than any that is drawn into
        for (auto& resource : held) {
            auto picture = std::dynamic_pointer_cast<Texture>(resource);
            if (picture && picture->Width() * picture->Height() >= LARGEST) picture->LeaveGraphicsSide();
        }
    }

    std::vector<std::shared_ptr<void>> Results() const { return {held.begin(), held.end()}; }

private:
    bool Step() {
        if (terrain && PicturesAreThere(terrain->pictures)) {
            auto painting = paintings.emplace_back(Painting::Share(*terrain->map, *terrain->theme));
            workers.Add([this, work = painting->Work()] {
                work.wait();
                painted++;
            });
            terrain.reset();
        } else if (!unvisited.empty()) {
            std::string path = std::move(unvisited.front());
            unvisited.pop_front();
            Visit(path);
        } else if (!unread.empty()) {
            held.push_back(unread.back().kind->load(unread.back().path));  // the inner ones first
            unread.pop_back();
        } else {
            return false;
        }
        return true;
    }

    // Not any text that has a file is meant as its path; that costs only a look.
    void Follow(const std::string& path) {
        bool mayBePath = !path.empty() && path.find_first_of(" .#:") == path.npos &&
                         std::ranges::all_of(Split(path, '/'), Files::IsPlainName);
        if (mayBePath && seen.insert(path).second) unvisited.push_back(path);
    }

    void Visit(const std::string& path) {
        if (auto picture = Resources::Load<Texture>(path)) held.push_back(picture);
        auto loaded = Resources::AlreadyLoaded(path);
        held.insert(held.end(), loaded.begin(), loaded.end());
        for (const Kind& kind : KINDS) {
            if (!Resources::Exists(path + kind.extension)) continue;
            // Also one that is loaded: a machine reads the picture that it names only when it shows it.
            auto bytes = kind.namesOthers ? Resources::LoadFile(path + kind.extension) : nullptr;
            Json content = bytes ? Json::Parse(*bytes).value_or(Json()) : Json();
            if (kind.extension != ".json" || IsTemplate(content)) {
                unread.push_back({path, &kind});
                readable++;
            }
            return Search(content);
        }
    }

    void Search(const Json& json) {
        if (json.IsText() && json.AsText().find('/') != std::string::npos) Follow(json.AsText());
        for (auto& item : json.AsItems()) Search(item);
        for (auto& [key, value] : json.AsMembers()) {
            if (key == "Terrain") NoteTerrain(value);
            Search(value);
        }
    }

    void Unpack(const std::shared_ptr<Texture>& picture) {
        if (std::ranges::count(pictures, picture)) return;
        pictures.push_back(picture);
        workers.Add([this, picture] {
            picture->Unpack();
            unpacked++;
        });
    }

    bool PicturesAreThere(size_t count) const { return unpacked >= count; }

    // Its drawings go first: the painting is the longest job, and cannot begin without them.
    void NoteTerrain(const Json& fields) {
        if (!fields["map"].IsText() || !fields["theme"].IsText()) return;
        auto map = Resources::Load<TerrainMap>(fields["map"].AsText());
        auto theme = Resources::Load<Theme>(fields["theme"].AsText());
        if (!map || !theme) return;
        held.insert(held.end(), {map, theme});
        if (!Painting::Find(*map, *theme))
            for (auto& name : Painting::DrawingsFor(*map, *theme))
                if (auto drawing = theme->FindDrawing(name)) Unpack(drawing->texture);
        terrain = {map, theme, pictures.size()};
    }

    struct UnpaintedTerrain {
        std::shared_ptr<TerrainMap> map;
        std::shared_ptr<Theme> theme;
        size_t pictures;  // so many come before it
    };
    std::optional<UnpaintedTerrain> terrain;
    std::set<std::string> seen;
    std::deque<std::string> unvisited;
    struct Unread {
        std::string path;
        const Kind* kind;
    };
    std::vector<Unread> unread;
    size_t readable = 0;  // with those that have been read

    std::vector<std::shared_ptr<Resource>> held;
    std::vector<std::shared_ptr<Texture>> pictures;  // the terrain's
    std::vector<std::shared_ptr<Painting>> paintings;
    std::atomic<size_t> unpacked = 0, painted = 0;
    // They end first: what they have worked on is freed by the frame's thread.
    Workers workers{std::clamp(std::thread::hardware_concurrency() / 2, 1u, 3u)};
};

struct Preloading {
    Preloading() {
        EveryFrame().Subscribe([this] {
            using namespace std::chrono_literals;
            if (preloader && !arrived) preloader->WorkFor(isAwaited ? 30ms : 8ms);
        });
        Loop::Get().Inside().preparation = [this](const std::string& name) {
            // A walkthrough has to take the same frames each time, and nobody watches its loading bars.
            isAwaited = preloader && name == scene && Window::IsPaced();
            return isAwaited ? preloader->Progress() : 1;
        };
        Scenes::WhenLoaded().Subscribe([this](const std::string& name) {
            arrived |= name == scene;
            // Its first step has to find all that touches, and so belongs to the loading.
            if (arrived && preloader) Time::HastenPhysicsStep();
            justLeft = preloader && !arrived;
        });
        EveryFrameEnd().Subscribe([this] {
            if (arrived && preloader) {
                preloader->Finish();  // still behind the loading screen
                RenderPass::MakeRoom();
                results = preloader->Results();
                preloader.reset();
                framesToSettle = 60;
            }
            if (justLeft) preloader->SetLargestAside();
            if (justLeft || (framesToSettle > 0 && --framesToSettle == 0)) tidying.Add(Memory::GiveBackFree);
            justLeft = false;
        });
    }

    std::unique_ptr<Preloader> preloader;
    std::vector<std::shared_ptr<void>> results;  // much of it is first asked for in the middle of play
    std::string scene;
    bool arrived = false;
    bool isAwaited = false;  // behind a loading screen, or a splash
    // For a scene on the way: the old one is freed, and nothing moves that could stall.
    bool justLeft = false;
    Workers tidying{1};
    int framesToSettle = 0;  // meanwhile its pictures go to the graphics side, which leaves much memory free
};
}  // namespace

void Preload::Begin(const std::string& scene, const std::vector<std::string>& furtherPaths) {
    if (!Scenes::Exists(scene)) return;
    auto& preloading = Loop::Get().Part<Preloading>();
    preloading.preloader = std::make_unique<Preloader>(scene, furtherPaths);
    preloading.results.clear();
    preloading.scene = scene;
    preloading.arrived = preloading.isAwaited = false;
}
