#pragma once

#include <memory>

#include "game/foundation/ValidatedBehaviour.h"

class Image;
class Template;
class Text;
struct LevelProgress;

// How many of one kind of collectible the player has found: "2 / 3".
class ProgressIndicator : public ValidatedBehaviour {
public:
    Ref<Image> image;
    Ref<Text> titleText;
    int numCompleted = 0;
    std::shared_ptr<LevelProgress> progress;

    // None for a goal of no kind.
    static Ref<ProgressIndicator> Create(const Template& look, SceneObject& parent,
                                         std::shared_ptr<LevelProgress> goal);
    void SetInfo(std::shared_ptr<LevelProgress> goal);  // one of no kind destroys it
    bool AllCompleted() const;

protected:
    bool ValidateComponents(bool valid) override;
};
