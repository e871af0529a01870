#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::GraphicUtility
{

/// Binds the material slots of the renderer on its object to other sub-meshes.
class RendererSerialization : public Component
{
public:
    bool overrideMaterialSubMeshRemap = false;
    std::vector<int> materialSubMeshRemap;  // the sub-mesh of each slot

    void RefreshMaterialSubMeshRemap();
    void InitializeMaterialSubMeshRemap();
    void CancelOverrideMaterialSubMeshRemap();

    static void Describe(TypeBuilder<RendererSerialization>& t);

protected:
    void Start() override { RefreshMaterialSubMeshRemap(); }
};

}
