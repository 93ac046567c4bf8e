/*
 * Turns contacts with a thing's trigger into calls on its creature, its statistics and its state
 * machine. OnStart finds these partners and then subscribes to the contacts; Entered sorts out who
 * came, and Left undoes the hero's part. A pencil effect runs through PencilInteraction, which
 * also tells the drawing whether it was taken up or refused, while lures go through Attract.
 * Touches by hand end in Touch or Remind. The rest works out whether the hero is near enough and
 * where he should stand.
 */
#include "game/pencils/things/Interactable.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "game/creatures/Creature.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/hero/Player.h"
#include "game/hero/StandingPicture.h"
#include "game/level/Speaker.h"
#include "game/pencils/WorldDrawing.h"
#include "game/pencils/things/InteractableData.h"
#include "game/pencils/things/StatInteractables.h"

REFLECT(Interactable) {
    FIELD(fsmData);
    FIELD(creatureData);
    FIELD(statItem);
    FIELD(allowInteract);
    FIELD(toggleInteract);
    FIELD(customEventName);
    FIELD(alwaysAbleToInteract);
    FIELD(additionalRange);
    FIELD(beside);
    FIELD(interactEffect);
    FIELD(allowEffect);
    FIELD(playerIsPresent);
    OPERATION(SelectHighlight);
    OPERATION(BringHeroBeside);
}

REFLECT(WithInteractable) { OPERATION(GetInteractable); }

void Interactable::OnStart() {
    // What was assigned by hand wins over the search.
    if (!creatureData) creatureData = object.GetComponentInParent<Creature>();
    if (!statItem) statItem = object.GetComponentInParent<StatInteractables>();
    for (auto& collider : object.GetComponents<Collider>()) collider->SetTrigger(true);

    if (!fsmData) {
        // The thing is usually the parent, so that goes as a whole; an Interactable without a
        // parent removes its own object. Returning here also means that no contact is heard
        // without fsmData, on which Entered and Attract rely.
        auto whole = object.Parent() ? object.Parent() : Ref<SceneObject>(&object);
        LOG_ERROR("The Interactable of {0} has no fsmData", whole->name);
        return whole->Destroy();
    }
    auto contacts = object.GetOrAddComponent<ContactStreams>();
    contacts->TriggerEntered().Subscribe(this, [this](auto& other) { Entered(other->object); });
    contacts->TriggerLeft().Subscribe(this, [this](auto& other) { Left(other->object); });
}

// A trigger that is switched off never hears the hero leave.
void Interactable::OnDisable() {
    // If just this component is disabled while the object stays active, the flag is kept.
    if (!object.IsActive()) playerIsPresent = false;
}

void Interactable::Entered(const SceneObject& other) {
    // These checks don't exclude each other: one object with several of the components sets off
    // each matching reaction.
    if (auto effect = other.GetComponent<PencilEffect>(); effect && effect->IsActing())
        PencilInteraction(effect);
    if (other.GetComponent<LodestoneMagnetEffect>())
        Attract(Constants::LodestoneMagnetInteractionEvent, other);
    if (other.GetComponent<EggAttractionEffect>()) Attract(Constants::EggAttractionInteractionEvent, other);
    if (auto hero = other.GetComponent<Player>()) {
        playerIsPresent = true;
        hero->currentInteractables.push_back(this);
    }
}

void Interactable::Left(const SceneObject& other) {
    auto hero = other.GetComponent<Player>();
    if (!hero) return;
    playerIsPresent = false;
    auto& list = hero->currentInteractables;
    // Takes out one entry, to match the one that Entered added, and does nothing if the hero's
    // list no longer holds it.
    if (auto found = std::ranges::find(list, Ref<Interactable>(this)); found != list.end()) list.erase(found);
}

void Interactable::Attract(const char* event, const SceneObject& field) {
    auto machine = fsmData->mainFSM;
    // Without a transition from anywhere the lure is ignored before a variable or the drawing's
    // outcome is touched. A foe must also answer the event in its present state.
    if (!machine || !machine->HasGlobalTransition(event)) return;
    if (fsmData->IsFoe() && !machine->Answers(event)) return;
    machine->Set(Constants::DrawingEffectObject, field.Parent());
    using Outcome = WorldDrawing::Outcome;
    auto drawing = field.GetComponentInParent<WorldDrawing>();
    // An egg that is left open is gone before a hungry creature has come to it.
    bool isInTime = !creatureData && machine->WaitsFor(event);
    // A drawing whose outcome is LeftOpen is taken up only by a thing without a creature whose
    // machine waits for the event; with any other outcome it is marked here at once.
    if (drawing && (drawing->outcome != Outcome::LeftOpen || isInTime))
        drawing->outcome = Outcome::TakenUp;
    if (auto magnet = field.GetComponent<LodestoneMagnetEffect>())
        machine->Set(Constants::LodestoneAttractionStrength, magnet->effectStrength);
    // Sent last, so that the machine finds the object and the strength already set when it reacts.
    machine->SendEvent(event);
}

