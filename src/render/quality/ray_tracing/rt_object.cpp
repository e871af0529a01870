/*
 * Collects what ray tracing needs from a scene object, its renderer, mesh and materials, and
 * judges whether that is complete. The constructor does the first lookup, and
 * LookUpMeshAndMaterials can repeat it later for an object whose parts were not there yet.
 * Validate then reports the first thing that is missing. A skinned renderer is preferred over a
 * plain one throughout.
 */
#include "render/quality/ray_tracing/rt_object.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "entities/player/entity_main_player.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"

namespace Huawei
{

using namespace Draxen;

static Ref<Mesh> GetMeshFromObject(GameObject& object)
{
    if (const auto skinned = object.GetComponent<SkinnedMeshRenderer>()) {
        // A skinned mesh is marked as readable here because Validate requires that before the
        // object is accepted.
        if (skinned->sharedMesh) skinned->sharedMesh->MarkReadable();
        return skinned->sharedMesh;
    }
    const auto filter = object.GetComponent<MeshFilter>();
    // A mesh filter alone isn't enough; without a mesh renderer the result is null.
    return filter && object.GetComponent<MeshRenderer>() ? filter->mesh() : nullptr;
}

static std::optional<std::vector<Ref<Material>>> GetMaterialsFromObject(GameObject& object)
{
    Ref<Renderer> renderer = object.GetComponent<SkinnedMeshRenderer>();
    if (!renderer) renderer = object.GetComponent<MeshRenderer>();
    // An empty optional means that there is no renderer, which differs from a renderer with an
    // empty list of materials. Validate reports only the former.
    if (!renderer) return {};
    const auto me = AppFacade::me();
    // The main player may wear materials made at run time, which the shared ones don't show. Each
    // link is tested because the player or its view may not exist yet; an empty list falls back to
    // the shared materials.
    if (object.layer == Const::LayerDefine::LAYER_MAIN_PLAYER && me && me->modelView && me->modelView->shaderView) {
        const auto& worn = me->modelView->shaderView->GetRuntimeMaterials(renderer.Get());
        if (!worn.empty()) return worn;
    }
    return renderer->sharedMaterials();
}

RTObject::RTObject(GameObject& object) : obj(&object), skinnedMeshRenderer(object.GetComponent<SkinnedMeshRenderer>())
{
    if (!skinnedMeshRenderer) meshRenderer = object.GetComponent<MeshRenderer>();
    LookUpMeshAndMaterials();
}

void RTObject::LookUpMeshAndMaterials()
{
    if (!obj) return;
    mesh = GetMeshFromObject(*obj);
    materials = GetMaterialsFromObject(*obj);
}

// The order matters, as each test relies on the ones before it: the mesh is used only once it is
// known to exist.
ObjectState RTObject::Validate()
{
    if (!obj) return ObjectState::OBJNULL;
    if (!mesh) return ObjectState::MESHNULL;
    if (mesh->subMeshCount() < 1) return ObjectState::SUBMESHERROR;
    if (!materials) return ObjectState::MATERIALERROR;
    // Stays true once it has been reached, so a mesh that later stops being readable doesn't make
    // the object invalid again.
    testedReadable = testedReadable || (mesh->isReadable() && mesh->vertexCount() > 0);
    return testedReadable ? ObjectState::RIGHT : ObjectState::MESHNOTREADY;
}

}
