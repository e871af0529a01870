/*
 * Makes the object of a cutscene record before the call returns: characters come from the scripts,
 * scene objects are looked up, and project assets, models and templates are loaded through the
 * resource manager. The base class calls Generate when a record has no living object,
 * PostDealModelView while it hands the animators over, and the two release hooks when a record is
 * unloaded. A model combined from parts keeps its combine view in npcCombineViews, under its
 * instance, from CreateModel until ReleaseModel.
 */
#include "cutscene/references/asset_factory.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/appearance/character_util.h"
#include "character/appearance/npc_combine_view.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_view.h"
#include "character/render/drawers/hair_depth_drawer.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "core/string_util.h"
#include "core/text.h"
#include "cutscene/story_utils.h"
#include "host/animation/animator.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/sprite.h"
#include "host/ui/image.h"
#include "render/shadows/shadow_manager.h"
#include "resources/pack_const.h"
#include "resources/resources_manager.h"
#include "ui/framework/ui_manager.h"
#include "update/dz_util.h"

namespace Draxen::Timeline
{

using Game::ShaderView;
using NPC::NPCCombineView;

namespace
{

// The base class unloads with the same key, so a load made here under another key would no longer
// match its release.
constexpr int NoSession = Manager::LoadSessionKey::InvalidKey;

// The path alone decides, whatever its case: "Assets/Res/GUI/Images/a.png" counts. Loading and
// release both ask this, so a sprite taken from the UI manager also goes back there.
bool IsInterfaceSprite(const RefProjectAsset& record)
{
    return StringUtil::StringContainsIgnoreCase(record.assetPath, "gui/images/");
}

/// Returns null for a model that isn't combined from parts.
Held<NPCCombineView> DressModel(const ModelAvatar& record, int modelId, int instanceId, const std::vector<Ref<Renderer>>& skins,
                                ShaderView& shaderView)
{
    // Either stays null if no skin bears its key. If several do, the last one wins, and a name
    // with both keys counts as a body.
    Ref<Renderer> body, face;
    for (const Ref<Renderer>& skin : skins) {
        shaderView.RegisterRenderer(skin.Get(), Game::ModelPart::Body);
        if (skin->NameContains(Game::CharacterUtil::BODY_MODEL_EXTEND_KEY))
            body = skin;
        else if (skin->NameContains(Game::CharacterUtil::FACE_MODEL_KEY))
            face = skin;
        else if (skin->NameContains(Game::CharacterUtil::HAIR_MODEL_KEY))
            Game::HairDepthDrawer::CreateHairDepthDrawer(skin.Get());
    }
    // With both a body and a face found, only these two go to the shadow manager; otherwise all
    // skins do.
    if (AppFacade::shadowManager) {
        const auto casters = body && face ? std::vector{body, face} : skins;
        for (const Ref<Renderer>& caster : casters) AppFacade::shadowManager->AddModelRenderer(instanceId, caster.Get());
    }
    shaderView.SetReciveShadowActive(true);
    shaderView.SetShadowCastingOn(true);
    if (face) face.As<SkinnedMeshRenderer>()->blendShapeNormalMode = Game::NormalizePerVertex;

    // The renderers are registered and lit by now, so a model that isn't combined only goes
    // without the dressing below.
    if (!NPCCombineView::IsCombineNPCRenderer(skins)) return nullptr;
    const auto view = Make<NPCCombineView>(instanceId);
    const int subId = Game::CharacterUtil::GetPrefabSubID(record.templateID);
    // The skin colour is set only if this succeeds and the view has data. The view is returned in
    // either case, and CreateModel keeps it.
    const bool isDressed = view->SetNPCRendererAsync(instanceId, modelId, subId, skins, &shaderView, false);
    if (const auto look = isDressed ? view->GetCurNPCData() : nullptr)
        shaderView.SetSkinColor(face.Get(), body.Get(), look->skinColor, look->skinSpecIntensity);
    return view;
}

}

std::string AssetFactory::ToQZ31AssetPath(std::string_view path)
{
    // Each root is cut out in turn, so the first pass makes "gui/images/a.png" of
    // "Assets/Res/gui/images/a.png". A path with none of the roots comes back as it was.
    std::string bundlePath(path);
    for (const char* root : {"Assets/Res/", Pack::PackConst::CHAR_TEMP_ROOT, Pack::PackConst::EFFECT_TEMP_ROOT,
                             Pack::PackConst::EFFECT_WAIBAO_TEMP_ROOT})
        bundlePath = Replace(bundlePath, root, "");
    return bundlePath;
}

std::string AssetFactory::GetModelAvatarResPathRuntime(const ModelAvatar& record)
{
    // On the lite version "Character/7/prefabs/a_lodhd.prefab" becomes
    // "Character/7/prefabs/a.prefab".
    const std::string path = ModelPath(record, &ToQZ31AssetPath);
    return Update::DzUtil::IsLiteVersion() ? Replace(path, "_lodhd", "") : path;
}

Ref<RawImage> AssetFactory::CreateSceneRtImage(Transform* parent)
{
    return StoryTelling::Utils::CreateRect("SceneRT", parent).gameObject().AddComponent<RawImage>();
}

// ---- Creation

Ref<Object> AssetFactory::Generate(RefAsset& record)
{
    // Scripts and scene lookups need no resource manager, so they are tried before it is tested.
    // Without one, a record for an asset, a model or a template falls through to the base, which
    // gives null for it.
    if (IsMadeByScripts(record)) return AskForCharacter(record);
    if (const auto* found = record.Exactly<RefSceneObject>()) return LoadSceneObject(*found);
    if (AppFacade::resManager) {
        if (const auto* asset = record.Exactly<RefProjectAsset>()) return LoadProjectAsset(*asset);
        if (auto* model = record.Exactly<ModelAvatar>()) return CreateModel(*model);
        // This is the loaded template itself, not a copy of it, so PostCreateAsset finds it in no
        // scene and leaves it as it is.
        if (const auto* stored = record.Exactly<RefTemplate>())
            return AppFacade::resManager->LoadAsset<GameObject>(ToQZ31AssetPath(stored->templatePath), NoSession);
    }
    return AssetFactoryBase::Generate(record);
}

Ref<Object> AssetFactory::LoadProjectAsset(const RefProjectAsset& record)
{
    const std::string path = ToQZ31AssetPath(record.assetPath);
    // The use is noted under the record's id, and ReleaseOther drops it by that same id. The
    // sprite therefore never passes through the resource manager here.
    if (IsInterfaceSprite(record)) {
        const Ref<Sprite> sprite = AppFacade::uiManager->GetImageSprite({}, record.subAssetName, path);
        AppFacade::uiManager->AddAssetRef(path, record.Id());
        return sprite;
    }
    const Ref<Object> asset = AppFacade::resManager->LoadAsset(path, record.typeToLoad(), record.subAssetName, NoSession);
    CacheClip(asset);
    return asset;
}

Ref<GameObject> AssetFactory::CreateModel(ModelAvatar& record)
{
    const auto source = AppFacade::resManager->LoadAsset<GameObject>(GetModelAvatarResPathRuntime(record), NoSession);
    // Nothing has been registered or remembered yet, so a failed load leaves nothing to undo.
    if (!source) return nullptr;

    const Ref<GameObject> instance = InstantiateModel(record, source);
    // DressModel adds its renderers under this same instance id, so the model is registered first.
    // ReleaseModel takes the id out again.
    if (const auto shadows = AppFacade::shadowManager) {
        shadows->RegisteShadowModel(instance.Id(), &instance->transform(), {});
        shadows->SetForceRealTimeShadow(instance.Id(), true, false);
    }
    const auto shaderView = ViewOf(*instance);
    // A modelID such as "7" leads to dressing. One that isn't a number, such as "assets", skips
    // it, and the model keeps the look of its prefab with no renderers in its view.
    if (const std::optional<int> modelId = ParseInt(record.modelID)) {
        record.isInstantiateMat = false;
        // Inactive skins are included, so parts that are shown later are dressed too.
        if (const auto view = DressModel(record, *modelId, instance.Id(), SkinsBelow(*instance, true), *shaderView))
            npcCombineViews[instance] = view;
    }
    if (record.isHairUtralMode) shaderView->SetHairUltraMode();
    if (!record.isKeepLayer) GameObjectEx::SetLayer(instance.Get(), LayerDefine::LAYER_CUT_CHARACTER1);
    return instance;
}

// ---- Characters that the scripts make

void AssetFactory::DealLuaGO(GameObject& character, int layer)
{
    // The layer tells who it is: only the player's record is taken with this one. His view is
    // looked for on the object itself, that of others through its owner.
    const bool isMainPlayer = layer == LayerDefine::LAYER_CUT_PLAYER;
    const auto view = isMainPlayer ? character.GetComponent<Game::ModelView>() : OwnerOf<Game::ModelView>(&character.transform());
    DealAnimator(view.Get(), character.InChildren<Animator>().Get(), layer);
    if (isMainPlayer && view && AppFacade::shadowManager) {
        if (view->shaderView) view->shaderView->SetShadowCastingOn(true);
        AppFacade::shadowManager->SetForceRealTimeShadow(view->instanceId(), true, true);
    }
}

void AssetFactory::DealAnimator(Game::ModelView* view, Animator* animator, int layer)
{
    // Without an animator there is no model root to gather the skins under, so nothing is changed.
    if (!animator) return;
    TagAsPlayer(animator->gameObject());
    GatherSkins(animator->gameObject(), animator->transform(), layer);
    // The flag is read just now, so changing it later affects only characters prepared after that.
    if (view) view->SetDynamicBoneActiveIgnoreQuality(useDynamicBone);
}

void AssetFactory::PostDealModelView(Game::ModelView& view, Transform& modelRoot)
{
    // The base calls this for a view's own animator, and CatchChangedNpc calls it for a rebuilt
    // model. Whether the view had an animator view makes no difference here.
    StopController(view);
    for (const Ref<Renderer>& renderer : view.physiqueRenderers()) {
        if (renderer) LightForCutscene(*renderer, modelRoot);
    }
}

Ref<Transform> AssetFactory::CatchChangedNpc(Game::ModelView* modelView, Animator* animator)
{
    if (!modelView) return nullptr;
    if (!animator) animator = modelView->gameObject().InChildren<Animator>().Get();
    if (!animator) return nullptr;
    // These are the two steps a new character goes through in DealLuaGO and PostCreateAsset. The
    // skins are gathered first, under the same animator that the second step uses as the model
    // root.
    DealAnimator(modelView, animator, LayerDefine::LAYER_CUT_CHARACTER1);
    PostDealModelView(*modelView, animator->transform());
    return &animator->transform();
}

// ---- Release

void AssetFactory::ReleaseModel(const ModelAvatar&, const Ref<GameObject>& instance)
{
    // The instance may be gone already, so only its id and its key in the map are used, never the
    // object itself.
    if (AppFacade::shadowManager) AppFacade::shadowManager->UnregisteShadowModel(instance.Id());
    Game::CharacterUtil::RemoveAllCharacterAssetByID(instance.Id());
    npcCombineViews.erase(instance);
}

void AssetFactory::ReleaseOther(RefAsset& record)
{
    const auto* asset = record.Exactly<RefProjectAsset>();
    // Clips and other loaded assets are released by the base; only sprites from the UI manager are
    // handled below.
    if (!asset || !IsInterfaceSprite(*asset)) return AssetFactoryBase::ReleaseOther(record);
    if (AppFacade::uiManager) AppFacade::uiManager->RemoveAssetRef(record.Id());
}

}
