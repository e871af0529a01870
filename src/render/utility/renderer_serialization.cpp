/*
 * Stores and applies a table that says which sub-mesh each material slot draws. The table is
 * applied at Start or on request, and only while the override flag is set.
 */
#include "render/utility/renderer_serialization.h"

#include "host/object/describe.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace Draxen::GraphicUtility
{

void RendererSerialization::RefreshMaterialSubMeshRemap()
{
    const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>();
    if (!renderer || !overrideMaterialSubMeshRemap) return;
    int slot = 0;
    for (const int subMesh : materialSubMeshRemap) renderer->BindMaterialSubset(slot++, subMesh);
}

// Fills the table with one entry per slot but does not bind it. Slots beyond the last sub-mesh
// share it: four slots on two sub-meshes give 0, 1, 1, 1. Without a mesh the entries stay 0.
void RendererSerialization::InitializeMaterialSubMeshRemap()
{
    const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>();
    if (!renderer) return;
    materialSubMeshRemap.assign(renderer->sharedMaterials().size(), 0);
    const Mesh* mesh = renderer->mesh();
    if (!mesh) return;
    int slot = 0;
    for (int& subMesh : materialSubMeshRemap) subMesh = std::min(slot++, mesh->subMeshCount() - 1);
}

// Clears only the renderer's bindings. The flag and the table stay, so a later refresh binds them
// again.
void RendererSerialization::CancelOverrideMaterialSubMeshRemap()
{
    if (const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>()) renderer->ClearMaterialSubsets();
}

void RendererSerialization::Describe(TypeBuilder<RendererSerialization>& t)
{
    t.Name("Draxen.GraphicUtility.RendererSerialization").Base<Component>();
    t.Saved("overrideMaterialSubMeshRemap", &RendererSerialization::overrideMaterialSubMeshRemap);
    t.Saved("materialSubMeshRemap", &RendererSerialization::materialSubMeshRemap);
}

static const Registered<RendererSerialization> registered;

}
