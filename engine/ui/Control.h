#pragma once

#include <memory>

#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Selection.h"

struct ControlColors {
    Color normal{1, 1, 1}, highlighted{0.96f, 0.96f, 0.96f}, pressed{0.8f, 0.8f, 0.8f};
    Color selected{0.96f, 0.96f, 0.96f}, disabled{0.8f, 0.8f, 0.8f, 0.5f};
    float fade = 0.1f;  // seconds from one to the next

    friend bool operator==(const ControlColors&, const ControlColors&) = default;
};

// How something jumps up and back. One may serve many controls.
struct Punch {
    Vector3 scale{0.1f, 0.1f, 0.1f};
    float seconds = 0.3f;
};

// What buttons, toggles, sliders, dropdowns and fields have in common: they can be switched off, selected
// and pressed, and show it.
class Control : public Component,
                public Tracker,
                public PointerHover,
                public PointerPress,
                public SelectionListener {
public:
    Tracked<bool> interactable{this, true};
    Tracked<ControlColors> colors{this};
    Ref<Graphic> graphic;               // that shows the state; else the first one on the object
    std::shared_ptr<Punch> enterPunch;  // the answer to the pointer's entry; none: it has none
    Event<> entered;                    // see AnswerEntry

    bool CanInteract() const;  // and so do all groups above it
    void Select() { Selection::Select(&object); }
    bool IsSelected() const;
    virtual void AnswerEntry();  // as if the pointer had entered
    void PlayPunch(const Punch& punch);
    void StopPunch();  // back to its own scale at once

    void OnCreate() override;
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerEnter(const PointerEvent&) override;
    void OnPointerExit(const PointerEvent&) override;
    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override;
    void OnSelect(bool byMove) override;
    void OnDeselect() override;
    void FieldChanged() override { ShowState(); }
    void ShowState(bool atOnce = false);  // as a colour

protected:
    virtual void MakeParts() {}  // the usual looks, for one that has none when it starts

    // Uses up the key that confirms. False when it did not mean this control, which then is not selected.
    bool TakeConfirm();

private:
    bool selectedByPointer = false;  // which may only have passed
    bool over = false, held = false;
    Tween fade, punch;
    Vector3 ownScale{1, 1, 1};  // without the punch
};
