#pragma once

#include "app/const/res_const.h"
#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

namespace Draxen::Mirror
{

/// A mirror, a mirroring floor or a pool. While the viewer's camera is in range, a second camera renders the reflection into
/// the material of this object.
class MirrorRender : public Component
{
public:
    enum class reflType : int { mirror, mirrorFloor, waterRefl, UImirror };
    enum class reflDirection : int { positiveX, negativeX, positiveY, negativeY, positiveZ, negativeZ };
    enum class rangeType : int { sphere, box };

    reflType theType = reflType::mirror;
    reflDirection theDirection = reflDirection::positiveX;  // the axis of the object that is its normal
    rangeType theRangeType = rangeType::sphere;
    float renderDistance = 30;
    float yRenderDistance = 20;  // how far above the mirror the sphere reaches
    Vector3 rangeBoxSize, rangeBoxOffset;
    float renderLerpDistance = 0;
    Ref<Texture> lowQualityMainTexture;                    // what a plain mirror shows out of range
    std::string mirrorPath = ResSceneConst::SCENE_MIRROR;  // of the low house
    float camFarPlane = 50;
    int extraCullingMask = 0;
    bool rtHackIncrease = true;  // a plain mirror narrows its view, and shifts it to where it is on the screen

    bool isRendering() const { return isRendering_; }
    Ref<Camera> GetMirrorCamera() const { return mirrorCamera; }
    bool IsLayerRendered(int layer) const;  // by the viewer's camera

    void Init();
    void End();
    void StartMirrorRender();
    void EndMirrorRender();
    void RefreshRender() { EndMirrorRender(); }  // a later frame starts it again
    void RenderMirror();
    void UpdateRenderCameraPosition();

    // ---- For the interface's view of a character
    void SetMirrorCamera(Camera* camera);  // the viewer's
    void SetUIMirrorResolution(int width, int height) { uiMirrorResolution = {width / 2, height / 2}; }
    void UIMirrorCameraRender();

    void OnGUIFullScreenEnter() { SwitchSceneMirror(false); }
    void OnGUIFullScreenExit() { SwitchSceneMirror(true); }

    static void Describe(TypeBuilder<MirrorRender>& t);

protected:
    void Start() override { Init(); }
    void LateUpdate() override;  // once also a cutscene has moved its camera
    void OnDisable() override
    {
        if (!isInInterface()) EndMirrorRender();  // a shown portrait has its floor at once
    }
    void OnDestroy() override { End(); }

private:
    bool isInInterface() const { return theType == reflType::UImirror; }
    bool IsInRange() const;
    Vector2Int TargetSize() const;
    void CreateTarget();
    void HoldLowHouse();
    void ShowReflection();
    void ShowOwnReflection();
    int CullingMask() const;
    Vector3 Normal() const;
    void AimPlainMirror();
    bool SeesWholeGlass() const;
    void ClipAtGlass();
    void SwitchSceneMirror(bool on);

    bool mirrorReflectionOnCache = true;  // the quality's switch
    bool isRendering_ = false;
    Ref<Camera> theCamera;  // the viewer's
    float distance = 0;     // to it
    Ref<Camera> mirrorCamera;
    Ref<RenderTexture> mirrorTarget;  // from the pool
    Ref<MeshRenderer> renderer;
    Ref<Material> material;
    Ref<Shader> lowQualityShader;  // looked up at the start: when the game ends, no shader can be loaded any more
    Vector2Int uiMirrorResolution;
    std::string currentMirrorPath;  // empty while no low house is held
};

}
