/*
 * Fades the cut-outs and skeletons below an object while one of the cut-outs stands before the
 * hero, and brings them back afterwards. Each late frame HidesHero helps to choose the goal,
 * strength moves a step towards it, and that one value becomes the alpha of them all.
 */
#include "game/hero/ShowsHero.h"

#include <algorithm>
#include <array>

#include "engine/animation/Skeleton.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/terrain/Cutout.h"
#include "game/drawing/DrawingManager.h"
#include "game/hero/Player.h"

REFLECT(ShowsHero) {
    FIELD(whileDrawing);
    FIELD(pale);
}

void ShowsHero::OnLateFrame() {
    constexpr float SECONDS = 0.3f;
    bool isPale = HidesHero() || (whileDrawing && DrawingManager::IsPencilInUse());
    // At rest at full strength there is nothing to search for or to write.
    if (!isPale && strength == 1) return;
    // A whole unit takes 0.3 seconds, so the way from 1 down to 0.35 takes about 0.2.
    float step = Time::RealDelta() / SECONDS;
    strength = isPale ? std::max(strength - step, pale) : std::min(strength + step, 1.0f);
    for (auto& drawing : object.GetComponentsInChildren<Cutout>()) drawing->color.a = strength;
    for (auto& figure : object.GetComponentsInChildren<Skeleton>())
        figure->SetColor(WithAlpha(figure->GetColor(), strength));
}

// His feet, his middle or his head.
bool ShowsHero::HidesHero() const {
    constexpr float HALF_HIS_HEIGHT = 3;
    auto hero = Player::instance;
    auto camera = Camera::Main();
    if (!hero || !camera) return false;
    Vector3 middle = hero->transform.Position();
    // What is farther from the camera than he is cannot hide him, so no rays are needed.
    if (camera->WorldToScreen(middle).z < camera->WorldToScreen(transform.Position()).z) return false;
    auto drawings = object.GetComponentsInChildren<Cutout>();
    return std::ranges::any_of(std::array{-HALF_HIS_HEIGHT, 0.0f, HALF_HIS_HEIGHT}, [&](float height) {
        Vector3 place = camera->WorldToScreen(middle + Vector3::Up * height);
        Ray ray = camera->ScreenToRay(place.XY());
        return std::ranges::any_of(drawings,
                                   [&](auto& drawing) { return !drawing->lies && drawing->IsMetBy(ray); });
    });
}
