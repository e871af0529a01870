#pragma once

#include "character/animation/manager/playable_manager.h"
#include "cutscene/cutscene_links.h"
#include "cutscene/loan.h"
#include "cutscene/references/ref_asset.h"
#include "entities/names.h"
#include "host/render/renderer.h"

#include <unordered_map>

namespace Draxen::Timeline
{

/// An animator of somebody who may outlive the cutscene that poses him.
struct AnimatorSetup {
    using Thing = Ref<Animator>;
    struct State {
        Ref<AnimatorController> controller;
        Ref<AnimationSetBindings> bindings;
        bool applyRootMotion;
        AnimatorCulling culling;
    };

    static State Read(const Thing& animator);
    static void Restore(const Thing& animator, const State& before);
    static void LeaveToCutscene(const Thing& animator);  // nothing else poses it any more
};

/// Turns a cutscene's records into live objects, hands their animators over to the timeline, and releases what was loaded for
/// them.
class AssetFactoryBase : public Shared, public ILuaCutsceneCmd
{
public:
    bool useDynamicBone = false;  // for the characters that the scripts make

    /// Returns the record's object if it has one. The caller stores a new one in the record.
    Ref<Object> CreateAsset(RefAsset* record, Transform* parent);
    template <class T>
    Ref<T> CreateAsset(RefAsset* archive, Transform* parent)
    {
        const bool fits = archive && (TypeOf<T>().Is(archive->assetType()) || archive->assetType().Is(TypeOf<T>()));
        return fits ? CreateAsset(archive, parent).template As<T>() : nullptr;
    }
    void PostCreateAsset(const RefAsset& record, const Ref<Object>& object, Transform* parent);  // leaves templates alone
    void UnloadAsset(RefAsset& record);  // its scene object stays to the cutscene's end
    /// Destroys the scene objects that the factory has made, wherever clips have moved them. Those from scripts end with the
    /// cutscene's root, if they are still below it.
    void DestroyObjects();

    static Ref<Object> GetRefObject(const RefInfo& entry);  // what the entry binds
    /// Draws a model that was made for the cutscene. For any other object it is an empty one.
    static Held<Game::ShaderView> GetShaderView(GameObject& model);

protected:
    using Renderers = std::vector<Ref<Renderer>>;

    virtual Ref<Object> Generate(RefAsset& record);
    virtual void DealLuaGO(GameObject& character, int layer) = 0;
    virtual void PostDealModelView(Game::ModelView& view, Transform& modelRoot) = 0;
    virtual void ReleaseModel(const ModelAvatar& record, const Ref<GameObject>& instance) = 0;  // it may have been destroyed
    virtual void ReleaseOther(RefAsset& record);

    // ---- Steps of both factories
    Ref<GameObject> CreateTargetOnSlot(const RefAsset& record);
    static bool IsMadeByScripts(RefAsset& record);
    Ref<GameObject> AskForCharacter(RefAsset& record);
    Ref<GameObject> CreateEmptyTransform(const RefEmptyTransform& record);
    static Ref<GameObject> LoadSceneObject(const RefSceneObject& record);
    Ref<GameObject> InstantiateModel(const ModelAvatar& record, const Ref<GameObject>& source);
    static Held<Game::ShaderView> ViewOf(GameObject& model);  // from now on it has one, perhaps without renderers
    void CacheClip(const Ref<Object>& asset);
    static std::string ModelPath(const ModelAvatar& record, std::string (*toBundlePath)(std::string_view));

    static Renderers SkinsBelow(const GameObject& root, bool inactive);
    static void MakeIndependent(const GameObject& copy);
    static void TagAsPlayer(GameObject& root);
    void GatherSkins(const GameObject& root, Transform& modelRoot, int layer);
    bool StopController(Game::ModelView& view);  // until the cutscene's end; false without an animator view
    void LightForCutscene(Renderer& renderer, Transform& modelRoot);

private:
    // What the factory has changed on somebody who may outlive the cutscene
    struct Lighting {
        using Thing = Ref<Renderer>;

        static std::pair<int, ShadowCasting> Read(const Thing& part);  // its layer, and its shadow
        static void Restore(const Thing& part, std::pair<int, ShadowCasting> before);
    };
    struct Model {
        Ref<GameObject> instance, source;
    };

    Ref<GameObject> TakeCharacter(const Value& answer, int layer, const std::string& name = {});
    void DestroyModelAvatar(ModelAvatar& record);

    std::vector<Loan<AnimatorSetup>> lentAnimators;
    std::vector<Loan<LocalPlace>> movedBodies;  // they stand where their entities are
    std::vector<Loan<Lighting>> litParts;
    std::unordered_multimap<Ref<const RefAsset>, Model> models;
    std::vector<Ref<GameObject>> madeObjects;
    Manager::ClipRefDict clipRefDict;
};

}
