/*
 * Builds UI objects for the tracks. A canvas starts at the root of the scene and moves under the
 * environment's own canvas if there is one, where it is stretched over its parent. Without that
 * canvas the new object is still returned, at the root and unstretched, so callers get an object
 * either way. The caller has to delete what it was given, for which the deletion helpers wait
 * until the object may go.
 */
#include "cutscene/story_utils.h"

#include "app/const/layer_define.h"
#include "core/engine/transform_ex.h"
#include "cutscene/environment_handle.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/events/raycaster.h"

namespace Draxen::StoryTelling
{

Ref<GameObject> Utils::CreateSubCanvas(const Ref<EnvironmentHandle>& env, std::string_view goName, int sortingOrder)
{
    RectTransform& rect = CreateRect(goName, nullptr);
    const Ref<Canvas> canvas = rect.gameObject().AddComponent<Canvas>();
    canvas->SetRenderMode(CanvasMode::Overlay);
    canvas->sortingOrder = sortingOrder;

    const auto ui = EnvironmentHandle::GetUI(env);
    if (ui && ui->canvas) {
        // Added to the order set above: 3 inside a canvas of order 10 becomes 13, while a canvas
        // that stands alone keeps 3.
        canvas->sortingOrder += ui->canvas->sortingOrder;
        TransformEx::ChangeLayersRecursively(rect, LayerDefine::LAYER_UI);
        rect.SetParent(&ui->canvas->transform(), false);
        Stretch(rect);
        rect.SetLocalScale(Vector3::One);
    }
    return &rect.gameObject();
}

Ref<GameObject> Utils::CreateRaycastedCanvas(const Ref<EnvironmentHandle>& env, std::string_view goName, int sortingOrder)
{
    RectTransform& rect = CreateRect(goName, nullptr);
    const Ref<Canvas> canvas = rect.gameObject().AddComponent<Canvas>();
    rect.gameObject().AddComponent<Raycaster>();

    const auto ui = EnvironmentHandle::GetUI(env);
    if (ui && ui->canvas) {
        rect.SetParent(&ui->canvas->transform(), false);
        canvas->SetRenderMode(CanvasMode::Overlay);
        canvas->sortingOrder = sortingOrder;
        // Follows the change of parent, because anchors are fractions of the parent's rectangle.
        Stretch(rect);
        rect.SetLocalScale(Vector3::One);
    }
    return &rect.gameObject();
}

RectTransform& Utils::CreateRect(std::string_view name, Transform* parent)
{
    RectTransform& rect = *GameObject::Create(name)->AddComponent<RectTransform>();
    if (parent) rect.SetParent(parent, false);
    return rect;
}

void Utils::Stretch(RectTransform& rect, Vector2 pivot)
{
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 1});
    rect.SetPivot(pivot);
    rect.SetAnchoredPosition({0, 0});
    // With the anchors in opposite corners the size is a difference from the parent's, so zero
    // means equally large, also after the parent is resized.
    rect.SetSizeDelta({0, 0});
}

void Utils::DeleteObjectOf(const Ref<Component>& component)
{
    if (component) DeleteEngineObject(&component->gameObject());
}

}
