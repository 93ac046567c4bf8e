#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/hero/SpeechPlace.h"

class AnimatedElement;
class Camera;
class FiguresInView;
class Image;
class Rectangle;
class Text;

// Words beside somebody: the template "Hero/SpeechBubble", as a child of whoever speaks. They are always seen
// whole, and step aside for the hero at work, the display and whoever spoke before. Nobody is heard from off
// the screen, or from under a dialog.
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

    // Enough is seen of whoever speaks, with his head there, that his words are shown.
    static bool ShowsWordsOf(const SceneObject& speaker, Vector3 head);

    // In pixels of the screen; empty while there is nothing to see.
    Rect Paper() const { return paper; }
    Rect SpeakerSeen() const { return speakerSeen; }

    void OnCreate() override;
    void OnStart() override;
    void OnLateFrame() override;
    void OnDisable() override;

private:
    void FitToWords();
    void KeepSize(const Camera& camera);
    bool IsHeros() const;
    void KeepInsideScreen(const Camera& camera);
    std::vector<SpeechPlace::Sight> WhatElseIsSeen(const FiguresInView& figures) const;
    void MovePaper(Vector2 head, float unit, const FiguresInView& figures);
    void LayPaper(const Camera& camera, Vector3 head, float unit);
    void PointTail(Vector2 head, float unit);
    void Vanish();
    void ForgetPlace();

    std::function<void()> retranslate;
    Vector3 initialLocalPosition;

    static inline std::vector<Ref<SpeechBubble>> shown;  // the first to speak is the first
    Rect paper, speakerSeen;
    Rect reach;  // of all that was seen of the speaker during these words, from his head
    SpeechPlace place;
    Vector2 wanted, offset;  // of the paper from the speaker's head, and on its way there
    int nextLook = 0;        // the frame
};
