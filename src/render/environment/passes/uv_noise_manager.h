#pragma once

#include "core/names.h"
#include "host/object/object.h"
#include "host/object/values.h"

#include <array>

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
        float distance = 0;
        int index = 0;
    };

    inline static bool clearColorQualityHigh = false;
    inline static std::array<Ref<Shader>, 2> DepthEdgeFresnelLOD;  // high, low

    bool dirty = true;  // the grab command buffer clears it
    bool noiseSupported = true;
    std::vector<renderPart> noiseRenderParts, clearColorRenderPartsList;  // in drawing order

    static UVnoiseManager& GetInstance();
    static void PrepareShader();
    static bool CheckinBox(const std::array<Plane, 6>& frustum, const Renderer& renderer);

    // TODO(render/environment): also keep the post parts, for the change of level
    void RegisterNoiseRenderer(Renderer* renderer, Material* material, GraphicUtility::AddPostPart* postPart);
    void UnregisterNoiseRenderer(Renderer* renderer, GraphicUtility::AddPostPart* postPart);
    void RegisterClearColorRenderer(Renderer* renderer, Material* material, GraphicUtility::AddPostPart* postPart);
    void UnregisterClearColorRenderer(Renderer* renderer, GraphicUtility::AddPostPart* postPart);

    void UpdateClearColorLOD(bool high) { clearColorQualityHigh = high; }  // TODO(render/environment): switch the parts
    bool UpdateDistance() { return false; }  // TODO(render/environment): sort them, nearest first; true for a new order
    static void ClearStaticAssets() {}       // TODO(render/environment): release the shared assets

private:
    void Add(std::vector<renderPart>& parts, Renderer* renderer, Material* material);
    void Remove(std::vector<renderPart>& parts, Renderer* renderer);
};

}
