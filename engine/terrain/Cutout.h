#pragma once

#include <memory>

#include "engine/render/Renderer.h"
#include "engine/terrain/Spring.h"

// A drawing that stands in a level as its props do: its foot at the object, its face to the camera, in the
// haze, and on a soft shadow.
//
//   "Cutout": { "sprite": "Things/Boulder" }
//
// It follows the object's scale (a negative X mirrors it) and rocks with its turn about Z. A figure on bones
// gets the same look from "Material/Cutout" and a GroundShadow.
class Cutout : public Renderer {
public:
    std::shared_ptr<Sprite> sprite;
    Color color = Color::White;
    bool lies = false;   // flat on the ground and under all that stands, like a bridge
    bool shadow = true;  // as wide as the drawing, unless the object has a GroundShadow of its own

    void OnCreate() override;
    void Draw(const Camera& camera) override;
    Bounds GetBounds() const override;
    int Queue() const override;
    bool IsMetBy(const Ray& ray) const;  // its ink, give or take a finger, or a gap that is closed all round
    void Nudge() { spring.Nudge(); }

private:
    Matrix Place() const;

    std::shared_ptr<Material> material;
    Spring spring;
};

// A soft spot on the terrain under its object. It shrinks as the object rises.
class GroundShadow : public Renderer {
public:
    float width = 6;  // at the object's scale of 1

    void OnCreate() override;
    void Draw(const Camera& camera) override;
    Bounds GetBounds() const override;
    int Queue() const override;

private:
    Matrix Place() const;

    std::shared_ptr<Material> material;
};
