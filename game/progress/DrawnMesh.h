#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Maths.h"

// A wire as it lies in its file, from which it is built again when its stage is continued.
class DrawnMesh {
public:
    int color = 0;  // a PalloColor
    Vector3 position, scale;
    std::vector<std::vector<Vector3>> linePoints;  // in the drawing's own space
    std::string connectedBegin, connectedEnd;      // the names of the first two things that it joins …
    std::vector<std::string> connectedFurther;     // … and of the others

    // "wire/NAME" for a wire of the active scene; no file has it yet.
    static std::string NewPath(Vector3 position);

    enum class Loaded { Whole, InPart, NotNow };  // damaged, or the disk does not give it this time

    // Paths lie in the data folder.
    [[nodiscard]] bool Save(std::string_view path);
    Loaded Load(std::string_view path);
    const std::string& FileName() const { return fileName; }

private:
    std::string fileName;
};
