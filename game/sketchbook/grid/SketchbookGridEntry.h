#pragma once

#include "game/sketchbook/grid/LongPressEventTrigger.h"

class Image;
class SketchbookGridPage;
class Text;

// One cell of a page of the book.
class SketchbookGridEntry : public LongPressEventTrigger {
public:
    Ref<Text> title;
    Ref<Image> selectedImage;
    Ref<SketchbookGridPage> gridPage;
    bool defaultEntry = true;  // an empty slot
    bool setup = false;        // it has been given something to show
    Property<bool> selected{false};

    void SetGridPage(Ref<SketchbookGridPage> page);
    virtual void SetTitle();
    virtual void OnSelect(bool select);

    // By the names of their objects.
    bool Equals(Ref<SketchbookGridEntry> other) const;
    virtual int CompareTo(Ref<SketchbookGridEntry> other) const;

    void OnCreate() override;
};
