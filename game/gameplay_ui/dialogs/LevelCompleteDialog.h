#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Image;
class ProgressIndicator;
class Template;
class Text;
struct LevelProgress;

// Names the stage that was finished, counts what was found in it, and gives the stars for that.
class LevelCompleteDialog : public Component {
public:
    std::shared_ptr<Template> progressTemplate;
    Ref<Text> levelHeader, levelText, stageHeader, stageText;
    Ref<SceneObject> layout;  // takes the indicators
    std::vector<Ref<Image>> stars;
    Color starColored = Color::White, starGrey = Color::Clear;
    int starsToFill = 0;

    void OnCreate() override;
    void OnStart() override;

    void SetLevelInfo();
    void SetupProgressIndicators();
    void SetupProgressIndicator(const LevelProgress& progress);
    void SetStars();

private:
    Routine RecordStars();
    int StarsEarned() const;

    std::vector<Ref<ProgressIndicator>> progressIndicators;
    int level = 0, stage = 0;
};
