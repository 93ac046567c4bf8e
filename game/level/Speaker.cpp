/*
 * Lets things talk in bubbles, when told to or by a hint while the hero lingers. Both ways end in
 * Speak, which makes the bubble on first use and sets the end time that OnFrame watches; an empty
 * saying means silence. All speakers share three references: nearest decides who may count the
 * hero's waiting time, talker is the last to say something other than its hint, and adviser the
 * last to give one.
 */
#include "game/level/Speaker.h"

#include <limits>
#include <map>

#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationShapes.h"
#include "engine/physics/Collider.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/ui/Text.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/hero/SpeechBubble.h"
#include "game/hero/StandingPicture.h"
#include "game/pencils/PencilFeedback.h"
#include "game/pencils/things/Interactable.h"
#include "game/playerdata/PlayerData.h"

REFLECT(Speaker) {
    FIELD(hint);
    FIELD(height);
    FIELD(hovers);
    FIELD(range);
    FIELD(patience);
    OPERATION(Say);
    OPERATION(Remind);
    OPERATION(Hush);
    OPERATION(HasToWait);
    OPERATION(JoinHero);
}

// A term may have others beside it, for whoever has the tool or pencil that it speaks of, or lacks it:
// "Things/Boulder_WithPickaxe", "Things/Dead_WithoutLeaf".
static std::string WordingOf(const std::string& term) {
    auto& player = PlayerData::Instance();
    std::map<std::string, bool> owned;
    for (ToolType tool : EnumValues<ToolType>())
        owned[ToText(tool)] = player.HasTool(tool) > LoadoutState::None;
    for (PencilType pencil : EnumValues<PencilType>())
        owned[ToText(Constants::GetDrawingType(pencil))] = player.HasPencil(pencil) > LoadoutState::None;
    // The map is sorted by name, so if several wordings exist, the first name in that order wins.
    // A tool that is not owned is looked up with "Without", and a name with no such wording is
    // passed over.
    for (auto& [name, isOwned] : owned) {
        std::string wording = Format("{0}_{1}{2}", term, isOwned ? "With" : "Without", name);
        if (Localization::Find(wording)) return wording;
    }
    return term;
}

// The colliders of the hero and of creatures are as tall as they are.
Ref<Speaker> Speaker::Of(SceneObject& figure) {
    constexpr float ABOVE_HEAD = 4;
    // A speaker that is already there keeps its own height.
    if (auto known = figure.GetComponent<Speaker>()) return known;
    auto speaker = figure.AddComponent<Speaker>();
    speaker->height = ABOVE_HEAD;
    for (auto& touch : figure.GetComponentsInChildren<Interactable>())
        if (auto collider = touch->GetComponent<Collider>()) {
            // Measured from the figure's position: a collider top 9 above it gives a height of 13,
            // and with no collider it stays 4.
            float top = collider->GetBounds().Max().y - figure.transform.Position().y;
            speaker->height = std::max(speaker->height, top + ABOVE_HEAD);
        }
    return speaker;
}

void Speaker::Say(const std::string& term, float seconds) {
    if (!term.empty() && term == saying) Nod();
    Speak(term, std::max(seconds, SecondsToRead(term)));
}

float Speaker::SecondsToRead(const std::string& term) {
    constexpr float GLANCE = 2, A_LETTER = 0.055f;
    // Measures the wording that will be shown, as variants of a term may differ in length. A size
    // of 40 gives 2 + 40 * 0.055 = 4.2 seconds.
    return GLANCE + A_LETTER * float(Localization::Get(WordingOf(term)).size());
}

void Speaker::Speak(const std::string& term, float seconds) {
    // Set before the early return, so that repeated words stay open for the new time without being
    // shown afresh.
    end = Time::Now() + seconds;
    if (term.empty() || term == saying) return;
    if (!bubble) {
        auto made = Resources::Load<Template>("Hero/SpeechBubble")->Instantiate(&object);
        made->transform.SetLocalPosition({0, height, 0});
        bubble = made->GetComponent<SpeechBubble>();
    }
    saying = term;
    isHint = term == hint;
    if (!isHint) talker = this;
    // Must come before this speaker becomes the adviser, or the other one could no longer be found
    // to be hushed.
    if (isHint && IsAnotherAdvising()) adviser->Hush();
    if (isHint) adviser = this;
    bubble->SetLocalizedText(WordingOf(term));
    bubble->Show();
}

void Speaker::Nod() {
    if (bubble && !nod.Running()) nod = Tween::Punch(&bubble->speechText->object, {0.2f, 0.2f, 0}, 0.4f);
}

