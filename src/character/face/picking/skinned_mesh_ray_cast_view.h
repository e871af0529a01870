#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <span>
#include <vector>

namespace Draxen::Game
{

/// Keeps a simplified collider on a skinned mesh, and tells which place of its texture lies under a point of the screen.
class SkinnedMeshRayCastView : public Shared
{
public:
    static constexpr Vector2 NoHit{-1, -1};
    static constexpr int EveryUpdate = -1;

    bool isInit = false;
    Ref<MeshCollider> meshCollider;

    /// The collider follows the pose on every `updateRate`-th update. Rays pass through the materials whose names contain a
    /// filter. False when the asset has no collider mesh, and for a rate of 0.
    bool Init(Transform* modelTran, SkinnedMeshRenderer* skinnedMesh, std::string_view assetName, int updateRate,
              std::span<const std::string> shaderNameFilters);
    void DestroyView();
    void SetEnable(bool value);
    void CommonUpdate();
    void UpdateCollider();

    /// Casts in odd frames only, and repeats its last answer in even ones. Without a camera it is the world's.
    Vector2 GetRaycastUV(Vector2 mousePosition, bool isForceUpdate, const Camera* camera, bool isWorldCamera);
    Vector2 GetLastRayCastPointScreenPos(const Camera* camera, bool isWorldCamera) const;

private:
    void CreateCollider(Transform* modelTran, const SkinnedMeshRenderer& source);

    std::string skinnedMeshName;
    int updateRate = 10;
    int64_t TimerCounter = 0;
    Ref<SkinnedMeshRenderer> newRayCastSkinMesh;  // never drawn
    Ref<Mesh> lodShareMesh, lodBakeMesh;
    std::vector<int> disableSubMeshIndexList;

    Vector2 preUV = NoHit;
    Vector3 hitWorldPos;
    bool isHitted = false;
};

}
