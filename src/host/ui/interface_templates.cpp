#include "host/assets/builtin_content.h"
#include "host/device/screen_info.h"
#include "host/object/data_asset.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/layers.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_scaler.h"
#include "host/ui/events/event_system.h"
#include "host/ui/events/raycaster.h"
#include "host/ui/graphic.h"

namespace host
{

namespace
{

constexpr Vector2 Design{1920, 1080};

GameObject& Part(std::string_view name, GameObject* parent)
{
    GameObject& object = *GameObject::Blank(name, parent ? &parent->transform() : nullptr);
    object.isAsset = true;
    object.layer = Layers::Index("UI");
    object.AddComponent<RectTransform>();
    return object;
}

void Fill(GameObject& object)
{
    object.rectTransform()->SetAnchorMin(Vector2::Zero);
    object.rectTransform()->SetAnchorMax(Vector2::One);
    object.rectTransform()->SetSizeDelta({});
}

Camera& AddCamera(GameObject& parent, float depth)
{
    GameObject& object = Part("UICamera", &parent);
    object.transform().SetLocalPosition({0, 0, -1000});
    Camera& camera = *object.AddComponent<Camera>();
    camera.clearFlags = CameraClear::Depth;
    camera.cullingMask = 1 << object.layer;
    camera.depth = depth;
    camera.farClip = 2000;
    return camera;
}

/// With a child over everything, which keeps pointers away while it is active.
Canvas& AddCanvas(std::string_view name, GameObject& parent, Camera& camera, Vector2 design)
{
    GameObject& object = Part(name, &parent);
    Canvas& canvas = *object.AddComponent<Canvas>();
    canvas.worldCamera = &camera;
    canvas.SetRenderMode(CanvasMode::Camera);
    object.AddComponent<CanvasScaler>()->referenceResolution = design;
    object.AddComponent<Raycaster>();
    GameObject& mask = Part("Mask", &object);
    mask.AddComponent<Graphic>()->SetColor(Color::Clear);
    Fill(mask);
    mask.SetActive(false);
    return canvas;
}

Ref<Object> MakeInterface()
{
    const float across = ScreenInfo::height > ScreenInfo::width ? 1320 : Design.x;  // or nobody could read it on a phone
    GameObject& root = Part("UICanvasMulRatio", nullptr);
    Camera& camera = AddCamera(root, 10);
    camera.orthographic = true;
    constexpr int NamePlateLayer = 27;
    camera.cullingMask = camera.cullingMask | 1 << NamePlateLayer;
    constexpr int AboveNamePlates = 3;  // whose icons have 1 and 2
    AddCanvas("UICanvas", root, camera, {across, Design.y}).sortingOrder = AboveNamePlates;
    AddCanvas("UICanvasPortrait", root, camera, {Design.y, Design.x}).sortingOrder = AboveNamePlates + 1;
    Part("UIPool", &root);
    Part("EventSystem", &root).AddComponent<EventSystem>();
    return &root;
}

/// Stands in the world, so that panels can be turned, but far from what the other cameras see. At this distance its own one
/// sees the design's height.
Ref<Object> Make3DInterface()
{
    GameObject& root = Part("UICanvas3D", nullptr);
    root.transform().SetLocalPosition({0, -5000, 0});
    Camera& camera = AddCamera(root, 9);
    camera.nearClip = 10;            // so far from the origin, rays that began nearer would miss by a pixel
    constexpr int PanelLayer3D = 8;  // of panels that are made for it
    camera.cullingMask = camera.cullingMask | 1 << PanelLayer3D;
    camera.fieldOfView = 2 * std::atan(Design.y / 2 / 1000) * Mathx::RadiansToDegrees;
    Canvas& canvas = AddCanvas("UICanvas", root, camera, Design);
    canvas.SetRenderMode(CanvasMode::World);
    canvas.rectTransform().SetSizeDelta(Design);
    return &root;
}

/// The characters that a font is asked for ahead of their use.
Ref<Object> MakeNeededCharacters()
{
    std::string printable;
    for (char c = ' '; c <= '~'; ++c) printable += c;
    const Ref<TextAsset> text = New<TextAsset>();
    text->SetText(std::move(printable));
    text->isAsset = true;
    return text;
}

const struct Templates {
    Templates()
    {
        BuiltinContent::Add("Prefabs/UICanvasMulRatio", &MakeInterface);
        BuiltinContent::Add("Prefabs/UICanvas3D", &Make3DInterface);
        BuiltinContent::Add("needChar", &MakeNeededCharacters);
    }
} templates;

}

}
