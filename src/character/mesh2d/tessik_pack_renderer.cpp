/*
 * Turns the state of a pack player into a mesh once per frame. `LateUpdate` picks one of two
 * meshes, advances the time, copies the player's buffers into arrays of its own, adjusts these and
 * uploads them. All adjustments (colour overrides, depth, anchor, winding) work on those copies
 * and are redone each frame, so they neither add up nor reach the pack. A missing player is
 * created on enabling, at the start or in a later frame, once the asset hands out a loader.
 */
#include "character/mesh2d/tessik_pack_renderer.h"

#include "character/mesh2d/tessik_pack_state_machine_behavior.h"
#include "host/animation/animator.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen
{

using namespace TessikPackModule;

static Ref<Mesh> CreateMesh()
{
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->name = "TessikPack Mesh Object";
    mesh->hideFlags = HideFlags::HiddenAndNotSaved;
    mesh->MarkDynamic();
    return mesh;
}

// Points at the object that the asset holds, so fetch it anew for each use and don't keep it
// across a change of asset.
TessikCompositePlayer* TessikPackRenderer::composites() const
{
    return pack_asset && pack_asset->composite_player ? &*pack_asset->composite_player : nullptr;
}

TessikPackMetaData* TessikPackRenderer::metaData() const
{
    return pack_asset && pack_asset->meta_data ? &*pack_asset->meta_data : nullptr;
}

// May run more than once: existing meshes and an existing player are kept. Clearing `vertices`
// makes the next `LateUpdate` size all arrays again.
void TessikPackRenderer::InitRenderer()
{
    meshFilter = gameObject().GetComponent<MeshFilter>();
    if (!mesh1) mesh1 = CreateMesh();
    if (!mesh2) mesh2 = CreateMesh();
    swap_mesh = false;
    vertices.clear();

    InitData();
    if (const auto animator = gameObject().GetComponent<Animator>()) {
        // The behaviours do nothing until they know their renderer.
        for (const auto& behaviour : animator->Behaviours<TessikPackStateMachineBehavior>()) behaviour->pack_renderer = this;
    }
}

void TessikPackRenderer::InitData()
{
    if (pack_asset && !pack_player) {
        if (auto loader = pack_asset->GetTessikPackLoader())
            pack_player.emplace(std::move(loader)).setActiveAnimation(active_animation_name);
    }
    if (pack_player && (use_anchor_pts || use_composite_clips || use_skin_swap || use_meta_data))
        setCompositeActiveClip(composite_anim);
}

/// Here, as the animator beside it may enter its first state before `Start`, also in a pooled copy.
void TessikPackRenderer::OnEnable()
{
    // An existing player is kept, so its play times survive a spell of being disabled.
    if (!pack_player) InitRenderer();
}

void TessikPackRenderer::OnDestroy()
{
    // Both meshes were made by this component and are marked as not saved, so it also has to
    // remove them.
    DestroyLater(mesh1.Get());
    DestroyLater(mesh2.Get());
}

void TessikPackRenderer::PlayAnimation(const std::string& animation)
{
    // Remembered even without a player, for `InitData` to apply once there is one.
    active_animation_name = animation;
    if (pack_player) pack_player->setActiveAnimation(animation);
}

// Without a composite player the name isn't even remembered. This doesn't switch
// `use_composite_clips` on; that is left to the caller.
void TessikPackRenderer::setCompositeActiveClip(const std::string& composite)
{
    if (!composites()) return;
    composite_anim = composite;
    if (pack_player) composites()->setActiveName(composite, true, *pack_player);
}

bool TessikPackRenderer::reloadSkinSwap()
{
    if (!metaData() || !pack_player) return false;
    // The result is ignored on purpose of the flag below: an unknown swap yields an empty list,
    // which counts as valid and draws no triangles.
    metaData()->buildSkinSwapIndices(skin_swap, pack_player->data().mesh().indices, skin_swap_indices, *pack_player);
    prev_skin_swap = skin_swap;
    skin_swap_valid = true;
    return true;
}

void TessikPackRenderer::LateUpdate()
{
    if (!pack_player) InitRenderer();
    // The asset may still have no loader; then the next frame tries again.
    if (!pack_player) return;
    // The mesh has to be chosen and the arrays sized before the steps below, which write to both
    // without checking.
    doSwapMesh();
    if (vertices.empty() || (pack_asset && pack_asset->GetIsDirty())) CreateRenderingData();
    UpdateTime();
    UpdateRenderingData();
    meshFilter->sharedMesh = active_mesh;
}

void TessikPackRenderer::doSwapMesh()
{
    // After `InitRenderer` the first frame fills `mesh2`, the next `mesh1`, and so on.
    active_mesh = swap_mesh ? mesh1 : mesh2;
    swap_mesh = !swap_mesh;
}

void TessikPackRenderer::CreateRenderingData()
{
    const size_t count = pack_player->data().mesh().vertexCount();
    vertices.resize(count);
    normals.resize(count);
    // The tangents are the same for every vertex and are set only here; the other arrays are
    // filled again in each frame.
    tangents.assign(count, {1, 0, 0, 0});
    colors.resize(count);
    uvs.resize(count);
    if (pack_asset) pack_asset->SetIsDirty(false);
}

void TessikPackRenderer::UpdateTime()
{
    if (active_animation_name.empty()) active_animation_name = pack_player->data().GetFirstAnimClipName();
    // At a scale of 60, a frame of 1/30 second moves the animation by 2 frames. A stopped
    // animation steps by 0, which still lets a cross-fade go on.
    const float frames = should_play ? local_time_scale * Time::deltaTime : 0;
    if (!compositeClipActive()) {
        pack_player->isLooping = should_loop;
        pack_player->stepTime(frames);
    } else if (composites()->hasCompositeName(composite_anim)) {
        composites()->update(frames, *pack_player, should_loop);
    }
    pack_player->syncRenderData();
}

void TessikPackRenderer::UpdateRenderingData()
{
    // Has to come first, since it overwrites the colours and positions that the next steps change.
    CopyPlayerBuffers();
    processRegionAlphaOverrides();
    SpreadRegions();
    if (use_anchor_pts) ShiftToAnchor();
    // Rebuilt only when the name changes. Without meta data the names stay different, so each
    // frame tries again.
    if (use_skin_swap && skin_swap != prev_skin_swap) reloadSkinSwap();
    ChooseTriangles();

    active_mesh->SetVertices(vertices);
    active_mesh->SetColors(colors);
    active_mesh->SetTriangles(triangles);
    active_mesh->SetNormals(normals);
    active_mesh->SetTangents(tangents);
    active_mesh->SetUvs(0, uvs);
}

void TessikPackRenderer::CopyPlayerBuffers()
{
    const auto xyz = pack_player->render_points(), uv = pack_player->render_uvs();
    const auto rgba = pack_player->render_colors();
    const Vector3 normal{0, 0, counter_clockwise ? -1.0f : 1.0f};
    for (size_t v = 0; v < vertices.size(); ++v) {
        vertices[v] = {xyz[3 * v], xyz[3 * v + 1], xyz[3 * v + 2]};
        normals[v] = normal;
        // The vertical coordinate is flipped: 0.25 in the pack becomes 0.75 here.
        uvs[v] = {uv[2 * v], 1 - uv[2 * v + 1]};
        colors[v] = {rgba[4 * v], rgba[4 * v + 1], rgba[4 * v + 2], rgba[4 * v + 3]};
    }
}

void TessikPackRenderer::processRegionAlphaOverrides()
{
    if (!metaData()) return;
    for (const auto& [subMesh, alpha] : alpha_region_overrides) {
        // The list names a vertex once for each triangle that uses it; repeats just store the same
        // value again.
        for (const int vertex : metaData()->IndicesOf(subMesh, pack_player->data().mesh().indices))
            colors[static_cast<size_t>(vertex)] = {alpha, alpha, alpha, alpha};
    }
}

void TessikPackRenderer::SpreadRegions()
{
    float depth = 0;
    for (const auto [first, last] : pack_player->data().meshRegionsList()) {
        // Replaces the z copied from the player. `last` is included. With an offset of 0.01, three
        // regions lie at 0, 0.01 and 0.02.
        for (int vertex = first; vertex <= last; ++vertex) vertices[static_cast<size_t>(vertex)].z = depth;
        depth += region_offsets_z;
    }
}

void TessikPackRenderer::ShiftToAnchor()
{
    if (!pack_asset) return;
    const auto& anchors = pack_asset->anchor_points;
    const auto anchor = anchors.find(anchor_pts_anim.empty() ? pack_player->activeAnimationName() : anchor_pts_anim);
    // An animation without an anchor stays where it is. With an anchor at (2, 1), a vertex at (5,
    // 4) moves to (3, 3).
    if (anchor == anchors.end()) return;
    for (Vector3& vertex : vertices) {
        vertex.x -= anchor->second.x;
        vertex.y -= anchor->second.y;
    }
}

void TessikPackRenderer::ChooseTriangles()
{
    // A copy, because the swap below would otherwise turn the stored list around in every frame.
    triangles = use_skin_swap && skin_swap_valid ? skin_swap_indices : pack_player->data().mesh().indices;
    if (!counter_clockwise) return;
    // Exchanging two corners reverses a triangle's winding: 0, 1, 2 becomes 0, 2, 1. The bound
    // leaves out an incomplete triple at the end.
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
}

// The player, the colour overrides and the mesh arrays are not among the saved fields.
void TessikPackRenderer::Describe(TypeBuilder<TessikPackRenderer>& t)
{
    t.Name("TessikPackRenderer").Base<Component>().Alias("CreaturePackRenderer");
    t.Method("PlayAnimation", &TessikPackRenderer::PlayAnimation);
    t.Saved("local_time_scale", &TessikPackRenderer::local_time_scale);
    t.Saved<Access::None>("pack_asset", &TessikPackRenderer::pack_asset);
    t.Saved<Access::None>("active_animation_name", &TessikPackRenderer::active_animation_name);
    t.Saved<Access::None>("should_loop", &TessikPackRenderer::should_loop);
    t.Saved<Access::None>("should_play", &TessikPackRenderer::should_play);
    t.Saved<Access::None>("counter_clockwise", &TessikPackRenderer::counter_clockwise);
    t.Saved<Access::None>("region_offsets_z", &TessikPackRenderer::region_offsets_z);
    t.Saved<Access::None>("use_anchor_pts", &TessikPackRenderer::use_anchor_pts);
    t.Saved<Access::None>("anchor_pts_anim", &TessikPackRenderer::anchor_pts_anim);
    t.Saved<Access::None>("use_composite_clips", &TessikPackRenderer::use_composite_clips);
    t.Saved<Access::None>("composite_anim", &TessikPackRenderer::composite_anim);
    t.Saved<Access::None>("use_skin_swap", &TessikPackRenderer::use_skin_swap);
    t.Saved<Access::None>("skin_swap", &TessikPackRenderer::skin_swap);
    t.Saved<Access::None>("use_meta_data", &TessikPackRenderer::use_meta_data);
    // Drops the player with its play times; the next `OnEnable` builds a new one from the saved
    // names.
    t.Method<Access::None>("OnShelved", [](TessikPackRenderer& renderer) { renderer.pack_player.reset(); });
}

static const Registered<TessikPackRenderer> registered;

}
