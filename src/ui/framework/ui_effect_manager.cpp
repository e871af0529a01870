/*
 * Plays effects from a pool with one instance for a path. A play tries the pool first; on a miss
 * the template comes from the asset cache, is instantiated below the root, wrapped, set up and
 * pooled. Counts of users run beside this, and the last RemoveEffectRef drops both the instance
 * and the template. Playing adds no user by itself, so callers pair AddEffectRef with
 * RemoveEffectRef.
 */
#include "ui/framework/ui_effect_manager.h"

#include "app/app_facade.h"
#include "core/engine/transform_ex.h"
#include "effects/components/ui/particle_mask.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"
#include "ui/effects/pelto_sorting_object.h"
#include "ui/framework/ui_util.h"

namespace Draxen::Manager
{

// ---- one instance

void UIEffectManager::BaseUIEffect::CollectParts()
{
    const GameObject& root = tran->gameObject();
    root.Collect(particleList);
    root.Collect(animationList);
    for (const Ref<ParticleSystem>& particles : particleList) {
        // Looping systems keep their own setting; only those that run once are left to Play.
        if (!particles->main.loop) particles->main.autoPlay = false;
    }
    for (const Ref<ClipPlayer>& animation : animationList) animation->playAutomatically = false;
}

// Order and mask depend on what lies above the instance, so this runs when it is first pooled and
// again after each move to another root.
void UIEffectManager::BaseUIEffect::InitUIEffect()
{
    SetUIEffectOrder();
    RefreshUIMask();
}

void UIEffectManager::BaseUIEffect::SetUIEffectOrder()
{
    std::vector<Ref<PeltoSortingObject>> parts;
    tran->gameObject().Collect(parts, true);
    for (const Ref<PeltoSortingObject>& part : parts) part->RiseAbovePanelOf(*tran);
}

void UIEffectManager::BaseUIEffect::RefreshUIMask()
{
    if (const Ref<ParticleMask> mask = tran->gameObject().GetComponent<ParticleMask>()) mask->Refresh();
}

void UIEffectManager::BaseUIEffect::Play(bool state)
{
    // Activation comes before the collecting below, since the constructor may have found no parts
    // while the instance was hidden.
    tran->gameObject().SetActive(state);
    if (particleList.empty() && animationList.empty()) CollectParts();  // in a hidden panel there are none yet
    for (const Ref<ParticleSystem>& particles : particleList) {
        if (particles) state ? particles->Play() : particles->Stop();
    }
    for (const Ref<ClipPlayer>& animation : animationList) {
        if (animation && state) animation->Play();
        if (animation && !state) animation->Stop();
    }
}

// ---- users

std::vector<const Type*> UIEffectManager::GetDeps()
{
    return {&typeOf<ResourcesManager>};
}

void UIEffectManager::AddEffectRef(std::string_view effectPath)
{
    // A new path starts at 0, so its first user makes it 1.
    ++path2RefCount[std::string(effectPath)];
}

void UIEffectManager::RemoveEffectRef(std::string_view effectPath)
{
    const auto users = path2RefCount.find(effectPath);
    // With two users the first removal leaves 1 and returns, the second reaches 0 and goes on to
    // forget the effect. A path without a count is ignored.
    if (users == path2RefCount.end() || --users->second > 0) return;
    path2RefCount.erase(users);
    ForgetEffect(effectPath);
}

void UIEffectManager::ForgetEffect(std::string_view effectPath)
{
    DestroyEffectInEffectPool(effectPath);
    // The session is this manager's own id, the same one under which the cache has loaded the
    // template.
    path2Asset.Unload(effectPath, false, Id());
}

static void DestroyInstance(const UIEffectManager::BaseUIEffect& effect)
{
    // The object may have been destroyed by others while its entry stayed in the pool.
    if (effect.tran) DestroyLater(&effect.tran->gameObject());
}

void UIEffectManager::DestroyEffectInEffectPool(std::string_view effectPath)
{
    const auto pooled = effectPool.find(effectPath);
    if (pooled == effectPool.end()) return;
    DestroyInstance(*pooled->second);
    effectPool.erase(pooled);
}

void UIEffectManager::ClearAssets()
{
    for (const auto& [path, effect] : std::exchange(effectPool, {})) DestroyInstance(*effect);
    path2Asset.UnloadAll();
    // After this a late RemoveEffectRef finds no count and does nothing.
    path2RefCount.clear();
}

// ---- instances

Ref<GameObject> UIEffectManager::MakeInstance(const Ref<GameObject>& asset, Transform* root)
{
    if (!asset) return nullptr;
    const Ref<GameObject> instance = ResourcesManager::ResInstantiate(asset, root, false);
    InitEffectGo(*instance);
    return instance;
}

Ref<GameObject> UIEffectManager::InstantiateEffect(std::string_view effectPath, Transform* root)
{
    const Ref<GameObject> asset = path2Asset.Load(effectPath);
    const Ref<GameObject> instance = MakeInstance(asset, root);
    // Instantiation puts a suffix on the name; the copy gets the plain name of its template back.
    if (instance) instance->name = asset->name;
    return instance;
}

int64_t UIEffectManager::InstantiateEffectAsync(std::string_view effectPath, Transform* root,
                                                Callback<void(Ref<GameObject>)> callback)
{
    // Both facts are noted now, because they can't be told later: a null root is allowed and
    // differs from one destroyed during the load, and a call made without users must not have its
    // template forgotten for the lack of them.
    const bool hasRoot = root != nullptr, hasUsers = path2RefCount.contains(effectPath);
    const auto onLoaded = [=, this, below = Ref<Transform>(root), path = std::string(effectPath)](Ref<GameObject> asset) {
        callback(hasRoot && !below ? nullptr : MakeInstance(asset, below.Get()));
        // This follows the callback because PlayUIEffectAsync pools its instance there, and
        // ForgetEffect has to find it in the pool to destroy it.
        if (hasUsers && !path2RefCount.contains(path)) ForgetEffect(path);  // the last one has gone meanwhile
    };
    return path2Asset.LoadAsync(effectPath, onLoaded);
}

void UIEffectManager::CancelInstantiateEffectAsyncTask(int64_t id)
{
    AppFacade::resManager->CancelAssetAsyncTask(id);
}

void UIEffectManager::InitEffectGo(GameObject& effectGo)
{
    TransformEx::ResetValue(effectGo.transform());
    if (RectTransform* rect = effectGo.rectTransform()) rect->SetAnchoredPosition(Vector2::Zero);
}

// ---- playing

bool UIEffectManager::TryPlayUIEffectFromEffectPool(std::string_view effectPath, Transform* root, bool state)
{
    const auto pooled = effectPool.find(effectPath);
    // An entry whose object has been destroyed counts as a miss; the next start puts a new
    // instance in its place.
    if (pooled == effectPool.end() || !pooled->second->tran) return false;
    const Held<BaseUIEffect> effect = pooled->second;
    // Only a start moves the instance. A stop doesn't compare the roots, so it also stops an
    // effect that has since moved to another user.
    if (state && effect->tran->parent() != root) {
        GameObject& instance = effect->tran->gameObject();
        Utility::UIUtil::SetParent(root, &instance);
        InitEffectGo(instance);
        effect->InitUIEffect();
    }
    effect->Play(state);
    return true;
}

void UIEffectManager::PoolAndPlay(std::string_view effectPath, GameObject* instance)
{
    if (!instance) return;
    const Held<BaseUIEffect> effect = Make<BaseUIEffect>(instance->transform(), effectPath);
    // Order and mask are set before the first Play, so the effect doesn't start with those of the
    // template.
    effect->InitUIEffect();
    DestroyEffectInEffectPool(effectPath);  // of two plays that waited for one load, the later has it
    effectPool[std::string(effectPath)] = effect;
    effect->Play(true);
}

void UIEffectManager::PlayUIEffect(std::string_view effectPath, Transform* root, bool state)
{
    // Stopping an effect that isn't pooled ends here and loads nothing.
    if (TryPlayUIEffectFromEffectPool(effectPath, root, state) || !state) return;
    PoolAndPlay(effectPath, InstantiateEffect(effectPath, root).Get());
}

int64_t UIEffectManager::PlayUIEffectAsync(std::string_view effectPath, Transform* root, bool state, Callback<void()> callback)
{
    // In these cases the callback runs before the method returns. With a cached template that
    // happens too, and LoadAsync gives the 0.
    if (TryPlayUIEffectFromEffectPool(effectPath, root, state) || !state) {
        callback();
        return 0;
    }
    return InstantiateEffectAsync(effectPath, root, [this, path = std::string(effectPath), callback](Ref<GameObject> instance) {
        PoolAndPlay(path, instance.Get());
        // The caller is called back even without an instance, when PoolAndPlay has done nothing.
        callback();
    });
}

void UIEffectManager::Describe(TypeBuilder<UIEffectManager>& t)
{
    t.Name("Draxen.Manager.UIEffectManager").Base<DZ::Core::BaseManager>();
    t.Method("AddEffectRef", &UIEffectManager::AddEffectRef);
    t.Method("RemoveEffectRef", &UIEffectManager::RemoveEffectRef);
    t.Method("DestroyEffectInEffectPool", &UIEffectManager::DestroyEffectInEffectPool);
    t.Method("InstantiateEffect", &UIEffectManager::InstantiateEffect);
    t.Method("InstantiateEffectAsync", &UIEffectManager::InstantiateEffectAsync);
    t.Method("CancelInstantiateEffectAsyncTask", &UIEffectManager::CancelInstantiateEffectAsyncTask);
    t.Method("InitEffectGo", &UIEffectManager::InitEffectGo);
    t.Method("TryPlayUIEffectFromEffectPool", &UIEffectManager::TryPlayUIEffectFromEffectPool);
    t.Method("PlayUIEffect", &UIEffectManager::PlayUIEffect);
    t.Method("PlayUIEffectAsync", &UIEffectManager::PlayUIEffectAsync);
    t.Method("Clear", &UIEffectManager::Clear);
    t.Method("ClearAssets", &UIEffectManager::ClearAssets);
}

static const Registered<UIEffectManager> registered;

}
