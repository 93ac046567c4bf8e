/*
 * Chooses, performs and pays for the moth's attacks while it is Powered. BeginAction takes the
 * next attack from the queue, or has SelectPowerAttack fill an empty one, and the queue calls back
 * into Perform. An attack must finish by calling EndAttack, which charges its cost and starts the
 * next, or by leaving the state as PotSummon does; otherwise the queue stands still. When
 * curPowerLevel is spent, the moth summons icicles and then pots, and the pots lead over to
 * Absorb.
 */
#include "engine/animation/Skeleton.h"
#include "engine/animation/Tween.h"
#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "engine/physics/Collider.h"
#include "game/creatures/bosses/Hazards.h"
#include "game/creatures/bosses/moth/IceMoth.h"
#include "game/pencils/PencilEffect.h"
#include "game/pencils/things/FlowerPot.h"
#include "game/pencils/things/Health.h"

// The same number is the least power needed to choose the attack and the price paid at its end, so
// paying cannot take the power below zero.
static constexpr int AREA_FREEZE_COST = 2;

void IceMoth::InitializePowerAttackSequence() {
    currentAbsorbTarget = nullptr;  // one that came to the shrine full has never let go of it
    health->healthState = Health::HealthState::Invincible;
    Tween::Move(&object, attackSpot->transform.Position(), 1.5f);
    attacks.Add(Attack::WindBlast);
    attacks.Add(Attack::IcicleSummon);
    BeginAction();
    // BeginAction refuses while the hero draws, so it is tried again at each frame or the fight
    // would not resume.
    iceMothState.EveryFrame([this] { BeginAction(); });
}

void IceMoth::BeginAction() {
    if (CurrentState() != IceMothState::Powered || attacks.Current() || LetsHeroDraw()) return;
    if (attacks.IsEmpty()) SelectPowerAttack();
    attacks.BeginAction();
}

void IceMoth::SelectPowerAttack() {
    if (curPowerLevel.Get() < 1) {
        attacks.Add(Attack::IcicleSummon);
        attacks.Add(Attack::PotSummon);
        return;
    }
    // The roll runs from 0 to 100: up to 33 gives the ray, 34 to 66 the grenades and from 67 the
    // area freeze. With a power of 1, a roll of 80 fails the first test and gives grenades.
    int roll = Random::Range(0, 101);
    if (roll >= 67 && curPowerLevel.Get() >= AREA_FREEZE_COST) return attacks.Add(Attack::AreaFreeze);
    attacks.Add(roll > 33 ? Attack::FreezeGrenades : Attack::FreezeRay);
}

void IceMoth::Perform(Attack attack) {
    SetAnimation(animTrack_Main, "Casting", true);
    switch (attack) {
        case Attack::None: return EndAttack();
        case Attack::WindBlast: return WindBlast();
        case Attack::IcicleSummon: return IcicleSummon();
        case Attack::PotSummon: return PotSummon();
        case Attack::FreezeRay: return FreezeRay();
        case Attack::FreezeGrenades: return FreezeGrenades();
        case Attack::AreaFreeze: return AreaFreeze();
    }
}

void IceMoth::EndAttack(int cost) {
    // The cost is taken before BeginAction, so the next choice already sees what is left.
    // FinishAction must also come first, because BeginAction does nothing while an attack is
    // current.
    curPowerLevel = curPowerLevel.Get() - cost;
    attacks.FinishAction();
    if (LetsHeroDraw()) SetAnimation(animTrack_Main, "Flying", true);
    BeginAction();
}

// It also clears away the pots of the round before.
void IceMoth::WindBlast() {
    constexpr float STRENGTH = 50;
    windBlastObj->GetComponent<PencilEffect>()->effectDirection =
        windBlastObj->transform.Forward() * STRENGTH;
    // The blast grows for 1.5 seconds and shrinks for 0.5. The tween belongs to another object and
    // may outlast the moth, hence the Ref that is checked at the end.
    Tween::Sequence({Tween::Scale(windBlastObj, breathConeActiveSize, 1.5f).Ease(Ease::InCubic),
                     Tween::Scale(windBlastObj, {}, 0.5f)})
        .OnDone([moth = Ref<IceMoth>(this)] {
            if (!moth) return;
            for (auto& pot : std::exchange(moth->spawnedFlowerPots, {}))
                if (pot) pot->object.Destroy();
            moth->EndAttack();
        });
}