void Interactable::PencilInteraction(Ref<PencilEffect> effect) {
    if (!effect) return;
    // Both values are read before the effect gets to the creature, because the effect itself may
    // change them.
    bool isInIce = creatureData && creatureData->IsFrozen();  // and whatever it does there is hidden
    int reactionsBefore = creatureData ? creatureData->TimesReacted() : 0;
    CreaturePencilInteraction(effect);
    itemInteraction(effect);

    auto drawing = effect->worldDrawing;
    // The tint depends neither on the machine's answer nor on the creature's; white stands for no
    // tint.
    if (drawing && drawing->effectTint != PalloColors::White && fsmData->isPencilTinting)
        fsmData->ApplyTintAndEffect(drawing->effectTint, drawing->interactionEffectParticleObject,
                                    drawing->effectTime);

    // Asked before Interact, whose event may move the machine to a state that no longer answers.
    bool hasAnswer = IsAnsweredBy(effect->effectType);  // before it gives it
    bool isAccepted = fsmData->Interact(effect);
    // The count tells a fresh reaction from one already under way: 2 before and 3 after is new, 3
    // and 3 is not.
    bool reacts =
        creatureData && creatureData->IsReacting() && creatureData->TimesReacted() > reactionsBefore;
    // Being accepted is not enough: a machine may have the transition and still not answer now.
    // Such a drawing goes to refusedBy, unless the creature reacts.
    bool isAnswered = !isInIce && ((hasAnswer && isAccepted) || reacts);
    if (drawing && isAnswered) drawing->outcome = WorldDrawing::Outcome::TakenUp;
    if (drawing && !isAnswered) drawing->refusedBy.push_back(fsmData);

    bool isLeaf = effect->effectType == DrawingType::Leaf;
    // Accepted is enough here, even if the drawing counts as refused. Clearing allowEffect below
    // makes this happen once, until something sets it again.
    if (!isAccepted || !isLeaf || !interactEffect || !allowEffect) return;
    interactEffect->Instantiate(&object)->transform.SetLocalPosition({});
    allowEffect = false;
}

// Something is to be seen then. The hero takes anything, in case he burns or is frozen.
bool Interactable::IsAnsweredBy(DrawingType type) const {
    std::string_view event = Constants::GetFSMEventFromDrawingType(type);
    // Must pick the same machine as InteractableData::Interact does, or the answer would be about
    // one that never gets the event.
    auto machine = type == DrawingType::Bubble && fsmData->bubbleFSM ? fsmData->bubbleFSM : fsmData->mainFSM;
    return machine && machine->Answers(event) && !fsmData->GetComponent<Player>();
}

void Interactable::CreaturePencilInteraction(Ref<PencilEffect> effect) {
    if (!creatureData) return;
    // Called for all kinds of drawing; the switch then adds a special reaction for some. A bubble,
    // for instance, gets this call alone.
    creatureData->OnPencilEffect(effect);
    switch (effect->effectType) {
        case DrawingType::Leaf: return creatureData->LifeInteraction();
        case DrawingType::Rain: return creatureData->RainInteraction();
        case DrawingType::Ice: return creatureData->IceInteraction();
        case DrawingType::Fire: return creatureData->FireInteraction(effect);
        case DrawingType::Wind: return creatureData->WindInteraction(effect);
        case DrawingType::Storm: return creatureData->StormInteraction();
        default: return;
    }
}

void Interactable::itemInteraction(Ref<PencilEffect> effect) {
    if (statItem) statItem->PencilInteraction(effect);
}

void Interactable::Interact(Ref<ITool>) { Touch(Constants::NoToolInteractionEvent); }

void Interactable::Touch(const std::string& event) const {
    auto machine = fsmData ? fsmData->mainFSM : nullptr;
    if (!machine) return;
    // If the machine doesn't know the event, the thing says what it wants first; the event is sent
    // in either case.
    if (!machine->HasEvent(event)) Remind();
    machine->SendEvent(event);
}

// Needs both fsmData and its mainFSM to be set, as neither is checked.
bool Interactable::AnswersTouch() const {
    const StateMachine& machine = *fsmData->mainFSM;
    return machine.HasGlobalTransition(Constants::NoToolInteractionEvent) ||
           machine.HasGlobalTransition(TouchEvent()) || Voice() || fsmData->IsFoe();
}

