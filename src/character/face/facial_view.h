#pragma once

#include "entities/names.h"
#include "host/object/callback.h"
#include "host/object/object.h"
#include "host/object/values.h"

namespace Draxen::Game
{

class FacialConstraintView;

/// Shapes and paints the face of one character.
class FacialView : public Shared
{
public:
    static void ClearCacheWhenChangeScene() {}  // TODO(character/face): clear what all views share

    // TODO(character/face): sculpt and paint the face
    void SetInitializeData(bool facialMode, bool highQuality, bool defaultMakeup, bool defaultBone, bool forceSync,
                           int textureSize)
    {}
    void Initialize(ShaderView* shaderView, SkeletonView* skeletonView, int physiqueId, int modelId, int instanceId) {}
    void SetFace(SkinnedMeshRenderer* face, int modelId) {}
    void SetEyeballs(SkinnedMeshRenderer* eyeballs) {}
    void RefreshBlendShapeController(SkinnedMeshRenderer* face) {}
    void SetPupilIrisByScale(float scale) {}
    void SetSkinColor(const Color& color) {}
    void SetConstraintView(FacialConstraintView* view) {}
    void SetFacialTextureCombineSetting(bool isNeedNormal) {}
    void RegisterFaceBoneChange(Callback<void()> callback) {}
    void UnregisterFaceBoneChange(const Callback<void()>& callback) {}
    void RegisterBlendShapeChange(Callback<void(int, float)> callback) {}
    void SetBlendShapeController(std::string_view name, float weight) {}
    void GetEyeBallRotateOffset(Vector3& left, Vector3& right) const {}
    void LateUpdate() {}
    void OnDestroyView() {}

    bool isNeedInitialize = false, isDefaultMakeup = false, isDefaultBone = false;
    int combineTextureSize = 0;
};

}
