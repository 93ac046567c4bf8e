#include "engine/loading/Preload.h"

#include <malloc.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <set>
#include <thread>
#include <utility>

#include "engine/core/Loop.h"
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/data/ComingResources.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/render/Texture.h"
#include "engine/terrain/Painting.h"
#include "engine/terrain/TerrainMap.h"

namespace {
// Works off deferred futures. The frame's thread need not queue for one: whoever waits first does the work.
class Workers {
public:
    Workers() {
        unsigned count = std::clamp(std::thread::hardware_concurrency() / 2, 1u, 3u);
        while (threads.size() < count) threads.emplace_back([this](std::stop_token stop) { Work(stop); });
    }

    template <class T>
    void Add(std::shared_future<T> job) {
        std::scoped_lock lock(mutex);
        jobs.push_back([job] { job.wait(); });
        added.notify_one();
    }

private:
    void Work(std::stop_token stop) {
        std::unique_lock lock(mutex);
        while (added.wait(lock, stop, [this] { return !jobs.empty(); }) && !stop.stop_requested()) {
            auto job = std::move(jobs.front());
            jobs.pop_front();
            lock.unlock();
            job();
            lock.lock();
        }
    }

    std::mutex mutex;
    std::condition_variable_any added;
    std::deque<std::function<void()>> jobs;
    std::vector<std::jthread> threads;
};

// Goes through the files a step at a time. A step that needs pictures waits for its turn until they are
// there.
class Preloader {
public:
    Preloader(const std::string& scene, const std::vector<std::string>& furtherPaths) {
        Follow("scenes/" + scene);
        for (auto& path : furtherPaths) Follow(path);
    }

    void WorkAWhile() {
        constexpr std::chrono::milliseconds SHARE_OF_A_FRAME{8};
        auto end = std::chrono::steady_clock::now() + SHARE_OF_A_FRAME;
        while (std::chrono::steady_clock::now() < end && Step()) continue;
    }

    std::vector<std::shared_ptr<void>> Results() const {
        std::vector<std::shared_ptr<void>> results(held.begin(), held.end());
        results.insert(results.end(), pictures.begin(), pictures.end());
        return results;
    }

private:
    using Coming = ComingResources::Coming;

    bool Step() {
        if (terrain && PicturesAreThere(terrain->pictures)) {
            auto painting = paintings.emplace_back(Painting::Share(*terrain->map, *terrain->theme));
            workers.Add(painting->Work());
            terrain.reset();
        } else if (!unvisited.empty()) {
            std::string path = std::move(unvisited.front());
            unvisited.pop_front();
            Visit(path);
        } else if (!templates.empty() && PicturesAreThere(pictures.size())) {
            held.push_back(Resources::Load<Template>(templates.back()));  // the inner ones first
            templates.pop_back();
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
        auto loaded = ComingResources::AlreadyLoaded(path);
        held.insert(held.end(), loaded.begin(), loaded.end());
        if (!loaded.empty() || Unpack(path)) return;
        for (const char* extension : {".json", ".sprite", ".material", ".machine"}) {
            auto bytes = Resources::LoadFile(path + extension);
            auto content = bytes ? Json::Parse(*bytes) : std::nullopt;
            if (!content) continue;
            // Also one that only a field or the code names: a dialog, a boss's missile.
            if ((*content)["template"].IsText() || !(*content)["children"].AsItems().empty())
                NoteTemplate(path);
            return Search(*content);
        }
    }

    void NoteTemplate(const std::string& path) {
        if (!std::ranges::count(templates, path)) templates.push_back(path);
    }

    void Search(const Json& json) {
        if (json.IsText() && json.AsText().find('/') != std::string::npos) Follow(json.AsText());
        for (auto& item : json.AsItems()) Search(item);
        for (auto& [key, value] : json.AsMembers()) {
            if (key == "Terrain") NoteTerrain(value);
            if (key == "template") NoteTemplate(value.AsText());
            Search(value);
        }
    }

    bool Unpack(const std::string& path) {
        auto bytes = Resources::LoadFile(path + ".png");
        if (!bytes) return false;
        auto decode = [bytes] { return std::shared_ptr<Resource>(Texture::DecodePng(*bytes)); };
        auto picture = std::make_shared<Coming>(std::async(std::launch::deferred, decode));
        auto unpack = [this, picture = *picture] {
            picture.wait();
            unpacked++;
        };
        pictures.push_back(picture);
        ComingResources::Announce(path, typeid(Texture), picture);
        workers.Add(std::async(std::launch::deferred, unpack).share());
        return true;
    }

    bool PicturesAreThere(size_t count) const { return unpacked >= count; }

    // Its drawings go first: the painting is the longest job, and cannot begin without them.
    void NoteTerrain(const Json& fields) {
        if (!fields["map"].IsText() || !fields["theme"].IsText()) return;
        auto map = Resources::Load<TerrainMap>(fields["map"].AsText());
        auto theme = Resources::Load<Theme>(fields["theme"].AsText());
        if (!map || !theme) return;
        held.insert(held.end(), {map, theme});
        for (auto& name : Painting::DrawingsFor(*map, *theme))
            if (auto path = theme->PathOf(name); !path.empty() && seen.insert(path).second) Visit(path);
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
    std::vector<std::string> templates;

    std::vector<std::shared_ptr<Resource>> held;
    std::vector<std::shared_ptr<Coming>> pictures;
    std::vector<std::shared_ptr<Painting>> paintings;
    std::atomic<size_t> unpacked = 0;
    Workers workers;  // ends first: what it has worked on is freed by the frame's thread
};

// Every thread keeps what was freed in a heap of its own, and the process would grow with each scene.
void GiveBackFreeMemory() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

struct Preloading {
    Preloading() {
        EveryFrame().Subscribe([this] {
            if (preloader && !arrived) preloader->WorkAWhile();
        });
        Scenes::WhenLoaded().Subscribe([this](const std::string& name) {
            arrived |= name == scene;
            justLeft = preloader && !arrived;
        });
        EveryFrameEnd().Subscribe([this] {
            if (arrived && preloader) {
                results = preloader->Results();
                preloader.reset();
            }
            if (std::exchange(justLeft, false)) GiveBackFreeMemory();
        });
    }

    std::unique_ptr<Preloader> preloader;
    std::vector<std::shared_ptr<void>> results;  // much of it is first asked for in the middle of play
    std::string scene;
    bool arrived = false;
    bool justLeft =
        false;  // for a scene on the way: the old one is freed, and nothing moves that could stall
};
}  // namespace

void Preload::Begin(const std::string& scene, const std::vector<std::string>& furtherPaths) {
    if (!Scenes::Exists(scene)) return;
    auto& preloading = Loop::Get().Part<Preloading>();
    preloading.preloader = std::make_unique<Preloader>(scene, furtherPaths);
    preloading.results.clear();
    preloading.scene = scene;
    preloading.arrived = false;
}
