#pragma once

#include <vector>

#include "engine/core/Component.h"

// Ties things to its object's skeleton: the objects of another tree follow the bones whose names they bear,
// and a mesh collider takes the shape that is shown.
class BoneConnector : public Component {
public:
    Ref<SceneObject> skeletonRoot;  // of that tree; becomes a child

    void OnStart() override;
    void OnLateFrame() override;

private:
    struct Link {
        Ref<SceneObject> follower, bone;
    };

    void ConnectBones();
    void ConnectCollider();

    std::vector<Link> links;  // parents first
};
