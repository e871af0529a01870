#pragma once

#include "host/scene/component.h"
#include "ui/avatar/capture/avatar_capture_unit.h"
#include "ui/avatar/pooled_texture.h"

namespace Draxen::Game::AvatarCapture
{

/// A board in the world with a picture of five outlined characters, who are rendered one per frame and then destroyed. After
/// a change it sweeps from the old picture to the new one.
class AvatarCaptureRunTime : public Component
{
public:
    static constexpr int modelCount = 5;
    inline static bool debugMode = false;  // all five at once, in every frame

    std::vector<Held<Entites::ViewInfoEntity>> viewInfos;

    void CreateRenderTexture(int width, int height);  // before any capture
    void SetViewInfos(const std::vector<Held<Entites::ViewInfoEntity>>& records, const std::vector<bool>& useSilhouettes);
    void StartRendering();
    void ChangeViewInfo(int index, Held<Entites::ViewInfoEntity> viewInfo, bool useSilhouette);
    void StartChanging();  // during a sweep: when that has ended
    std::vector<Ref<ModelView>> GetModelViews() const;
    Ref<ModelView> GetModelView(int index) const;

    static void Describe(TypeBuilder<AvatarCaptureRunTime>& t);

protected:
    void Awake() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    struct Slot {
        Held<AvatarCaptureUnit> unit;
        bool isAwaited = false;  // it wasn't ready at its turn
        bool isChanged = false;  // since the last change began
        bool isMasked = false;   // the running change sweeps over it
    };

    void ShowInSlot(size_t index, const Held<Entites::ViewInfoEntity>& viewInfo, bool useSilhouette);
    void SetAllModelVisibility(bool visible);
    void DestroyModels();
    void RenderAvatarsStart(RenderTexture* target);
    void BeginPass();
    void RenderAvatars();
    void RenderSlots(std::span<Slot> drawn);
    void RecordOutlines(std::span<Slot> drawn);
    void RenderAvatarsEnd();
    void SetThreshold(float threshold);
    void Sweep();
    void ShowCurrentImage();  // alone: no change runs any more

    float outlineBorder = 0.01f;
    Color outlineColor{0.9568627f, 2.012762f, 2.996078f, 1};
    float transitionSpeed = 0.3f;  // of the threshold, per second

    // the stage
    Ref<GameObject> modelRootPrefab;
    Ref<Transform> modelRoot;
    std::optional<int> modelRootIndex;
    Ref<Light> ui3DModelLight;
    Ref<Camera> cam;
    std::vector<Slot> slots;
    Held<CommandBuffer> outlineCB, transitionMaskCB;
    Ref<Material> outlineMaterial, maskWhite, maskBlack;

    // the capture
    Ref<Material> sharedMaterial;  // of the board
    PooledTexture currentImage, newImage, depthRT, maskRT;
    Ref<RenderTexture> currentTarget;
    bool avatarsRendering = false;  // a pass runs, or slots are awaited
    bool needRendering = false;     // a pass runs
    bool isTargetRTReady = false, destroyModelsInNextFrame = false;
    size_t showModelIndex = 0;

    // the change
    bool needTransition = false, inTransition = false, waitingForTransition = false;
    float currentYThreshold = 1;
};

}
