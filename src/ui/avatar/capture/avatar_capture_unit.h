#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <optional>

namespace Draxen::Entites
{
class ViewInfoEntity;
}

namespace Draxen::Game
{
class ModelView;
}

namespace Draxen::Game::AvatarCapture
{

inline constexpr std::string_view modelRootPath = "Adapter/Prefabs/SceneUI3DModel.prefab";  // the stage of all captures

/// Loads one character of a capture into its slot, and knows when it is ready to be photographed.
class AvatarCaptureUnit : public Shared
{
public:
    static constexpr int WAIT_ANIM_FRAME = 1;

    struct RenderUnit {
        Ref<Renderer> renderer;
        Ref<Material> material;
        int submeshID = 0;
    };

    void Init(Transform& modelTranform);
    void Show(const Held<Entites::ViewInfoEntity>& viewInfo, bool allowClothPhysic);
    /// Plays it now, or when the skeleton arrives. The unit is ready only while it plays.
    void PlayOuterAction(std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop);
    void RefreshRenderUnits();
    void Destroy();  // the character; the slot stays

    bool isThere() const;  // or on the way
    bool isReady() const;
    Ref<Transform> model() const { return model_; }
    Ref<ModelView> modelView() const { return modelView_; }

    bool useSilhouette = false;
    bool isSkeletonReady = false;
    int waitAnimFrameCount = 0;     // the owner counts the frames since the skeleton arrived
    std::vector<RenderUnit> units;  // by render queue

private:
    struct OuterAction {
        std::string path, name;
        bool quitLoop, forceLoop;
    };

    bool CheckSkeletonDifference(const Entites::ViewInfoEntity& newViewInfo) const;
    void onModelLoaded();
    void OnSkeletonLoaded();

    Ref<Transform> model_;
    Ref<ModelView> modelView_;
    Held<Entites::ViewInfoEntity> curViewInfo;
    bool waitForOuterAction = false;
    std::optional<OuterAction> deferredAction;
};

}
