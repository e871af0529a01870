#pragma once

#include "core/containers/object_pools.h"
#include "ui/hud/plates/alpha_table.h"
#include "ui/hud/plates/interaction/interaction_part.h"

namespace Draxen::TopLogos
{

/// The one icon with a name that a plate shows when the player comes near. It waits in its pool with its instance.
class NearNode : public InteractionPart, public ITopLogoRecycle
{
public:
    static TopLogoRecycleObjectPool<NearNode> pool;

    NodeClip showClip, hideClip, toInteractiveClip, fromInteractiveClip;

    bool Load();  // false when the template is missing
    void Recycle() override;
    void Unload() override;

    void SetTotalAlphaIndex(int totalIndex);
    void Refresh(int iconId, float visibleDistance, float nearDistance);
    void UpdateDistance(float distance);  // from afar it stands higher, on a line
    void SetEnableCollider(bool enable) const;
    Ref<Transform> touchedPart() const { return aniNode; }

private:
    Ref<Transform> aniNode, nearLine;
    Ref<HeadTextMesh> icon;
    Ref<Collider> collider;
    std::vector<AlphaIndex> alphaIndices;  // its parts fade one by one
    float visibleDis = 0, nearDis = 0;
    Vector3 authoredPosition;
    float height = 0, scale = -1;
};

}
