#pragma once

#include "ui/hud/damage/hud_mesh.h"

#include <memory>
#include <span>

namespace Draxen
{

/// The meshes of the damage numbers with their materials, and the commands that draw them on the interface camera.
class HudRender
{
public:
    HudRender();
    ~HudRender();

    HudMesh& QueryMesh(const Ref<Texture>& texture);  // it lasts until `Release`
    void PushHUDVertex(const HudVertex& quad);
    void EraseHUDVertex(const HudVertex& quad);

    /// Rebuilds the meshes that have changed from the quads that `fill` writes to them, and records the commands again when
    /// others are to be drawn.
    template <class F>
    void FillMesh(bool isVisible, F&& fill)
    {
        if (PrepareWrite()) fill();
        Upload(isVisible);
    }
    void ReleaseCmmmandBuffer();
    void Release();
    std::span<HudMesh* const> meshesInUse() const { return validList; }

private:
    bool PrepareWrite();
    void Upload(bool isVisible);
    void RenderTo();

    std::vector<std::unique_ptr<HudMesh>> meshList;
    std::vector<HudMesh*> validList;  // those with quads, in the order of drawing
    std::vector<HudMesh*> recorded;   // those that the commands draw
    Ref<Material> matAsset;
    Held<CommandBuffer> cmdBuffer;
    Ref<Camera> renderCamera;  // while it has the commands
};

}
