/*
 * Shows a SceneAvatar on the mesh of its own object, by putting the avatar's render texture into
 * the material. Enabling and disabling are reported to Lua, InitAvatar creates the avatar on
 * demand, and Update films it anew each frame. Disabling or destroying the component takes the
 * avatar down.
 */
#include "character/model/bubble/scene_avatar_bubble.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

static const PropertyKey MainTex("_MainTex");

void SceneAvatarBubble::Awake()
{
    // Without a mesh renderer the material stays null, and BindRenderTexture and DestroyAvatar
    // then skip the texture.
    if (const auto surface = gameObject().GetComponent<MeshRenderer>()) surfaceMaterial = surface->material();
}

void SceneAvatarBubble::OnEnable()
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onSceneAvatarBubbleEnable", Ref(this), Id());
}

void SceneAvatarBubble::OnDisable()
{
    // The scripts are told first, so GetModelView still answers during their call.
    AppFacade::instance().CallLuaFunc("dz.cmd.onSceneAvatarBubbleDisable", Id());
    DestroyAvatar();
}

void SceneAvatarBubble::Update()
{
    if (curAvatar) curAvatar->RenderOnce();
}

void SceneAvatarBubble::InitAvatar(Entites::ViewInfoEntity* viewInfo, int width, int height, Vector3 position)
{
    if (!curAvatar) {
        // Built in a local and bound only when every step has succeeded. After a failure curAvatar
        // is still null, and the next call starts afresh.
        const auto avatar = Make<SceneAvatar>();
        try {
            avatar->Init();
            avatar->SetModelPosition(position);
            avatar->CreateRenderTexture(width, height);
        } catch (const std::exception&) {
            // Letting go of the handle isn't enough: the stage is given back by Destroy.
            avatar->Destroy();
            throw;
        }
        BindRenderTexture(avatar);
    }
    curAvatar->Show(viewInfo);
}

void SceneAvatarBubble::BindRenderTexture(Held<SceneAvatar> avatar)
{
    curAvatar = std::move(avatar);
    if (surfaceMaterial) surfaceMaterial->SetTexture(MainTex, curAvatar->renderTexture().Get());
}

void SceneAvatarBubble::DestroyAvatar()
{
    if (!curAvatar) return;
    // The surface drops the texture before Destroy returns it to the pool.
    if (surfaceMaterial) surfaceMaterial->SetTexture(MainTex, nullptr);
    std::exchange(curAvatar, nullptr)->Destroy();
}

void SceneAvatarBubble::SetDefaultOuterAction(std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop)
{
    // Without an avatar the action is dropped and not remembered, so InitAvatar has to come first.
    if (curAvatar) curAvatar->SetDefaultOuterAction(path, actionName, quitLoop, forceLoop);
}

Ref<ModelView> SceneAvatarBubble::GetModelView() const
{
    return curAvatar ? curAvatar->GetModelView() : nullptr;
}

void SceneAvatarBubble::UpdateUV(const RenderTexture& texture)
{
    const Vector3 size = transform().worldScale();
    const float surface = size.x / size.y, filmed = static_cast<float>(texture.width()) / static_cast<float>(texture.height());
    // The longer side of the picture is cropped and the rest centred. A 2 by 1 surface with a
    // 512x512 texture compares 2 with 1: the scale is {1, 0.5} and the offset {0, 0.25}.
    const Vector2 scale = surface >= filmed ? Vector2{1, filmed / surface} : Vector2{surface / filmed, 1};
    surfaceMaterial->SetTextureScale(MainTex, scale);
    surfaceMaterial->SetTextureOffset(MainTex, (Vector2{1, 1} - scale) * 0.5f);
}

void SceneAvatarBubble::Describe(TypeBuilder<SceneAvatarBubble>& t)
{
    t.Name("Draxen.Game.SceneAvatarBubble").Base<Component>();
    t.Method("InitAvatar", &SceneAvatarBubble::InitAvatar);
    t.Method("SetDefaultOuterAction", &SceneAvatarBubble::SetDefaultOuterAction);
    t.Method("GetModelView", &SceneAvatarBubble::GetModelView);
}

static const Registered<SceneAvatarBubble> registered;

}