// A speaker that is disabled or has no hint counts as none, so Remind moves on to "Called".
Ref<Speaker> Interactable::Voice() const {
    auto speaker = fsmData ? fsmData->GetComponent<Speaker>() : nullptr;
    return speaker && speaker->IsEnabled() && !speaker->hint.empty() ? speaker : nullptr;
}

// The first that works wins: teasing, then the speaker's hint, then the event.
void Interactable::Remind() const {
    if (!fsmData || fsmData->Tease()) return;
    if (auto speaker = Voice()) return speaker->Remind();
    if (auto machine = fsmData->mainFSM) machine->SendEvent("Called");
}

bool Interactable::isNear(Vector3 position, float margin) const {
    constexpr float ANOTHER_FLOOR = 6;
    if (alwaysAbleToInteract) return true;
    Vector3 way = position - transform.Position();
    float heightGap = std::abs(way.y);
    // Below 6 the height counts as part of the distance. From 6 on a creature is out of reach,
    // while a thing is measured along the ground: 10 up and 3 to the side counts as 3.
    if (heightGap >= ANOTHER_FLOOR) {
        if (creatureData) return false;
        way.y = 0;
    }
    LOG_DEBUG("Actual distance :{0}:{1}", way.Length(), heightGap);
    return way.Length() < additionalRange + margin;
}

bool Interactable::IsInReachOf(Vector3 hero) const {
    // Touching the trigger is enough, whatever the distance; the measure serves for things whose
    // trigger he is not in.
    return playerIsPresent || isNear(hero, Rararadi::REACH);
}

Vector3 Interactable::PlaceFor(Vector3 hero) const {
    constexpr float TO_SPARE = 1, HEROS_MIDDLE = 4, ACROSS = 16;
    Vector3 foot = transform.Position();
    // Places are tested at the height of the hero's middle, 4 above his feet, and with 1 less than
    // his full reach, so that he doesn't end up right at the limit.
    Vector3 place = StandingPicture::PlaceBeside(foot, beside, hero, [&](Vector3 place) {
        return isNear(place + Vector3::Up * HEROS_MIDDLE, Rararadi::REACH - TO_SPARE);
    });
    // Getting the foot itself back means that no place beside it passed.
    if (place != foot) return place;
    auto nearest = Navigation::NearestPoint(foot, Rararadi::REACH - TO_SPARE);
    // Only a complete path counts; one that ends partway would leave the hero short of the thing.
    if (nearest && Navigation::FindPath(hero, *nearest).complete) return foot;
    return StandingPicture::PlaceBeside(foot, ACROSS, hero);  // from the shore of what lies around it
}

void Interactable::BringHeroBeside() const {
    constexpr float THERE = 3, SPEED = 22;
    auto hero = Player::instance;
    if (!hero) return;
    // The hero's position lies above the ground by walkTargetOffset, while PlaceFor works with
    // feet.
    Vector3 feet = hero->transform.Position() - Vector3::Up * hero->walkTargetOffset;
    Vector3 place = PlaceFor(feet);
    float way = Distance(feet, place);
    // A hero within 3 of the place stays where he is. Otherwise the time follows from the way: 44
    // at a speed of 22 gives 2.
    if (way > THERE) hero->PM_MoveToPoint(place, way / SPEED);
}

std::string Interactable::TouchEvent() const {
    return customEventName.empty() ? Constants::NoToolInteractionEvent : customEventName;
}

Ref<Body> Interactable::GetRigidbody() {
    // Kept once found; while there is none, each call searches again.
    if (!body) body = GetComponent<Body>();
    return body;
}

// In a warm light: the grey itself would nearly blacken what is struck.
void Interactable::SelectHighlight(bool reset) {
    // Blue goes halfway from the highlight's own to full: 0.4 would become 0.7.
    const Color LIGHT{1, 0.95f, (1 + Constants::Highlight_Color.b) / 2};
    if (fsmData) fsmData->ApplyTintHighlight(reset ? Color::White : LIGHT);
}

void Interactable::InteractionTest(const Collider& other) const {
    LOG_INFO("Hit working :{0}vs{1}", other.object.name, object.name);
    if (auto parent = other.object.Parent()) LOG_INFO("ketemu parent 1{0}", parent->name);
    if (auto parent = object.Parent()) LOG_INFO("ketemu parent 2{0}", parent->name);
}

Ref<Interactable> WithInteractable::GetInteractable() {
    if (!interactable) interactable = object.GetComponentInChildren<Interactable>(true);
    return interactable;
}

Ref<Body> WithInteractable::GetRigidbody() {
    // The call to GetInteractable fills the member that is then used, so the order matters.
    return GetInteractable() ? interactable->GetRigidbody() : nullptr;
}
