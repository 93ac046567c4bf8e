/*
 * Builds a small counter with a goal's picture and the finds so far against the number wanted.
 * Create makes it from a template and passes the goal to SetInfo, which reads the player's count
 * once, so a later find shows only after another SetInfo.
 */
#include "game/menus/bookshelf/ProgressIndicator.h"

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/LevelProgress.h"
#include "game/playerdata/PlayerData.h"

REFLECT(ProgressIndicator) {
    FIELD(image);
    FIELD(titleText);
}

Ref<ProgressIndicator> ProgressIndicator::Create(const Template& look, SceneObject& parent,
                                                 std::shared_ptr<LevelProgress> goal) {
    // Refused before anything is instantiated, since SetInfo would destroy the new object for such
    // a goal.
    if (!goal || goal->type == ProgressType::None) return nullptr;
    auto made = look.Instantiate(&parent);
    auto indicator = made->GetComponent<ProgressIndicator>();
    if (!indicator) {
        ChannelLogger::LogChannel("info", LogSeverity::Error,
                                  "ProgressIndicator is not set on progressPrefab in {0}", parent.name);
        // The copy already hangs under the parent and would stay there as an empty entry.
        made->Destroy();
        return nullptr;
    }
    indicator->SetInfo(std::move(goal));
    return indicator;
}

bool ProgressIndicator::ValidateComponents(bool valid) {
    valid &= IsSet(image, "image");
    valid &= IsSet(titleText, "text");
    return valid;
}

void ProgressIndicator::SetInfo(std::shared_ptr<LevelProgress> goal) {
    if (!goal || goal->type == ProgressType::None) return object.Destroy();
    progress = std::move(goal);
    object.name = "ProgressIndicator_" + ToText(progress->type);
    numCompleted = PlayerData::Instance().GetPlayerLevelProgress(progress.get());
    if (image) image->sprite = progress->sprite;
    if (titleText) titleText->text = Format("{0} / {1}", numCompleted, progress->numberToFind);
}

// Without a goal nothing is left to find, which counts as complete; 3 of 3 does too, 2 of 3 does
// not.
bool ProgressIndicator::AllCompleted() const { return !progress || numCompleted >= progress->numberToFind; }
