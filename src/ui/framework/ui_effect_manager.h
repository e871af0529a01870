#pragma once

#include "app/base_manager.h"
#include "ui/framework/ui_asset_cache.h"

namespace Draxen::Manager
{

/// Plays effects inside the interface. All users of a path share one instance, which moves to the one who played it last.
class UIEffectManager : public DZ::Core::BaseManager
{
public:
    /// An instance of an effect, with its particles, animations and sorted parts.
    class BaseUIEffect : public Shared
    {
    public:
        BaseUIEffect(Transform& tran, std::string_view effectPath) : tran(&tran), effectPath(effectPath) { CollectParts(); }

        void InitUIEffect();
        void SetUIEffectOrder();  // just above the canvas around it, also when that shows later
        void RefreshUIMask();
        void Play(bool state);

        const Ref<Transform> tran;
        const std::string effectPath;

    private:
        void CollectParts();

        std::vector<Ref<ParticleSystem>> particleList;
        std::vector<Ref<ClipPlayer>> animationList;
    };

    std::vector<const Type*> GetDeps() override;
    void Destroy() override { ClearAssets(); }

    // When the last user is removed, the pooled instance is destroyed and its template unloaded.
    void AddEffectRef(std::string_view effectPath);
    void RemoveEffectRef(std::string_view effectPath);
    void DestroyEffectInEffectPool(std::string_view effectPath);

    // Instances outside the pool. The callback gets null when the template is missing or the root was destroyed meanwhile.
    Ref<GameObject> InstantiateEffect(std::string_view effectPath, Transform* root);
    int64_t InstantiateEffectAsync(std::string_view effectPath, Transform* root, Callback<void(Ref<GameObject>)> callback);
    void CancelInstantiateEffectAsyncTask(int64_t id);
    void InitEffectGo(GameObject& effectGo);

    // `state` false stops it.
    bool TryPlayUIEffectFromEffectPool(std::string_view effectPath, Transform* root, bool state);
    void PlayUIEffect(std::string_view effectPath, Transform* root, bool state);
    int64_t PlayUIEffectAsync(std::string_view effectPath, Transform* root, bool state, Callback<void()> callback);

    void Clear() { effectPool.clear(); }  // the instances stay
    void ClearAssets();

    static void Describe(TypeBuilder<UIEffectManager>& t);

private:
    Ref<GameObject> MakeInstance(const Ref<GameObject>& asset, Transform* root);
    void PoolAndPlay(std::string_view effectPath, GameObject* instance);
    void ForgetEffect(std::string_view effectPath);

    NoCaseMap<Held<BaseUIEffect>> effectPool;
    NoCaseMap<int> path2RefCount;
    UIAssetCache<GameObject> path2Asset{this, "path2Asset holds another template than the one that was loaded"};
};

}
