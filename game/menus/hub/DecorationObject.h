#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "engine/core/Stream.h"
#include "engine/ui/Pointer.h"

class Button;
class DrawingData;
class Sprite;

ENUM(DecorationType, Clear = -1, None, Tree, Object, Building, NPC, SkyObject, MiscObject)

std::string NameOf(DecorationType type);  // for the player
std::shared_ptr<Sprite> IconOf(DecorationType type);

// A place in the village that the player's drawings can take.
class IDecoration {
public:
    virtual ~IDecoration() = default;

    virtual std::string DecorationName() const = 0;
    virtual void Decorate(std::shared_ptr<DrawingData> drawing) = 0;
    virtual std::shared_ptr<DrawingData> Decoration() const = 0;  // none while it looks as it always did
    virtual bool Clear() = 0;
    virtual std::optional<Rect> GetBoundingBox() = 0;  // in screen pixels; none while the view is as it was
    virtual void CenterCamera() = 0;
};

// Floats over its place while the village is edited, and opens the list of decorations.
class DecorationButton : public Component, public PointerDrag {
public:
    Ref<Button> button;  // else the one on this object

    DecorationType Type() const { return type; }
    void Setup(DecorationType newType, Ref<IDecoration> place);
    void Decorate(std::shared_ptr<DrawingData> drawing);
    std::shared_ptr<DrawingData> Decoration() const;
    bool ClearDecoration() { return decorationObject && decorationObject->Clear(); }
    void Show();
    void Hide();

    void OnStart() override;
    void OnLateFrame() override;
    void OnBeginDrag(const PointerEvent& event) override;

private:
    void OnClick();

    DecorationType type = DecorationType::None;
    Ref<IDecoration> decorationObject;
};

// Such a place: the cutout on its object. What it is given stands there on every visit, and is kept by the
// object's name.
class DecorationObject : public Component, public IDecoration {
public:
    DecorationType type = DecorationType::None;

    std::string DecorationName() const override;
    void Decorate(std::shared_ptr<DrawingData> drawing) override;
    std::shared_ptr<DrawingData> Decoration() const override;
    bool IsDecorated() const { return Decoration() != nullptr; }
    bool Clear() override;
    std::optional<Rect> GetBoundingBox() override;
    void CenterCamera() override;
    void Hide();

    void OnCreate() override;
    void OnStart() override;

private:
    void Choose(const std::string& drawingId);
    void Show(const std::shared_ptr<DrawingData>& drawing);
    std::shared_ptr<Sprite> CutOut(const Sprite& drawing) const;
    void Show(std::shared_ptr<Sprite> sprite);

    std::shared_ptr<Sprite> ownLook;
    std::string decorationId;  // the drawing's, empty for the own look
    Subscription picture;
    Ref<DecorationButton> button;
    Vector3 cameraPosition;  // when it was last asked for its box
    Vector2 screenSize;
};
