/*
 * Places a piece's node under a parent, aligns it by one of its inner nodes, or removes it from
 * its tree.
 */
#include "character/model/model_nodes.h"

#include "core/engine/transform_ex.h"
#include "core/putil.h"

namespace Draxen::Game
{

void PlaceUnder(Transform& node, Transform* parent, float scale)
{
    node.SetParent(parent, false);
    TransformEx::ResetValue(node);
    node.SetLocalScale(Vector3::One * scale);
}

bool MeetAnchor(Transform& node, std::string_view anchorName)
{
    const Ref<Transform> anchor = Utility::PUtil::FindByName(node, anchorName);
    if (!anchor || !node.parent()) return false;
    // An anchor at (0, 2, 0) in the parent's space moves the node to (0, -2, 0), which brings the
    // anchor to the origin.
    node.SetLocalPosition(-node.parent()->InverseTransformPoint(anchor->position()));
    return true;
}

void DetachAndDestroy(Transform& node)
{
    node.SetParent(nullptr);
    node.gameObject().SetActive(false);  // it is drawn until the end of the frame
    DestroyLater(&node.gameObject());
}

}
