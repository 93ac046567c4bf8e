#pragma once

#include <memory>
#include <string>

#include "engine/core/SceneObject.h"
#include "engine/render/Listed.h"
#include "game/hero/ITool.h"

class Body;
class Creature;
class InteractableData;
class PencilEffect;
class Speaker;
class StatInteractables;
class Template;

// Where pencils and the hero reach a thing: a trigger that passes on whatever touches it. What that does to
// the thing is up to its creature and to the machine of its InteractableData.
class Interactable : public Component, public Listed<Interactable> {
public:
    Ref<InteractableData> fsmData;    // without it the thing is removed
    Ref<Creature> creatureData;       // else the nearest above
    Ref<StatInteractables> statItem;  // likewise

    bool allowInteract = true;    // by tools
    bool toggleInteract = false;  // tools act only on a fresh press
    std::string customEventName;  // in place of "NoToolInteractionEvent"
    bool alwaysAbleToInteract = false;
    int additionalRange = 0;  // beyond the hero's reach
    float beside = 8;         // the hero stands this far from its middle

    std::shared_ptr<Template> interactEffect;  // grows out of it with the first leaf
    bool allowEffect = true;
    bool playerIsPresent = false;

    bool isNear(Vector3 position, float margin) const;
    bool IsInReachOf(Vector3 hero) const;
    Vector3 PlaceFor(Vector3 hero) const;  // where the hero stands to deal with it
    std::string TouchEvent() const;        // of a bare hand, or a tool that does not fit
    virtual bool AnswersTouch() const;     // its machine does, or it says what it wants
    void Remind() const;                   // it says so, also from afar; a figure that talks is "Called"
    Ref<Body> GetRigidbody();
    void BringHeroBeside() const;  // as a scene begins, so that neither hides the other
    void SelectHighlight(bool reset);
    void InteractionTest(const Collider& other) const;  // tells the console who met whom

    virtual bool CanInteract(Ref<ITool> tool) const { return false; }
    virtual void Interact(Ref<ITool> tool);  // the tool may be none

    void PencilInteraction(Ref<PencilEffect> effect);
    virtual void CreaturePencilInteraction(Ref<PencilEffect> effect);
    virtual void itemInteraction(Ref<PencilEffect> effect);

    void OnCreate() override { playerIsPresent = false; }
    void OnStart() override;
    void OnDisable() override;

protected:
    void Touch(const std::string& event) const;

private:
    Ref<Speaker> Voice() const;  // of a thing that wants something
    void Entered(const SceneObject& other);
    void Left(const SceneObject& other);
    void Attract(const char* event, const SceneObject& field);
    bool IsAnsweredBy(DrawingType type) const;

    Ref<Body> body;
};

// A behaviour that has an Interactable on its object or below it.
class WithInteractable : public Component {
public:
    Ref<Interactable> GetInteractable();
    Ref<Body> GetRigidbody();  // the interactable's

    void OnCreate() override { GetInteractable(); }

private:
    Ref<Interactable> interactable;
};
