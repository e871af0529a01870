/*
 * Builds the canvases of the interface on demand and hands them out with their cameras, masks and
 * conversions between coordinates. An accessor fills its field on first use, and those for
 * children go through the one for their root, so asking for a camera is enough to build the tree
 * above it. Destroy drops the references but leaves the canvases in place, where the next manager
 * finds them by name. The class also passes on the escape key and changes of focus, remembers the
 * answers about the notch, and describes itself to the scripts.
 */
#include "ui/framework/ui_manager.h"

#include "app/app_facade.h"
#include "app/const/scene_objects.h"
#include "core/engine/transform_ex.h"
#include "core/text.h"
#include "host/assets/builtin_content.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/kits/java.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/scenes.h"
#include "host/ui/canvas.h"
#include "host/ui/events/event_system.h"
#include "host/ui/events/raycaster.h"
#include "host/ui/rect_math.h"
#include "render/pipeline/ui_lit_manager.h"
#include "resources/resources_manager.h"
#include "script/lua_message.h"
#include "tools/profiling/check_what_ui_rebuild.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "ui/framework/window_size_manager.h"
#include "ui/hud/controls/skill_slot.h"
#include "ui/hud/plates/top_logo_const.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "ui/widgets/drag/card_handlers.h"
#include "ui/widgets/layout/canvas_scale_adapter.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"
#include "update/launcher/update_confirm.h"

#include <limits>

