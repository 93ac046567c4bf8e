/*
 * Exposes a creature's settings, state and callable methods by name to templates and state
 * machines. Fields are listed as the members themselves, behaviorState goes through a getter and a
 * setter, and operations are methods a machine can call. The entries spell the members as the
 * class does, so a renamed member must be renamed here too.
 */
#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "game/creatures/Creature.h"
#include "game/level/collectibles/RewardSpawner.h"
#include "game/pencils/PencilEffect.h"
#include "game/pencils/things/Health.h"
#include "game/pencils/things/InteractableData.h"

// What templates set, and what machines call.
REFLECT(Creature) {
    BASE(CreatureAudio);
    FIELD(creatureID);
    FIELD(creatureType);
    FIELD(health);
    FIELD(interactableData);
    FIELD(rewardSpawner);
    FIELD(creatureFSM);
    FIELD(skeletonAnimation);
    FIELD(interactableObj);
    FIELD(creatureMaterial);
    // Doubles as a distance: its numeric value is the awareness radius when awarenessRange is zero
    // or less.
    FIELD(awarenessState);
    FIELD(awarenessRange);
    // The order matters: CheckAttackTarget tries the tags from first to last and stops at the
    // first that has something near.
    FIELD(tagsToChase);
    FIELD(tagsToRunFrom);
    FIELD(currentTarget);
    FIELD(patrolPath);
    FIELD(moveSpeed);
    FIELD(chaseSpeed);
    // A chase counts as too long beyond the whole part of this value, and half of it is the
    // distance that counts as close to home.
    FIELD(chaseRange);
    // How near a corner of a route must be before NextCorner moves on to the next one.
    FIELD(returnThreshold);
    FIELD(usesNavigation);
    FIELD(attackRange);
    FIELD(attackDelay);
    FIELD(damageAmount);
    FIELD(knockbackAmount);
    FIELD(damageType);
    FIELD(deathTime);
    FIELD(deathEffectPrefab);
    FIELD(burstAmount);
    FIELD(recentMorphTime);
    // Each customize flag switches off the built-in reaction, leaving it to a machine. StunEffect
    // and DizzyEffect do not test these flags, so a machine can still call them directly.
    FIELD(customizeWindInteraction);
    FIELD(customizeStormInteraction);
    FIELD(customizeIceInteraction);
    FIELD(customizeRainInteraction);
    FIELD(customizeFireInteraction);
    FIELD(customizeCorruptionInteraction);
    FIELD(customizeLifeInteraction);
    FIELD(iceBlockPrefab);
    FIELD(stormStunEffectPrefab);
    // When unset, it is filled from stormStunEffectPrefab at the first DizzyEffect.
    FIELD(dizzyEffectPrefab);
    FIELD(fleeEffectPrefab);
    FIELD(fireEffectPrefab);
    FIELD(stunYOffset);
    FIELD(windInteractionForce);
    FIELD(dizzyDuration);
    FIELD(corruptionDamage);
    FIELD(enviroFireDamage);
    FIELD(flickerMaxCount);
    FIELD(flickerDelay);
    FIELD(ambientAnimation);
    FIELD(idleAnimation);
    FIELD(walkAnimation);
    FIELD(chargeAnimation);
    FIELD(attackAnimation);
    FIELD(fleeAnimation);
    FIELD(hitAnimation);
    FIELD(deathAnimation);
    FIELD(morphFromAnimation);
    FIELD(morphToAnimation);
    FIELD(animEvent_Attack);
    FIELD(animTrack_Hit);
    FIELD(animTrack_Regular);
    FIELD(animTrack_Ambient);
    PROPERTY(behaviorState, GetBehavior, SetBehavior);
    FIELD(playMakerOverride);
    FIELD(enableActions);
    FIELD(inWater);
    // While this is true, EnviroFireEnterInteraction returns at once, so setting it from outside
    // keeps a new fire from starting.
    FIELD(InEnviroFireVolume);
    OPERATION(IsDyingOrDead);
    OPERATION(ChangeBehaviorFromPlayMaker);
    OPERATION(TakePlayMakerControl);
    OPERATION(ReleasePlayMakerControl);
    OPERATION(TakeControl);
    OPERATION(ReturnControl);
    OPERATION(ChangeAwarenessFromPlayMaker);
    OPERATION(Hurt);
    OPERATION(Die);
    OPERATION(OnActionComplete);
    OPERATION(AddObjectInRadius);
    OPERATION(RemoveObjectInRadius);
    OPERATION(SetCurrentTarget);
    OPERATION(SetCurrentTargetPosition);
    OPERATION(SetHomePosition);
    OPERATION(ReturnHomePosition);
    OPERATION(SetFacingDirection);
    OPERATION(SetAnimation);
    OPERATION(SetSkin);
    OPERATION(MorphCreature);
    OPERATION(WindInteraction);
    OPERATION(StormInteraction);
    OPERATION(LifeInteraction);
    OPERATION(IceInteraction);
    OPERATION(FireInteraction);
    OPERATION(RainInteraction);
    OPERATION(StunEffect);
    OPERATION(DizzyEffect);
    OPERATION(FireObjInteraction);
    OPERATION(EnviroFireEnterInteraction);
    OPERATION(EnviroFireExitInteraction);
    OPERATION(DamagedInteraction);
}
