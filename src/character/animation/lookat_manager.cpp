/*
 * Passes look-at requests on to the view that a model view holds. An entity or model view converts
 * to Model, and three helpers narrow that to any view, to a LookAtView or to its eyes, giving null
 * where the chain breaks. CreateLookAt, CreateLookatView, LoadConfig and SetModelViewLookAtPos can
 * create the view; the other operations need one to exist and otherwise drop the request. The
 * manager's own state is just the global switch for wandering eyes.
 */
#include "character/animation/lookat_manager.h"

#include "camera/camera_manager.h"
#include "character/animation/look/dragon_look_at_ik_view.h"
#include "character/animation/look_at_view.h"
#include "character/appearance/character_util.h"
#include "character/model/model_view.h"
#include "core/game_log.h"
#include "entities/entity.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"

namespace Draxen::Manager
{

using Entites::Entity;
using Game::LookAtView;
using Game::ModelView;

static constexpr int DragonPhysique = 37110;
// Also the key by which SetEntityLookAtPos finds an earlier marker under the model root.
static constexpr std::string_view MarkerName = "LOOK_AT_TARGET";

// The pointer is borrowed: the model view holds the look-at view, so don't keep it beyond the
// model view's life.
static IK::ILookatView* ViewOf(LookatManager::Model model)
{
    return model.view ? model.view->lookAtView.Get() : nullptr;
}

static LookAtView* StandardViewOf(LookatManager::Model model)
{
    return dynamic_cast<LookAtView*>(ViewOf(model));
}

// The eyes exist only once the view's data fits the skeleton. Settings that arrive earlier are
// dropped, not stored for later.
static Game::LookatEyeballView* EyesOf(LookatManager::Model model)
{
    const LookAtView* view = StandardViewOf(model);
    return view ? view->lookatEyeballView.Get() : nullptr;
}

static Ref<GameObject> CreateMarker(Transform& modelRoot)
{
    const Ref<GameObject> marker = GameObject::Create(MarkerName);  // without a renderer, which would count as the model's
    marker->transform().SetParent(&modelRoot);
    return marker;
}

LookatManager::Model::Model(ModelView* modelView) : view(modelView) {}

// An entity that isn't live counts as having no model view, even if it still refers to one.
LookatManager::Model::Model(Entity* entity) : view(entity && entity->IsLive() ? entity->modelView : nullptr) {}

std::string LookatManager::GetLookatDataPath(std::string_view name)
{
    return Format("Adapter/Prefabs/Lookat/{0}.asset", name);
}

bool LookatManager::CreateLookAt(Entity* entity)
{
    if (!entity || !entity->IsLive()) return false;
    if (!entity->modelView) GameLog::Debug("Lookat Create: modelView is null");
    return static_cast<bool>(CreateLookatView(entity->modelView.Get()));
}

Ref<IK::ILookatView> LookatManager::CreateLookatView(ModelView* modelView)
{
    if (!modelView) return nullptr;
    // Returning here also keeps the clip-change callback from being registered twice for one view.
    if (modelView->lookAtView) return modelView->lookAtView.Get();
    const int physique = Game::CharacterUtil::GetPhsyicMapID(modelView->physiqueId);
    if (physique < 0) return nullptr;

    // Compared with the mapped physique, not with the model view's own physiqueId.
    if (physique == DragonPhysique)
        modelView->lookAtView = Make<IK::DragonLookAtIKView>();
    else
        modelView->lookAtView = Make<LookAtView>();
    IK::ILookatView* view = modelView->lookAtView.Get();
    view->Initialize(modelView->modelRoot.Get(), modelView, {});
    modelView->RegistOnClipChangeEvent(Call(view, &IK::ILookatView::OnAnimationClipChangeCallBack));
    return view;
}

// A view that is already there is initialized again with the new name. A missing one is first
// created and initialized without a name, so Initialize then runs twice.
void LookatManager::LoadConfig(Model model, std::string_view name)
{
    if (const auto view = CreateLookatView(model.view.Get()))
        view->Initialize(model.view->modelRoot.Get(), model.view.Get(), name);
}

// For a view that isn't a LookAtView, having a view and a target is enough, and angle and range
// are ignored. Otherwise both limits are exclusive: with a range of 5, a target 5 away gives 25 >=
// 25 and fails.
bool LookatManager::LookAtPreCheck(Entity* entity, Transform* target, float angle, float range) const
{
    if (!ViewOf(entity) || !target) return false;
    const LookAtView* view = StandardViewOf(entity);
    if (!view) return true;
    if (view->forbid || !view->LookFrom() || !view->Transform()) return false;

    const Vector3 sight = target->position() - view->LookFrom()->position();
    if (sight.SquaredLength() >= range * range) return false;
    // The angle is measured from the forward axis of the view's transform, to either side: 60
    // accepts a cone 120 degrees wide. The direction itself starts at LookFrom.
    return Vector3::Angle(view->Transform()->InverseTransformDirection(sight).Normalized(), Vector3::Forward) < angle;
}

// For a LookAtView this is also true while the eyes merely wander, may glance or are still
// returning to rest.
bool LookatManager::IsLookingAt(Model model) const
{
    return ViewOf(model) && ViewOf(model)->enabled();
}

void LookatManager::EnableLookat(Model model)
{
    if (auto* view = ViewOf(model)) view->EnableLookat();
}

// A LookAtView ignores the time and takes the duration from its data.
void LookatManager::DisableLookat(Model model, float time)
{
    if (auto* view = ViewOf(model)) view->DisableLookat(time);
}

void LookatManager::SetLookAtTarget(Entity* entity, Transform* target, float speed)
{
    if (auto* view = ViewOf(entity)) view->SetLookAtTarget(target, speed);
}

// The position is local to the model root, so the target moves along with the character. Later
// calls move the same marker. It can be the one from SetModelViewLookAtPos, which has the same
// name and parent.
void LookatManager::SetEntityLookAtPos(Entity* entity, Vector3 localPosition, float speed)
{
    IK::ILookatView* view = ViewOf(entity);
    if (!view) return;
    Transform& root = *entity->modelView->modelRoot;
    Ref<Transform> marker = root.Find(MarkerName);
    if (!marker) marker = &CreateMarker(root)->transform();
    marker->SetLocalPosition(localPosition);
    view->SetLookAtTarget(marker.Get(), speed);
}

// Unlike SetEntityLookAtPos, this creates a missing view, and the marker belongs to the view. A
// dragon gets its view too, but no target.
void LookatManager::SetModelViewLookAtPos(ModelView* modelView, Vector3 localPosition, float speed)
{
    CreateLookatView(modelView);
    LookAtView* view = StandardViewOf(modelView);
    if (!view) return;
    if (!view->privateLookTargetObj) view->privateLookTargetObj = CreateMarker(*modelView->modelRoot);
    Transform& marker = view->privateLookTargetObj->transform();
    marker.SetLocalPosition(localPosition);
    view->SetLookAtTarget(&marker, speed);
}

void LookatManager::SetLookAtCamera(Entity* entity, bool active)
{
    const Ref<Camera> camera = active ? CameraManager::worldCamera() : nullptr;
    if (auto* view = ViewOf(entity)) view->SetLookAtCamera(camera ? &camera->transform() : nullptr);
}

void LookatManager::ResetBoneDataRotation(Model model)
{
    if (auto* view = StandardViewOf(model)) view->ResetBoneDataRotation();
}

void LookatManager::ForceLookAt(Entity* entity)
{
    if (auto* view = StandardViewOf(entity)) view->ForceLookAt();
}

void LookatManager::ForceIgnoreSmooth(Entity* entity, bool ignore)
{
    if (auto* view = StandardViewOf(entity)) view->ForceIgnoreSmooth(ignore);
}

// While the global switch is off, a request to stop is ignored as well, so eyes that already
// wander go on.
void LookatManager::SetLookatEyeballRandomEnable(Model model, bool enable)
{
    if (auto* eyes = EyesOf(model); eyes && isEnableEyeballRandom) eyes->SetEyeballRandomEnable(enable);
}

void LookatManager::SetLookatEyeballRandomLookatPlayerEnable(Model model, bool enable)
{
    if (auto* eyes = EyesOf(model)) eyes->SetEyeballRandomLookatPlayerEnable(enable);
}

void LookatManager::SetLookatEyeballHoriClampScale(Model model, float clampScale, float toClampSpeed)
{
    if (auto* eyes = EyesOf(model)) eyes->SetHoriClampScale(clampScale, toClampSpeed);
}

// Doesn't ask the global switch, so it can start the wandering even while that is off.
void LookatManager::SetLookatEyeballAllEffectEnable(Model model, bool enable)
{
    if (auto* eyes = EyesOf(model)) eyes->SetEyeEffectEnable(enable);
}

// Only the pose is reset. Following, wandering and glances stay switched on and move the eyes
// again at the next update.
void LookatManager::ResetLookatEyeballRotation(ModelView* modelView)
{
    if (auto* eyes = EyesOf(modelView)) eyes->ResetAllEyeballLookAtImmediate();
}

/// The operations that scripts call with an entity or with a model view.
template <class Who>
static void DescribeFor(TypeBuilder<LookatManager>& t)
{
    using Self = LookatManager;
    // Describe runs this for both types, so each name is registered twice with a different first
    // parameter. The lambdas let the pointer convert to Model.
    t.Method("LoadConfig", [](Self& self, Who* who, std::string_view name) { self.LoadConfig(who, name); });
    t.Method("IsLookingAt", [](Self& self, Who* who) { return self.IsLookingAt(who); });
    t.Method("EnableLookat", [](Self& self, Who* who) { self.EnableLookat(who); });
    t.Method("DisableLookat", [](Self& self, Who* who, float time) { self.DisableLookat(who, time); });
    t.Method("ResetBoneDataRotation", [](Self& self, Who* who) { self.ResetBoneDataRotation(who); });
    t.Method("SetLookatEyeballRandomEnable",
             [](Self& self, Who* who, bool enable) { self.SetLookatEyeballRandomEnable(who, enable); });
    t.Method("SetLookatEyeballHoriClampScale",
             [](Self& self, Who* who, float scale, float speed) { self.SetLookatEyeballHoriClampScale(who, scale, speed); });
}

void LookatManager::Describe(TypeBuilder<LookatManager>& t)
{
    t.Name("Draxen.Manager.LookatManager").Base<DZ::Core::BaseManager>();
    DescribeFor<Entity>(t);
    DescribeFor<ModelView>(t);
    t.Method("CreateLookAt", &LookatManager::CreateLookAt);
    t.Method("LookAtPreCheck", &LookatManager::LookAtPreCheck);
    t.Method("SetLookAtTarget", &LookatManager::SetLookAtTarget);
    t.Method("SetEntityLookAtPos", &LookatManager::SetEntityLookAtPos);
    t.Method("SetModelViewLookAtPos", &LookatManager::SetModelViewLookAtPos);
    t.Method("SetLookAtCamera", &LookatManager::SetLookAtCamera);
    t.Method("ForceLookAt", &LookatManager::ForceLookAt);
    t.Method("ForceIgnoreSmooth", &LookatManager::ForceIgnoreSmooth);
}

static const Registered<LookatManager> registered;

}
