#include "app/app_facade.h"
#include "app/const/scene_objects.h"
#include "app/game_manager.h"
#include "core/game_object_ex.h"
#include "host/physics/collider.h"
#include "host/render/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

void GameManager::ShowColliderInScene(bool show)
{
    if (show == showCollider) return;
    showCollider = show;
    std::vector<Ref<GameObject>> objects;
    GameObject::FindWithTag(GameConst::TAG_COLLIDER, objects);
    for (const Ref<GameObject>& object : objects) ShowMeshRender(object->transform(), show);
}

/// A copy of a unit shape, grown to the collider's size around its object.
static Ref<Mesh> ScaledCopy(std::string_view path, Vector3 size)
{
    const Ref<Mesh> mesh = New<Mesh>(*AppFacade::resManager->LoadAsset<Mesh>(path, -1));
    std::vector<Vector3> vertices(mesh->vertices().begin(), mesh->vertices().end());
    for (Vector3& vertex : vertices) vertex = Vector3::Scale(vertex, size);
    mesh->SetVertices(vertices);
    mesh->RecalculateBounds();
    return mesh;
}

void GameManager::ShowMeshRender(Transform& node, bool show)
{
    GameObject& object = node.gameObject();
    if (const Ref<Collider> collider = object.GetComponent<Collider>()) {
        if (show && !object.GetComponent<MeshFilter>()) {
            const Ref<MeshFilter> filter = object.AddComponent<MeshFilter>();
            if (const Ref<BoxCollider> box = collider.As<BoxCollider>())
                filter->SetMesh(ScaledCopy("Shader/Assets/Cube.asset", box->size()).Get());
            else if (const Ref<SphereCollider> sphere = collider.As<SphereCollider>())
                filter->SetMesh(ScaledCopy("Shader/Assets/Sphere.asset", Vector3::One * sphere->radius()).Get());
        }
        const Ref<MeshRenderer> renderer = GameObjectEx::GetOrAddComponent<MeshRenderer>(object);
        if (show && !renderer->sharedMaterial())
            renderer->SetSharedMaterial(AppFacade::resManager->LoadAsset<Material>("Shader/Materials/SimpleGreen.mat", -1).Get());
        renderer->SetEnabled(show);
    }
    for (Transform* child : node.children()) ShowMeshRender(*child, show);
}

}
