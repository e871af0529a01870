/*
 * Keeps track of which scene objects take part in ray tracing and mirrors that set in the plug-in.
 * OnGameObjectCreate tests an object against the lists of the current scene, validates its mesh
 * and materials, and then either registers it or puts it in needCheckObjects. ReCheckOldObjects
 * tries the waiting ones again. Registered objects are in allObjects and in one or both of
 * bvhObjects and reflObjects, all keyed by object id, and Unregister takes them out of every table
 * and out of the plug-in.
 */
#include "app/const/layer_define.h"
#include "host/render/renderer.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "render/quality/ray_tracing/huawei_rt_core_plugin.h"
#include "render/quality/ray_tracing/rt_core_config.h"

namespace Huawei
{

using namespace Draxen::Const::LayerDefine;
using Native = HuaweiRTCorePlugin;

// Null when the configuration has no entry for the current scene; the two tests below then answer
// false for every object.
static const RTCoreConfig::SceneObjects* ListsOfScene()
{
    return RTCoreConfig::RTObjectsNames.Find(HuaweiRTCore::GetCurrentScene());
}

// The first type whose list has the name wins, so the order of TypeList decides if a name is in
// several.
static ReflType GetReflectiveType(const GameObject& object)
{
    for (const auto& [type, names] : RTCoreConfig::TypeList) {
        if (names.contains(object.name)) return type;
    }
    return ReflType::None;
}

// Hidden entities and the main player qualify by layer alone, but only in a scene that has lists;
// other objects must be named.
bool HuaweiRTCore::IsBVHObject(const GameObject& object)
{
    const auto* lists = ListsOfScene();
    return lists &&
           (object.layer == LAYER_HIDE_ENTITY || object.layer == LAYER_MAIN_PLAYER || lists->BVHObjects.contains(object.name));
}

// Depends on whether the object is active at this moment, so the same object can give different
// answers over time.
bool HuaweiRTCore::IsReflObject(const GameObject& object)
{
    const auto* lists = ListsOfScene();
    return lists && object.activeInHierarchy() && lists->ReflectableObjects.contains(object.name);
}

void HuaweiRTCore::OnGameObjectCreate(GameObject* object)
{
    if (!EnableRTFinalState() || !IsInRTScene() || !object) return;
    const Native::ScopedTrace trace("OnGameObjectCreate");
    const bool isBVH = IsBVHObject(*object), isRefl = IsReflObject(*object);
    if (!isBVH && !isRefl) return;

    const int id = object->Id();
    const auto record = std::make_shared<RTObject>(*object);
    record->isMainPlayer = object->layer == LAYER_MAIN_PLAYER;
    const ObjectState state = record->Validate();
    // A mesh that can't be read yet is dropped here, not queued; the other failures are queued for
    // ReCheckOldObjects.
    if (state == ObjectState::MESHNOTREADY) return;
    if (state != ObjectState::RIGHT) return needCheckObjects.Set(id, record);

    objectsChanged = true;
    record->isFace = object->NameContains("face");
    record->reflType = GetReflectiveType(*object);
    // At least one of the two is true by now. BVH only gives Reflected, reflectable only gives
    // Reflectable, and both give Both.
    record->gameObjectType = !isBVH ? GameObjectType::Reflectable : isRefl ? GameObjectType::Both : GameObjectType::Reflected;
    CreateObjectInNative(*record, id);
    if (isBVH) bvhObjects.Set(id, record);
    if (isRefl) reflObjects.Set(id, record);
    allObjects.Set(id, record);
}

// Queues the object without testing the scene's lists or its state; both happen later, through
// ReCheckOldObjects.
void HuaweiRTCore::OnGameObjectCreateNoClear(GameObject* object)
{
    if (!EnableRTFinalState() || !IsInRTScene() || !object) return;
    const Native::ScopedTrace trace("OnGameObjectCreateNoClear");
    needCheckObjects.Set(object->Id(), std::make_shared<RTObject>(*object));
}

void HuaweiRTCore::ReCheckOldObjects()
{
    for (const auto& [id, object] : needCheckObjects) {
        // The mesh or materials may have been assigned since the object was queued, so they are
        // fetched again before the test.
        object->LookUpMeshAndMaterials();
        const ObjectState state = object->Validate();
        if (state == ObjectState::SUBMESHERROR || state == ObjectState::MATERIALERROR) continue;  // these may still come
        // Goes through the normal path, which makes a new record and tests the lists, so a queued
        // object that isn't listed is simply forgotten.
        if (state == ObjectState::RIGHT) OnGameObjectCreate(object->obj.Get());
        needCheckObjects.Remove(id);
    }
}

// Unlike creation, this doesn't ask whether the scene traces rays, so objects can still be removed
// once it no longer does.
void HuaweiRTCore::OnGameObjectDelete(GameObject* object)
{
    if (!EnableRTFinalState() || !object) return;
    const Native::ScopedTrace trace("OnGameObjectDelete");
    const int id = object->Id();
    // Done before the test below, because a waiting object isn't in allObjects.
    needCheckObjects.Remove(id);
    if (!allObjects.Contains(id)) return;
    objectsChanged = true;
    Unregister(id);
}

void HuaweiRTCore::Unregister(int id)
{
    allObjects.Remove(id);
    bvhObjects.Remove(id);
    reflObjects.Remove(id);
    Native::DestroyObjectInNative(id);
}

void HuaweiRTCore::ClearAllObjects()
{
    const Native::ScopedTrace trace("ClearAllObjects");
    for (const auto& [id, object] : allObjects) Unregister(id);
    needCheckObjects.Clear();
}

void HuaweiRTCore::InitAllObjects(bool containMainplayer)
{
    const Native::ScopedTrace trace("InitAllObjects");
    std::vector<Ref<Renderer>> renderers;
    FindAll(renderers);
    for (const Ref<Renderer>& renderer : renderers) {
        GameObject& object = renderer->gameObject();
        // Every renderer found is offered; OnGameObjectCreate does the filtering.
        if (containMainplayer || object.layer != LAYER_MAIN_PLAYER) OnGameObjectCreate(&object);
    }
}

// Looks objects up by the configured names instead of walking all renderers. A scene without lists
// throws, while a null object is ignored by OnGameObjectCreate.
void HuaweiRTCore::InitRTObjectsInScene()
{
    const auto* lists = ListsOfScene();
    if (!lists) throw MissingObject("InitRTObjectsInScene: no objects are listed for " + GetCurrentScene());
    for (const RTCoreConfig::Names* names : {&lists->BVHObjects, &lists->ReflectableObjects}) {
        for (const std::string& name : *names) OnGameObjectCreate(GameObject::Find(name).Get());
    }
}

}
