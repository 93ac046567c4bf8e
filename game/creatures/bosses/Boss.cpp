/*
 * Gives bosses their shared handling of the skeleton and their bearings on the hero. Turning and
 * stopping a track test for the skeleton here, while SetAnimation hands it on untested to
 * Utilities, along with the boss's name in the log.
 */
#include "game/creatures/bosses/Boss.h"

#include "engine/animation/Skeleton.h"
#include "engine/core/Reflection.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Utilities.h"
#include "game/hero/Player.h"

REFLECT(Boss) {
    FIELD(skeletonAnimation);
    OPERATION(SetAnimation);
    OPERATION(StopAnimationTrack);
    OPERATION(LetsHeroDraw);
}

Boss::Boss(std::string nameInLog, std::string deathSource)
    : deathSource(std::move(deathSource)), nameInLog(std::move(nameInLog)) {}

void Boss::SetAnimation(int track, std::string name, bool loop) {
    Utilities::SetAnimation(skeletonAnimation, nameInLog, track, name, loop);
}

void Boss::StopAnimationTrack(int track) {
    if (skeletonAnimation) skeletonAnimation->Clear(track);
}

bool Boss::LetsHeroDraw() { return DrawingManager::IsPencilInUse(); }

void Boss::Face(Vector3 target) {
    if (!skeletonAnimation) return;
    // The dot product is negative when the target lies on the side away from the boss's right, and
    // only then is the figure mirrored.
    skeletonAnimation->SetMirrored(Dot(target - transform.Position(), transform.Right()) < 0);
}

void Boss::FaceHero() {
    if (auto hero = Player::instance) Face(hero->transform.Position());
}

// Zero without a hero, so test for that before taking it as a direction.
Vector3 Boss::WayToHero() const {
    if (!Player::instance) return {};
    return (Player::instance->transform.Position() - transform.Position()).Normalized();
}