namespace Draxen::Manager
{

// ---- life

std::vector<const Type*> UIManager::GetDeps()
{
    return {&typeOf<ResourcesManager>};
}

void UIManager::CommonUpdate()
{
    if (DeviceInput::keyDown(KeyCode::Escape)) OnEscape();
}

void UIManager::OnEscape()
{
    // Read before the click, which may close the window: a press that was meant for it still
    // doesn't reach the scripts. When the message box shows as well, both get the key.
    const bool confirming = InitScene::UpdateConfirm::Instance().CheckShow();
    if (confirming) InitScene::UpdateConfirm::Instance().EscapeClick();
    if (InitScene::MessageBoxProxy::Instance().CheckShow())
        InitScene::MessageBoxProxy::Instance().EscapeClick();
    else if (!confirming)
        AppFacade::instance().CallLuaFunc("dz.cmd.keyEscapeDown");
}

void UIManager::CommonLateUpdate()
{
    // Works only with an atlas manager that exists already, so the end of a frame doesn't bring
    // one into being.
    if (UISpriteAtlasManager::HasInstance()) UISpriteAtlasManager::Instance().ForceRequestAtlas();
}

void UIManager::Destroy()
{
    onActionFullScreenOpen.Clear();
    onActionFullScreenClose.Clear();
    isFullScreenOpen = false;
    scriptsFullScreenOpen = scriptsFullScreenClose = nullptr;

    // The canvases outlast a restart. What the scripts have left on them would cover the launcher and the next game.
    if (const Ref<WindowSizeManager> window = AppFacade::winSizeManager) window->screenXOffset = window->screenYOffset = 0;
    // The list is emptied before the loop, so whatever DestroyItem does to items can't upset the
    // iteration.
    for (const Ref<GameObject>& item : std::exchange(items, {})) DestroyItem(item.Get());
    // The fields are used here, not uiMask() and uiMaskPortrait(), which would build missing
    // canvases only to hide their masks. For the same reason this comes before the fields are
    // cleared.
    for (const Ref<RectTransform>& cover : {mask, portraitMask}) {
        if (cover) cover->gameObject().SetActive(false);
    }
    uiRoot = uiRoot3D = mask = portraitMask = nullptr;
    rootCanvas = portraitRootCanvas = rootCanvas3D = nullptr;
    DestroyLater(std::exchange(plates, nullptr).Get());  // the canvas stays, and the next manager makes its own
    uiPool = nullptr;
    eventSystem = nullptr;
    ForgetAssets();

    GUIs::SkillSlot::SetSkillNextCanDoFrame(0, 0);  // the logic counts its frames anew
    ResetNotchInfo();
    SetNotchInfo(false, Vector2::Zero);
    CheckWhatUIRebuild::Destroy();
}

void UIManager::OnPause(bool pause)
{
    // The argument isn't looked at: held skill slots are released on pausing and on resuming
    // alike.
    GUIs::SkillSlot::ForceReleaseSlot();
}

void UIManager::OnFocus(bool focus)
{
    // Slots are let go on losing and on gaining focus, the event system only on gaining it.
    GUIs::SkillSlot::ForceReleaseSlot();
    if (const Ref<EventSystem> events = focus ? EventSystem::current() : nullptr)
        events->LetGo();  // no event tells of lost fingers
}

// ---- roots

static Ref<RectTransform> FindOrMakeRoot(std::string_view name, std::string_view templatePath)
{
    // After a restart the root of the previous manager is still there and is taken over.
    Ref<GameObject> root = GameObject::Find(name);
    if (!root) {
        root = ResourcesManager::ResInstantiate(BuiltinContent::Load<GameObject>(templatePath));
        // With the suffix left on, the next search by name would miss this root and build a second
        // one.
        root->name = Replace(root->name, "(Clone)", "");
        Scenes::KeepAcrossLoads(root.Get());
    }
    return root->AddComponent<RectTransform>();
}

template <class T>
static Ref<T> OnChild(const Transform& parent, std::string_view name)
{
    // The child has to exist, as the result of Find is used at once. A child without the component
    // gives null.
    return parent.Find(name)->gameObject().GetComponent<T>();
}

static void FitToScreen(const Transform& root, std::string_view canvasName, bool isPortrait, Camera* camera3D = nullptr)
{
    const Ref<Transform> canvas = root.Find(canvasName);
    // A canvas that has its adapter already is left as it is, so calling this for a root taken
    // over from an earlier manager changes nothing.
    if (!canvas || canvas->gameObject().GetComponent<CanvasScaleAdapter>()) return;
    const Ref<CanvasScaleAdapter> adapter = canvas->gameObject().AddComponent<CanvasScaleAdapter>();
    adapter->isPortrait = isPortrait;
    // Passing a camera is what marks the canvas as a 3D one.
    adapter->is3D = camera3D != nullptr;
    adapter->camera3DUI = camera3D;
    adapter->Scale();
}

Ref<RectTransform> UIManager::uiRootTran()
{
    if (uiRoot) return uiRoot;
    // The field is set before any component is added below, so a component that asks for the root
    // while it starts gets this one and doesn't set off a second build.
    uiRoot = FindOrMakeRoot(GameConst::ROOT_CANVAS_GO_NAME_MUL_RATIO, GameConst::ROOT_CANVAS_PREFAB_MUL_RATIO);
    // The engine's own template can't carry a component of the client.
    if (!uiRoot->gameObject().InChildren<WindowSizeManager>(true))
        uiRoot->Find("UICanvas")->gameObject().AddComponent<WindowSizeManager>();
    if (!uiRoot->gameObject().InChildren<UILitManager>(true)) uiRoot->Find("UICanvas")->gameObject().AddComponent<UILitManager>();
    FitToScreen(*uiRoot, "UICanvas", false);
    FitToScreen(*uiRoot, "UICanvasPortrait", true);
    return uiRoot;
}

Ref<Canvas> UIManager::uiRootCanvas()
{
    if (rootCanvas) return rootCanvas;
    const Ref<RectTransform> root = uiRootTran();
    rootCanvas = OnChild<Canvas>(*root, "UICanvas");
    // These two are plain fields filled as a side effect, so whoever reads them first must have
    // asked for the canvas before.
    uiPool = root->Find("UIPool");
    eventSystem = root->gameObject().InChildren<EventSystem>();
    return rootCanvas;
}

Ref<Canvas> UIManager::uiPortraitRootCanvas()
{
    if (!portraitRootCanvas) portraitRootCanvas = OnChild<Canvas>(*uiRootTran(), "UICanvasPortrait");
    return portraitRootCanvas;
}

Ref<RectTransform> UIManager::uiRootCanvasRt()
{
    return &uiRootCanvas()->rectTransform();
}

Rect UIManager::uiRootCanvasRect()
{
    return uiRootCanvasRt()->rect();
}

Ref<RectTransform> UIManager::uiRoot3DTran()
{
    if (uiRoot3D) return uiRoot3D;
    uiRoot3D = FindOrMakeRoot(GameConst::ROOT_CANVAS_3D_GO_NAME_MUL_RATIO, GameConst::ROOT_CANVAS_3D_PREFAB_MUL_RATIO);
    // The 3D root brings a camera of its own among its children; the adapter gets that one.
    FitToScreen(*uiRoot3D, "UICanvas", false, uiRoot3D->gameObject().InChildren<Camera>(true).Get());
    return uiRoot3D;
}

Ref<Canvas> UIManager::uiRootCanvas3D()
{
    if (!rootCanvas3D) rootCanvas3D = OnChild<Canvas>(*uiRoot3DTran(), "UICanvas");
    return rootCanvas3D;
}

Ref<RectTransform> UIManager::uiMask()
{
    if (!mask) mask = OnChild<RectTransform>(uiRootCanvas()->transform(), "Mask");
    return mask;
}

Ref<RectTransform> UIManager::uiMaskPortrait()
{
    if (!portraitMask) portraitMask = OnChild<RectTransform>(uiPortraitRootCanvas()->transform(), "Mask");
    return portraitMask;
}

Ref<Camera> UIManager::uiCamera()
{
    return uiRootCanvas()->worldCamera;
}

Ref<Camera> UIManager::uiCamera3D()
{
    return uiRootCanvas3D()->worldCamera;
}

float UIManager::GetCanvas3DCameraPosZ()
{
    return uiCamera3D()->transform().localPosition().z;
}

Ref<GameObject> UIManager::toplogoRoot()
{
    if (plates) return plates;
    Transform& canvas = uiRootCanvas()->transform();
    plates = GameObject::Create(TopLogos::TopLogoConst::TOPLOGO_ROOT_NAME);
    plates->transform().SetParent(&canvas);
    // Reset after the change of parent, so that the neutral values count from the canvas.
    TransformEx::ResetValue(plates->transform());
    return plates;
}

Ref<Transform> UIManager::GetPanelRootTransform(bool is3D, bool isPortrait)
{
    // 3D goes before portrait when both are asked for. Only the chosen accessor runs, so the other
    // root isn't built by this call.
    return &(is3D ? uiRootCanvas3D() : isPortrait ? uiPortraitRootCanvas() : uiRootCanvas())->transform();
}

// ---- places

Vector2 UIManager::ScreenPointToLocalPoint(const RectTransform& rect, Vector2 screenPoint)
{
    const Canvas* const canvas = Canvas::Above(rect);  // of a panel in space it is another one
    Vector2 local;
    // Without a canvas above the rectangle the camera of the main canvas is taken.
    RectMath::ScreenToLocal(rect, screenPoint, canvas ? canvas->eventCamera() : uiCamera().Get(), local);
    return local;
}

bool UIManager::IsCanvasEmpty()
{
    // This is the smallest positive float, so in practice only a side of exactly 0 counts as
    // empty; 0.001 doesn't.
    constexpr float Smallest = std::numeric_limits<float>::denorm_min();
    const Rect canvas = uiRootCanvasRect();
    return std::abs(canvas.width) < Smallest || std::abs(canvas.height) < Smallest;
}

Vector2 UIManager::ScenePositionToCanvasPosition(Vector2 pos)
{
    // On a canvas 1920 wide and a screen 2400 wide, an x of 300 becomes 240. The ratio of the
    // widths serves for y as well.
    return pos * uiRootCanvasRect().width / static_cast<float>(ScreenInfo::width);
}

Vector2 UIManager::CanvasPositionToScenePosition(Vector2 pos)
{
    // The width of the canvas is the divisor here, so an empty canvas answers with zero. Otherwise
    // this is the inverse of the method above: 240 / 1920 * 2400 gives 300.
    if (IsCanvasEmpty()) return {};
    return pos / uiRootCanvasRect().width * static_cast<float>(ScreenInfo::width);
}

Vector2 UIManager::CanvasPositionToWorldPosition(Vector2 pos)
{
    if (IsCanvasEmpty()) return {};
    const Rect canvas = uiRootCanvasRect();
    // The camera wants fractions of the view: on a canvas of 1920 by 1080 the point (960, 540)
    // becomes (0.5, 0.5).
    return uiCamera()->ViewportToWorldPoint({pos.x / canvas.width, pos.y / canvas.height, 0}).XY();
}

Vector2 UIManager::WorldPositionToCanvasPosition(Vector2 pos)
{
    // The way back: a viewport point of (0.25, 0.5) on 1920 by 1080 gives (480, 540).
    return Vector2::Scale(uiCamera()->WorldToViewportPoint(pos.WithZ()).XY(), uiRootCanvasRect().size());
}

void UIManager::WorldPositionToCanvasPositionCenter(Vector2 pos, float& x, float& y)
{
    const Vector3 viewport = uiCamera()->WorldToViewportPoint(pos.WithZ());
    const Rect canvas = uiRootCanvasRect();
    // The same point counted from the middle of the canvas: 0.25 of a width of 1920 gives -480,
    // and 0.5 of the height gives 0.
    x = (viewport.x - 0.5f) * canvas.width;
    y = (viewport.y - 0.5f) * canvas.height;
}

Vector3 UIManager::GetCardGamePointPosition(int pointId, const Transform& planeTransform)
{
    const Ref<PointerEvent> pointer = CardGameTouchManager::GetEventData(pointId);
    // Zero is the answer for an unknown pointer and also for a ray that misses the plane below, so
    // callers can't tell either from a hit at the origin.
    if (!pointer) return {};
    const Ray ray = uiCamera3D()->ScreenPointToRay(pointer->position);
    float distance = 0;
    // The card plane runs through the transform's position and has its forward direction as the
    // normal.
    const Plane plane = Plane::Through(planeTransform.position(), planeTransform.forward());
    return ray.Hits(plane, distance) ? ray.At(distance) : Vector3();
}

Ray UIManager::ScreenPointToRayWithScale(Vector2 pos)
{
    // The point goes to the camera as it is, in screen coordinates; no scale is applied to it.
    return uiCamera()->ScreenPointToRay(pos);
}

void UIManager::RaycastAll(const PointerEvent& eventData, std::vector<PointerHit>& results)
{
    Raycaster::RaycastAll(eventData, results);
}

// ---- the screen

void UIManager::HideAllUI()
{
    LuaMessage::CallMsg(LuaMsgId::hideAllUI);
}

void UIManager::RestoreAllUI()
{
    LuaMessage::CallMsg(LuaMsgId::restoreAllUI);
}

void UIManager::HideTopLogo()
{
    AppFacade::toplogoManager->OnSetHideToplogo(true);
}

void UIManager::RestoreTopLogo()
{
    AppFacade::toplogoManager->OnSetHideToplogo(false);
}

// Builds the canvas of that orientation when there is none yet, even if the mask is only to be
// switched off.
void UIManager::SetCanvasMaskEnable(bool isEnable, bool isPortrait)
{
    (isPortrait ? uiMaskPortrait() : uiMask())->gameObject().SetActive(isEnable);
}

void UIManager::StartRecord()
{
    CheckWhatUIRebuild::StartRecord();
}

void UIManager::StopRecord()
{
    CheckWhatUIRebuild::StopRecord();
}

// ---- the notch

template <class R>
static R AskScripts(std::string_view function)
{
    return AppFacade::instance().InvokeLua<R>(function, SystemInfo::current().deviceModel);
}

/// Without an answer from the plug-in there is no notch.
template <class R>
static R AskPlugin(std::string_view method)
{
    try {
        return JavaClass(UIManager::SDK_INIT_CLASS).CallStatic<R>(method);
    } catch (const std::exception&) {
        // The value is false for a bool and 0 for an int, which NotchSize turns into (0, 0).
        return R();
    }
}

bool UIManager::IsNotch()
{
    if (isGetNotch) return isNotch;
    // The scripts go first, by device model; the plug-in is asked only when they say no.
    isNotch = AskScripts<bool>("clientUtils.getDeviceIsNotch") || AskPlugin<bool>("GetIsNotch");
    isGetNotch = true;
    return isNotch;
}

Vector2 UIManager::NotchSize()
{
    if (isGetNotchSize) return notchSize;
    // The scripts are asked again instead of IsNotch(), whose yes may have come from the plug-in
    // alone, and then the size must come from there too. The plug-in's number is doubled: 40 gives
    // (80, 0).
    if (AskScripts<bool>("clientUtils.getDeviceIsNotch"))
        notchSize = AskScripts<Vector2>("clientUtils.getDeviceNotchSize");
    else
        notchSize = {2 * static_cast<float>(AskPlugin<int>("GetNotchSize")), 0};
    isGetNotchSize = true;

    const Ref<WindowSizeManager> window = AppFacade::winSizeManager;
    // Raised after the size is stored and its flag set, so a listener that asks for NotchSize gets
    // the stored value and doesn't start the query over.
    if (window && !window->onNotchSizeSet.empty()) window->onNotchSizeSet.Raise(IsNotch(), notchSize);
    return notchSize;
}

// More than a read: the first call may query the device and, through NotchSize, raise
// onNotchSizeSet.
std::string UIManager::DebugData()
{
    const bool hasNotch = IsNotch();
    const Rect safe = ScreenInfo::safeArea();
    return Format(Language::UI_NOTCH_INFO_DES, hasNotch, NotchSize(),
                  Format("(x:{0:F2}, y:{1:F2}, width:{2:F2}, height:{3:F2})", safe.x, safe.y, safe.width, safe.height));
}

// ---- for the scripts

/// Scripts assign a listener as to a field: it replaces their previous one, and the client's own listeners stay.
static void Assign(Event<>& event, Callback<void()>& assigned, Callback<void()> listener)
{
    // The event is told which listener to drop, which is why the last one assigned is kept beside
    // it. Assigning null only removes.
    event.Remove(assigned);
    assigned = std::move(listener);
    if (assigned) event.Add(assigned);
}

void UIManager::Describe(TypeBuilder<UIManager>& t)
{
    t.Name("Draxen.Manager.UIManager").Base<DZ::Core::BaseManager>();
    t.Field("CHAT_BLANK_CHAR", &UIManager::CHAT_BLANK_CHAR);
    // There is no getter: the scripts can set the listener but not read it back.
    t.Property("onActionFullScreenOpen", nullptr, [](UIManager& ui, Callback<void()> listener) {
        Assign(ui.onActionFullScreenOpen, ui.scriptsFullScreenOpen, std::move(listener));
    });
    t.Property("onActionFullScreenClose", nullptr, [](UIManager& ui, Callback<void()> listener) {
        Assign(ui.onActionFullScreenClose, ui.scriptsFullScreenClose, std::move(listener));
    });
    // The roots are the reverse, with a getter and no setter. Reading one from a script builds it
    // if needed.
    t.Property("uiRootTran", &UIManager::uiRootTran, nullptr);
    t.Property("uiRootCanvas", &UIManager::uiRootCanvas, nullptr);
    t.Property("uiPortraitRootCanvas", &UIManager::uiPortraitRootCanvas, nullptr);
    t.Property("uiRootCanvasRt", &UIManager::uiRootCanvasRt, nullptr);
    t.Property("uiRootCanvasRect", &UIManager::uiRootCanvasRect, nullptr);
    t.Property("uiRoot3DTran", &UIManager::uiRoot3DTran, nullptr);
    t.Property("uiRootCanvas3D", &UIManager::uiRootCanvas3D, nullptr);
    t.Property("uiMask", &UIManager::uiMask, nullptr);
    t.Property("uiMaskPortrait", &UIManager::uiMaskPortrait, nullptr);
    t.Property("uiCamera", &UIManager::uiCamera, nullptr);
    t.Property("uiCamera3D", &UIManager::uiCamera3D, nullptr);
    t.Property("toplogoRoot", &UIManager::toplogoRoot, nullptr);
    t.Property("topLogoCacheRoot", &UIManager::topLogoCacheRoot, nullptr);
    t.Field("uiPool", &UIManager::uiPool);
    t.Field("eventSystem", &UIManager::eventSystem);
    t.Method("GetCanvas3DCameraPosZ", &UIManager::GetCanvas3DCameraPosZ);
    t.Method("GetPanelRootTransform", &UIManager::GetPanelRootTransform);
    t.Method("ScreenPointToLocalPoint", &UIManager::ScreenPointToLocalPoint);
    t.Method("ScenePositionToCanvasPosition", &UIManager::ScenePositionToCanvasPosition);
    t.Method("CanvasPositionToScenePosition", &UIManager::CanvasPositionToScenePosition);
    t.Method("CanvasPositionToWorldPosition", &UIManager::CanvasPositionToWorldPosition);
    t.Method("WorldPositionToCanvasPosition", &UIManager::WorldPositionToCanvasPosition);
    t.Method("WorldPositionToCanvasPositionCenter", &UIManager::WorldPositionToCanvasPositionCenter);
    t.Method("HideAllUI", &UIManager::HideAllUI);
    t.Method("RestoreAllUI", &UIManager::RestoreAllUI);
    t.Method("HideTopLogo", &UIManager::HideTopLogo);
    t.Method("RestoreTopLogo", &UIManager::RestoreTopLogo);
    t.Method("SetCanvasMaskEnable", &UIManager::SetCanvasMaskEnable);
    t.Method("OpenFullScreen", &UIManager::OpenFullScreen);
    t.Method("CloseFullScreen", &UIManager::CloseFullScreen);
    t.Method("OnPause", &UIManager::OnPause);
    t.Method("OnFocus", &UIManager::OnFocus);
    t.Method("StartRecord", &UIManager::StartRecord);
    t.Method("StopRecord", &UIManager::StopRecord);
    t.Method("SetNotchInfo", &UIManager::SetNotchInfo);
    t.Method("ResetNotchInfo", &UIManager::ResetNotchInfo);
    t.Method("DebugData", &UIManager::DebugData);
    t.Method("GetCardGamePointPosition", &UIManager::GetCardGamePointPosition);
    // A ray reaches the scripts as two values, the origin as the result and the direction through
    // the reference.
    t.Method("ScreenPointToRayWithScale", [](UIManager& ui, Vector2 pos, Vector3& direction) {
        const Ray ray = ui.ScreenPointToRayWithScale(pos);
        direction = ray.direction;
        return ray.origin;
    });
    // The scripts get just the objects that were hit, in the order of the hits, without the other
    // details.
    t.Method("RaycastAll", [](UIManager& ui, const PointerEvent& eventData) {
        std::vector<PointerHit> results;
        ui.RaycastAll(eventData, results);
        std::vector<Ref<GameObject>> objects;
        for (const PointerHit& hit : results) objects.push_back(hit.gameObject);
        return objects;
    });
    t.Property("IsNotch", &UIManager::IsNotch, &UIManager::SetIsNotch);
    t.Property("NotchSize", &UIManager::NotchSize, &UIManager::SetNotchSize);
    DescribeAssets(t);
}

// Constructed during static initialisation, so no other code has to call for the registration.
static const Registered<UIManager> registered;

}
