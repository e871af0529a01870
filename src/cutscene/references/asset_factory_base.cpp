/*
 * Turns cutscene records into objects and later undoes what that changed. CreateAsset returns a
 * record's living object or has a new one made, and PostCreateAsset then takes its animators from
 * their controllers and places it under the cutscene's parent. Changes to characters who may
 * outlive the cutscene are borrowed first, as loans in lentAnimators, movedBodies and litParts.
 * UnloadAsset releases the resources of one record but only hides a model, while DestroyObjects
 * gives the loans back and then destroys what is in madeObjects.
 */
#include "cutscene/references/asset_factory_base.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/render/drawers/hair_depth_drawer.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "core/engine/transform_ex.h"
#include "core/text.h"
#include "cutscene/references/data.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/property_id.h"
#include "render/utility/dye_color_swift.h"
#include "resources/resources_manager.h"

namespace Draxen::Timeline
{

using Game::ShaderView;
using Manager::LoadSessionKey;

/// Draws a model of a cutscene as long as that lives.
class ModelLook : public Component
{
public:
    // It is made along with the component, so whoever finds a ModelLook also has a view, though
    // perhaps one without renderers.
    const Held<ShaderView> view = Make<ShaderView>();

    static void Describe(TypeBuilder<ModelLook>& t) { t.Name("Draxen.Timeline.ModelLook").Base<Component>(); }

protected:
    void OnDestroy() override { view->OnDestroy(); }  // while its renderers still have the materials to give back
};
static const Registered<ModelLook> registered;

/// The object itself or that of a component; null for a template.
static Ref<GameObject> InScene(const Ref<Object>& object)
{
    // A loaded prefab belongs to no scene, and a clip or sprite is neither a component nor a game
    // object, so all of these give null.
    const auto component = object.As<Component>();
    const Ref<GameObject> owner = component ? &component->gameObject() : object.As<GameObject>();
    return owner && owner->scene() ? owner : nullptr;
}

/// What hangs on a bone, as a hat does, on another part, as a skirt, or on a body already, as a rider's, or is a bone itself
/// stays there, and so does somebody else, whom he has in his jaws.
static void MoveUnder(Renderer& part, Transform& modelRoot)
{
    const auto* skin = dynamic_cast<SkinnedMeshRenderer*>(&part);
    Transform& node = part.transform();
    // The last test also keeps a node from being hung below its own descendant.
    if (!skin || skin->rootBone == &node || modelRoot.IsChildOf(node)) return;
    // Two nodes without a model view have the same owner, namely none, so the parts of a plain
    // model pass this test.
    if (OwnerOf<Game::ModelView>(&node) != OwnerOf<Game::ModelView>(&modelRoot)) return;
    const GameObject& holder = node.parent()->gameObject();
    // Only a part on a plain node gets here. One right below an animator's object is in place
    // already.
    if (!holder.GetComponent<Renderer>() && !holder.GetComponent<Animator>()) node.SetParent(&modelRoot);
}

// ---- Creation

Ref<Object> AssetFactoryBase::CreateAsset(RefAsset* record, Transform* parent)
{
    if (!record) return nullptr;
    // A second call gets the same object without preparing it again. This works only once the
    // caller has stored the first result in the record.
    if (const Ref<Object> living = record->asset()) return living;

    // Slots count from 1. If the scripts give nothing for the slot, the record is made in the
    // usual way.
    Ref<Object> object = record->slot >= 1 ? CreateTargetOnSlot(*record) : nullptr;
    if (!object) object = Generate(*record);
    PostCreateAsset(*record, object, parent);
    return object;
}

Ref<Object> AssetFactoryBase::Generate(RefAsset& record)
{
    // For any other type the answer is null, which PostCreateAsset ignores and CreateAsset passes
    // on.
    const auto* anchor = record.Exactly<RefEmptyTransform>();
    return anchor ? CreateEmptyTransform(*anchor) : nullptr;
}

Ref<GameObject> AssetFactoryBase::CreateEmptyTransform(const RefEmptyTransform& record)
{
    const Ref<GameObject> anchor = madeObjects.emplace_back(GameObject::Create(record.name));
    // With a parent and no static binding, PostCreateAsset puts the anchor at the parent's place
    // instead. The scale stays, since it is local.
    anchor->transform().SetPositionAndRotation(record.position, record.rotation);
    anchor->transform().SetLocalScale(record.scale);
    return anchor;
}

/// Whether it shows but for what cutscenes hide just now.
static bool IsShown(const Transform& at)
{
    GameObject& object = at.gameObject();
    // Every ancestor must pass as well. An inactive object passes only while its visibility is
    // lent, so a second cutscene still finds what the first one has hidden.
    return (object.activeSelf() || Loan<Visibility>::IsLent(&object)) && (!at.parent() || IsShown(*at.parent()));
}

/// Not what the scripts have hidden: it would be shown when the cutscene ends.
Ref<GameObject> AssetFactoryBase::LoadSceneObject(const RefSceneObject& record)
{
    if (record.objectPath.empty()) return nullptr;
    GameObject* found = nullptr;
    // The path "Hall/Door" is matched as the ending "root/Hall/Door". The assignment comes last,
    // so found is set only when both tests have passed, and it counts as true because the address
    // is never null.
    Scenes::Visit(true, [&, path = "root/" + record.objectPath](GameObject& object) {
        return object.transform().EndsPath(path) && IsShown(object.transform()) && (found = &object);
    });
    return found;
}

std::string AssetFactoryBase::ModelPath(const ModelAvatar& record, std::string (*toBundlePath)(std::string_view))
{
    // With "assets" the templateID is itself a project path and goes through the caller's
    // conversion. Otherwise modelID "7" and templateID "a" give "Character/7/prefabs/a.prefab".
    if (record.modelID == "assets") return toBundlePath(record.templateID);
    return Format("Character/{0}/prefabs/{1}.prefab", record.modelID, record.templateID);
}

Ref<GameObject> AssetFactoryBase::InstantiateModel(const ModelAvatar& record, const Ref<GameObject>& source)
{
    const Ref<GameObject> instance = madeObjects.emplace_back(Manager::ResourcesManager::ResInstantiate(source));
    // The source is kept beside its copy because it must be unloaded separately. Each call adds an
    // entry, even for the same record, and DestroyModelAvatar takes them all out.
    models.emplace(&record, Model{instance, source});
    return instance;
}

Held<ShaderView> AssetFactoryBase::ViewOf(GameObject& model)
{
    // Repeated calls for one model give the same view, so what CreateModel registers is what
    // DestroyModelAvatar later ends.
    return GameObjectEx::GetOrAddComponent<ModelLook>(model)->view;
}

Held<ShaderView> AssetFactoryBase::GetShaderView(GameObject& model)
{
    const auto look = model.GetComponent<ModelLook>();
    // This view is attached to nothing, so what the caller sets on it does not reach the object.
    if (!look) return Make<ShaderView>();
    std::vector<Ref<Renderer>> parts;  // also a hat, or what he holds
    model.Collect(parts, true);
    for (const Ref<Renderer>& part : parts) {
        // Set from the part just before it is registered, so the view holds this part's own
        // setting at that moment and not that of the part before.
        look->view->SetReciveShadowActive(part->receiveShadows);
        look->view->RegisterRenderer(part.Get(), Game::ModelPart::Body);
    }
    return look->view;
}

void AssetFactoryBase::CacheClip(const Ref<Object>& asset)
{
    const auto clip = asset.As<AnimationClip>();
    // ReleaseOther makes the same test before it takes a clip out of the cache, so the two
    // conditions must stay alike.
    if (clip && !clip->legacy) AppFacade::playableManager->AddClipCache(clip->name, clip, clipRefDict);
}

// ---- Characters that the scripts make

bool AssetFactoryBase::IsMadeByScripts(RefAsset& record)
{
    // AskForCharacter takes whatever is neither of the first two for a dynamic NPC, so a further
    // type here needs a branch of its own there.
    return record.Exactly<PlayerAvatar>() || record.Exactly<NpcAvatar>() || record.Exactly<DynamicNpcAvatar>();
}

Ref<GameObject> AssetFactoryBase::AskForCharacter(RefAsset& record)
{
    using namespace LayerDefine;
    if (record.Exactly<PlayerAvatar>()) return TakeCharacter(cmdLua("cloneMainPlayer"), LAYER_CUT_PLAYER, "CutsceneMainPlayer");
    if (const auto* npc = record.Exactly<NpcAvatar>()) return TakeCharacter(cmdLua("createNpc", npc->id), LAYER_CUT_CHARACTER1);
    return TakeCharacter(cmdLua("createDynamicNpc", record.bindName), LAYER_CUT_CHARACTER1);
}

Ref<GameObject> AssetFactoryBase::CreateTargetOnSlot(const RefAsset& record)
{
    return TakeCharacter(cmdLua("createTargetOnSlot", record.slot), LayerDefine::LAYER_CUT_COMMON,
                         Format("CutscenePlayer{0}", record.slot));
}

Ref<GameObject> AssetFactoryBase::TakeCharacter(const Value& answer, int layer, const std::string& name)
{
    // An answer that holds no object or something other than a game object becomes null, and the
    // character counts as not made.
    const auto character = answer.OrDefault<Ref<Object>>().As<GameObject>();
    if (!character) return nullptr;
    if (!name.empty()) character->name = name;
    // Without a model view it is a mere copy and needs materials and a shader view of its own.
    // This comes before DealLuaGO, whose loans note the shadow mode that is set here.
    if (!OwnerOf<Game::ModelView>(&character->transform())) {
        MakeIndependent(*character);
        ViewOf(*character);
    }
    DealLuaGO(*character, layer);
    return character;
}

/// What the model's own view shows goes back to its pool as soon as that shows something else. That view also chooses who casts a
/// shadow in the world: at a low quality nobody does.
void AssetFactoryBase::MakeIndependent(const GameObject& copy)
{
    for (const Ref<Renderer>& skin : SkinsBelow(copy, true)) {
        skin->materials();  // from now on its own
        // The dye component and the hair drawer hold on to materials themselves, so both are
        // refreshed after the skin has got its own. Otherwise they would go on working with the
        // old ones.
        if (const auto dyes = skin->gameObject().GetComponent<GraphicUtility::DyeColorSwift>())
            dyes->Mat = skin->sharedMaterials();
        if (skin->shadowCastingMode == ShadowCasting::Off) skin->shadowCastingMode = ShadowCasting::On;
        if (const auto hair = skin->gameObject().GetComponent<Game::HairDepthDrawer>()) hair->RefreshMaterials();
    }
}

void AssetFactoryBase::TagAsPlayer(GameObject& root)
{
    root.Visit(false, [](GameObject& object) { object.tag = "Player"; });
}

AssetFactoryBase::Renderers AssetFactoryBase::SkinsBelow(const GameObject& root, bool inactive)
{
    // Although the result is a list of plain renderers, each is a skinned mesh renderer.
    // DressModel relies on that when it casts the face.
    std::vector<Ref<SkinnedMeshRenderer>> skins;
    root.Collect(skins, inactive);
    return {skins.begin(), skins.end()};
}

void AssetFactoryBase::GatherSkins(const GameObject& root, Transform& modelRoot, int layer)
{
    for (const Ref<Renderer>& skin : SkinsBelow(root, false)) {
        // Borrowed before the layer changes, since the loan notes the layer to give back. The list
        // is complete before the loop starts, so moving a skin does not disturb it.
        litParts.emplace_back().Borrow(skin);
        MoveUnder(*skin, modelRoot);
        GameObjectEx::SetLayer(&skin->gameObject(), layer);
    }
}

// ---- Handing over to the timeline

void AssetFactoryBase::PostCreateAsset(const RefAsset& record, const Ref<Object>& object, Transform* parent)
{
    const Ref<GameObject> placed = InScene(object);
    if (!placed) return;
    Transform& node = placed->transform();
    // The loan notes his place before the end of this method hangs him under another parent.
    if (placed->GetComponent<Game::ModelView>()) movedBodies.emplace_back().Borrow(&node);  // also while his body loads
    const Ref<Transform> head = TransformEx::FindRecursive(&node, "Bn_Head_Center");        // the face tracks move it
    std::vector<Ref<Animator>> animators;
    placed->Collect(animators, true);
    for (const Ref<Animator>& animator : animators) {
        const auto view = OwnerOf<Game::ModelView>(&animator->transform());
        // A mount below its rider finds the rider's view as its owner, but that view's animator is
        // another one, so the mount is no body.
        const bool isBody = view && view->animator() == animator;              // not that of his mount
        if (!isBody && !animator->gameObject().activeInHierarchy()) continue;  // but who is hidden may show himself meanwhile
        // What the factory made is destroyed at the end and needs no giving back. For others the
        // loan must come before the lines below, which clear the controller and the bindings that
        // it notes.
        if (!std::ranges::count(madeObjects, placed)) lentAnimators.emplace_back().Borrow(animator);
        if (head) {
            animator->ExcludeFromBinding(head.Get());
            animator->SetWriteMode(head.Get(), 0);
            animator->ApplyWriteModes();
        }
        AnimatorSetup::LeaveToCutscene(animator);
        animator->bakedBindings = nullptr;
        animator->applyRootMotion = false;
        // This also borrows the body's transforms and renderers, but not for a mount or a plain
        // model.
        if (isBody) PostDealModelView(*view, animator->transform());
    }

    // The binding type is a set of bits: an object with the static one keeps its own place, as
    // does one already below the parent.
    const bool stays = static_cast<int>(record.bindType()) & static_cast<int>(RefBindingType::Static);
    if (stays || !parent || node.IsChildOf(*parent)) return;
    // Keeping the local values preserves the object's scale relative to the parent. The next line
    // then puts it exactly where the parent stands.
    node.SetParent(parent, false);
    node.SetPositionAndRotation(parent->position(), parent->rotation());
}

bool AssetFactoryBase::StopController(Game::ModelView& view)
{
    // Borrowed before the animator is looked for, so the place is given back even if the body has
    // not loaded yet.
    movedBodies.emplace_back().Borrow(&view.transform());
    const auto animator = view.animator();
    if (!animator) return false;
    movedBodies.emplace_back().Borrow(&animator->transform());
    // The loan has to read the controller before LeaveToCutscene removes it, or there would be
    // nothing to restore.
    lentAnimators.emplace_back().Borrow(animator);
    AnimatorSetup::LeaveToCutscene(animator);
    return Game::AnimatorView::IsPresent(view.animatorView().Get());
}

void AssetFactoryBase::LightForCutscene(Renderer& renderer, Transform& modelRoot)
{
    // The loan notes the layer and shadow mode before they change. The number set below isn't
    // noted: Lighting::Restore simply removes it.
    litParts.emplace_back().Borrow(&renderer);
    MoveUnder(renderer, modelRoot);
    renderer.shadowCastingMode = ShadowCasting::On;
    renderer.EditBlock().SetFloat("_DarkCharacterCtrlTimeline"_id, 1);
}

Ref<Object> AssetFactoryBase::GetRefObject(const RefInfo& entry)
{
    if (!entry.refAsset) return nullptr;
    // An entry for a clip or another plain asset binds the asset itself; path and component matter
    // only for scene objects.
    if (!entry.isSceneObject) return entry.refAsset->asset();

    Ref<GameObject> object = entry.refAsset->asset().As<GameObject>();
    if (!object) return nullptr;
    if (const auto animator = object->GetComponent<Animator>()) animator->SetEnabled(true);
    if (!entry.relativePath.empty()) {
        // If nothing lies at the path, the entry binds to the object it started from.
        if (const Ref<Transform> below = object->transform().Find(entry.relativePath)) object = &below->gameObject();
    }
    if (entry.component.empty()) return object;
    // A missing animator is added, so with path "Body/Hand" the hand gets one if it has none. Any
    // other missing component gives null.
    if (entry.component == "Animator") return GameObjectEx::GetOrAddComponent<Animator>(*object);
    return object->GetComponent(entry.component);
}

// ---- Release

void AssetFactoryBase::UnloadAsset(RefAsset& record)
{
    // The record keeps its object too, since this returns before the asset is cleared below.
    if (record.Exactly<RefSceneObject>()) return;

    if (const Ref<GameObject> placed = InScene(record.asset())) {
        std::vector<Ref<Renderer>> renderers;
        placed->Collect(renderers, true);
        for (const Ref<Renderer>& renderer : renderers) {
            // Clearing the block wipes every value in it, also the lighting number that a running
            // cutscene needs. Where the lighting is still lent, that number is put back at once.
            renderer->SetPropertyBlock(nullptr);
            if (Loan<Lighting>::IsLent(renderer))  // perhaps by another cutscene
                renderer->EditBlock().SetFloat("_DarkCharacterCtrlTimeline"_id, 1);
        }
    }
    if (auto* model = record.Exactly<ModelAvatar>()) {
        DestroyModelAvatar(*model);
    } else if (record.Exactly<RefTemplate>()) {
        Ref<Object> source = record.asset();
        if (source && AppFacade::resManager) AppFacade::resManager->UnloadAsset(source, LoadSessionKey::InvalidKey);
    } else {
        // Characters from the scripts come here as well, and the base version does nothing to
        // them.
        ReleaseOther(record);
    }
    // This comes last, because the branches above still read the asset from the record.
    record.SetAsset(nullptr);
}

/// None for a mount: the view above it is its rider's.
static Ref<Game::AnimatorView> DriverOf(const Ref<Animator>& animator)
{
    const auto view = OwnerOf<Game::ModelView>(&animator->transform());
    return view && view->animator() == animator ? view->animatorView() : nullptr;
}

AnimatorSetup::State AnimatorSetup::Read(const Thing& animator)
{
    // The values fill State in the order of its fields, so both must change together.
    return {animator->controller(), animator->bakedBindings, animator->applyRootMotion, animator->culling};
}

void AnimatorSetup::LeaveToCutscene(const Thing& animator)
{
    // Nothing is noted here, so an animator that must get its controller back has to be borrowed
    // first. It animates even out of sight, and the view's playable controller is switched off so
    // that it doesn't pose him too.
    animator->SetController(nullptr);
    animator->culling = AnimatorCulling::AlwaysAnimate;
    const auto driver = DriverOf(animator);
    if (driver && driver->playableController) driver->playableController->SetEnabled(false);
}

void AnimatorSetup::Restore(const Thing& animator, const State& before)
{
    // He may have been destroyed while he was lent.
    if (!animator) return;
    animator->bakedBindings = before.bindings;
    animator->applyRootMotion = before.applyRootMotion;
    // A controller that he was given in the meantime takes precedence over the noted one.
    if (!animator->controller()) animator->SetController(before.controller.Get());
    if (Loan<AnimatorSetup>::IsLent(animator)) return;  // another cutscene goes on with him
    const auto driver = DriverOf(animator);
    if (driver) driver->RefreshControllerEnable();  // unless a photo pose keeps it off
    if (const auto wearer = OwnerOf<Game::ModelView>(&animator->transform())) wearer->PutBack();
    animator->Advance(0);  // where a clip has left him he may be out of sight, and never animate again
    if (animator->culling == AnimatorCulling::AlwaysAnimate) animator->culling = before.culling;  // or a new view has set it
    // The driver's current culling mode has the last word, even over the one just restored.
    if (driver) driver->SetAnimatorCullMode(driver->curCullingMode);
}

std::pair<int, ShadowCasting> AssetFactoryBase::Lighting::Read(const Thing& part)
{
    return {part->gameObject().layer, part->shadowCastingMode};
}

/// Another cutscene may still light it, or somebody else wear it by now.
void AssetFactoryBase::Lighting::Restore(const Thing& part, std::pair<int, ShadowCasting> before)
{
    if (!part) return;
    // For a character with a shader view this is only a first step: the lines below replace the
    // layer, and refresh the shadows, by what his view says now.
    std::tie(part->gameObject().layer, part->shadowCastingMode) = before;
    if (Loan<Lighting>::IsLent(part)) return;
    // Only this number is taken out, so other values in the block remain.
    part->EditBlock().RemoveNumbers("_DarkCharacterCtrlTimeline"_id);
    const auto wearer = OwnerOf<Game::ModelView>(&part->transform());
    if (!wearer || !wearer->shaderView) return;  // a mere copy has none
    part->gameObject().layer = wearer->modelRootLayer();
    wearer->shaderView->RefreshAllRendererShadowCastingMode();  // he may have come near meanwhile
}

void AssetFactoryBase::DestroyObjects()
{
    // Each list is emptied before it is walked, so a second call finds nothing left to do.
    // Animators come first because restoring one advances it, which may still move him; the places
    // given back next then stay. Objects go last, so that the loans can still reach what lies
    // below them.
    for (Loan<AnimatorSetup>& animator : std::exchange(lentAnimators, {})) animator.GiveBack();
    for (Loan<LocalPlace>& body : std::exchange(movedBodies, {})) body.GiveBack();
    for (Loan<Lighting>& part : std::exchange(litParts, {})) part.GiveBack();
    for (const Ref<GameObject>& object : std::exchange(madeObjects, {})) DestroyLater(object.Get());
}

void AssetFactoryBase::DestroyModelAvatar(ModelAvatar& record)
{
    // Each pass takes out one entry, and the loop ends when the record has none left, also if it
    // never had a model.
    while (auto made = models.extract(&record)) {
        auto& [instance, source] = made.mapped();
        // The instance lives on until DestroyObjects, so its view is ended by hand, before the
        // source is unloaded below.
        if (instance) ViewOf(*instance)->OnDestroy();
        ReleaseModel(record, instance);
        if (instance) {  // or it would be seen without what is unloaded
            // Even if a clip activates the model again, it stays hidden below this inactive
            // parent. Both are in madeObjects and are destroyed together.
            const Ref<GameObject> shade = madeObjects.emplace_back(GameObject::Create("Unloaded"));
            shade->transform().SetParent(instance->transform().parent());
            shade->SetActive(false);
            instance->transform().SetParent(&shade->transform());
            instance->SetActive(false);  // a clip may still put him elsewhere
        }
        // Done also if the instance is gone already, since the source was loaded once for each
        // entry.
        if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(source, LoadSessionKey::InvalidKey);
    }
}

void AssetFactoryBase::ReleaseOther(RefAsset& record)
{
    const auto clip = record.asset().As<AnimationClip>();
    // Such a clip came in through CacheClip, so it is given back to the cache and not unloaded
    // here.
    const bool isShared = clip && !clip->legacy;
    if (isShared && AppFacade::playableManager)
        AppFacade::playableManager->RemoveClipRef(clip, clipRefDict, Manager::ClipCacheReason{});
    // Only project assets are unloaded; for an anchor or a character this stays null and nothing
    // happens.
    Ref<Object> loaded = record.Exactly<RefProjectAsset>() && !isShared ? record.asset() : nullptr;
    if (loaded && AppFacade::resManager) AppFacade::resManager->UnloadAsset(loaded, LoadSessionKey::InvalidKey);
}

}
