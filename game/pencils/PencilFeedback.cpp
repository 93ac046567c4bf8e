#include "game/pencils/PencilFeedback.h"

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/machines/StateMachine.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/level/Speaker.h"
#include "game/pencils/PencilKind.h"
#include "game/pencils/things/InteractableData.h"

REFLECT(PencilFeedback) {}

static constexpr float MOMENT = 0.6f, SPEAKS_FOR = 3;

void PencilFeedback::HeroSays(const std::string& term) {
    if (auto hero = Player::instance) hero->object.GetOrAddComponent<Speaker>()->Say(term, SPEAKS_FOR);
}

void PencilFeedback::WasRefusedBy(const InteractableData& thing) {
    auto speaker = thing.GetComponent<Speaker>();
    if (!unmoved && speaker && !speaker->hint.empty()) unmoved = speaker;
}

void PencilFeedback::OnStart() {
    After(MOMENT).Subscribe(this, [this] { Answer(); });
}

void PencilFeedback::Answer() {
    auto effect = GetComponent<PencilEffect>();
    auto drawing = effect ? effect->worldDrawing : nullptr;
    if (!drawing || drawing->wasTakenUp) return;
    if (unmoved) return unmoved->Remind();
    if (auto missed = JustMissed(*drawing)) return missed->Say("Things/Missed", SPEAKS_FOR);
    auto& kind = PencilKind::All().at(effect->effectType);
    if (drawing->IsDying() && kind.needs) HeroSays(kind.needs);
}

// The nearest thing that waits for this very pencil.
Ref<Speaker> PencilFeedback::JustMissed(const WorldDrawing& drawing) const {
    constexpr float MISSED_BY = 16;
    Ref<Speaker> nearest;
    float least = MISSED_BY + std::max(drawing.width, drawing.depth) * drawing.transform.LocalScale().x / 2;
    std::string_view event = Constants::GetFSMEventFromDrawingType(GetComponent<PencilEffect>()->effectType);
    for (auto& speaker : Find::All<Speaker>()) {
        auto thing = speaker->GetComponent<InteractableData>();
        if (speaker->hint.empty() || !thing || !thing->mainFSM || !thing->mainFSM->HasEvent(event)) continue;
        float distance = Distance(speaker->transform.Position(), transform.Position());
        if (distance >= least) continue;
        least = distance;
        nearest = speaker;
    }
    return nearest;
}
