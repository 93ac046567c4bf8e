#pragma once

#include <string>

#include "game/drawing/Distortion.h"
#include "game/drawing/Drawing.h"
#include "game/drawing/DrawnPicture.h"
#include "game/foundation/DrawingAttributes.h"

// A drawing of the sketchbook: the hero, a tool, a decoration. The painter makes its picture; once kept, it
// is shown as that picture, flat on its page or bent by its rig everywhere else.
class SketchbookDrawing : public Drawing {
public:
    bool useImage = false;            // shows the picture that its rig bends
    bool useSketchbookImage = false;  // shows the flat page
    bool useDistortion = true;
    Ref<Distortion> distortion;  // a child
    std::shared_ptr<Material> imageMat, imageMatTint;

    SketchbookDrawingType GetSketchbookDrawingType() const;
    virtual std::shared_ptr<DrawingData> GetDrawingData() const { return drawingData; }
    bool EditsStoredDrawing() const { return editsStoredDrawing; }
    const DrawingAttributes::Map& Attributes() const { return attributes; }

    bool HasDrawing() const override { return Drawing::HasDrawing() || imageMesh; }
    bool AllowedToDrawHere() const override;
    void Complete() override;
    void SetColor(Color color) override;
    void Clear() override;
    bool LoadDrawing(std::shared_ptr<DrawingData> data, bool skipComplete, bool inSketchbook,
                     bool generateTint) override;
    // A hero that the game brought along, as it came.
    bool LoadDrawingOriginal(std::shared_ptr<DrawingData> data, bool skipComplete, bool inSketchbook,
                             bool generateTint) override;

    void GoOnWithPage(std::shared_ptr<Texture> page);  // of a drawing that was never kept

    // The finger is down on the canvas, or no longer.
    void SetCanvasDrawActive(bool active, std::optional<Vector2> lastScreenPos);
    bool CanvasDrawActive() const { return canvasDrawActive; }

    virtual void SetDrawingData() { drawingData = GetDrawingDataFromDrawing(); }
    // None, or false, when the disk has refused it; the drawing stays then.
    virtual std::shared_ptr<DrawingData> SaveAndDestroy(bool selected, bool destroy);
    [[nodiscard]] virtual bool SaveDrawingToPng(std::shared_ptr<RenderTexture> renderTexture,
                                                std::optional<Color> transparentColor = {});
    void TurnOffDistortion();

protected:
    void FindCameraAndShader() override;
    void ConnectToInput() override;
    void SetupScreenToPoint() override;
    void UpdateLines() override;
    bool CreateNewLine() override { return false; }  // the painter does it all
    void DrawNewLine() override;

    virtual void OnCanvasDrawActive(bool active) {}
    virtual std::shared_ptr<DrawingData> GetDrawingDataFromDrawing();
    virtual DrawingAttributes::Map GetAttributes() const;
    virtual void SetAttributes() { attributes = GetAttributes(); }
    virtual void LoadImage(std::shared_ptr<Material> material, bool createNewMesh);
    virtual void LoadDistortion();

    // The steps of LoadImage. A shape is a picture's sides as shares of the longer one; none without paint.
    std::optional<Vector2> CropToPaint(Material& material, DrawnPicture::Paint paint);
    void ShowMesh(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, Ref<Distortion> rig);
    void TakeExtentsFromRig(Vector2 shape);
    void LowerToGround(Vector2 shape);  // a flat picture would float

    std::shared_ptr<DrawingMesh> imageMesh;
    std::shared_ptr<DrawingData> drawingData;
    DrawingAttributes::Map attributes;

private:
    std::shared_ptr<Texture> LoadPicture(DrawingData& data, bool wholePage) const;
    std::shared_ptr<Material> MakeMaterial(std::shared_ptr<Texture> picture, bool generateTint);
    bool Show(std::shared_ptr<DrawingData> data, std::shared_ptr<Texture> picture, bool skipComplete,
              bool inSketchbook, bool generateTint);
    void LoadSketchbookImage(std::shared_ptr<Material> material);
    void SetInputPointByScreenPoint(Vector2 screenPoint);
    bool GlitterDrawingEnable() const;

    bool canvasDrawActive = false;
    bool editsStoredDrawing = false;
};
