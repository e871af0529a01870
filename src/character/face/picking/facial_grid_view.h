#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen::Game
{
class SkinnedMeshRayCastView;
}

namespace Draxen::Face
{

/// The line art over a face that is being sculpted. It highlights the touched part, and tells which part lies under a point:
/// by the skinned face and a mask in high quality, else by a collider for each part.
class FacialGridView : public Shared
{
public:
    static constexpr float FACIAL_TOUCH_STEP = 0.001f;  // half the width of the highlighted window of mask values

    bool isInit = false;

    /// True only when the grid was built again.
    bool Init(SkinnedMeshRenderer* skinMeshRender, Transform* skeletonRoot, Transform* headRoot, int physicID, int modelID);
    void Destroy();
    void LateUpdate();

    void SetHighQualityCollision(bool value) { isHighQualityCollision = value; }
    void SetLayer(int layer);
    void SetActive(bool value, bool isImediate);
    void SetMaskValue(int value);  // highlights that part
    void SetClickPoint(const Ref<Transform>& avatar) { curAvatar = avatar; }
    void UpdateCurColliderByValue(int value);

    int RayCast(Vector2 screenPos);  // part * 10 + side (0 none, 1 left, 2 right); -1 for nothing
    int GetScreenPosInColliderLeftRightType(Vector2 screenPos);

private:
    Texture2D* HoldTexture(std::string path);
    void CreateColliders(Transform* headRoot, int physicID, int modelID);
    void CreateGrid(Transform& skeletonRoot);
    void InitHighQualityCollision(Transform& skeletonRoot, const Texture2D& mask);

    void Fade();
    void Pulse();
    void AdvanceFlow();

    int ValueOfTexel(const RayHit& hit) const;

    int curPhysicID = 0, curModelID = 0;
    Ref<SkinnedMeshRenderer> faceRender;
    Ref<Material> loadMat, gridMat;  // the asset, and this view's copy
    Ref<GameObject> bakeFaceGO;
    Ref<Mesh> bakeRenderMesh;
    int skeletonInstanceID = 0;  // holds the textures
    std::vector<std::string> texturePaths;

    // Picking
    bool isHighQualityCollision = true;
    Ref<GameObject> loadCollider, meshColliderGO;  // the template, and its instance
    Ref<MeshCollider> curSelectMeshColliderLeft, curSelectMeshColliderRight;
    Held<Game::SkinnedMeshRayCastView> skinnedMeshRayCastView;
    std::vector<Color32> maskColors;  // the part's number is in red
    int textureSize = 0;              // the mask's width

    // Animation
    bool isPlaying = false, isClosing = false;
    Ref<Transform> curAvatar;
    Vector4 touchPara, flowPara;
    float touchSpeed = 0.166666f;  // its sign is the direction of the pulse
    float minTouchAlpha = 0, maxTouchAlpha = 0;
    float curSpeed = 0.1f, flowAccelerate = 0;
};

}
