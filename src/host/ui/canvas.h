#pragma once

#include "host/object/event.h"
#include "host/render/camera_layer.h"
#include "host/ui/ui_component.h"

namespace host
{

class Camera;

enum class CanvasMode : int { Overlay, Camera, World };

/// Parts of vertices beyond position, colour and the first texture coordinate that a canvas uploads.
enum CanvasChannels : uint32_t { TexCoord1 = 1, TexCoord2 = 2, TexCoord3 = 4, Normal = 8, Tangent = 16 };

/// Shows the graphics below it: over everything else, before its camera, or as a part of the world.
/// The outermost one sets its own rectangle in the first two modes: over the screen, or so that it fills the camera's view.
class Canvas : public UiComponent, private CameraLayer
{
public:
    Ref<host::Camera> worldCamera;  // without one, the camera mode is as the overlay
    float planeDistance = 100;
    float referencePixelsPerUnit = 100;
    int sortingLayerId = 0, sortingOrder = 0;
    bool overrideSorting = false;  // of a nested one: it draws by its own order, not where it stands
    uint32_t extraChannels = 0;

    CanvasMode renderMode() const;  // of the outermost one
    void SetRenderMode(CanvasMode mode);
    float scaleFactor() const;  // pixels per unit; the outermost one's
    void SetScaleFactor(float factor);

    Canvas* rootCanvas() const { return root ? root.Get() : const_cast<Canvas*>(this); }  // itself when outermost
    bool isRootCanvas() const { return rootCanvas() == this; }
    Rect pixelRect() const;
    host::Camera* eventCamera() const;  // that pointers are seen through; none: its units are the screen's pixels

    /// In the order of drawing, and up to date.
    const std::vector<Graphic*>& graphics();
    const Canvas& layer() const;  // the one that draws it: the nearest with an order of its own
    int drawnOrder() const { return layer().sortingOrder; }

    inline static Event<> willRender;  // before the frame's canvas updates
    static void ForceUpdate();
    static Canvas* Above(const Transform& transform);  // the nearest enabled one, from there upwards

    static void Describe(TypeBuilder<Canvas>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { FindRoot(), TellBelow(); }
    void OnCanvasHierarchyChanged() override { FindRoot(); }
    void Surround(CanvasPlace& own, CanvasPlace& below) const override;

private:
    friend class Graphic;
    friend struct CanvasFrame;

    bool IsSeenBy(const host::Camera& camera, Turn& turn) const override;
    void Draw() override;

    void FindRoot();
    void TellBelow() const { NotifyBelow(Hooks::OnCanvasHierarchyChanged, &UiComponent::OnCanvasHierarchyChanged); }
    void FitToView();
    void Arrange();
    void Arrange(GameObject& object, CanvasPlace place);
    bool hasOwnOrder() const { return overrideSorting || isRootCanvas(); }
    bool isOverlay() const { return renderMode() == CanvasMode::Overlay || (mode == CanvasMode::Camera && !worldCamera); }

    static void FitAll();
    static void BeginFrame();
    static void DrawOverlays();

    CanvasMode mode = CanvasMode::Overlay;
    float factor = 1;
    Ref<Canvas> root;          // none when outermost
    bool hadOverride = false;  // `overrideSorting` in the last frame
    struct Step {
        Graphic* graphic;
        bool endsMask = false;  // all below its `GraphicMask` have been drawn
    };
    std::vector<Graphic*> own;  // those nearest to it
    std::vector<Step> drawn;    // those that it draws
    // of the outermost one
    uint32_t arrangedVersion = 0;  // the tree's version when all graphics got their places
    int drawingDepth = 0;

    inline static std::vector<Canvas*> all;
};

}
