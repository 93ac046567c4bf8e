/*
 * Puts the land's template under this object when it is created, falling back on the village where
 * the scene has no template file of its own.
 */
#include "game/gameplay_ui/StageLand.h"

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "game/appflow/TransitionControl.h"

REFLECT(StageLand) {}

std::string StageLand::TemplateOf(const std::string& scene) {
    std::string own = "Interface/Lands/" + scene;
    return Resources::Exists(own + ".json") ? own : "Interface/Lands/Village";
}

void StageLand::OnCreate() {
    // A pending scene name outranks the active scene, which would still be the one being left.
    bool isOnTheWay = !NextScene::nextScene.empty();
    auto land =
        Resources::Load<Template>(TemplateOf(isOnTheWay ? NextScene::nextScene : Scenes::Active().name));
    if (land) land->Instantiate(&object);
}
