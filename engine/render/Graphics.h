#pragma once

#include <memory>
#include <string>

#include "engine/core/Maths.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

// Drawing without a component.
namespace Graphics {
// For this frame, by every camera that sees the layer.
void Draw(std::shared_ptr<Mesh> mesh, const Matrix& place, std::shared_ptr<Material> material, int layer = 0);

// At once, over what is there already. Only inside Renderer::Draw.
void DrawNow(const Mesh& mesh, const Matrix& place, const Material& material);

// For every shader that asks for the name, unless its material has a value of its own.
void Share(const std::string& name, Color value);
void Share(const std::string& name, float value);
void Share(const std::string& name, std::shared_ptr<Texture> value);

Vector2 ScreenSize();                   // 1280 by 720 until a window says otherwise
std::shared_ptr<Texture> Screenshot();  // the last whole frame
}  // namespace Graphics
