#pragma once

#include <memory>

#include "engine/core/Component.h"

class Button;
class Image;
class Sprite;
class StageNode;
class StoryBookPage;
class Text;

// Presents the chosen stage beside the map, with a play button that is green once the player has got there.
class LevelUnlockButton : public Component {
public:
    Ref<Button> playButton;
    Ref<Image> playButtonBackground, playButtonIcon, stagePicture;
    Ref<Text> playButtonText, stageName, stageGoal;
    std::shared_ptr<Sprite> playImage;

    void SetStage(Ref<StoryBookPage> page, Ref<StageNode> node);
    void Refresh();

    void OnCreate() override;

private:
    Ref<StoryBookPage> storyBookPage;
    Ref<StageNode> stage;
};
