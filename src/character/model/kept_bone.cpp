/*
 * Keeps hold of a scene node and, if it is a skeleton's bone, finds it again by name after the
 * skeleton has changed.
 */
#include "character/model/kept_bone.h"

#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

Ref<Transform> RefreshBone(const Ref<SkeletonView>& skeleton, std::string_view name, Ref<Transform>& kept)
{
    // Looked up again once the kept bone is gone or hangs outside the skeleton.
    if (!kept || !skeleton || !skeleton->transform || !kept->IsChildOf(*skeleton->transform))
        kept = skeleton ? skeleton->GetBone(name) : nullptr;
    return kept;
}

KeptNode::KeptNode(Transform* node) : kept(node)
{
    const auto owner = node ? node->gameObject().InParents<ModelView>(true) : nullptr;
    // Any other node keeps an empty name, so Find returns it without a lookup.
    if (!owner || !owner->skeletonView || owner->skeletonView->GetBone(node->name()) != node) return;
    skeleton = owner->skeletonView;
    name = node->name();
}

Ref<Transform> KeptNode::Find() const
{
    return name.empty() ? kept : RefreshBone(skeleton, name, kept);
}

Ref<Transform> KeptNode::FindOwner() const
{
    return skeleton && skeleton->transform ? skeleton->transform->parent() : nullptr;
}

}
