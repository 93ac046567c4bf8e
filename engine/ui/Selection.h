#pragma once

#include "engine/core/SceneObject.h"

// Hears that its object became the selected one or no longer is, and what keys and pads do meanwhile.
class SelectionListener {
public:
    virtual ~SelectionListener() = default;
    virtual void OnSelect(bool byMove) {}  // whether keys or a pad moved there
    virtual void OnDeselect() {}
    virtual bool OnMove(Vector2 direction) { return false; }  // true: used here, the selection stays
    virtual void OnConfirm() {}                               // the Return key or the pad's A
};

// The one control that keys and pads work on.
namespace Selection {
Ref<SceneObject> Current();
void Select(Ref<SceneObject> object, bool byMove = false);  // none: nothing is selected
void Move(Vector2 direction);                               // to the next control that way
}  // namespace Selection
