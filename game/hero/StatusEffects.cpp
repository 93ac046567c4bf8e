/*
 * Begins, ticks and ends the effects that linger on the hero. CheckForStatusEffect makes a source
 * current, Begin starts its timer and look, Tick does the damage, and Finish clears up, whether
 * the timer ran out or EndDamageSource cut it short. What differs between sources stands in one
 * table. The ground is handled apart: OnStart follows the hero's volumes and hurts him on a timer
 * of its own. Both sides write hero->speedMod, so a change to one must reckon with the other.
 */
#include "game/hero/StatusEffects.h"

#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/foundation/VORK2ResourceManager.h"
#include "game/hero/Player.h"
#include "game/hero/RararadiDrawing.h"

REFLECT(StatusEffects) {}

namespace {

constexpr float SPEED_IN_CORRUPTION = 0.35f, SPEED_ON_ICE = 0.75f;
constexpr int HAZARD_DAMAGE = 10;  // a second
constexpr float LOOK_LINGERS = 2.5f;

// One row of the table. The whole harm is ticks times damage: Fire asks for 3 x 2 = 6 over three
// seconds, Corruption for 4 x 5 = 20 over four.
struct Status {
    int ticks = 1;
    float period = 1;
    int damage = 0;  // of a tick; one that does none holds the hero still
    // The effect that this one puts out. Generic stands for none, since its slot never gets a
    // timer.
    DamageSource ends = DamageSource::Generic;
    std::shared_ptr<Template> VORK2ResourceManager::*look = nullptr;
    Color wash;
    std::optional<AudioReference> loop = {}, lastSound = {};
};

// clang-format off
const Status& StatusOf(DamageSource source) {
    using enum DamageSource;
    using enum AudioReference;
    using Looks = VORK2ResourceManager;
    // Looked up with at(), which throws for a source that has no row, so a new effect needs one
    // here. The row of Generic is what SetCurrent uses to clear the wash and the loop.
    static const std::map<DamageSource, Status> STATUSES{
        {Generic,    {0, 0, 0, Generic, nullptr,                  Color::Clear}},
        {Fire,       {3, 1, 2, Freeze,  &Looks::fireEffect,       WithAlpha(PalloColors::DamageRed, 0.3f),    PlayerOnFirePlay, PlayerOnFireStop}},
        {Poison,     {5, 1, 1, Generic, &Looks::poisonEffect,     WithAlpha(PalloColors::Green, 0.45f),       PlayerPoisoned,   PlayerPoisonedEnd}},
        {Freeze,     {1, 2, 0, Fire,    &Looks::freezeEffect,     WithAlpha(PalloColors::BlizzardBlue, 0.5f)}},
        {Storm,      {1, 2, 0, Fire,    &Looks::stormEffect,      WithAlpha(PalloColors::Yellow, 0.5f)}},
        {Corruption, {4, 1, 5, Generic, &Looks::corruptionEffect, WithAlpha(PalloColors::Purple, 0.45f),      PlayerCorrupted,  PlayerCorruptedEnd}}};
    return STATUSES.at(source);
}
// clang-format on

Ref<SceneObject> MakeLook(DamageSource source, SceneObject& hero) {
    // The row names a member of the resource manager, which is read here. Not to be called for
    // Generic, whose member pointer is null.
    auto looks = VORK2ResourceManager::Instance();
    auto look = looks ? (*looks).*StatusOf(source).look : nullptr;
    return look ? look->Instantiate(&hero) : nullptr;
}

// Its last particles fly on; all else goes at once.
void FadeLook(Ref<SceneObject>& look) {
    if (!look) return;
    for (auto& renderer : look->GetComponentsInChildren<Renderer>()) {
        if (auto* particles = dynamic_cast<ParticleSystem*>(renderer.Get()))
            particles->Stop();
        else
            renderer->SetEnabled(false);
    }
    // The caller's reference is emptied at once, so an effect that begins again during these 2.5
    // seconds gets a look of its own.
    look->DestroyAfter(LOOK_LINGERS);
    look = nullptr;
}

}  // namespace

void StatusEffects::OnCreate() { hero = GetComponent<Player>(); }

void StatusEffects::OnStart() {
    hero->InCorruptionVolume.Combine(hero->InCorruptionNegateVolume).Subscribe(this, [this](auto& in) {
        hero->TakingCorruptionDamage = in.first && !in.second;
    });
    hero->TakingCorruptionDamage.Subscribe(this, [this](bool stands) { StandInCorruption(stands); });
    hero->InIceVolume.Subscribe(this, [this](bool onIce) { hero->speedMod = onIce ? SPEED_ON_ICE : 1; });
    // One timer for both hazards reads the flags at each beat, so a step in and out between two
    // beats costs nothing. The pool hurts as Generic, which CheckForStatusEffect turns away; lava
    // hurts as Fire, which it accepts.
    Interval(1).Subscribe(this, [this] {
        auto cause = [](const char* what) { return Format(Constants::DeathSource_Obstacle, what); };
        if (hero->TakingCorruptionDamage)
            hero->Hurt(HAZARD_DAMAGE, DamageSource::Generic, cause("Corruption"));
        if (hero->TakingLavaDamage) hero->Hurt(HAZARD_DAMAGE, DamageSource::Fire, cause("Fire"));
    });
}

