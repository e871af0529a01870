#pragma once

#include "app/base_manager.h"
#include "host/object/values.h"

#include <optional>

namespace Draxen::Manager
{

/// Opens and closes the interface's panels and owns its canvases.
class UIManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;
    void CommonLateUpdate() override;

    // Found at first use, then kept.
    Ref<Canvas> uiRootCanvas();
    Rect uiRootCanvasRect();  // as first measured, whatever the screen does later
    Ref<Camera> uiCamera();
    Vector2 WorldPositionToCanvasPosition(Vector2 pos);                 // from the interface camera's world
    Vector2 ScenePositionToCanvasPosition(Vector2 pos) { return pos; }  // TODO(ui/framework): scale by the canvas's width

    // Both let go of a skill that is being held down.
    void OnPause(bool pause) {}
    void OnFocus(bool focus) {}

    void ClearUIAssets() {}

    static void Describe(TypeBuilder<UIManager>& t);

private:
    Ref<Canvas> rootCanvas;
    std::optional<Rect> _uiRootCanvasRect;
};

}
