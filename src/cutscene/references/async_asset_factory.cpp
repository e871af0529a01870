/*
 * Obtains the object for a cutscene record and hands it to a callback, within the call or once a
 * bundle has loaded. `CreateAssetAsync` picks the source by the record's state and exact class.
 * What must be loaded goes through `Load`, which queues callbacks per record in `waiting`, to
 * `OnLoaded`, which takes that queue out and calls them. Models pass through `CreateModel` on the
 * way, and `ReleaseModel` unloads their NPC render by the same ids.
 */
#include "cutscene/references/async_asset_factory.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/appearance/character_util.h"
#include "character/appearance/npc_combine_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "core/text.h"
#include "host/animation/animator.h"
#include "host/render/skinned_mesh_renderer.h"
#include "resources/resources_manager.h"

namespace Draxen::Timeline
{

using Game::CharacterUtil;
using NPC::NPCCombineView;

std::string AsyncAssetFactory::ToQZ31AssetPath(std::string_view path)
{
    // For example, "Assets/Res/Models/a.prefab" becomes "Models/a.prefab"; a path without that
    // part stays as it is.
    return Replace(path, "Assets/Res/", "");
}

// ---- Creation

bool AsyncAssetFactory::CreateAssetAsync(RefAsset* record, Transform* parent, const Arrival& callback)
{
    if (!record || !callback) return false;
    // Captures by reference, so it must not outlive this call. Loads that finish later go through
    // `Load`, which binds its own `Ref`s to the record and the parent.
    const auto handOver = [&](const Ref<Object>& object) {
        PostCreateAsset(*record, object, parent);
        callback(object);
    };

    // The order matters: a living object is reused before anything is created, and a slot goes
    // before the record's class. Neither passes through `PostCreateAsset`, so `parent` has no
    // effect on them. `Exactly` doesn't match derived classes, so a `DynamicNpcAvatar` isn't
    // loaded as a `ModelAvatar`.
    if (const Ref<Object> living = record->asset())
        callback(living);
    else if (record->slot >= 1)
        callback(CreateTargetOnSlot(*record));
    else if (const auto* found = record->Exactly<RefSceneObject>(); found && !found->objectPath.empty())
        handOver(LoadSceneObject(*found));
    else if (const auto* anchor = record->Exactly<RefEmptyTransform>())
        handOver(CreateEmptyTransform(*anchor));
    else if (IsMadeByScripts(*record) && cmdLua)
        handOver(AskForCharacter(*record));
    else if (const auto* asset = record->Exactly<RefProjectAsset>())
        Load(*record, parent, callback, ToQZ31AssetPath(asset->assetPath), asset->subAssetName, asset->typeToLoad());
    else if (const auto* stored = record->Exactly<RefTemplate>())
        Load(*record, parent, callback, ToQZ31AssetPath(stored->templatePath), {}, TypeOf<GameObject>());
    else if (const auto* model = record->Exactly<ModelAvatar>())
        Load(*record, parent, callback, GetModelAvatarResPathRuntime(*model), {}, TypeOf<GameObject>());
    else
        return false;
    return true;
}

void AsyncAssetFactory::Load(RefAsset& record, Transform* parent, const Arrival& callback, const std::string& path,
                             std::string_view name, const Type& type)
{
    // The first callback starts the load and later ones just join the list: with two calls the
    // size is 1, then 2, and the second returns here. The first call's parent holds for both.
    std::vector<Arrival>& callbacks = waiting[&record];
    callbacks.push_back(callback);
    if (callbacks.size() > 1) return;

    int64_t taskId = 0;
    AppFacade::resManager->LoadAssetAsync(
        path, name, type, taskId, Call(this, &AsyncAssetFactory::OnLoaded, Ref<RefAsset>(&record), Ref<Transform>(parent)),
        Manager::LoadSessionKey::InvalidKey);
    asyncTaskIdList.push_back(taskId);
}

void AsyncAssetFactory::OnLoaded(const Ref<RefAsset>& record, const Ref<Transform>& parent, Ref<Object> loaded)
{
    // Taken out before any callback runs, so a callback may request the record again without
    // changing the list being walked. After `ClearTask` there is no entry, and the result is
    // dropped.
    const auto callbacks = waiting.extract(record);
    if (!callbacks) return;
    // A failed load skips the preparation, yet the callbacks below still run, with null.
    if (record && loaded) {
        if (auto* model = record->Exactly<ModelAvatar>())
            loaded = CreateModel(*model, loaded.As<GameObject>());
        else
            CacheClip(loaded);
        PostCreateAsset(*record, loaded, parent.Get());
    }
    for (const Arrival& callback : callbacks.mapped()) callback(loaded);
}

Ref<GameObject> AsyncAssetFactory::CreateModel(ModelAvatar& record, const Ref<GameObject>& source)
{
    if (!source) return nullptr;
    const Ref<GameObject> instance = InstantiateModel(record, source);
    const auto shaderView = ViewOf(*instance);
    // A `modelID` such as "assets" is no number, so such a model gets no NPC render or skin colour
    // here.
    if (const std::optional<int> modelId = ParseInt(record.modelID)) {
        const Renderers skins = SkinsBelow(*instance, true);
        shaderView->SetReciveShadowActive(record.receiveShadows);
        for (const Ref<Renderer>& skin : skins) shaderView->RegisterRenderer(skin.Get(), Game::ModelPart::Body);
        record.isInstantiateMat = false;
        const int subId = CharacterUtil::GetPrefabSubID(record.templateID);
        if (NPCCombineView::IsCombineNPCRenderer(skins) &&
            NPCCombineView::SetNPCRender(instance.Id(), *modelId, subId, skins, shaderView.Get(), false, nullptr)) {
            const auto parts = NPCCombineView::GetPartSkinnedMesh(skins);
            const auto look = NPCCombineView::GetNPCData(instance.Id(), *modelId, subId);
            shaderView->SetSkinColor(parts.head.Get(), parts.body.Get(), look->skinColor, look->skinSpecIntensity);
        }
    }
    GameObjectEx::SetLayer(instance.Get(), LayerDefine::LAYER_CUT_CHARACTER1);
    return instance;
}

void AsyncAssetFactory::DealLuaGO(GameObject& character, int layer)
{
    TagAsPlayer(character);
    const Ref<Animator> animator = character.InChildren<Animator>();
    // Without an animator the character keeps its player tag, but no skins are gathered and its
    // dynamic bones are left alone.
    if (!animator) return;
    GatherSkins(character, animator->transform(), layer);
    if (const auto view = character.GetComponent<Game::ModelView>()) view->SetDynamicBoneActiveIgnoreQuality(true);
}

void AsyncAssetFactory::PostDealModelView(Game::ModelView& view, Transform& modelRoot)
{
    if (!StopController(view)) return;
    Renderers renderers;
    modelRoot.gameObject().Collect(renderers);
    for (const Ref<Renderer>& renderer : renderers) LightForCutscene(*renderer, modelRoot);
}

// ---- Release

void AsyncAssetFactory::ClearTask()
{
    // Goes first, and even without a resource manager, so that a task which still completes finds
    // no callbacks in `OnLoaded`.
    waiting.clear();
    if (!AppFacade::resManager) return;
    for (const int64_t taskId : asyncTaskIdList) AppFacade::resManager->CancelAssetAsyncTask(taskId);
}

void AsyncAssetFactory::ReleaseModel(const ModelAvatar& record, const Ref<GameObject>& instance)
{
    // Without a numeric `modelID`, `CreateModel` set no NPC render, so there is none to unload.
    // The ids are worked out again from the record, which must not have changed since.
    const std::optional<int> modelId = ParseInt(record.modelID);
    if (!modelId) return;
    if (!instance) return CharacterUtil::RemoveAllCharacterAssetByID(instance.Id());

    const Renderers skins = SkinsBelow(*instance, true);
    if (NPCCombineView::IsCombineNPCRenderer(skins)) {
        NPCCombineView::UnloadNPCRender(instance.Id(), *modelId, CharacterUtil::GetPrefabSubID(record.templateID), skins,
                                        record.isInstantiateMat);
    }
}

}
