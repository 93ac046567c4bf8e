#pragma once

#include <map>

#include "game/pencils/WorldDrawing.h"

// What overlapping pencil drawings become together. They go on drawing themselves, in its colours.
class ComboDrawing : public WorldDrawing {
public:
    static inline const std::map<DrawingType, std::vector<DrawingType>> combinations{
        {DrawingType::Storm, {DrawingType::Rain, DrawingType::Wind}}};

    std::vector<Ref<WorldDrawing>> drawingsInCombination;
    DrawingType comboDrawingType = DrawingType::None;

    // Takes its members' place and completes itself.
    virtual void ApplyCombinationDetails() { ApplyCombinationDetails(true); }
    void Complete() override;
    void Activate() override;
    void Die() override;

protected:
    void ApplyCombinationDetails(bool changeType);  // whether things take the members for the combination
    void UpdateLines() override;

    std::vector<Ref<WorldDrawing>> Members() const;  // that still exist
    std::vector<Ref<WorldDrawing>> Members(DrawingType type) const;
    void Silence(DrawingType type);  // those members lose their volumes
};