void IceMoth::IcicleSummon() {
    constexpr int DAMAGE = 10;
    // With the defaults, volleys of 10 fall at 3, 6 and 9 seconds, and the attack ends with the
    // third.
    Interval(3).Take(icicleVolleyCount).WhenCompleted([this] { EndAttack(); }).Subscribe(this, [this] {
        for (int count = 0; count < icicleSummonCount; count++)
            Hazards::Drop(SpawnObjectOnGrid(Hazards::AnyOf(iciclePrefabs)),
                          Blow(DAMAGE, DamageSource::Freeze), explosionPrefab);
        hazardGrid.ResetGrid();
    });
}

static FlowerList FlowerByChance() {
    // Rolls up to 50 give a Sunflower, 51 to 85 a Frostflower and 86 to 100 an Emberflower, so
    // about one pot in seven is hot from the start.
    int roll = Random::Range(0, 101);
    return roll > 85 ? FlowerList::Emberflower : roll > 50 ? FlowerList::Frostflower : FlowerList::Sunflower;
}

void IceMoth::PotSummon() {
    for (int count = 0; count < potSummonCount; count++) {
        auto summoned = SpawnObjectOnGrid(flowerPotPrefab);
        auto pot = summoned ? summoned->GetComponent<FlowerPot>() : nullptr;
        // A spawn that fails is skipped, so there may be fewer pots than potSummonCount.
        if (!pot) continue;
        pot->currentFlower = FlowerByChance();
        spawnedFlowerPots.push_back(pot);
    }
    After(3).Subscribe(this, [this] {
        hazardGrid.ResetGrid();
        Become(IceMothState::Absorb);
    });
}

void IceMoth::FreezeRay() {
    constexpr float DURATION = 5;
    Hazards::ShotsOfARay(DURATION).Subscribe(this, [this] {
        Hazards::Shoot({.prefab = Hazards::AnyOf(iceStreamObjs),
                        .blow = {iceStreamDamage, DamageSource::Freeze, deathSource, true},
                        .explosion = explosionPrefab,
                        .speed = iceStreamSpeed},
                       *shotSpot, skeletonAnimation->transform.Rotation());
    });
    // The timer shares its length with the shots, so the power is charged as the ray stops.
    After(DURATION).Subscribe(this, [this] { EndAttack(1); });
}

void IceMoth::FreezeGrenades() {
    Interval(2).Take(3).WhenCompleted([this] { EndAttack(1); }).Subscribe(this, [this] {
        Hazards::Throw({.prefab = iceGrenadePrefab,
                        .blow = {iceGrenadeDamage, DamageSource::Freeze, deathSource, true},
                        .lingers = true},
                       shotSpot->transform.Position());
    });
}

// The frost does no damage: it only freezes, once, a hero who is not in the warm.
void IceMoth::AreaFreeze() {
    Hazards::FirstColdHero(*areaFreezeObj).Subscribe(this, [this](const Ref<Collider>& hero) {
        Blow(0, DamageSource::Freeze).Hit(*hero);
    });
    Tween::Scale(areaFreezeObj, Vector3(1, 1, 1) * freezeSphereActiveRadius, areaFreezeExpandTime);
    After(areaFreezeExpandTime).Subscribe(this, [this] {
        StopAnimationTrack(animTrack_Main);
        // What is left of the growing tween is cancelled first, or both would set the scale. By
        // default the whole attack takes 6 + 3 = 9 seconds before its cost is charged.
        Tween::CancelAll(areaFreezeObj);
        Tween::Scale(areaFreezeObj, {}, areaFreezeShrinkTime);
        After(areaFreezeShrinkTime).Subscribe(this, [this] { EndAttack(AREA_FREEZE_COST); });
    });
}

Ref<SceneObject> IceMoth::SpawnObjectOnGrid(const std::shared_ptr<Template>& obj) {
    return obj ? hazardGrid.SpawnObjectOnGrid(*obj, zone) : nullptr;
}
