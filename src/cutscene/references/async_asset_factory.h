#pragma once

#include "cutscene/references/asset_factory_base.h"

namespace Draxen::Timeline
{

/// Loads bundles over several frames; what needs no loading comes within the call.
class AsyncAssetFactory : public AssetFactoryBase
{
public:
    using Arrival = Callback<void(Ref<Object>)>;

    /// Returns whether the callback has been or will be called, with null when nothing loads. After `ClearTask` it isn't called
    /// any more. Several calls for a record that is still loading share one object.
    bool CreateAssetAsync(RefAsset* record, Transform* parent, const Arrival& callback);
    void ClearTask();

    static std::string ToQZ31AssetPath(std::string_view path);
    static std::string GetModelAvatarResPathRuntime(const ModelAvatar& record) { return ModelPath(record, &ToQZ31AssetPath); }

protected:
    void DealLuaGO(GameObject& character, int layer) override;
    void PostDealModelView(Game::ModelView& view, Transform& modelRoot) override;
    void ReleaseModel(const ModelAvatar& record, const Ref<GameObject>& instance) override;

private:
    void Load(RefAsset& record, Transform* parent, const Arrival& callback, const std::string& path, std::string_view name,
              const Type& type);
    void OnLoaded(const Ref<RefAsset>& record, const Ref<Transform>& parent, Ref<Object> loaded);
    Ref<GameObject> CreateModel(ModelAvatar& record, const Ref<GameObject>& source);

    std::vector<int64_t> asyncTaskIdList;
    std::unordered_map<Ref<RefAsset>, std::vector<Arrival>> waiting;
};

}
