#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/Tween.h"
#include "engine/core/SceneObject.h"
#include "game/foundation/DrawingTypes.h"

class Health;
class PencilEffect;
class StateMachine;
class Template;

// The side of a thing that answers: it turns a pencil's effect into an event of the thing's machine, such as
// "RainInteractionEvent", and tints the thing when it is picked, drawn on or hit with the wrong tool.
//
// The machine takes such events in "anywhere", and finds what came in its variables "drawingObject",
// "drawingEffectObject" and "drawingEffect", if it has them.
class InteractableData : public Component {
public:
    // Of what is struck. Pure red would paint over all that is not red itself, also a face.
    static constexpr Color STRUCK_TINT{1, 0.55f, 0.5f};

    Ref<StateMachine> mainFSM;    // else the first on the object that is not from a template
    Ref<StateMachine> bubbleFSM;  // takes the bubbles, if there is one
    Ref<Health> health;           // else the object's
    std::string InteractableLocalizationId;
    bool isPuzzleObject = false;  // flashes at a wrong tool
    bool isPencilTinting = true;
    std::vector<Ref<SceneObject>> objectsToTint;  // each with a cut-out, a sprite, a skeleton or a mesh
    std::vector<Ref<SceneObject>> switchObjectsToTint;

    // Whether it was delivered. Effects of one kind that arrive together count once.
    bool Interact(Ref<PencilEffect> effect);
    void BubbleInteract(Ref<PencilEffect> effect);
    bool CheckInteractRequirements();

    // A foe: its machine knows "Teased", and has words for every moment in which it is hit or drawn on in
    // vain.
    bool IsFoe() const;
    bool CanBeTeased() const;                // it has words now
    bool Tease() const;                      // likewise
    bool IsSeenAlong(const Ray& ray) const;  // one of its drawings is

    void ApplyTintHighlight(Color tint);
    void ApplyTintAndEffect(Color tint, std::shared_ptr<Template> particles, float duration);
    void ApplyWrongPuzzleObjectHighlighting();

    void OnCreate() override;
    void OnStart() override;

private:
    void ForgetInteractionsSoon();
    void FadeTo(Color tint, float seconds);
    std::vector<Ref<SceneObject>> SpawnForEachTinted(const std::shared_ptr<Template>& effect, float seconds);
    Routine Flash();

    std::vector<DrawingType> interactionsThisFrame;
    std::vector<Ref<Component>> tinted;
    std::vector<Tween> fades;
    Subscription tintEnd;
    RoutineHandle flash;
    float nextFlash = 0;  // game time
};
