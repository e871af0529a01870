#include "ui/framework/ui_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "ui/framework/ui_sprite_atlas_manager.h"

namespace Draxen::Manager
{

std::vector<const Type*> UIManager::GetDeps()
{
    return {&typeOf<ResourcesManager>};
}

void UIManager::CommonLateUpdate()
{
    if (UISpriteAtlasManager::HasInstance()) UISpriteAtlasManager::Instance().ForceRequestAtlas();
}

Ref<Canvas> UIManager::uiRootCanvas()
{
    if (!rootCanvas) {
        if (const Ref<GameObject> object = GameObject::Find("UICanvasMulRatio/UICanvas"))
            rootCanvas = object->GetComponent<Canvas>();
    }
    return rootCanvas;
}

Rect UIManager::uiRootCanvasRect()
{
    if (!_uiRootCanvasRect) _uiRootCanvasRect = uiRootCanvas()->gameObject().rectTransform()->rect();
    return *_uiRootCanvasRect;
}

Ref<Camera> UIManager::uiCamera()
{
    return uiRootCanvas()->worldCamera;
}

Vector2 UIManager::WorldPositionToCanvasPosition(Vector2 pos)
{
    return Vector2::Scale(uiCamera()->WorldToViewportPoint(pos.WithZ()).XY(), uiRootCanvasRect().size());
}

void UIManager::Describe(TypeBuilder<UIManager>& t)
{
    t.Name("Draxen.Manager.UIManager").Base<DZ::Core::BaseManager>();
}

static const Registered<UIManager> registered;

}
