#pragma once

#include <functional>

#include "game/foundation/DrawingTypes.h"
#include "game/playerdata/ItemInstanceWrapper.h"

class DrawingData;

// A drawing as an item: writes its file, tells the service about it, and takes both away again.
class DrawingItemInstance : public ItemInstanceWrapper {
public:
    DrawingItemInstance() = default;
    explicit DrawingItemInstance(std::shared_ptr<DrawingData> drawing);

    DrawingType drawingType = DrawingType::None;
    SketchbookDrawingType sketchbookDrawingType = SketchbookDrawingType::None;

    // The drawing's own file in the data folder; none for an id that cannot be a file's name.
    static std::string RecordFile(const ItemInstance& item);

    std::string GetItemId() const override;
    bool ValidateParseItemType(const std::type_info& one) const override { return true; }
    void RemoveItemFromPlayer() override;

    // False when the record could not be written; the files are as before then.
    [[nodiscard]] bool UpdateCustomData();
    [[nodiscard]] bool SaveCustomDataLocal();
    void DeleteCustomDataLocal();
    void DeleteCDNFile();
    // Gives the content path, or nothing when there is no picture.
    std::string SavePNGToCDN(const std::shared_ptr<DrawingData>& drawing,
                             std::function<void(const std::string&)> onComplete);

protected:
    bool OnPurchaseFinished() override;

private:
    std::shared_ptr<DrawingData> drawing;
};
