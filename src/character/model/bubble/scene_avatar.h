#pragma once

#include "entities/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <string>

namespace Draxen::Game
{

/// A character on a private stage, filmed into a texture. Its owner calls `Destroy`.
class SceneAvatar : public Shared
{
public:
    static constexpr const char* modelRootPath = "Adapter/Prefabs/SceneUI3DModel.prefab";

    void Init();  // throws when the stage is missing or incomplete
    void Destroy();
    void SetModelPosition(Vector3 position);
    void CreateRenderTexture(int width, int height);
    void ReleaseRenderTexture();
    Ref<RenderTexture> renderTexture() const { return texture; }

    void Show(Entites::ViewInfoEntity* viewInfo);
    /// Played at once, and on each new skeleton.
    void SetDefaultOuterAction(std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop);
    Ref<ModelView> GetModelView() const { return modelView; }
    void RenderOnce();

private:
    struct OuterAction {
        std::string path, actionName;
        bool quitLoop = false, forceLoop = false;
    };

    void CreateModelView();
    void OnSkeletonLoaded();
    void OnModelLoaded();
    void PlayDefaultOuterAction();

    Ref<GameObject> rootPrefab;
    Ref<Transform> rootTransform, modelsRoot, modelRootTransform;
    Ref<Camera> cam;
    Ref<Light> ui3DModelLight;  // on only while the camera renders
    int modelRootIndex = -1;
    Ref<ModelView> modelView;
    int effectGeneratorId = 0;
    Ref<RenderTexture> texture;
    OuterAction defaultAction;
};

}
