#pragma once

#include "core/names.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"

// What the depth maps share: the cascades, a character's own shadow, and the view from above.

namespace Draxen::Shadows
{

inline constexpr char DEPTH_SHADER_NAME[] = "Velmara Shaders/Util/StaticShadowDepth";

/// A renderer as it was when it was registered for a depth map.
class DepthCaster
{
public:
    Ref<Renderer> render;
    std::vector<Ref<Material>> shareMats;
    Bounds bounds;

    explicit DepthCaster(Renderer& renderer) : render(&renderer), shareMats(renderer.sharedMaterials()), bounds(renderer.bounds())
    {}

    // Call these around drawing it: a renderer that is disabled or left out casts too.
    void Enable();
    void Restore() const;

    /// Draws each sub-mesh with `depthMaterial`, or with its own material where `drawsItself` says so.
    template <class F>
    void Record(CommandBuffer& cmd, Material* depthMaterial, F&& drawsItself) const
    {
        for (size_t i = 0; i < shareMats.size(); ++i) {
            if (!shareMats[i]) continue;
            Material* const material = drawsItself(*shareMats[i]) ? shareMats[i].Get() : depthMaterial;
            if (material) cmd.DrawRenderer(render.Get(), material, static_cast<int>(i));
        }
    }
    static bool HasHoles(const Material& material, int lastOpaqueQueue);

private:
    bool preEnable = true;
    int preLeftOut = 0;
};

/// An orthographic camera on a new object. It is disabled, and clears only the depth.
Ref<Camera> CreateDepthCamera(std::string_view name, Ref<RenderTexture> target, float halfHeight, float farClip);
void DestroyDepthCamera(Ref<Camera>& camera);  // with its object

/// Empties the buffer and lets it draw as the camera would.
void BeginDepthPass(CommandBuffer& cmd, const Camera& camera);

std::vector<Ref<Renderer>> RenderersOf(const GameObject* object, bool hidden = false);  // and of its children; none for null

}
