#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "render/shadows/depth_caster.h"

#include <deque>

namespace Draxen::Manager
{

/// Draws the depth of roofs from straight above, so that it neither rains nor snows under them. The mask is drawn a few
/// renderers a frame, and only while something falls.
class TopViewMaskManager : public DZ::Core::BaseManager
{
public:
    Vector3 cameraPosition{509.68f, 240, 487.98f};  // set it before switching on

    // Set by the debug panel, for the scripts to follow.
    bool dbgOverride = false, dgbOverrideAllowTopView = false, dgbOverrideBlurOn = false, dgbOverrideDistortOn = false;
    int dgbOverrideMaxNumOfRendererRenderedPerFrame = 0;

    std::vector<const Type*> GetDeps() override;
    void Init() override { SetShaderProps(); }
    void Destroy() override;
    void CommonLateUpdate() override;

    // Both forget all renderers.
    void EnableTopViewRendering();
    void DisableTopViewRendering();
    void SetQuality(int maxNumPerFrame, bool blur, bool distort);  // the last two from the next switching on

    // False while the mask is off, and for one that is there already, or isn't. For an object, true when all its renderers are.
    bool AddRenderer(Renderer* renderer);
    bool AddRenderer(GameObject* object) { return ForAllRenderers(object, &TopViewMaskManager::AddRenderer, false); }
    bool RemoveRenderer(Renderer* renderer);
    bool RemoveRenderer(GameObject* object) { return ForAllRenderers(object, &TopViewMaskManager::RemoveRenderer, true); }

    static void Describe(TypeBuilder<TopViewMaskManager>& t);

private:
    bool ForAllRenderers(GameObject* object, bool (TopViewMaskManager::*change)(Renderer*), bool hidden);
    void SetShaderProps() const;
    void CreateTextures();
    void CreateCamera();
    void LoadAssets();
    void DrawFromQueue(bool startsMask);
    void Blur();

    bool topViewOn = false;
    int maxNumOfRendererRenderedPerFrame = 50;
    bool useBlur = true, useDistort = true;

    Ref<Camera> topViewCamera;  // only for its matrices
    Ref<RenderTexture> topViewRT, blurRT;
    Ref<Material> depthMaterial;
    Ref<Texture2D> distortTex;
    Held<CommandBuffer> cb;

    OrderedMap<int32_t, Shadows::DepthCaster> renderDic;  // by the renderer's id
    std::deque<int32_t> renderDataQueue;                  // those still to be drawn
    std::vector<Shadows::DepthCaster*> batch;
    bool needRerendering = false, alreadyBlurred = false;
};

}
