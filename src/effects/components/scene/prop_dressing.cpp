/*
 * Small components that push a saved value into rendering state, mostly once at the start. The
 * grass and the tree write to the property blocks of the renderers below them, the cloud to shared
 * materials, and the others to a mesh's bounds and a renderer's sorting order. Values set before
 * the renderers are known are kept in the fields and applied by Start or Awake.
 */
#include "effects/components/scene/prop_dressing.h"

#include "host/object/describe.h"
#include "host/particles/particle_renderer.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"
#include "render/property_id.h"

namespace Draxen
{

// Hands `edit` the property block of each visited object that has a renderer, and skips the
// others.
template <class F>
static void EditBlocksBelow(GameObject& root, F&& edit)
{
    root.Visit(false, [&](GameObject& object) {
        if (const auto renderer = object.GetComponent<Renderer>()) edit(renderer->EditBlock());
    });
}

void GrassUVoffset::Start()
{
    EditBlocksBelow(gameObject(), [this](PropertyValues& block) {
        // Drops whatever was set on the block before, so other values for these renderers must be
        // written after this Start. With a `uvOffset` other than 1 to 4 the block stays empty.
        block.Clear();
        if (uvOffset != 1 && uvOffset != 2 && uvOffset != 3 && uvOffset != 4) return;
        // 1 gives (0, 0), 2 gives (0.5, 0), 3 gives (0, 0.5) and 4 gives (0.5, 0.5).
        block.SetFloat("_Uoffset"_id, uvOffset == 2 || uvOffset == 4 ? 0.5f : 0);
        block.SetFloat("_Voffset"_id, uvOffset > 2 ? 0.5f : 0);
    });
}

void TreeShadow::Start()
{
    // With -1 the blocks stay untouched until the first OnWillRenderObject, which then writes 1.
    if (attachShadowMask != -1) OnWillRenderObject();
}

// Writes the value again each time, so a change of `attachShadowMask` shows without another call.
void TreeShadow::OnWillRenderObject()
{
    const float shadow = attachShadowMask == -1 ? 1 : attachShadowMask;
    EditBlocksBelow(gameObject(), [shadow](PropertyValues& block) { block.SetFloat("_Shadow"_id, shadow); });
}

void CloudDissolve::Start()
{
    // Must come before UpdatePos, which reaches only collected renderers. A position passed in
    // earlier is still in `Pos` and is applied here.
    gameObject().Collect(renderers);
    UpdatePos(Pos);
}

void CloudDissolve::UpdatePos(Vector3 pos)
{
    Pos = pos;
    // Maps -1 to 1 onto 0 to 1: (-1, 0, 1) becomes (0, 0.5, 1).
    const Vector3 target = (pos + Vector3::One) / 2;
    for (const Ref<ParticleRenderer>& renderer : renderers) {
        if (const auto material = renderer ? renderer->sharedMaterial() : nullptr)
            material->SetVector("_Target"_id, {target.x, target.y, target.z, 0});
    }
}

void BoundingBoxChange::Awake()
{
    const auto filter = gameObject().GetComponent<MeshFilter>();
    // The shared mesh itself is changed and nothing here restores it, so the bounds outlast this
    // component.
    if (filter && filter->sharedMesh) filter->sharedMesh->bounds = Bounds::Of({}, Vector3::One * 10'000'000);
}

void PeltoSortingSceneObject::Awake()
{
    if (!r) r = gameObject().GetComponent<Renderer>();
    UpdateSortingOrder();
}

void PeltoSortingSceneObject::SetSortingOrder(int index)
{
    sortIndex = index;
    UpdateSortingOrder();
}

// Does nothing without a renderer. Code that assigns `sortIndex` or `r` directly has to call this
// for the change to show.
void PeltoSortingSceneObject::UpdateSortingOrder()
{
    if (r) r->sortingOrder = sortIndex;
}

void GrassUVoffset::Describe(TypeBuilder<GrassUVoffset>& t)
{
    t.Name("GrassUVoffset").Base<DZ::Core::DZBehaviour>();
    t.Saved("uvOffset", &GrassUVoffset::uvOffset);
}

void TreeShadow::Describe(TypeBuilder<TreeShadow>& t)
{
    t.Name("TreeShadow").Base<Component>();
    t.Saved("attachShadowMask", &TreeShadow::attachShadowMask);
}

void CloudDissolve::Describe(TypeBuilder<CloudDissolve>& t)
{
    t.Name("CloudDissolve").Base<Component>();
    t.Saved("Pos", &CloudDissolve::Pos);
    t.Method("UpdatePos", &CloudDissolve::UpdatePos);
}

void BoundingBoxChange::Describe(TypeBuilder<BoundingBoxChange>& t)
{
    t.Name("BoundingBoxChange").Base<Component>();
}

void PeltoSortingSceneObject::Describe(TypeBuilder<PeltoSortingSceneObject>& t)
{
    t.Name("PeltoSortingSceneObject").Base<Component>();
    t.Saved("sortIndex", &PeltoSortingSceneObject::sortIndex);
    t.Saved("r", &PeltoSortingSceneObject::r);
    t.Method("SetSortingOrder", &PeltoSortingSceneObject::SetSortingOrder);
}

static const Registered<GrassUVoffset, TreeShadow, CloudDissolve, BoundingBoxChange, PeltoSortingSceneObject> registered;

}
