#pragma once

#include "core/names.h"
#include "host/maths/shapes.h"
#include "host/object/object.h"

#include <array>
#include <vector>

namespace Draxen::GraphicUtility
{
class AddPostPart;
}

namespace Draxen
{

/// Knows the renderers of the two screen masks: what distorts the picture behind it, and what the clear colour tints.
class UVnoiseManager
{
public:
    struct renderPart {
        Ref<Renderer> renderer;
        Ref<Material> mat;
        float distance = 0;  // from the main camera
    };

    inline static bool clearColorQualityHigh = false;
    inline static std::array<Ref<Shader>, 2> DepthEdgeFresnelLOD;  // high, low

    bool dirty = true;  // the grab command buffer clears it
    bool noiseSupported = true;
    std::vector<renderPart> noiseRenderParts, clearColorRenderPartsList;  // in drawing order

    static UVnoiseManager& GetInstance();
    static void PrepareShader();
    static bool CheckinBox(const std::array<Plane, 6>& frustum, const Renderer& renderer);

    // Unregistering null removes a part whose renderer was destroyed.
    void RegisterNoiseRenderer(Renderer* renderer, Material* material, GraphicUtility::AddPostPart* postPart);
    void UnregisterNoiseRenderer(Renderer* renderer, GraphicUtility::AddPostPart*) { Remove(noiseRenderParts, renderer); }
    void RegisterClearColorRenderer(Renderer* renderer, Material* material, GraphicUtility::AddPostPart* postPart);
    void UnregisterClearColorRenderer(Renderer* renderer, GraphicUtility::AddPostPart*)
    {
        Remove(clearColorRenderPartsList, renderer);
    }

    bool UpdateDistance();                   // sorts the clear-colour parts, nearest first; true for a new order
    void UpdateClearColorLOD(bool highLOD);  // at the low level their own renderers draw them
    void ChangeClearColorQualityToLow();     // disables the parts, whatever the level
    static void ClearStaticAssets() { postParts.clear(); }

private:
    void Add(std::vector<renderPart>& parts, Renderer* renderer, Material* material, GraphicUtility::AddPostPart* postPart);
    void Remove(std::vector<renderPart>& parts, Renderer* renderer);
    static void SwitchClearColorParts(bool enabled, bool high);

    inline static std::vector<Ref<GraphicUtility::AddPostPart>> postParts;  // all that ever registered
};

}
