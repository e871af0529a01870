/*
 * Gives an object a mesh of its own to draw, with a renderer that casts and receives no shadows.
 * OnAttached sets up the renderer and the filter that the other methods rely on. The mesh is made
 * at first use, hangs on the filter only while the component is enabled, and lives until the
 * destructor.
 */
#include "ui/hud/plates/text/head_image_mesh.h"

#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"

namespace Draxen::TopLogos
{

// Also takes an object that already has either component, which is then reused; the renderer's
// light settings are overwritten in both cases.
Ref<MeshRenderer> HeadImageMesh::EnsureUnlitRenderer(GameObject& object)
{
    GameObjectEx::GetOrAddComponent<MeshFilter>(object);
    const Ref<MeshRenderer> renderer = GameObjectEx::GetOrAddComponent<MeshRenderer>(object);
    renderer->lightProbeUsage = renderer->reflectionProbeUsage = 0;
    renderer->shadowCastingMode = ShadowCasting::Off;
    renderer->receiveShadows = false;
    return renderer;
}

void HeadImageMesh::OnAttached()
{
    meshRenderer = EnsureUnlitRenderer(gameObject());
    meshFilter = gameObject().GetComponent<MeshFilter>();
}

Mesh& HeadImageMesh::mesh()
{
    if (!mesh_) {
        mesh_ = New<Mesh>();
        mesh_->hideFlags = HideFlags::HiddenAndNotSaved;
    }
    return *mesh_;
}

void HeadImageMesh::SetMaterial(Material* material)
{
    if (meshRenderer->sharedMaterial().Get() != material) meshRenderer->SetSharedMaterial(material);
}

void HeadImageMesh::SetSortingOrder(int order)
{
    meshRenderer->sortingOrder = order;
}

void HeadImageMesh::OnEnable()
{
    meshFilter->sharedMesh = &mesh();
}

void HeadImageMesh::OnDisable()
{
    // The filter may already be gone when the object is torn down. The mesh itself is kept, so
    // enabling again shows the same geometry.
    if (meshFilter) meshFilter->sharedMesh = nullptr;
}

HeadImageMesh::~HeadImageMesh()
{
    if (mesh_) DestroyNow(mesh_.Get(), true);  // also of one that was never active, as in a bubble that stayed hidden
}

void HeadImageMesh::Describe(TypeBuilder<HeadImageMesh>& t)
{
    t.Name("Draxen.TopLogos.HeadImageMesh").Base<DZ::Core::DZBehaviour>();
}

static const Registered<HeadImageMesh> registered;

}
