/*
 * Draws pencil strokes the way a player does: places on the ground become screen positions, which
 * go through Input to the drawing manager. Draw starts a drawing and plays one whole touch but
 * leaves the drawing current; Done completes it, and Cast does both. Time passes only in Pass,
 * which steps the loop that Loop::Get() gives, so that loop has to exist before this is
 * constructed.
 */
#pragma once

#include "engine/core/Loop.h"
#include "engine/core/Template.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/hero/Inputs.h"
#include "game/pencils/PencilKind.h"

// The least on which pencils work: flat ground, the level's camera with its canvas, and a finger. Places are
// given as the player sees them: units to the right and away from the middle of the screen.
class DrawingGround {
public:
    using Way = std::vector<Vector2>;

    const Vector3 middle;
    Ref<SceneObject> camera = Resources::Load<Template>("Prefabs/StillCamera")->Instantiate();
    // Relies on the order of declaration: the camera above has to exist already. What is kept is
    // the prefab's first child, whose layer and rotation are set below.
    Ref<SceneObject> canvas = Resources::Load<Template>("Prefabs/DrawCanvas")->Instantiate(camera)->Child(0);
    Ref<SceneObject> ground = SceneObject::Create("Ground");
    Ref<DrawingManager> manager = SceneObject::Create("Manager")->AddComponent<DrawingManager>();

    explicit DrawingGround(Vector3 middle = {}) : middle(middle) {
        camera->transform.Translate(middle);
        SceneObject::Create("Inputs")->AddComponent<Inputs>();
        ground->layer = LayerConstants::Terrain;
        // The box is 2 high, so with its centre one unit down its top lies level with the middle.
        ground->transform.SetPosition(middle + Vector3::Down);
        ground->AddComponent<BoxCollider>()->SetSize({400, 2, 400});
        for (int layer = 0; layer < 32; layer++) Physics::SetLayersTouch(canvas->layer, layer, false);
        Pass(0.02f);
    }

    static void Pass(float seconds) {
        // Starting at half a step keeps rounding from adding or losing one: 0.02 gives one step,
        // 0.04 two and 0.1 five.
        for (float time = 0.01f; time < seconds; time += 0.02f) Loop::Get().Step(0.02f);
    }
    Vector3 At(Vector2 place) const {
        return middle + Quaternion::Euler(0, 50, 0) * Vector3(place.x, 0, place.y);
    }
    Ref<SceneObject> Put(const char* path, Vector2 place) const {
        return Resources::Load<Template>(path)->Instantiate(At(place));
    }
    static Way Straight(Vector2 from, Vector2 to, int steps = 30) {
        Way way;
        // Both ends are included, so 30 steps give 31 places. At least one step is needed, as the
        // share is divided by their number.
        for (int i = 0; i <= steps; i++) way.push_back(Lerp(from, to, float(i) / float(steps)));
        return way;
    }
    // It winds inwards a little and out again, so that more than one turn crosses itself.
    static Way Round(Vector2 center, float radius, float turns = 1.15f, int steps = 50) {
        Way way;
        for (int i = 0; i <= steps; i++) {
            float share = float(i) / float(steps), angle = 2 * PI * turns * share;
            // The distance is 1.075 times the radius at both ends and exactly the radius halfway.
            // At the default 1.15 turns the last 54 degrees pass over the beginning again.
            float out = radius * (1 + 0.3f * (share - 0.5f) * (share - 0.5f));
            way.push_back(center + Vector2{std::sin(angle), 1.6f * std::cos(angle)} * out);
        }
        return way;
    }

    Ref<WorldDrawing> Draw(DrawingType pencil, const Way& way) {
        manager->StartWorldDrawing(pencil);
        canvas->transform.SetLocalRotation(
            Quaternion::Euler(float(PencilKind::All().at(pencil).drawMode), 0, -180));
        Pass(0.02f);
        auto touch = [&](Input::Happening::Kind kind, Vector2 place) {
            Input::Feed(
                {.kind = kind, .position = camera->GetComponent<Camera>()->WorldToScreen(At(place)).XY()});
        };
        touch(Input::Happening::TouchDown, way.front());
        Pass(0.02f);
        // No frame passes between the moves, so the whole way arrives in a single step. The way
        // must not be empty, because its front and back are used.
        for (Vector2 place : way) touch(Input::Happening::TouchMove, place);
        Pass(0.02f);
        touch(Input::Happening::TouchUp, way.back());
        Pass(0.04f);
        return static_cast<WorldDrawing*>(manager->currentDrawing.Get());
    }
    void Done() {
        manager->CompleteCurrentDrawing();
        Pass(0.1f);
    }
    template <class T = WorldDrawing>
    Ref<T> Cast(DrawingType pencil, const Way& way) {
        // The cast is unchecked: T has to be the class that this pencil really makes. The drawing
        // is taken before Done, while it is still the manager's current one.
        Ref<T> drawing = static_cast<T*>(Draw(pencil, way).Get());
        Done();
        return drawing;
    }
};