void Speaker::Remind() { Say(hint, 3); }

void Speaker::Hush() {
    lingered = 0;
    if (saying.empty()) return;
    saying.clear();
    isHint = false;
    if (bubble) bubble->Hide();
}

void Speaker::Withdraw(const std::string& term) {
    if (saying == term) Hush();
}

void Speaker::OnFrame() {
    constexpr float AFTERTHOUGHT = 0.6f;
    // The hint can be changed from outside while its bubble is open; isHint still knows that the
    // old words were one.
    if (isHint && saying != hint) Hush();  // it is no longer true
    bool isFree = saying.empty() || saying == hint;
    // Speak overwrites the end, so a longer remaining time is passed on: 2.5 seconds left stay
    // 2.5, but 0.2 become 0.6. Renewed each frame while he lingers, the hint outlasts his leaving
    // by a moment.
    if (HeroLingers() && isFree) Speak(hint, std::max(AFTERTHOUGHT, end - Time::Now()));
    if (!saying.empty() && Time::Now() >= end) Hush();
}

float Speaker::DistanceToHero() const {
    auto hero = Player::instance;
    // Infinity lies outside a finite range and loses every comparison for the nearest, so a
    // speaker that cannot give hints makes room for another.
    if (hint.empty() || !IsActiveAndEnabled() || !hero || !hero->playerInControl)
        return std::numeric_limits<float>::infinity();
    return (hero->transform.Position() - transform.Position()).Length();
}

bool Speaker::SomebodyTalks() {
    // The talker stays set after it falls silent, hence the look at its words.
    return talker && !talker->saying.empty() && talker->saying != talker->hint && talker->IsSeen();
}

bool Speaker::IsAnotherAdvising() const {
    return adviser && adviser.Id() != Id() && adviser->isHint && adviser->IsSeen();
}

bool Speaker::IsSeen() const {
    return SpeechBubble::ShowsWordsOf(object, transform.PointToWorld({0, height, 0}));
}

bool Speaker::HasToWait() const {
    if (!IsSeen()) return true;
    auto hero = Player::instance;
    bool isNear = hero && Distance(hero->transform.Position(), transform.Position()) < Player::REACH;
    return SomebodyTalks() && talker.Id() != Id() && !isNear;
}

void Speaker::JoinHero() {
    constexpr float BESIDE = 11;
    auto hero = Player::instance;
    if (!hero) return;
    Vector3 feet = hero->transform.Position() - Vector3::Up * hero->walkTargetOffset;
    float column = TerrainMap::FromWorld(feet).x;
    auto isLeft = [&](Vector3 place) { return TerrainMap::FromWorld(place).x < column - BESIDE / 2; };
    // First seeks a place whose map x is more than 5.5 below the hero's. Getting the feet back
    // counts as finding none, and then either side will do.
    Vector3 place = StandingPicture::PlaceBeside(feet, BESIDE, feet, isLeft);
    if (place == feet) place = StandingPicture::PlaceBeside(feet, BESIDE, feet);
    transform.SetPosition(place);
}

bool Speaker::HeroLingers() {
    float distance = DistanceToHero();
    if (distance < range && (!nearest || distance < nearest->DistanceToHero())) nearest = this;
    if (distance >= range || nearest != Ref<Speaker>(this) || SomebodyTalks() || IsAnotherAdvising())
        lingered = 0;
    else if (!Player::instance->Moving())
        lingered += Time::Delta();
    return lingered > patience;
}

// Needs a hero in the scene. The candidate nearest to the place wins, if it is less than 60 away
// and the hero can walk up to it: with one at 20 that he cannot reach and one at 35 that he can,
// the second speaks.
void Speaker::TellWhatBars(Vector3 place) {
    constexpr float FARTHEST = 60, BESIDE = 8;
    Vector3 hero = Player::instance->transform.Position();
    Speaker* barrier = nullptr;
    float least = FARTHEST;
    for (Speaker* one : All()) {
        if (one->hint.empty() || !one->object.GetComponentInChildren<NavigationObstacle>()) continue;
        if (!one->IsActiveAndEnabled() || !one->IsSeen()) continue;
        Vector3 foot = one->transform.Position();
        float away = Distance(foot, place);
        if (away >= least) continue;
        Vector3 beside = StandingPicture::PlaceBeside(foot, BESIDE, hero);
        if (!Navigation::FindPath(hero, beside).complete) continue;
        least = away;
        barrier = one;
    }
    if (barrier) return barrier->Remind();
    PencilFeedback::HeroSays("Things/NoWay");
}
