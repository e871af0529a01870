/*
 * Records the casters' volumes into a command buffer for the interface camera and gives the
 * texture they are drawn to to the ray and background materials. Init, which a caster's AddVolume
 * may reach first, settles what the device supports, borrows the textures and finds the light
 * manager. Update then aims the light at the target child and records the volumes, in every second
 * frame when double buffered. Screens share two lists: open tells who uses the same material, so
 * that its original brightness survives, and shown tells whose light is to be restored.
 */
#include "ui/effects/panels/ui_godray_render.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"
#include "render/property_id.h"
#include "ui/effects/panels/lit_canvas.h"
#include "ui/framework/ui_manager.h"

namespace Draxen
{

using LitCanvas::SetKeyword;

void UIGodrayRender::Init()
{
    if (std::exchange(initialized, true)) return;
    open.push_back(this);
    const DeviceCaps& device = DeviceCaps::current();
    // Without the two-channel format the light falls back to the single channel of RHalf, whose
    // support then decides whether the effect runs.
    separateLight = separateLight && device.Supports(RenderTextureFormat::RGHalf);
    if (!separateLight && !device.Supports(RenderTextureFormat::RHalf)) effectSupported = false;
    if (!effectSupported) GameLog::Log("UI Godyray Off: Device do not support RT format for godyray effect");
    if (AppFacade::uiManager) {
        uiCamera = AppFacade::uiManager->uiCamera();
        gyro = LitCanvas::LightManager();
    }
    if (gyro) gyro->AddGyroLevel(true);
    effectSupported = effectSupported && gyro && uiGodrayEnabled;

    if (BkgMat) {
        SetKeyword(BkgMat.Get(), "_RecieveShadow", separateLight);
        CamDis = BkgMat->GetFloat("_CamDis"_id);
        const UIGodrayRender* sharer = SharerOf(&UIGodrayRender::BkgMat);
        // A sharer may already have changed the material. If it doubled 0.6 to 1.2, reading that
        // here would double it again to 2.4 and lose the 0.6 that OnDestroy puts back.
        bkgBrightness = sharer ? sharer->bkgBrightness : BkgMat->GetFloat("_UStrength"_id);
        if (!effectSupported) BkgMat->SetFloat("_UStrength"_id, bkgBrightness * 2);
    }
    if (RenderMat) {
        const UIGodrayRender* sharer = SharerOf(&UIGodrayRender::RenderMat);
        // A sharer's SwitchOff may have set the material's value to 0.
        renderBrightness = sharer ? sharer->renderBrightness : RenderMat->GetFloat("_Darkness"_id);
    }
    commands.buffer();
    commands.AttachTo(uiCamera.Get());
    if (effectSupported && uiCamera)
        CreateTextures();
    else
        SwitchOff();
    // An OnEnable that came before gyro was known did nothing. One that took effect isn't
    // repeated, as the screen is already in shown.
    OnEnable();
}

/// Copies of one template have the same materials. Null where no other open screen has this one.
const UIGodrayRender* UIGodrayRender::SharerOf(Ref<Material> UIGodrayRender::* material) const
{
    const auto shares = [&](const UIGodrayRender* other) { return other != this && other->*material == this->*material; };
    const auto found = std::ranges::find_if(open, shares);
    return found == open.end() ? nullptr : *found;
}

void UIGodrayRender::CreateTextures()
{
    // The max keeps a fraction of 0 from dividing by zero. A 1920 x 1080 canvas with a fraction of
    // 4 gives 480 x 270.
    const Vector2 size = LitCanvas::Size() / static_cast<float>(std::max(RTFraction, 1));
    RTSize = {Mathx::RoundToInt(size.x), Mathx::RoundToInt(size.y)};
    const auto borrow = [&](int number) {
        return TexturePair::Borrow(RTSize, separateLight ? RenderTextureFormat::RGHalf : RenderTextureFormat::RHalf,
                                   Format("UI God Ray Swap RT{0} {1}x{2}", number, RTSize.x, RTSize.y));
    };
    textures.first = borrow(0);
    // Without this material there is no second texture, so RenderVolumes doesn't blend.
    if (!RenderMat) return;
    if (doubleBuffer) textures.second = borrow(1);
    RenderMat->SetFloat("_BlendSpeed"_id, doubleBuffer ? 0.5f : 0);
    SetKeyword(RenderMat.Get(), "_SeparateLight", separateLight);
}

void UIGodrayRender::SwitchOff()
{
    effectSupported = false;
    SetKeyword(BkgMat.Get(), "_RecieveShadow", false);
    if (RenderMat) RenderMat->SetFloat("_Darkness"_id, 0);
}

/// The interface's light is that of the screen which was shown last.
void UIGodrayRender::OnEnable()
{
    if (!gyro || !IsActiveAndEnabled() || std::ranges::count(shown, this)) return;
    shown.push_back(this);
    // Kept before the light is changed, as OnDisable puts it back.
    defaultAngle = gyro->defultAngle;
    defaultPos = gyro->lightPos;
    angleInitialized = sourceGiven = false;
    if (!effectSupported) FixLight(constAngle, constPos);
    gyro->OnCanvasScaleChange.Add(this, &UIGodrayRender::InitAngle);
}

void UIGodrayRender::OnDisable()
{
    const auto own = std::ranges::find(shown, this);
    if (own == shown.end()) return;
    if (gyro) gyro->OnCanvasScaleChange.Remove(this);
    // If A opened on light L and B on A's light, closing A first hands L to B, which restores it
    // when it closes last.
    if (const auto next = shown.erase(own); next != shown.end()) {  // it found this screen's light
        (*next)->defaultAngle = defaultAngle;
        (*next)->defaultPos = defaultPos;
    } else if (gyro) {
        FixLight(defaultAngle, defaultPos);
        gyro->center = {};
        gyro->Animating = false;
        gyro->checkResolution = true;  // the window may have another size than when it opened
    }
}

void UIGodrayRender::FixLight(Vector3 angle, Vector2 position)
{
    gyro->lightVec = gyro->defultAngle = angle;
    gyro->lightPos = gyro->defultPos = position;
}

void UIGodrayRender::OnDestroy()
{
    if (!initialized) return;
    textures.Release();
    commands.Release();
    lightVolumes.clear();
    std::erase(open, this);
    if (gyro) gyro->AddGyroLevel(false);
    // Only the last open screen with this material resets it; done sooner, it would change the
    // others too.
    if (BkgMat && !SharerOf(&UIGodrayRender::BkgMat)) {
        SetKeyword(BkgMat.Get(), "_RecieveShadow", false);
        BkgMat->SetFloat("_UStrength"_id, bkgBrightness);
    }
    if (RenderMat && !SharerOf(&UIGodrayRender::RenderMat)) RenderMat->SetFloat("_Darkness"_id, renderBrightness);
}

int UIGodrayRender::AddVolume(Mesh* mesh, Material* material, const Matrix4& transform, bool)
{
    // A caster may get here before this screen has started.
    Init();
    // Ids are positions in the list, so a volume can't be removed singly without shifting the
    // later ones.
    const int id = static_cast<int>(lightVolumes.size());
    if (!effectSupported) return id;
    SetKeyword(material, "_LightMesh", separateLight);
    lightVolumes.push_back({mesh, material, transform, true});
    return id;
}

void UIGodrayRender::UpdateVolume(Mesh* mesh, Material* material, const Matrix4& transform, int id)
{
    // Stored as disabled: callers follow up with EnableVolume.
    if (HasVolume(id)) lightVolumes[static_cast<size_t>(id)] = {mesh, material, transform, false};
}

void UIGodrayRender::EnableVolume(int id, bool enable)
{
    if (HasVolume(id)) lightVolumes[static_cast<size_t>(id)].enabled = enable;
}

Vector3 UIGodrayRender::Pos2Angle(Vector2 pos) const
{
    return LitCanvas::AnglesTowards(pos, CamDis);
}

void UIGodrayRender::InitAngle(Vector2)
{
    angleInitialized = false;
    const Ref<Transform> child = target.empty() ? nullptr : transform().Find(target);
    const Vector2 point = child ? child->position().XY() : Vector2::Zero;
    // A point at the origin counts as not found. angleInitialized stays false, so Update tries
    // again in the next frame.
    if (!gyro || point == Vector2::Zero) return;

    const Vector2 screen = LitCanvas::ScreenSize(), reference = LitCanvas::ReferenceResolution();
    // Shrinks the vertical offset on screens of a taller shape than the reference: 1440 x 1080
    // against 1920 x 1080 gives 0.5625 / 0.75 = 0.75. Wider shapes are capped at 1.
    const float narrowing = std::min(1.0f, (reference.y / reference.x) / (screen.y / screen.x));
    const Vector2 scale = Vector2{1, narrowing} * std::min(1.0f, reference.y / screen.y);
    constAngle = Pos2Angle(point + Vector2::Scale(constPos, scale));
    gyro->lightVec = gyro->defultAngle = constAngle;
    // The source is set once per showing; a later change of canvas scale updates only the angle
    // and the center.
    if (effectSupported && !std::exchange(sourceGiven, true))
        gyro->source = (Quaternion::Euler(Pos2Angle(point + Vector2::Scale(initPos, scale))) * Vector3::Forward).Normalized();
    gyro->center = point;
    angleInitialized = true;
}

void UIGodrayRender::Update()
{
    if (!gyro) return;
    if (!angleInitialized)
        InitAngle({});
    else
        CheckCommandBuffer();
    // Tested after CheckCommandBuffer, which may just have switched the effect off.
    if (!effectSupported) return;

    restsThisFrame = doubleBuffer && !restsThisFrame;
    if (doubleBuffer) {
        for (Material* material : {RenderMat.Get(), BkgMat.Get()}) {
            // In a resting frame nothing new is recorded, and the blend speed is 0.
            if (material) material->SetFloat("_BlendSpeed"_id, restsThisFrame ? 0 : 0.5f);
        }
    }
    if (!restsThisFrame) RenderVolumes();
    CheckCommandBuffer();
}

void UIGodrayRender::RenderVolumes()
{
    const bool blends = static_cast<bool>(textures.second);
    // Two textures take turns; a single one is drawn over each time, whatever the swap says.
    const Ref<RenderTexture> destination = blends ? textures.next() : textures.first;
    if (!destination) return;

    CommandBuffer& buffer = commands.buffer();
    buffer.Clear();
    buffer.SetRenderTarget(destination);
    buffer.ClearRenderTarget(true, true, Color::Black);
    for (const LightVolume& volume : lightVolumes) {
        if (volume.enabled && volume.mesh && volume.material)
            buffer.DrawMesh(volume.mesh.Get(), volume.transform, volume.material.Get());
    }
    for (Material* material : {RenderMat.Get(), BkgMat.Get()}) {
        if (!material) continue;
        material->SetTexture("_UIGodrayTex"_id, destination.Get());
        if (blends) material->SetTexture("_UIGodrayBlendTex"_id, textures.previous().Get());
    }
    textures.Swap();
    // No picture is lost: the buffer has only been recorded, and it begins by clearing this
    // texture.
    destination->DiscardContents();
}

void UIGodrayRender::CheckCommandBuffer()
{
    // Once the buffer has been found, it isn't looked for again.
    if (hasBuffer || !effectSupported || !uiCamera) return;
    hasBuffer = std::ranges::any_of(uiCamera->CommandBuffers(CameraEvent::BeforeForwardOpaque),
                                    [](const Held<CommandBuffer>& buffer) { return buffer->name == "UI God Ray"; });
    if (hasBuffer) return;
    // The camera doesn't hold the buffer, so the volumes would not be drawn; the light is set to
    // its constant angle instead.
    SwitchOff();
    FixLight(constAngle, constPos);
}

void UIGodrayRender::Describe(TypeBuilder<UIGodrayRender>& t)
{
    t.Name("UIGodrayRender").Base<Component>();
    t.Saved("RTFraction", &UIGodrayRender::RTFraction);
    t.Saved("RTSize", &UIGodrayRender::RTSize);
    t.Saved("separateLight", &UIGodrayRender::separateLight);
    t.Saved("doubleBuffer", &UIGodrayRender::doubleBuffer);
    t.Saved("effectSupported", &UIGodrayRender::effectSupported);
    t.Saved("target", &UIGodrayRender::target);
    t.Saved("RenderMat", &UIGodrayRender::RenderMat);
    t.Saved("BkgMat", &UIGodrayRender::BkgMat);
    t.Saved("initPos", &UIGodrayRender::initPos);
    t.Saved("constPos", &UIGodrayRender::constPos);
    t.Saved("CamDis", &UIGodrayRender::CamDis);
}

static const Registered<UIGodrayRender> registered;

}
