/*
 * Pairs the active objects of a separate tree with the skeleton's bones of the same name at the
 * start, then moves each to its bone late in every frame.
 */
#include "game/foundation/BoneConnector.h"

#include "engine/animation/Skeleton.h"
#include "engine/core/Reflection.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "game/foundation/SceneObjectExtensions.h"

REFLECT(BoneConnector) { FIELD(skeletonRoot); }

void BoneConnector::OnStart() {
    ConnectBones();
    ConnectCollider();
}

void BoneConnector::ConnectBones() {
    auto skeleton = GetComponent<Skeleton>();
    if (!skeleton || !skeletonRoot) return;
    for (auto& follower : Quenlo::GetChildren(*skeletonRoot, true)) {
        auto bone = skeleton->FindBone(follower->name);
        // An object that is itself the bone needs no link, and one that is inactive now gets none
        // later.
        if (bone && bone != follower && follower->IsActive()) links.push_back({follower, bone});
    }
    skeletonRoot->SetParent(&object);
}

void BoneConnector::ConnectCollider() {
    auto renderer = GetComponent<MeshRenderer>();
    auto collider = GetComponent<MeshCollider>();
    if (renderer && renderer->mesh && collider && collider->IsEnabled()) collider->SetMesh(renderer->mesh);
}

void BoneConnector::OnLateFrame() {
    // The order of links matters: a parent moved after its child would carry the child away again.
    // Scale is not copied.
    for (auto& [follower, bone] : links)
        if (follower && bone)
            follower->transform.SetPlace(bone->transform.Position(), bone->transform.Rotation());
}
