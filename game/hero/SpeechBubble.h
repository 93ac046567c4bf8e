#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/SceneObject.h"

class AnimatedElement;
class Camera;
class Image;
class Rectangle;
class Text;

// Words above somebody's head: the template "Hero/SpeechBubble", as a child of whoever speaks. Where the
// screen ends too soon above the speaker, the bubble goes beside or below, and never onto the face. It steps
// aside for the hero at work, for whoever else speaks, and for words that were there before. Nobody is heard
// from off the screen.
class SpeechBubble : public Component {
public:
    Ref<Text> speechText;
    Ref<Image> background;
    Ref<Rectangle> tail;
    Ref<AnimatedElement> uiElement;
    bool fixedSizeUI = true;  // the same size on the screen at any distance
    bool autoPositionInsideScreen = false;
    float initialDist = 0.003f;  // its scale for each unit from the camera

    // A term that has no text is shown as it is.
    void SetLocalizedText(std::string term);
    void SetLocalizedText(std::string term, std::string name);
    void SetLocalizedText(std::string term, std::vector<std::string> arguments);
    void SetLocalizedTextWithPlayerName(std::string term);
    void SetLocalizedTextWithRararadiName(std::string term, std::string defaultValue);
    void SetText(std::string text);
    void Show();
    void Hide();
    void FlipHorizontal();
    void RefreshLocalization();

    // In shares of the screen; empty while there is nothing to see.
    Rect Paper() const { return paper; }
    Rect SpeakerSeen() const { return speakerSeen; }

    void OnCreate() override;
    void OnStart() override;
    void OnLateFrame() override;
    void OnDisable() override;

private:
    enum class Side { Above, Left, Right, Below };

    void FitToWords();
    void KeepSize(const Camera& camera);
    void KeepInsideScreen(const Camera& camera);
    Vector2 WayToFreePlace(Rect wanted) const;
    void Vanish();
    void KeepOffSpeaker(const Camera& camera, Vector3 speaker);
    Rect PaperOn(Side wanted, Vector2 feet) const;
    float StepAside(Rect paper, Rect work, float moved) const;
    float TailEnd() const;
    void PointTail(float aside);  // in widths of the paper, to the right of its usual place

    std::function<void()> retranslate;
    Vector3 initialLocalPosition;
    Side side = Side::Above;

    static inline std::vector<Ref<SpeechBubble>> shown;  // the first to speak is the first
    Rect paper, speakerSeen;
    Vector2 aside;  // from its usual place
};
