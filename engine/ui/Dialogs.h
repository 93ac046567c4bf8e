#pragma once

#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Overlays.h"

class AnimatedElement;
class Button;
class Dialog;
class Image;
class Sprite;
class Text;

struct DialogChoice {
    std::string name, label;
    std::function<void()> action;
    std::optional<Color> color;
};

// What a dialog shall say and do. All of it may be left out.
struct DialogRequest {
    Ref<SceneObject> original;  // a template object …
    std::string templateName;   // … or one from the content folder; neither: the standard dialog
    std::optional<std::string> title, message;
    std::shared_ptr<Sprite> icon;
    std::vector<DialogChoice> buttons;
    std::function<void()> hideAction;  // runs once, when it has gone, before the next one shows
    bool hideOnClick = true;           // its own buttons hide it after their action
    float lifetime = -1;               // real seconds; -1: until it is hidden
    bool queued = false;               // waits until the queued ones before it have gone
    std::any record;                   // of whoever asked, for what lies on the dialog
};

// On whatever lies on a dialog: hears that it shows.
class DialogListener {
public:
    virtual ~DialogListener() = default;
    virtual void OnShowNotification(Dialog& dialog) = 0;
};

// One dialog, which lies over the world for as long as it shows. A template may have one with its parts set;
// else they are found by their objects' names "Title", "Message", "Icon", "Buttons", "CloseButton" and
// "Overlay". What lies on it finds it with GetComponentInParent.
class Dialog : public Component {
public:
    Ref<Text> title, message;
    Ref<Image> icon;
    std::vector<Ref<Button>> buttons;  // the ordered ones that the request fills
    Ref<Button> closeButton;           // hides it, whatever the request says
    Ref<SceneObject> overlay;  // covers what lies behind; with an AnimatedElement it comes and goes by that
    Ref<AnimatedElement> element;
    bool stopsTime = false;
    bool answersBackKey = false;      // it hides …
    std::function<void()> onBackKey;  // … unless it has something else to do

    const DialogRequest& Request() const { return request; }
    template <class T>
    const T* Record() const {
        return std::any_cast<T>(&request.record);
    }

    bool IsWaiting() const { return state == State::Waiting; }  // in the queue
    bool IsHiding() const { return state >= State::Hiding; }

    void Hide(bool atOnce = false);
    void HideAfter(float seconds);  // of real time

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { hold.Close(); }

private:
    friend class Dialogs;
    enum class State { Waiting, Open, Hiding, Gone };

    void Fill();
    void FillButtons();
    Ref<AnimatedElement> OverlayElement() const;
    void Show();
    void Leave();
    void AnswerBackKey();

    DialogRequest request;
    State state = State::Open;  // so is one that lies in a scene
    Overlays::Hold hold;
};

// Shows dialogs on a canvas of their own, which outlives scene changes.
class Dialogs {
public:
    static Ref<Dialog> Show(DialogRequest request);
    static std::vector<Ref<Dialog>> All();     // open or waiting, in the order of their requests
    static bool AnyOpen();                     // waiting ones do not count
    static void HideAll(bool atOnce = false);  // the waiting ones, too
    static void HideAllAfter(float seconds);   // of real time
    static Ref<SceneObject> CanvasObject();    // made with the first dialog

private:
    friend class Dialog;
    struct Host;
    static Host& TheHost();
};
