/*
 * Helpers around scene objects: they search and place transforms, cast rays, turn a collider's box
 * into interface positions, and change outlines, fades and the dark world. They keep no state of
 * their own; what they change lives in the objects, renderers and `ShaderView` that they are given
 * or look up. `DescribeScene` publishes a selection of them by name, and `Describe` calls it as
 * its last step.
 */
#include "app/app_facade.h"
#include "app/const/shader_config_data.h"
#include "camera/camera_manager.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "core/putil.h"
#include "entities/player/entity_main_player.h"
#include "host/maths/bounds_record.h"
#include "host/object/data_asset.h"
#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "render/utility/select_outline.h"
#include "ui/framework/ui_util.h"
#include "world/props/static_vehicle.h"
#include "world/render_ex.h"

namespace Draxen::Utility
{

using Const::ShaderConfigData;
using Entites::Entity;
using Game::ShaderView;
using Manager::CameraManager;

// Searches depth first, starting with `parent` itself, so the whole branch of a child comes before
// its next sibling. With several of the same name the first one met wins; null means that there is
// none.
Ref<Transform> PUtil::FindByName(Transform& parent, std::string_view name)
{
    if (parent.NameEquals(name)) return &parent;
    for (Transform* child : parent.children()) {
        if (const Ref<Transform> found = FindByName(*child, name)) return found;
    }
    return nullptr;
}

// Walks in the same order as `FindByName` but overwrites, so of several with one name the last one
// met stays. Entries already in `dict` aren't cleared.
void PUtil::GetChildrenDict(Transform& parent, std::unordered_map<std::string, Ref<Transform>>& dict)
{
    dict[parent.name()] = &parent;
    for (Transform* child : parent.children()) GetChildrenDict(*child, dict);
}

// A reference typed as a component or data asset is answered with false before the reference
// itself is tested; the others, and those without a type, depend on `!obj`.
bool PUtil::IsAssetObjectNull(const Ref<Object>& obj)
{
    const Type* type = obj.TypeOf();
    if (type && (type->Is(TypeOf<Component>()) || type->Is(TypeOf<DataAsset>()))) return false;
    return !obj;
}

Ref<Transform> PUtil::GetStaticVehicle(float x, float y, float z)
{
    return StaticVehicle::GetStaticVehicle(x, y, z);
}

// ---- places

void PUtil::SetTransPosAndRot(Transform* trans, float x, float y, float z, float yaw)
{
    // Pitch and roll become 0, so an earlier tilt is lost.
    if (trans) trans->SetPositionAndRotation({x, y, z}, Quaternion::Euler(0, yaw, 0));
}

void PUtil::SetTransRot(Transform* trans, float yaw)
{
    SetTransRotXYZ(trans, 0, yaw, 0);
}

void PUtil::SetTransRotXYZ(Transform* trans, float x, float y, float z)
{
    if (trans) trans->SetRotation(Quaternion::Euler(x, y, z));
}

Quaternion PUtil::EulerToQuaternion(float x, float y, float z)
{
    return Quaternion::Euler(x, y, z);
}

Vector3 PUtil::QuaternionToEuler(const Quaternion& q)
{
    return q.EulerAngles();
}

// Adds the angles axis by axis, which isn't the same as applying one rotation after the other once
// several axes take part. Angles of (10, 20, 0) and (0, 30, 0) give Euler(10, 50, 0).
Quaternion PUtil::QuaternionAddAngle(const Quaternion& q, Vector3 angle)
{
    return Quaternion::Euler(q.EulerAngles() + angle);
}

// ---- colliders and cameras

bool PUtil::RaycastCheck(Vector3 posA, Vector3 posB)
{
    RayHit hit;
    // The length ends the cast at `posB`, so whatever lies behind it doesn't count.
    return CollisionScene::CastRay(Ray(posA, posB - posA), hit, Vector3::Distance(posA, posB), Entity::MOVE_COLLIDER_LAYER);
}

Ref<GameObject> PUtil::RaycastCheckAndGetGo(Vector3 posA, Vector3 posB, int singleLayer)
{
    RayHit hit;
    // `singleLayer` is an index, not a mask. A shift by 32 or more would be undefined, so only its
    // low five bits count: 3 gives the mask 8, and 33 acts as 1.
    const uint32_t mask = 1u << (singleLayer & 31);
    if (!CollisionScene::CastRay(Ray(posA, posB - posA), hit, Vector3::Distance(posA, posB), mask)) return nullptr;
    return &hit.collider->gameObject();
}

Bounds PUtil::GetMeshColliderBound(GameObject& go)
{
    const Ref<Collider> collider = go.GetComponent<Collider>();
    return collider ? collider->bounds() : Bounds();
}

std::array<Vector2, 4> PUtil::GetMeshColliderBoundInUIPos(GameObject& go, float offset)
{
    std::array<Vector2, 4> places;
    const Ref<Collider> collider = go.GetComponent<Collider>();
    if (!collider) return places;
    Bounds box = collider->bounds();
    // The amount is spread over both sides, hence the doubling: an offset of 0.5 widens a box of 4
    // to 5, half a unit on each side.
    box.Expand(offset * 2);
    const Vector3 min = box.min(), max = box.max();
    // All four corners lie at the height of the object's origin, not of its box. They come in
    // rows, larger z first, and not in order around the edge.
    const float height = go.transform().position().y;
    const Vector3 corners[] = {{min.x, height, max.z}, {max.x, height, max.z}, {min.x, height, min.z}, {max.x, height, min.z}};
    for (size_t i = 0; i < places.size(); ++i) places[i] = UIUtil::WorldToUIPosition(corners[i]);
    return places;
}

bool PUtil::InVisualField(Vector3 point, const Camera* camera)
{
    if (!camera) return false;
    const Vector3 v = camera->WorldToViewportPoint(point);
    // A point behind the camera can also project into the range from 0 to 1, so z has to be
    // positive as well. Points right on the border don't count.
    return v.x > 0 && v.x < 1 && v.y > 0 && v.y < 1 && v.z > 0;
}

void PUtil::SetMainCameraOrthographic(bool isOrthographic)
{
    CameraManager::worldCamera()->orthographic = isOrthographic;
}

// ---- objects and their looks

Ref<Component> PUtil::AddComponent(GameObject& object, std::string_view componentType)
{
    const Type* type = Type::Find(componentType);
    if (!type) throw std::invalid_argument("unknown class " + std::string(componentType));
    return GameObjectEx::AddComponentEx(object, *type);
}

Ref<GameObject> PUtil::CreatePrimitiveGameObject(int type)
{
    return GameObject::CreatePrimitive(static_cast<Primitive>(type));
}

void PUtil::SetSelectOutline(GameObject& obj, bool isSelect)
{
    // The component is added when missing, also for switching off, so the four outline setters
    // work in any order.
    GameObjectEx::GetOrAddComponent<SelectOutline>(obj)->SetEnabled(isSelect);
}

void PUtil::SetSelectOutlineColor(GameObject& obj, const Color& color)
{
    GameObjectEx::GetOrAddComponent<SelectOutline>(obj)->outlineColor = color;
}

void PUtil::SetSelectOutlineWidth(GameObject& obj, float width)
{
    GameObjectEx::GetOrAddComponent<SelectOutline>(obj)->outlineWidth = width;
}

void PUtil::SetSelectOutlineGroup(GameObject& obj, int groupID)
{
    GameObjectEx::GetOrAddComponent<SelectOutline>(obj)->outlineGroup = groupID;
}

/// A character's are his own already, and whatever changes his looks later is written to them.
static Game::Materials OwnMaterials(Renderer& renderer)
{
    const auto model = renderer.gameObject().InParents<Game::ModelView>(true);
    const auto worn = model && model->shaderView ? model->shaderView->GetRuntimeMaterials(&renderer) : Game::Materials();
    // The fallback serves three cases: no model above, no shader view, or no materials there for
    // this renderer.
    return worn.empty() ? renderer.materials() : worn;
}

void PUtil::SetCrossFadeEffect(GameObject& go, bool isEnable, int mask, const Vector4& value)
{
    std::vector<Ref<Renderer>> renderers;
    go.Collect(renderers, !isEnable);
    for (const Ref<Renderer>& renderer : renderers) {
        // Whoever was hidden once he had faded out is whole when he shows again.
        const bool fades = renderer->IsKeywordEnabled(ShaderConfigData::ALPHATEST_FADE_ON_KEYWORD);
        // Active renderers always go on. An inactive one does so only if it carries the fade
        // keyword; other hidden parts keep their materials as they are.
        if (!fades && !renderer->gameObject().activeInHierarchy()) continue;
        for (const Ref<Material>& material : OwnMaterials(*renderer)) {
            if (!material) continue;
            // The shadow keyword on the materials is the opposite of the fade keyword on the
            // renderer: one goes off as the other goes on.
            if (isEnable)
                material->DisableKeyword(ShaderConfigData::REALTIME_LIGHT_SHADOW_KEYWORD);
            else
                material->EnableKeyword(ShaderConfigData::REALTIME_LIGHT_SHADOW_KEYWORD);
        }
        if (isEnable) {
            renderer->EnableKeyword(ShaderConfigData::ALPHATEST_FADE_ON_KEYWORD);
            IRenderEx::SetCustomProps(*renderer, mask, value);
        } else {
            renderer->DisableKeyword(ShaderConfigData::ALPHATEST_FADE_ON_KEYWORD);
        }
    }
}

void PUtil::EnableGlobalDarkWorld(bool active, bool affectMainPlayer)
{
    const Ref<Entites::EntityMainPlayer> me = AppFacade::me();
    // The player's own flag is changed only if he exists and `affectMainPlayer` is set, so pass
    // the same value for off as for on; otherwise he keeps his blindness.
    if (me && affectMainPlayer) {
        if (active)
            me->SetBlindnessBool();
        else
            me->RestoreBlindnessBool();
    }
    ShaderView::EnableGlobalDarkWorld(active, ShaderView::BLINDNESS);
}

void PUtil::ChangeGlobalDarkWorldValue(float value)
{
    ShaderView::ChangeGlobalDarkWorldValue(value, ShaderView::BLINDNESS);
}

void PUtil::EnableGlobalDarkWorldTimeline(bool active)
{
    ShaderView::EnableGlobalDarkWorld(active, ShaderView::TIMELINE);
}

void PUtil::ChangeGlobalDarkWorldValueTimeline(float value)
{
    // The timeline counts the other way round than `ChangeGlobalDarkWorldValue`: 0.25 is passed on
    // as 0.75.
    ShaderView::ChangeGlobalDarkWorldValue(1 - value, ShaderView::TIMELINE);
}

void PUtil::DescribeScene(TypeBuilder<PUtil>& t)
{
    t.Method("RaycastCheck", &PUtil::RaycastCheck);
    t.Method("RaycastCheckAndGetGo", &PUtil::RaycastCheckAndGetGo);
    t.Method("GetMeshColliderBound", [](GameObject& go) { return Make<BoundsRecord>(GetMeshColliderBound(go)); });
    t.Method("GetMeshColliderBoundInUIPos", [](GameObject& go, float offset) {
        const std::array<Vector2, 4> places = GetMeshColliderBoundInUIPos(go, offset);
        return std::vector<Vector2>(places.begin(), places.end());
    });
    t.Method("InVisualField", &PUtil::InVisualField);
    t.Method("GetStaticVehicle", &PUtil::GetStaticVehicle);
    t.Method("EnableGlobalDarkWorld", &PUtil::EnableGlobalDarkWorld);
    t.Method("EnableGlobalDarkWorldTimeline", &PUtil::EnableGlobalDarkWorldTimeline);
    t.Method("ChangeGlobalDarkWorldValue", &PUtil::ChangeGlobalDarkWorldValue);
    t.Method("ChangeGlobalDarkWorldValueTimeline", &PUtil::ChangeGlobalDarkWorldValueTimeline);
    t.Method("SetSelectOutline", &PUtil::SetSelectOutline);
    t.Method("SetSelectOutlineColor", &PUtil::SetSelectOutlineColor);
    t.Method("SetTransPosAndRot", &PUtil::SetTransPosAndRot);
    t.Method("SetTransRot", &PUtil::SetTransRot);
    t.Method("SetTransRotXYZ", &PUtil::SetTransRotXYZ);
    t.Method("AddComponent", &PUtil::AddComponent);
    t.Method("EulerToQuaternion", &PUtil::EulerToQuaternion);
    t.Method("QuaternionAddAngle", &PUtil::QuaternionAddAngle);
    t.Method("CreatePrimitiveGameObject", &PUtil::CreatePrimitiveGameObject);
    t.Method("SetCrossFadeEffect", &PUtil::SetCrossFadeEffect);
}

}