void StatusEffects::StandInCorruption(bool stands) {
    hero->speedMod = stands ? SPEED_IN_CORRUPTION : 1;
    // The old look goes first, so that there is one at most.
    FadeLook(corruptionPoolLook);
    if (stands) corruptionPoolLook = MakeLook(DamageSource::Corruption, object);
}

// Whoever was just held in a row of shots may step out of it.
bool StatusEffects::MayStepAside() const {
    constexpr float LONG_ENOUGH = 1.2f;
    return Time::Now() < heldUntil + LONG_ENOUGH;
}

void StatusEffects::CheckForStatusEffect(DamageSource source, bool isShot) {
    if (source == current || source == DamageSource::Generic || source == DamageSource::MAX) return;
    // Freed from ice at 10.0, he cannot be held by another shot before 11.2. Shots that do damage,
    // and holds that come from no shot, are let through.
    if (isShot && StatusOf(source).damage == 0 && MayStepAside()) return;
    // This ends the older effect's sound and wash, not its timer: it ticks on unobserved unless
    // the new one puts it out.
    EndIfCurrent(current);
    SetCurrent(source);
    Begin(source);
    EndDamageSource(StatusOf(source).ends);  // last, so that control does not come back in between
}

void StatusEffects::Begin(DamageSource source) {
    const Status& status = StatusOf(source);
    Slot& slot = SlotOf(source);
    // An effect still running behind the current one starts its count over, and keeps the look and
    // holder it has.
    slot.ticks.Dispose();
    if (!slot.look) slot.look = MakeLook(source, object);
    if (status.damage == 0) {
        if (!slot.holder) slot.holder = SceneObject::Create(ToText(source), &object);
        hero->DisableControl(slot.holder);
    }
    // Fire ticks after 1, 2 and 3 seconds and then finishes. Freeze has a single tick after 2
    // seconds, which does nothing; its completion is what frees the hero.
    slot.ticks = Interval(status.period)
                     .Take(status.ticks)
                     .WhenCompleted([this, source] { Finish(source); })
                     .Subscribe(this, [this, source] { Tick(source); });
}

void StatusEffects::Tick(DamageSource source) {
    int damage = StatusOf(source).damage;
    if (damage == 0) return;
    bool corrupts = source == DamageSource::Corruption;
    // Set at each tick, because leaving a pool or ice may have put it back to 1 meanwhile.
    if (corrupts) hero->speedMod = SPEED_IN_CORRUPTION;
    // Corruption kills in its own way; but a tick of it must not begin it anew.
    hero->Hurt(damage, corrupts && current == source ? source : DamageSource::Generic,
               Format(Constants::DeathSource_DOT, source));
}

void StatusEffects::Finish(DamageSource source) {
    Slot& slot = SlotOf(source);
    FadeLook(slot.look);
    EndIfCurrent(source);
    // In a pool he stays slow; StandInCorruption restores his speed when he leaves it.
    if (source == DamageSource::Corruption && !hero->TakingCorruptionDamage) hero->speedMod = 1;
    if (auto holder = std::exchange(slot.holder, nullptr)) {
        heldUntil = Time::Now();
        hero->EnableControl(holder);
        holder->Destroy();
    }
}

void StatusEffects::EndDamageSource(DamageSource source) {
    if (source == DamageSource::MAX || !SlotOf(source).ticks) return;
    // A disposed timer does not complete, so Finish has to be called by hand.
    SlotOf(source).ticks.Dispose();
    Finish(source);
}

void StatusEffects::StopPreviousStatusEffects() {
    // With Generic current from the start, EndIfCurrent finds no match in each Finish, and so no
    // last sound is played.
    SetCurrent(DamageSource::Generic);
    for (size_t source = 0; source < slots.size(); source++) EndDamageSource(DamageSource(source));
    FadeLook(corruptionPoolLook);
}

void StatusEffects::EndIfCurrent(DamageSource source) {
    if (source != current) return;
    if (auto last = StatusOf(source).lastSound) PlaySoundAt(*last, &object);
    // An older effect does not become current again. With Poison begun at 0 and Fire at 1, Fire
    // finishes at 4, and the last tick of Poison at 5 comes without wash or loop.
    SetCurrent(DamageSource::Generic);
}

void StatusEffects::SetCurrent(DamageSource source) {
    current = source;
    const Status& status = StatusOf(source);
    if (auto drawing = hero->CurrentRararadiDrawing()) drawing->SetStatusColor(status.wash);
    sound.Stop();
    sound.Release();
    auto sounds = FMODController::Instance();
    sound = sounds && status.loop ? sounds->PlayAndAttach(*status.loop, &object, hero->rigidbody)
                                  : EventInstance();
}
