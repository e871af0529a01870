/*
 * Starts, stops and queries facial animation for scene objects, model views and entities. For a
 * scene object it builds a face component itself, keeps it in animationMap under the object's id
 * and lists it in playing, which CommonLateUpdate walks to advance the faces. A model view holds
 * its own component, so those methods work through the view or its players and leave both maps
 * alone. Entity methods look up the entity's view and pass on to the view methods, apart from
 * dialogue, which loads its clip here. Describe registers the methods under their script names.
 */
#include "character/facial/facial_animation_manager.h"

#include "character/facial/facial_animation_component.h"
#include "character/facial/facial_animation_loader.h"
#include "character/model/model_view.h"
#include "core/guarded.h"
#include "entities/entity.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Manager
{

using namespace FacialAnimation;
using Entites::Entity;
using Game::ModelView;

static int32_t IdOf(GameObject* object)
{
    return Ref<GameObject>(object).Id();
}

// This and the next two helpers pass null along, so a missing entity, view or component ends as a
// null result that the public methods can test once.
static ModelView* ViewOf(Entity* entity)
{
    return entity ? entity->modelView.Get() : nullptr;
}

static FacialAnimationComponent* FaceOf(ModelView* view)
{
    return view ? view->facialAnimationComponent.Get() : nullptr;
}

// GetPlayer makes the player if it does not exist yet, so even a query that comes through here can
// create one.
static Ref<FacialAnimationPlayer> PlayerOf(ModelView* view, MaskType mask)
{
    FacialAnimationComponent* face = FaceOf(view);
    return face ? face->GetPlayer(mask) : nullptr;
}

/// Those that show come first. The others count too: they may be shown with the face moving.
template <class T>
static std::vector<Ref<T>> PartsOf(const GameObject& object)
{
    std::vector<Ref<T>> parts;
    object.Collect(parts, true);
    // The partition is stable, so within the shown and the hidden parts the order of Collect is
    // kept.
    std::ranges::stable_partition(parts, [](const Ref<T>& part) { return part->gameObject().activeInHierarchy(); });
    return parts;
}

// Returns the first match, so a shown mesh wins over a hidden one. Without a match the component
// is built with no face mesh and writes no weights.
static SkinnedMeshRenderer* FindFaceMesh(const GameObject& object)
{
    for (const auto& renderer : PartsOf<SkinnedMeshRenderer>(object)) {
        const GameObject& owner = renderer->gameObject();
        if (owner.NameContains("_face") || owner.NameContains("_head")) return renderer.Get();
    }
    return nullptr;
}

// Either eye can come back null. The component then skips fading in eye rotations and keeps no
// rest pose, since both need the two bones.
static std::pair<Transform*, Transform*> FindEyes(const GameObject& object)
{
    Transform *left = nullptr, *right = nullptr;
    for (const auto& node : PartsOf<Transform>(object)) {
        const std::string& name = node->gameObject().name;
        if (name == "Eye_Eyeball_L" || name == "Bn_Eye_Eyeball_L") left = node.Get();
        if (name == "Eye_Eyeball_R" || name == "Bn_Eye_Eyeball_R") right = node.Get();
        if (left && right) break;
    }
    return {left, right};
}

FacialAnimationManager::FacialAnimationManager() = default;
FacialAnimationManager::~FacialAnimationManager() = default;

void FacialAnimationManager::CommonLateUpdate()
{
    // Faces of objects that are gone leave both maps before the update, so they are not advanced
    // again. Entries are removed during the walk, which the map type has to allow.
    for (const auto& [id, entry] : animationMap) {
        if (entry.object) continue;
        Unregister(entry.face.Get());
        animationMap.Remove(id);
    }
    // Guarded wraps each face by itself, not the loop as a whole.
    for (const auto& entry : playing) Guarded("FacialAnimationManager: ", [&] { entry.second->CommonUpdate(); });
    // Checked after the update, so a face that ends in this frame is dropped at once. Its entry in
    // animationMap stays, and the next PlayAnimation reuses the component.
    for (const auto& [key, face] : playing) {
        if (!face->IsPlayingAnimation()) playing.Remove(key);
    }
}

void FacialAnimationManager::Destroy()
{
    // The loader sits in a static and would otherwise outlast the manager.
    FacialAnimationLoader::Forget();
    BaseManager::Destroy();
}

// ---- Settings

void FacialAnimationManager::TryLoadMap()
{
    // Making the instance loads the bank maps, so calling this early spares the first clip that
    // wait.
    FacialAnimationLoader::TryInit();
}

void FacialAnimationManager::ReloadBankMap()
{
    // Bank pointers taken from the loader before this call must not be used after it.
    FacialAnimationLoader::instance().InitRefMap();
}

void FacialAnimationManager::EnableReadBank(bool enable)
{
    // The flag is static and so keeps its value when the loader is forgotten. Dialogue lines do
    // not heed it.
    FacialAnimationLoader::readBank = enable;
}

void FacialAnimationManager::SetLoadDefaultDialogueData(bool voiced, bool unvoiced)
{
    // Without the voiced default a line can still show its own clip. Without the unvoiced one,
    // text lines have no clip at all, as the fallback is their only source.
    FacialAnimationLoader::loadDefaultCVData = voiced;
    FacialAnimationLoader::loadDefaultTextData = unvoiced;
}

void FacialAnimationManager::SetEyeballRotateByOffsetEnable(bool enable)
{
    // One switch for all faces. Stored offsets are kept while it is off and take effect again when
    // it is turned on.
    Face::enableEyeballRotatebyOffset = enable;
}

// ---- Scene objects

Held<FacialAnimationComponent> FacialAnimationManager::CreateComponent(GameObject* object, std::string_view name,
                                                                       Category category)
{
    // The caller owns the result and has to see to its updates, because it is not registered here.
    // A name only loads the clip; it does not start it.
    if (!object) return nullptr;
    const auto [leftEye, rightEye] = FindEyes(*object);
    Held<Face> face = Make<Face>(FindFaceMesh(*object), leftEye, rightEye);
    const auto player = face->GetPlayer(MaskType::All);
    if (!name.empty()) player->Load(name, category);
    return face;
}

void FacialAnimationManager::Register(Face* face)
{
    // The face is its own key, so registering it twice leaves one entry and one update per frame.
    // The entry also keeps the component alive.
    if (face) playing.TryAdd(face, Held<Face>(face));
}

void FacialAnimationManager::Unregister(Face* face)
{
    playing.Remove(face);
}

void FacialAnimationManager::PlayAnimation(GameObject* object, std::string_view name, Category category, float loopOffset)
{
    if (!object) return;
    ObjectFace& entry = animationMap[IdOf(object)];
    // The search for face mesh and eyes is done once per object; later calls reuse the component
    // with its players.
    if (!entry.face) entry = {object, CreateComponent(object, {}, category)};
    // This handle keeps the component alive to the end of the call, even if the map entry goes in
    // the meantime.
    const Held<Face> face = entry.face;
    const auto player = face->GetPlayer(MaskType::All);
    player->Load(name, category);
    // The sign of loopOffset picks the mode: -1 plays once, 0 or more loops.
    player->isLoop = loopOffset >= 0;
    player->loopOffset = loopOffset;
    // Any of the three players counts here, so a clip on the mouth alone also leads to Resume
    // instead of a start from 0.
    if (face->IsPlayingAnimation()) return player->Resume();
    Register(face.Get());
    player->Play(0, 1);
}

void FacialAnimationManager::StopAnimation(GameObject* object, MaskType mask)
{
    const ObjectFace* entry = animationMap.Find(IdOf(object));
    // Only the player is stopped. The face leaves the playing list in CommonLateUpdate, once none
    // of its players is playing.
    if (const auto player = entry ? entry->face->GetPlayer(mask) : nullptr) player->Stop();
}

void FacialAnimationManager::DestroyAnimation(GameObject* object)
{
    // The entry supplies the face, so it has to be read before it is removed. Leaving the
    // component in the playing list would keep it alive.
    if (const ObjectFace* entry = animationMap.Find(IdOf(object))) Unregister(entry->face.Get());
    animationMap.Remove(IdOf(object));
}

// ---- Model views

void FacialAnimationManager::PlayAnimation(ModelView* view, std::string_view name, Category category, float loopOffset,
                                           float crossDuration, bool useConstraint)
{
    if (!view) return;
    // The view receives the loop and cross-fade values as they are; the face is not registered
    // here.
    view->PlayFacialAnimation(name, category, loopOffset, crossDuration);
    view->SetFacialAnimationConstraintActive(useConstraint);
}

void FacialAnimationManager::PlayGameFacialSpecificFrameOnModelView(ModelView* view, std::string_view name, float frameTime,
                                                                    bool useConstraint)
{
    if (!view) return;
    view->PlayFacialAnimationSpecificFrame(name, Category::GAME_FACIAL, frameTime);
    view->SetFacialAnimationConstraintActive(useConstraint);
}

void FacialAnimationManager::PlayAdditiveAnimation(ModelView* view, MaskType mask, std::string_view name, Category category)
{
    if (!view) return;
    view->CreateFacialAnimationComponent();  // keeps that of an unchanged face
    // Null if the view still has no component or the mask is no valid type. With Eye or Mouth the
    // clip lies over the whole-face one, as the component updates those slots later.
    const auto player = PlayerOf(view, mask);
    if (!player) return;
    player->Load(name, category);
    player->Play(0, 1);
}

void FacialAnimationManager::StopFacialAnimation(ModelView* view, MaskType mask)
{
    if (view) view->StopFacialAnimation(mask);
}

bool FacialAnimationManager::IsPlayingFacialAnimation(ModelView* view)
{
    return FaceOf(view) && FaceOf(view)->IsPlayingAnimation();
}

// Asks about one player and makes it if needed; the overload above looks at all three and makes
// none.
bool FacialAnimationManager::IsPlayingFacialAnimation(ModelView* view, MaskType mask)
{
    const auto player = PlayerOf(view, mask);
    return player && player->isPlaying();
}

bool FacialAnimationManager::IsPlayingAdditiveAnimation(ModelView* view, MaskType mask)
{
    // Goes to the component directly, so that asking does not create a player.
    return FaceOf(view) && FaceOf(view)->IsPlayingAnimation(mask);
}

void FacialAnimationManager::SetRestoreTime(ModelView* view, float seconds, MaskType mask)
{
    const auto player = PlayerOf(view, mask);
    if (!player) return;
    // A time of 0 gives Immediate, -1 gives Stay and 0.3 gives Restoring. The setting belongs to
    // the player of this mask, so the others keep theirs.
    player->stopMode = seconds == 0 ? StopMode::Immediate : seconds < 0 ? StopMode::Stay : StopMode::Restoring;
    player->SetRestoringTime(seconds);
}

void FacialAnimationManager::RegisterCompleteByModelView(ModelView* view, Callback<void()> callback)
{
    // The callback is attached to the present component; with none there, nothing is stored, so
    // the component has to exist first. It is called when neither the whole-face nor the mouth
    // player is playing.
    if (Face* face = FaceOf(view)) face->OnComplete.Add(std::move(callback));
}

void FacialAnimationManager::UnregisterCompleteByModelView(ModelView* view, Callback<void()> callback)
{
    if (Face* face = FaceOf(view)) face->OnComplete.Remove(std::as_const(callback));
}

// ---- Entities

void FacialAnimationManager::PlayGameFacial(Entity* entity, std::string_view name, bool loop, bool useConstraint)
{
    // Turns the flag into the sign that loopOffset carries: 0 loops, -1 plays once. The cross
    // duration is 0.
    PlayAnimation(ViewOf(entity), name, Category::GAME_FACIAL, loop ? 0 : -1, 0, useConstraint);
}

void FacialAnimationManager::PlayGameFacialSpecificFrame(Entity* entity, std::string_view name, float frameTime,
                                                         bool useConstraint)
{
    PlayGameFacialSpecificFrameOnModelView(ViewOf(entity), name, frameTime, useConstraint);
}

void FacialAnimationManager::PlayDialogueFacialAnimation(Entity* entity, uint32_t id, uint16_t index, std::string_view extension,
                                                         bool hasVoice, float duration)
{
    ModelView* view = ViewOf(entity);
    if (!view) return;
    // Has to come before PlayerOf, which finds no player without a component.
    view->CreateFacialAnimationComponent();
    const auto player = PlayerOf(view, MaskType::All);
    auto& loader = FacialAnimationLoader::instance();
    if (auto clip =
            hasVoice ? loader.LoadDialogueCVData(id, index, extension) : loader.LoadDialogueTextData(id, index, extension))
        player->Load(std::move(*clip));
    // Set before the data is checked, so the constraint is on even if no clip can be played.
    view->SetFacialAnimationConstraintActive(true);
    if (!player->dataValid()) return;
    player->isLoop = true;
    // The longer time counts: a 2 second clip for a 3.5 second line gives 3.5, and a 4 second clip
    // for a 3 second line gives 4.
    player->loopOffset = std::max(player->animLength(), duration);
    player->Play(0, 1);
}

void FacialAnimationManager::StopFacialAnimation(Entity* entity, MaskType mask)
{
    StopFacialAnimation(ViewOf(entity), mask);
}

bool FacialAnimationManager::IsPlayingFacialAnimation(Entity* entity)
{
    return IsPlayingFacialAnimation(ViewOf(entity));
}

void FacialAnimationManager::RegisterComplete(Entity* entity, Callback<void()> callback)
{
    RegisterCompleteByModelView(ViewOf(entity), std::move(callback));
}

void FacialAnimationManager::UnregisterComplete(Entity* entity, Callback<void()> callback)
{
    UnregisterCompleteByModelView(ViewOf(entity), std::move(callback));
}

// Overloads share one script name and differ by their parameters, so Overload has to spell out
// each signature. The values in braces fit the last parameter: -1 for loopOffset means play once,
// and 0 for the mask means All. The name strings do not follow when a C++ method is renamed.
void FacialAnimationManager::Describe(TypeBuilder<FacialAnimationManager>& t)
{
    using Self = FacialAnimationManager;
    t.Name("Draxen.Manager.FacialAnimationManager").Base<DZ::Core::BaseManager>();
    t.Method("TryLoadMap", &Self::TryLoadMap);
    t.Method("ReloadBankMap", &Self::ReloadBankMap);
    t.Method("PlayAnimation", Overload<void(GameObject*, std::string_view, Category, float)>(&Self::PlayAnimation),
             {Value::Of(-1.0f)});
    t.Method("PlayAnimation", Overload<void(ModelView*, std::string_view, Category, float, float, bool)>(&Self::PlayAnimation),
             {Value::Of(true)});
    t.Method("IsPlayingFacialAnimation", Overload<bool(Entity*)>(&Self::IsPlayingFacialAnimation));
    t.Method("IsPlayingFacialAnimation", Overload<bool(ModelView*)>(&Self::IsPlayingFacialAnimation));
    t.Method("IsPlayingFacialAnimation", Overload<bool(ModelView*, MaskType)>(&Self::IsPlayingFacialAnimation));
    t.Method("RegisterComplete", &Self::RegisterComplete);
    t.Method("UnregisterComplete", &Self::UnregisterComplete);
    t.Method("PlayDialogueFacialAnimation", &Self::PlayDialogueFacialAnimation);
    t.Method("PlayGameFacial", &Self::PlayGameFacial);
    t.Method("PlayGameFacialSpecificFrame", &Self::PlayGameFacialSpecificFrame);
    t.Method("PlayGameFacialSpecificFrameOnModelView", &Self::PlayGameFacialSpecificFrameOnModelView);
    t.Method("StopFacialAnimation", Overload<void(Entity*, MaskType)>(&Self::StopFacialAnimation), {Value::Of(0)});
    t.Method("StopFacialAnimation", Overload<void(ModelView*, MaskType)>(&Self::StopFacialAnimation), {Value::Of(0)});
    t.Method("PlayAdditiveAnimation", &Self::PlayAdditiveAnimation);
    t.Method("SetRestoreTime", &Self::SetRestoreTime, {Value::Of(0)});
}

// Nothing refers to this object; it is there for what its constructor does when statics are
// initialised.
static const Registered<FacialAnimationManager> registered;

}
