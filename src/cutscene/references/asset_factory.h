#pragma once

#include "cutscene/references/asset_factory_base.h"

namespace Draxen::NPC
{
class NPCCombineView;
}

namespace Draxen::Timeline
{

/// Returns each object at once.
class AssetFactory : public AssetFactoryBase
{
public:
    /// Prepares a character again whose model was rebuilt. Returns its animator's transform.
    Ref<Transform> CatchChangedNpc(Game::ModelView* modelView, Animator* animator);

    static Ref<RawImage> CreateSceneRtImage(Transform* parent);
    static std::string ToQZ31AssetPath(std::string_view path);  // from a path in the project to that of its bundle
    static std::string GetModelAvatarResPathRuntime(const ModelAvatar& record);

protected:
    Ref<Object> Generate(RefAsset& record) override;
    void DealLuaGO(GameObject& character, int layer) override;
    void PostDealModelView(Game::ModelView& view, Transform& modelRoot) override;
    void ReleaseModel(const ModelAvatar& record, const Ref<GameObject>& instance) override;
    void ReleaseOther(RefAsset& record) override;

private:
    Ref<Object> LoadProjectAsset(const RefProjectAsset& record);
    Ref<GameObject> CreateModel(ModelAvatar& record);
    void DealAnimator(Game::ModelView* view, Animator* animator, int layer);

    std::unordered_map<Ref<GameObject>, Held<NPC::NPCCombineView>> npcCombineViews;  // of the models that have one
};

}
