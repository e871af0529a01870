/*
 * Dresses the renderers of a firework in textures, masks and colours, and cuts a piece of the
 * screen into a texture. The setters narrow down from a particle system to its game object, then
 * to the renderer's material 0, and end in MaterialPropertyModifier. The capture checks its
 * rectangle and sizes first, copies the pixels, draws them through a shader into a target of the
 * wanted size, and reads that back.
 */
#include "render/utility/textures/custom_firework_utility.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "host/scene/rect_transform.h"
#include "render/utility/material_property_modifier.h"
#include "render/utility/texture_baking.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen::GraphicUtility
{

static Renderer* RendererOf(GameObject* go)
{
    const Ref<Renderer> renderer = go ? go->GetComponent<Renderer>() : nullptr;
    return renderer.Get();
}

void CustomFireworkUtility::SetTextureToRender(Renderer* renderer, Texture* tex, int materialIndex)
{
    // A null texture leaves the present one in place.
    if (tex) MaterialPropertyModifier::SetTexture(renderer, "_MainTex", tex, materialIndex);
}

void CustomFireworkUtility::SetTextureToParticleSystem(ParticleSystem* ps, Texture* tex)
{
    if (ps) SetTextureToGameObject(&ps->gameObject(), tex);
}

void CustomFireworkUtility::SetTextureToGameObject(GameObject* go, Texture* tex)
{
    SetTextureToRender(RendererOf(go), tex, 0);
}

void CustomFireworkUtility::SetMaskToRender(Renderer* renderer, Texture* tex, int materialIndex)
{
    if (tex) MaterialPropertyModifier::SetTexture(renderer, "_MaskTex", tex, materialIndex);
}

void CustomFireworkUtility::SetMaskToParticleSystem(ParticleSystem* ps, Texture* tex)
{
    if (ps) SetMaskToGameObject(&ps->gameObject(), tex);
}

void CustomFireworkUtility::SetMaskToGameObject(GameObject* go, Texture* tex)
{
    SetMaskToRender(RendererOf(go), tex, 0);
}

void CustomFireworkUtility::SetColorToRender(Renderer* renderer, Color color, int materialIndex)
{
    MaterialPropertyModifier::SetColor(renderer, "_TintColor", color, materialIndex);
}

void CustomFireworkUtility::SetColorToParticleSystem(ParticleSystem* ps, Color color)
{
    if (ps) SetColorToGameObject(&ps->gameObject(), color);
}

void CustomFireworkUtility::SetColorToGameObject(GameObject* go, Color color)
{
    SetColorToRender(RendererOf(go), color, 0);
}

void CustomFireworkUtility::ClearMaskToGameObject(GameObject* go)
{
    // White rather than null, which SetMaskToRender ignores.
    SetMaskToGameObject(go, Texture2D::white().Get());
}

bool CustomFireworkUtility::CheckOnScreen(std::string_view operation, const Rect& rect)
{
    const int width = AppFacade::winSizeManager->screenWidth, height = AppFacade::winSizeManager->screenHeight;
    // Both ends count as inside: on a screen 1920 wide, x = 1620 with width 300 passes, and x =
    // 1621 doesn't. NaN fails as well.
    const auto within = [](float value, int limit) { return value >= 0 && value <= static_cast<float>(limit); };
    if (within(rect.x, width) && within(rect.xMax(), width) && within(rect.y, height) && within(rect.yMax(), height)) return true;
    DZ::Utils::GameLog::Error("{0} rect out of bound. Rect x:{1} y:{2} w:{3} h:{4}, Screen w:{5} h:{6}", operation, rect.x,
                              rect.y, rect.width, rect.height, width, height);
    return false;
}

Ref<Texture2D> CustomFireworkUtility::GetScreenPart(Rect screenSpaceRect, int rtWidth, int rtHeight, Color cutoutColor,
                                                    bool gammaToLinear)
{
    constexpr std::string_view Operation = "CustomFireworkUtility GetScreenPart";
    // Rounded before the size check, so a rectangle 0.4 wide becomes 0 and is refused.
    const int width = Mathx::RoundToInt(screenSpaceRect.width), height = Mathx::RoundToInt(screenSpaceRect.height);
    // Everything is checked before the first texture is made, so this return has nothing to
    // release.
    if (!CheckOnScreen(Operation, screenSpaceRect) || !CheckTextureSize(Operation, width, height) ||
        !CheckTextureSize(Operation, rtWidth, rtHeight)) {
        return nullptr;
    }
    // Null selects the screen as the source of ReadPixels.
    const ActiveTargetScope screen(nullptr);
    const Ref<Texture2D> captured = New<Texture2D>(width, height, TextureFormat::RGBA32, false, true);
    captured->ReadPixels(screenSpaceRect, 0, 0);
    // Uploads the pixels, without which the Blit below would not sample them.
    captured->Apply();

    // May differ from the captured size: 300 x 200 pixels drawn into 256 x 256 are stretched.
    const Ref<RenderTexture> target = New<RenderTexture>(rtWidth, rtHeight, 0, RenderTextureFormat::ARGB32, true);
    const Ref<Material> material = New<Material>(FindShader(GenerateAlphaShaderName).Get());
    material->SetColor("_RefColor", cutoutColor);
    if (gammaToLinear) material->EnableKeyword(KEYWORD_GAMMA_TO_LINEAR);
    Graphics::Blit(captured.Get(), target.Get(), material.Get());

    const Ref<Texture2D> result = ReadBack(*target);
    // The result has its own pixels, so these three can go; only the result is left to the caller.
    DestroyNow(material.Get());
    DestroyNow(captured.Get());
    DestroyNow(target.Get());
    return result;
}

Rect CustomFireworkUtility::RectTransformToScreenSpace(const RectTransform& transform)
{
    Vector3 corners[4];
    transform.GetWorldCorners(corners);
    const Ref<Camera> camera = AppFacade::uiManager->uiCamera();
    // Corners 0 and 2 lie diagonally opposite and serve as the low and high ends. This fits a
    // rectangle that stands upright before the camera; for a rotated one, these two corners alone
    // don't give its bounds.
    const Vector3 low = camera->WorldToScreenPoint(corners[0]), high = camera->WorldToScreenPoint(corners[2]);
    return Rect::MinMax(low.x, low.y, high.x, high.y);
}

void CustomFireworkUtility::Describe(TypeBuilder<CustomFireworkUtility>& t)
{
    t.Name("Draxen.GraphicUtility.CustomFireworkUtility");
    // Described here are only calls that take a game object, so a caller by name needs no renderer
    // or particle system.
    t.Method("SetTextureToGameObject", &SetTextureToGameObject);
    t.Method("SetMaskToGameObject", &SetMaskToGameObject);
    t.Method("ClearMaskToGameObject", &ClearMaskToGameObject);
}

static const Registered<CustomFireworkUtility> registered;

}
