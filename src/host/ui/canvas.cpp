/*
 * Fits canvases to the screen or their camera, sorts the graphics below them into drawing order,
 * and draws them. In a frame, BeginFrame fits the canvases and then runs the queued layout and
 * graphic updates; IsSeenBy and Draw serve the cameras, and DrawOverlays puts the overlays on top
 * afterwards. Nested canvases take render mode, scale and arrangement from the outermost one, so
 * `root` must be up to date. Arrange fills the lists that Draw plays back, and does its work again
 * once the tree's version has changed.
 */
#include "host/ui/canvas.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_scaler.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/graphic.h"

#include <algorithm>

namespace host
{

// ---- among other canvases

void Canvas::OnEnable()
{
    all.push_back(this);
    CameraLayer::all.push_back(this);
    // FitToView asks whether this is the outermost one, so `root` has to be found first; otherwise
    // a nested canvas could take the size of the screen.
    FindRoot();
    FitToView();
    TellBelow();
}

void Canvas::OnDisable()
{
    std::erase(all, this);
    std::erase(CameraLayer::all, static_cast<CameraLayer*>(this));
    TellBelow();
}

void Canvas::FindRoot()
{
    root = nullptr;
    // Each canvas found replaces the one before: with C inside B inside A, C finds B and then A,
    // and keeps A.
    for (const Transform* at = transform().parent(); at;) {
        Canvas* above = Above(*at);
        if (!above) break;
        root = above;
        at = above->transform().parent();
    }
}

Canvas* Canvas::Above(const Transform& transform)
{
    for (const Transform* at = &transform; at; at = at->parent()) {
        Canvas* canvas = nullptr;
        at->gameObject().VisitHooked(Hooks::Surround, [&](Component& component) {
            if (!canvas && component.IsActiveAndEnabled() && component.Class()->Is(typeOf<Canvas>))
                canvas = static_cast<Canvas*>(&component);
        });
        if (canvas) return canvas;
    }
    return nullptr;
}

// ---- its rectangle

CanvasMode Canvas::renderMode() const
{
    return rootCanvas()->mode;
}

void Canvas::SetRenderMode(CanvasMode renderMode)
{
    mode = renderMode;
    if (IsActive()) FitToView();
}

float Canvas::scaleFactor() const
{
    return rootCanvas()->factor;
}

void Canvas::SetScaleFactor(float scale)
{
    // FitToView divides by the factor, so zero and below are refused. An equal one ends here, so a
    // scaler may ask every frame without telling everything below.
    if (scale <= 0 || scale == factor) return;
    factor = scale;
    if (!IsActive()) return;
    FitToView();
    TellBelow();  // texts have other glyphs
}

Rect Canvas::pixelRect() const
{
    const Canvas& outermost = *rootCanvas();
    if (outermost.mode != CanvasMode::Overlay && outermost.worldCamera) return outermost.worldCamera->pixelRect();
    const RenderTexture& display = RenderTexture::display();
    return {0, 0, static_cast<float>(display.width()), static_cast<float>(display.height())};
}

Camera* Canvas::eventCamera() const
{
    const Canvas& outermost = *rootCanvas();
    if (outermost.isOverlay()) return nullptr;
    return outermost.worldCamera ? outermost.worldCamera.Get() : host::Camera::Main().Get();
}

/// An outermost one fills the screen, or the view of its camera at `planeDistance`.
void Canvas::FitToView()
{
    if (!isRootCanvas() || mode == CanvasMode::World) return;
    const Rect pixels = pixelRect();
    Vector3 place = pixels.center().WithZ();
    Quaternion rotation;
    float unitsPerPixel = 1;
    if (!isOverlay()) {
        const host::Camera& camera = *worldCamera;
        const Transform& viewer = camera.transform();
        place = viewer.position() + viewer.forward() * planeDistance;
        rotation = viewer.rotation();
        const Matrix4 projection = camera.projectionMatrix();
        const float w = camera.orthographic ? 1 : planeDistance;
        // The view is 2 * w / projection(1, 1) high at the plane. With a 60 degree field of view
        // that entry is 1.732, so at distance 100 it is 115.5 units high, or 0.107 for each of
        // 1080 pixels. An orthographic view is equally high at any distance, hence a w of 1.
        if (pixels.height > 0) unitsPerPixel = 2 * w / projection(1, 1) / pixels.height;
    }
    RectTransform& rect = rectTransform();
    rect.SetPivot({0.5f, 0.5f});
    rect.SetAnchorMin({});
    rect.SetAnchorMax({});
    rect.SetSizeDelta(pixels.size() / factor);
    const Transform* parent = rect.parent();
    const float above = parent ? parent->worldScale().x : 1;
    // Undoes the parent's scale: at factor 2 under a parent scaled by 0.5 an overlay gets 4, and
    // each unit still covers 2 pixels. A parent scaled to zero gives 0 instead of a division by
    // zero.
    rect.SetLocalScale(Vector3::One * (above != 0 ? unitsPerPixel * factor / above : 0));
    rect.SetPositionAndRotation(place, rotation);
}

void Canvas::FitAll()
{
    // By index, as what a new factor sets off below may add or remove canvases.
    for (size_t i = 0; i < all.size(); ++i) {
        Canvas& canvas = *all[i];
        Log::Guard([&] {
            if (const Ref<CanvasScaler> scaler = canvas.gameObject().GetComponent<CanvasScaler>()) scaler->Apply();
            canvas.FitToView();
        });
        // A plain field has no setter to report its change, so it is compared with the last
        // frame's value. The changed tree makes Arrange sort the graphics into layers again.
        if (std::exchange(canvas.hadOverride, canvas.overrideSorting) != canvas.overrideSorting)
            canvas.transform().MarkTreeChanged();
    }
}

// ---- what it draws

const std::vector<Graphic*>& Canvas::graphics()
{
    rootCanvas()->Arrange();
    return own;
}

const Canvas& Canvas::layer() const
{
    // Ends at the outermost one at the latest, which has its own order; a nested one has a canvas
    // above it to go on with.
    const Canvas* canvas = this;
    while (!canvas->hasOwnOrder()) canvas = Above(*canvas->transform().parent());
    return *canvas;
}

void Canvas::Surround(CanvasPlace& own, CanvasPlace& below) const
{
    Canvas* self = const_cast<Canvas*>(this);
    own.canvas = below.canvas = self;
    // Without its own order, layer, clip and masks stay those from above.
    if (!hasOwnOrder()) return;
    own.layer = below.layer = self;
    own.clip = below.clip = nullptr;  // masks above cut only what is drawn with them
    own.masks = below.masks = 0;
}

/// Gives every graphic its place. Only after something has moved, come or gone.
void Canvas::Arrange()
{
    // An inactive canvas returns before the version is stored, so its arranging is still due when
    // it becomes active.
    if (!IsActive() || std::exchange(arrangedVersion, transform().treeVersion()) == transform().treeVersion()) return;
    drawingDepth = 0;
    Arrange(gameObject(), {this, this});
}

void Canvas::Arrange(GameObject& object, CanvasPlace place)
{
    if (!object.activeInHierarchy()) return;
    CanvasPlace below = place;
    for (const bool isCanvas : {true, false}) {  // masks beside a canvas are within it
        object.VisitHooked(Hooks::Surround, [&](Component& component) {
            if (!component.enabled() || component.Class()->Is(typeOf<Canvas>) != isCanvas) return;
            static_cast<UiComponent&>(component).Surround(place, below);
            if (isCanvas) place.canvas->own.clear(), place.canvas->drawn.clear();
        });
    }
    const auto visitGraphics = [&object](auto&& visit) {
        object.VisitHooked(Hooks::Graphic, [&](Component& component) {
            if (component.enabled()) visit(static_cast<Graphic&>(component));
        });
    };
    visitGraphics([&](Graphic& graphic) {
        graphic.place_ = place;
        graphic.depth_ = drawingDepth++;
        place.canvas->own.push_back(&graphic);
        // Goes to the layer, not the nearest canvas: in a nested canvas without its own order, a
        // graphic joins that canvas's `own` but the `drawn` of one above.
        place.layer->drawn.push_back({&graphic});
    });
    for (Transform* child : object.transform().children()) Arrange(child->gameObject(), below);
    // A second step for the same graphics once the children are in: a mask M around A and B gives
    // M, A, B, M.
    if (place.shape) visitGraphics([&](Graphic& graphic) { place.layer->drawn.push_back({&graphic, true}); });
}

bool Canvas::IsSeenBy(const host::Camera& camera, Turn& turn) const
{
    const Canvas& outermost = *rootCanvas();
    if (!hasOwnOrder() || outermost.isOverlay() || !camera.cullingMask.Contains(gameObject().layer)) return false;
    if (outermost.mode == CanvasMode::Camera && outermost.worldCamera.Get() != &camera) return false;
    // Ids count down, so the negated one puts older canvases first among equals.
    turn = {sortingLayerId, sortingOrder, transform().position(), -Id()};
    return true;
}

void Canvas::Draw()
{
    rootCanvas()->Arrange();
    CommandExecutor& executor = CommandExecutor::Get();
    const host::Camera* camera = executor.state.camera;
    for (const auto& [graphic, endsMask] : drawn) {
        const Canvas* nearest = graphic->place_.canvas;
        // IsSeenBy tested the object layer of this canvas alone, and a nested one may lie in
        // another that the camera leaves out. Overlays have no camera and hide none.
        const bool isHidden = nearest != this && camera && !camera->cullingMask.Contains(nearest->gameObject().layer);
        if (!isHidden) graphic->Draw(executor, endsMask);
    }
}

/// Those over everything else, by their order.
void Canvas::DrawOverlays()
{
    static auto& overlays = *new std::vector<Canvas*>;
    overlays.clear();
    for (Canvas* canvas : all) {
        if (canvas->hasOwnOrder() && canvas->rootCanvas()->isOverlay()) overlays.push_back(canvas);
    }
    if (overlays.empty()) return;
    std::sort(overlays.begin(), overlays.end(), [](const Canvas* a, const Canvas* b) {
        return a->sortingOrder != b->sortingOrder ? a->sortingOrder < b->sortingOrder : a->Id() > b->Id();  // ids count down
    });

    CommandExecutor& executor = CommandExecutor::Get();
    const CommandExecutor::Scope scope(executor);
    const RenderTexture& display = RenderTexture::display();
    executor.state.camera = nullptr;
    executor.SetRenderTarget(TargetId::DisplayColor, TargetId::DisplayDepth);
    executor.Clear({.depth = true});  // masks need a stencil without shapes
    executor.state.view = Matrix4::Identity;
    // One unit is one pixel, with the origin in a corner, as FitToView places overlays.
    executor.state.projection =
        Matrix4::Orthographic(0, static_cast<float>(display.width()), 0, static_cast<float>(display.height()), -1000, 1000);
    for (Canvas* canvas : overlays) canvas->Draw();
}

// ---- its places in the frame

void Canvas::BeginFrame()
{
    // Sizes come first, as layouts depend on them, and willRender comes before Run, so what its
    // listeners queue is still done in this frame.
    FitAll();
    Graphic::AdvanceFades();
    Log::Raise(willRender);
    CanvasUpdates::Run();
}

void Canvas::ForceUpdate()
{
    // No fades and no willRender: those belong to the frame, however often this is called.
    FitAll();
    CanvasUpdates::Run();
}

static const struct CanvasFrame {
    CanvasFrame()
    {
        constexpr int AfterScreenChange = -85, Updates = -30, AfterCameras = -20;
        FrameLoop::AddHook(FramePoint::Input, AfterScreenChange, &Canvas::FitAll);
        FrameLoop::AddHook(FramePoint::BeforeRender, Updates, &Canvas::BeginFrame);
        FrameLoop::AddHook(FramePoint::Render, AfterCameras, &Canvas::DrawOverlays);
    }
} canvasFrame;

void Canvas::Describe(TypeBuilder<Canvas>& t)
{
    t.Name("Host.UI.Canvas").Base<UiComponent>();
    t.SavedProperty("renderMode", &Canvas::mode, &Canvas::renderMode, &Canvas::SetRenderMode);
    t.SavedProperty("scaleFactor", &Canvas::factor, &Canvas::scaleFactor, &Canvas::SetScaleFactor);
    t.Saved("worldCamera", &Canvas::worldCamera);
    t.Saved("planeDistance", &Canvas::planeDistance);
    t.Saved("referencePixelsPerUnit", &Canvas::referencePixelsPerUnit);
    t.Saved("sortingLayerID", &Canvas::sortingLayerId);
    t.Saved("sortingOrder", &Canvas::sortingOrder);
    t.Saved("overrideSorting", &Canvas::overrideSorting);
    t.Saved("additionalShaderChannels", &Canvas::extraChannels);
    t.Property("rootCanvas", &Canvas::rootCanvas, nullptr);
    t.Property("isRootCanvas", &Canvas::isRootCanvas, nullptr);
    t.Property("pixelRect", &Canvas::pixelRect, nullptr);
    t.Method("ForceUpdateCanvases", &Canvas::ForceUpdate);
}

static const Registered<Canvas> registered;

}
