#include "app/app_facade.h"
#include "app/const/scene_objects.h"
#include "app/game_manager.h"
#include "core/engine/animation_clip_ex.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "host/animation/clip_player.h"
#include "host/particles/particle_system.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Manager
{

void GameManager::ShowColliderInScene(bool show)
{
    std::vector<Ref<GameObject>> objects;
    GameObject::FindWithTag(GameConst::TAG_COLLIDER, objects);
    for (const Ref<GameObject>& object : objects) ShowMeshRender(object->transform(), show);
}

/// A unit shape, grown to the collider's size around its object.
static void Show(MeshFilter& filter, std::string_view path, Vector3 size)
{
    filter.SetMesh(AppFacade::resManager->LoadAsset<Mesh>(path, -1).Get());
    const Ref<Mesh> mesh = filter.mesh();
    std::vector<Vector3> vertices(mesh->vertices().begin(), mesh->vertices().end());
    for (Vector3& vertex : vertices) vertex = Vector3::Scale(vertex, size);
    mesh->SetVertices(vertices);
    mesh->RecalculateBounds();
}

void GameManager::ShowMeshRender(Transform& node, bool show)
{
    GameObject& object = node.gameObject();
    const Ref<Collider> collider = object.GetComponent<Collider>();
    Ref<MeshRenderer> renderer = object.GetComponent<MeshRenderer>();
    if (show && collider && !(renderer && renderer->enabled())) {
        if (!object.GetComponent<MeshFilter>()) {
            const Ref<MeshFilter> filter = object.AddComponent<MeshFilter>();
            if (const Ref<BoxCollider> box = collider.As<BoxCollider>())
                Show(*filter, "Shader/Assets/Cube.asset", box->size());
            else if (const Ref<SphereCollider> sphere = collider.As<SphereCollider>())
                Show(*filter, "Shader/Assets/Sphere.asset", Vector3::One * sphere->radius());
        }
        if (!renderer) renderer = object.AddComponent<MeshRenderer>();
        if (!renderer->sharedMaterial())
            renderer->SetSharedMaterial(AppFacade::resManager->LoadAsset<Material>("Shader/Materials/SimpleGreen.mat", -1).Get());
        renderer->SetEnabled(true);
        shownColliders.push_back(renderer);
    }
    if (!show && std::erase(shownColliders, renderer)) renderer->SetEnabled(false);
    for (Transform* child : node.children()) ShowMeshRender(*child, show);
}

void GameManager::StopDynamicFunction()
{
    std::vector<Ref<Animator>> animators;
    FindAll(animators);
    for (const Ref<Animator>& animator : animators) {
        if (const Ref<AnimatorController> controller = animator->controller()) {
            const auto clip =
                std::find_if(controller->clips.begin(), controller->clips.end(), [](const auto& c) { return bool(c); });
            if (clip != controller->clips.end()) AnimationClipEx::SampleAnimationEx(clip->Get(), &animator->gameObject(), 0);
        }
        animator->SetEnabled(false);
    }
    std::vector<Ref<ClipPlayer>> players;
    FindAll(players);
    for (const Ref<ClipPlayer>& player : players) {
        player->Stop();
        AnimationClipEx::SampleAnimationEx(player->defaultClip.Get(), &player->gameObject(), 0);
        player->SetEnabled(false);
    }
    std::vector<Ref<ParticleSystem>> systems;
    FindAll(systems);
    for (const Ref<ParticleSystem>& system : systems) {
        system->gameObject().SetActive(false);
        system->Stop();
    }
}

}
