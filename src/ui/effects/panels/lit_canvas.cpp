#include "ui/effects/panels/lit_canvas.h"

#include "app/app_facade.h"
#include "host/device/screen_info.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_scaler.h"
#include "render/shader_values.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen::LitCanvas
{

Ref<GameObject> Root()
{
    if (!AppFacade::uiManager) return GameObject::Find("/UICanvasMulRatio/UICanvas");
    const Ref<Canvas> canvas = AppFacade::uiManager->uiRootCanvas();
    return canvas ? &canvas->gameObject() : nullptr;
}

Ref<Manager::UILitManager> LightManager()
{
    const Ref<GameObject> root = Root();
    return root ? root->GetComponent<Manager::UILitManager>() : nullptr;
}

Vector2 Size()
{
    const Ref<GameObject> root = Root();
    return root && root->rectTransform() ? root->rectTransform()->rect().size() : ScreenSize();
}

Vector2 SizeOf(const RectTransform& part)
{
    const Canvas* const canvas = Canvas::Above(part);
    const Vector3 scale = part.worldScale(), unit = canvas ? canvas->rootCanvas()->transform().worldScale() : scale;
    const Vector2 own = part.rect().size(), size = Vector2::Scale(own, {scale.x / unit.x, scale.y / unit.y});
    return size.x > 0 && size.y > 0 ? size : own;  // as it unfolds from nothing
}

float HalfHeight()
{
    const Ref<GameObject> root = Root();
    return root ? root->transform().worldScale().y * Size().y / 2 : 1;
}

Vector2 ReferenceResolution()
{
    const Ref<GameObject> root = Root();
    const Ref<CanvasScaler> scaler = root ? root->GetComponent<CanvasScaler>() : nullptr;
    return scaler ? scaler->referenceResolution : Vector2{1920, 1080};
}

Vector2 ScreenSize()
{
    const auto window = AppFacade::winSizeManager;
    if (window && window->screenWidth > 0 && window->screenHeight > 0)
        return {static_cast<float>(window->screenWidth), static_cast<float>(window->screenHeight)};
    return {static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height)};
}

Vector3 AnglesTowards(Vector2 point, float distance)
{
    const auto angle = [&](float side) { return side == 0 ? 0 : std::atan(side / distance) * Mathx::RadiansToDegrees; };
    return {angle(point.y), -angle(point.x), 0};
}

void SetKeyword(Material* material, std::string_view keyword, bool on)
{
    if (material) SwitchKeyword(*material, keyword, on);
}

}
