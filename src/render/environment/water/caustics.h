#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Plays frames with caustics in place of one splat layer of its renderer's material.
class Caustics : public Component
{
public:
    int mainTexIndex = 0;                            // the layer, 0 to 3
    std::string fileFormat = "caustics_{0:D3}.tga";  // of the frames, which count from 1
    std::string originalTexFormat;                   // the plain texture; derived from `fileFormat` when empty
    int frameCount = 0;                              // 0 means 16
    int materialIndex = 0;                           // an invalid one means the first

    void RegisterAndReplaceMaterial();
    void RestoreMaterial();

    static void Describe(TypeBuilder<Caustics>& t);

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    size_t Slot() const;
    void Show(const Ref<Material>& material);

    Ref<Renderer> rend;
    Ref<Material> causticsMaterial;  // the renderer's own, while the manager's copy replaces it
};

}
