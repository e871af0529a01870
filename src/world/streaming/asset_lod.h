#pragma once

#include "host/object/callback.h"
#include "world/streaming/i_async_handler.h"
#include "world/streaming/i_render.h"
#include "world/streaming/i_visible.h"
#include "world/streaming/stream_const.h"

#include <span>

namespace Draxen::AnimationInstancing
{
class AnimInstancingItem;
}

namespace Draxen::Stream
{
class MaterialGroup;
}

namespace Draxen::JobStream
{

class AssetObject;

/// One level of detail of a placed asset. It lives as long as the asset; only its instance comes and goes. The instance of an
/// asset with a crowd name is also handed to the crowd renderer.
class AssetLod final : public Shared, public IAsyncHandler, public IVisible
{
public:
    AssetObject& assetObj;
    const int level;
    bool holdsTemplate = false;  // it counts as one user, from the start of an instantiation to the end of the instance
    float currentLodfade = 0;    // 0 faded out, 16 faded in

    AssetLod(AssetObject& owner, int level, int assetId);
    ~AssetLod() override;

    // ---- Loading
    using IAsyncHandler::state;
    void OnAssetLoadStart() override;
    void OnAssetLoadDone(GameObject* asset) override;
    void OnAssetLoadFailed(GameObject* asset) override;
    void OnInstantiateStart(int instId) override;
    void OnInstantiateDone(GameObject* instance) override;
    void OnInstantiateFailed(GameObject* instance) override;
    void OnCanceled() override;

    // ---- The instance
    Ref<GameObject> GetTarget() const override { return target; }
    std::span<const Held<IRender>> renders() const { return renders_; }  // from `InitTarget` on
    bool IsEmpty() const { return !target || renders_.empty(); }
    bool IsCrowd() const;
    bool NameContains(std::string_view text) const;
    uint32_t GetMeshRenderId(int index) const;  // object id from bit 16, level in bits 12 to 15, then the renderer
    void InitTarget();
    void OnDestroy();

    // ---- Its look
    void SetVisible(bool visible) override;
    void RefreshRenderState(int shaderLevel);  // nothing for the level that it has
    void OnLightmapSetChanged();
    void RefreshShadowQuality();

    void StartCrossFade(bool fadeIn, Callback<void()> done);
    void InterruptCrossFade();  // without the callback
    void FinishCrossFade();

    template <class F>
    void ForEachRenderer(F&& visit) const
    {
        for (const Held<IRender>& render : renders_) {
            if (render->valid()) visit(*render->target);
        }
    }

private:
    void Enter(AsyncState next);
    std::string LastStateStr() const;
    void RegisterTree(Renderer& renderer);
    void DestroyRenders();
    void RefreshLightmap(int index);
    bool EnableLightmap() const;
    bool EnableReceiveShadow() const;

    std::array<AsyncState, 10> lastState{};  // those left, the newest first

    Ref<GameObject> target;
    std::vector<Held<IRender>> renders_;
    std::vector<std::pair<Ref<WindAsset>, Held<Stream::MaterialGroup>>> registeredTrees;
    Held<AnimationInstancing::AnimInstancingItem> instancingItem;
    int shaderLv = Stream::StreamConst::INVALID_SHADER_LV;
    Callback<void()> crossFadeFinishAction;
};

}
