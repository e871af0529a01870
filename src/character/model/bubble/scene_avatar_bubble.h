#pragma once

#include "character/model/bubble/scene_avatar.h"
#include "host/scene/component.h"

namespace Draxen::Game
{

/// A surface in the scene that shows an avatar. It tells the scripts when it is enabled, and they say whom to show.
class SceneAvatarBubble : public Component
{
public:
    /// Size and position count only for the first call since it was enabled.
    void InitAvatar(Entites::ViewInfoEntity* viewInfo, int width, int height, Vector3 position);
    void DestroyAvatar();
    void SetDefaultOuterAction(std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop);
    Ref<ModelView> GetModelView() const;
    void UpdateUV(const RenderTexture& texture);  // crops the picture to the surface's shape

    static void Describe(TypeBuilder<SceneAvatarBubble>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { DestroyAvatar(); }  // a script may have created one while this was disabled
    void Update() override;

private:
    void BindRenderTexture(Held<SceneAvatar> avatar);

    Held<SceneAvatar> curAvatar;
    Ref<Material> surfaceMaterial;  // of this surface alone
};

}
