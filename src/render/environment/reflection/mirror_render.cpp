/*
 * Renders a reflection with a second camera, which stands where the viewer's camera would be if
 * mirrored in this object's plane. `LateUpdate` drives it: it follows the quality switch, finds
 * the viewer's camera, and by the range starts, updates or ends the rendering. The start creates
 * the camera, the pooled target and the hold on the low house, and `EndMirrorRender` gives them
 * back. The material can be shared by several mirrors, so each one also writes its picture into
 * its renderer's own values, and checks whose picture the material shows before it takes that
 * away.
 */
#include "render/environment/reflection/mirror_render.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/helpers.h"
#include "render/environment/reflection/mirror_render_manager.h"
#include "render/environment/reflection/reflection_matrix.h"
#include "render/environment/reflection/water_reflection.h"
#include "render/environment/surroundings.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/quality/scene_settings.h"
#include "render/utility/texture_baking.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::Mirror
{

using namespace LayerDefine;
using GraphicUtility::FindShader;
using Manager::CameraManager;

static constexpr char HighQualityFloorMirror[] = "Velmara Shaders/SceneProp/HighQualityFloorMirror";
static constexpr char HighQualityMirror[] = "Velmara Shaders/SceneProp/HighQualityMirror";
static constexpr char LowQualityMirror[] = "Velmara Shaders/SceneProp/SceneMirror";
static constexpr int MinWidth = 400;        // pixels
static constexpr float NarrowView = 0.75f;  // of the viewer's

void MirrorRender::Init()
{
    // While reflections are switched off nothing is looked up or subscribed. `LateUpdate` calls
    // this again when they are switched on.
    if (!mirrorReflectionOnCache) return;
    renderer = gameObject().GetComponent<MeshRenderer>();
    material = renderer ? renderer->sharedMaterial() : nullptr;
    if (material) material->SetTexture("_MainTex"_id, nullptr);

    if (const auto& ui = AppFacade::uiManager) {
        ui->onActionFullScreenOpen.Add(this, &MirrorRender::OnGUIFullScreenEnter);
        ui->onActionFullScreenClose.Add(this, &MirrorRender::OnGUIFullScreenExit);
    }
}

void MirrorRender::End()
{
    if (!mirrorReflectionOnCache) return;
    EndMirrorRender();
    if (const auto& ui = AppFacade::uiManager) {
        ui->onActionFullScreenOpen.Remove(this);
        ui->onActionFullScreenClose.Remove(this);
    }
}

void MirrorRender::LateUpdate()
{
    if (const auto* quality = SceneQuality(); quality && quality->mirrorReflectionOn != mirrorReflectionOnCache) {
        // The order matters, because `End` and `Init` both do nothing while the cached switch is
        // off. When switching off, `End` still sees true and cleans up, and `Init` then returns at
        // once. When switching on, `End` returns and `Init` does the work.
        End();
        mirrorReflectionOnCache = !mirrorReflectionOnCache;
        Init();
    }
    if (!mirrorReflectionOnCache) return ShowOwnReflection();
    // Finding the camera takes a frame of its own. As `EndMirrorRender` forgets the camera of a
    // mirror in the scene, one that is out of range looks it up in one frame and tests the range
    // in the next.
    if (!theCamera) {
        theCamera = CameraManager::worldCamera();
        return;
    }
    distance = Vector3::Distance(theCamera->transform().position(), transform().position());
    if (IsInRange())
        RenderMirror();
    else
        EndMirrorRender();
    ShowOwnReflection();
}

bool MirrorRender::IsInRange() const
{
    const Vector3 eye = theCamera->transform().position(), place = transform().position();
    if (theRangeType == rangeType::box) return IsStrictlyInside(eye, Bounds::Of(place + rangeBoxOffset, rangeBoxSize));
    // The height limit holds only upwards. With the default 30 and 20, a viewer 10 to the side and
    // 25 above is about 27 away, but still out of range; one 25 below is in range.
    return distance < renderDistance && eye.y - place.y < yRenderDistance;
}

void MirrorRender::StartMirrorRender()
{
    // Set first, so that the next `RenderMirror` updates the camera instead of creating another.
    isRendering_ = true;
    const Ref<GameObject> holder = GameObject::Create("theMirrorCamera");
    holder->hideFlags = HideFlags::HiddenAndNotSaved;
    mirrorCamera = holder->AddComponent<Camera>();
    mirrorCamera->depth = theCamera->depth - 1;  // or its picture would be a frame old
    mirrorCamera->clearFlags = CameraClear::SolidColor;
    mirrorCamera->backgroundColor = Color::Clear;
    mirrorCamera->allowHdr = mirrorCamera->allowMsaa = false;
    CreateTarget();

    if (isInInterface()) {
        mirrorCamera->cullingMask = MaskOf(LAYER_UI_3D_MODEL);
        // Disabled, the camera doesn't render by itself. The interface asks for each picture
        // through `UIMirrorCameraRender`.
        mirrorCamera->SetEnabled(false);
    } else {
        HoldLowHouse();
        mirrorCamera->cullingMask = MaskOf(LAYER_WATER_REFL, LAYER_MAIN_PLAYER);
        // The full-screen events tell only of changes, so a mirror that starts while such a page
        // is open has to ask for the state itself.
        SwitchSceneMirror(!AppFacade::uiManager || !AppFacade::uiManager->isFullScreenOpen);
    }
    UpdateRenderCameraPosition();
    if (material) ShowReflection();
}

Vector2Int MirrorRender::TargetSize() const
{
    if (isInInterface() && uiMirrorResolution.x >= 1 && uiMirrorResolution.y >= 1) return uiMirrorResolution;
    const auto* quality = SceneQuality();
    const float scale = quality && quality->mirrorReflectionRtSize > 0 ? quality->mirrorReflectionRtSize : 0.5f;
    const Vector2Int window = WindowSize();
    // A window of 1920 by 1080 at scale 0.5 gives 960 by 540. One of 640 by 360 would give a width
    // of 320, which is raised to 400, and the height follows from the raised width as 225, so the
    // proportions stay.
    const int width = std::max(Mathx::ToInt(scale * static_cast<float>(window.x)), MinWidth);
    return {width, std::max(Mathx::ToInt(1.0 * width * window.y / window.x), 1)};
}

void MirrorRender::CreateTarget()
{
    const Vector2Int size = TargetSize();
    mirrorTarget = RenderTexture::GetTemporary(size.x, size.y, 24);
    mirrorTarget->name = "_MirrorRenderer";
    mirrorTarget->wrapMode = TextureWrap::Repeat;
    // A target from the pool may still hold the picture of its last user.
    mirrorTarget->Clear(Color::Clear);
    mirrorCamera->SetTargetTexture(mirrorTarget.Get());
}

void MirrorRender::HoldLowHouse()
{
    if (!currentMirrorPath.empty() || mirrorPath.empty()) return;
    const Ref<GameObject> house = MirrorRenderManager::LoadPath(mirrorPath);
    if (!house) return;
    // Stored only after a successful load, so that `EndMirrorRender` unloads exactly what was
    // counted. While it is set, the first test keeps this mirror from being counted twice.
    currentMirrorPath = mirrorPath;
    // The layer that the cameras of floors and pools render.
    house->layer = LAYER_WATER_REFL;
}

void MirrorRender::ShowReflection()
{
    if (theType == reflType::mirror) {
        lowQualityShader = FindShader(LowQualityMirror);
        material->SetShader(FindShader(HighQualityMirror).Get());
        material->SetTexture("_Cube3DTex"_id, lowQualityMainTexture.Get());
    } else if (theType != reflType::waterRefl) {
        // A pool keeps the shader of its material and only receives the picture and the distances
        // below.
        material->SetShader(FindShader(HighQualityFloorMirror).Get());
        SwitchKeyword(*material, "_UI_MIRROR", isInInterface());
    }
    material->SetTexture("_MainTex"_id, mirrorTarget.Get());
    material->SetFloat("_DistanceStart"_id, renderDistance);
    material->SetFloat("_DistanceLerpRange"_id, renderLerpDistance);
}

void MirrorRender::EndMirrorRender()
{
    if (!isInInterface()) theCamera = nullptr;  // an interface sets its own, once
    // Ending twice does no harm. `LateUpdate` relies on that, as it calls this again and again
    // while the viewer is out of range.
    if (!std::exchange(isRendering_, false)) return;
    // Another mirror with the same material may show its own picture by now, or none yet.
    const Ref<Texture> shown = material ? material->GetTexture("_MainTex"_id) : nullptr;
    const bool showsThis = material && (!shown || shown.Get() == mirrorTarget.Get());
    if (showsThis) material->SetTexture("_MainTex"_id, nullptr);
    if (showsThis && theType == reflType::mirror) {
        material->SetShader(lowQualityShader.Get());
        material->SetTexture("_MainCubeTex"_id, lowQualityMainTexture.Get());
    }
    if (mirrorCamera) {
        mirrorCamera->SetEnabled(false);  // its target goes back before it is destroyed
        DestroyLater(&std::exchange(mirrorCamera, nullptr)->gameObject());
    }
    if (!currentMirrorPath.empty()) MirrorRenderManager::UnloadPath(std::exchange(currentMirrorPath, {}));
    // Only after the camera and the material have let go of it, because the pool may hand it to
    // another user.
    ReturnToPool(mirrorTarget);
    // A disabled object gets no further `LateUpdate`, so its renderer's own values are brought up
    // to date here.
    ShowOwnReflection();
}

/// Each shows its own. Without one, a plain mirror shows none, and a tile of a floor what others of its material do.
void MirrorRender::ShowOwnReflection()
{
    if (!renderer || !material) return;
    // These values override the material's for this renderer alone.
    PropertyValues& own = renderer->EditBlock(0);
    const bool showsOwn = mirrorTarget || theType == reflType::mirror;
    own.SetTexture("_MainTex"_id, showsOwn ? mirrorTarget.Get() : material->GetTexture("_MainTex"_id).Get());
    // Copied from the shared material right after `AimPlainMirror` wrote it, before the
    // `LateUpdate` of another mirror with that material can overwrite it.
    own.SetVector("_Offset"_id, material->GetVector("_Offset"_id));
    own.SetFloat("_DistanceCurrent"_id, distance);
}

void MirrorRender::RenderMirror()
{
    if (!isRendering_) return StartMirrorRender();
    if (!mirrorCamera) return;
    UpdateRenderCameraPosition();
    if (material && !material->GetTexture("_MainTex"_id)) ShowReflection();  // one with the same material has ended
    if (material) material->SetFloat("_DistanceCurrent"_id, distance);
    mirrorCamera->rect = theCamera->rect;
    // Set in each frame, because it depends on what the viewer's camera shows at the moment.
    mirrorCamera->cullingMask = CullingMask() | extraCullingMask;
}

bool MirrorRender::IsLayerRendered(int layer) const
{
    // The shift brings the layer's bit to the lowest place: for layer 8, bit 8 of the mask.
    // Masking with 31 keeps the shift within the width of an `int`.
    return theCamera && (theCamera->cullingMask.value >> (layer & 31) & 1);
}

int MirrorRender::CullingMask() const
{
    if (isInInterface()) return MaskOf(LAYER_UI_3D_MODEL, LAYER_UI_3D_MODEL_EYE);
    // Needs `theCamera`. A plain mirror shows what the viewer could see, except the ocean, while
    // floors and pools are limited to a few layers.
    if (theType == reflType::mirror) return theCamera->cullingMask.value & ~MaskOf(LAYER_OCEAN_WATER);
    return MaskOf(LAYER_WATER_REFL, IsLayerRendered(LAYER_MAIN_PLAYER) ? LAYER_MAIN_PLAYER : LAYER_DEFAULT);
}

Vector3 MirrorRender::Normal() const
{
    // The comparisons rely on the order of the enumerators, two for each axis. The sign is
    // dropped: a plane reflects the same with its normal reversed, and `ClipAtGlass` finds the
    // viewer's side itself.
    if (theDirection <= reflDirection::negativeX) return transform().right();
    return theDirection <= reflDirection::negativeY ? transform().up() : transform().forward();
}

void MirrorRender::UpdateRenderCameraPosition()
{
    if (!theCamera || !mirrorCamera) return;
    const Matrix4 mirror = ReflectionMatrix(Plane::Through(transform().position(), Normal()));
    const Transform& eye = theCamera->transform();
    // Straight up or down, the view has no heading for `LookRotation` to use. The nudge adds one:
    // looking down with the right side along x, (0, -1, 0) becomes (0, -0.9999, 0.0001).
    const Vector3 ahead = eye.forward() + (Vector3::Cross(eye.right(), Vector3::Up) + Vector3::Up) * 1e-4f;  // never plumb
    const Vector3 angles = Quaternion::LookRotation(mirror.TransformVector(ahead)).EulerAngles();
    // A reflection isn't a rotation, so it can't be given to the camera as it is. The view
    // direction is mirrored, and the roll is reversed by hand: 10 degrees become -10.
    mirrorCamera->transform().SetPositionAndRotation(mirror.TransformPoint(eye.position()),
                                                     Quaternion::Euler(angles.x, angles.y, -eye.eulerAngles().z));
    mirrorCamera->farClip = camFarPlane;
    mirrorCamera->fieldOfView = theCamera->fieldOfView;
    mirrorCamera->SetAspect(theCamera->aspect());  // the window may have changed since the target was made
    if (theType == reflType::mirror) AimPlainMirror();
}

/// A narrowed view moves towards the mirror's place on the screen, and tells the shader. Too near for it, the view stays wide.
void MirrorRender::AimPlainMirror()
{
    Transform& place = mirrorCamera->transform();
    const Vector3 straight = place.position();
    Vector4 offset;
    // `ClipAtGlass` left its slanted projection in the last frame. Without the reset, the field of
    // view set below would have no effect, and the next slant would be built on the old one.
    mirrorCamera->ResetProjectionMatrix();
    if (rtHackIncrease) {
        const Vector3 glass = theCamera->WorldToViewportPoint(transform().position());
        // A glass in the middle of the screen gives `across` 0.5 and `aboveMiddle` 0, hence no
        // shift. At the right edge `across` is 1, which moves the camera by -0.79 and sets the
        // first offset to 0.21. In the lower half `aboveMiddle` stays 0.
        const float across = Mathx::Clamp01(glass.x), aboveMiddle = Mathx::Clamp01((glass.y - 0.5f) * 2);
        place.Translate({0.79f - 1.58f * across, NarrowView * aboveMiddle * 0.37f, 0});
        offset = {0.42f * across - 0.21f, -0.225f * aboveMiddle, 0, 1};
        mirrorCamera->fieldOfView = theCamera->fieldOfView * NarrowView;
    }
    // The test looks through the mirror camera as it has just been moved and narrowed, so it can't
    // come earlier. If it fails, the position, the offset and the field of view all go back
    // together.
    if (!rtHackIncrease || !SeesWholeGlass()) {
        place.SetPosition(straight);
        offset = {};
        mirrorCamera->fieldOfView = theCamera->fieldOfView;
    }
    if (material) material->SetVector("_Offset"_id, offset);
    ClipAtGlass();
}

bool MirrorRender::SeesWholeGlass() const
{
    if (!renderer) return true;
    const Bounds glass = renderer->bounds();
    for (int corner = 0; corner < 8; ++corner) {
        // Each of the three bits picks a side on one axis: corner 5, binary 101, gives (1, -1, 1).
        const Vector3 side{corner & 1 ? 1.0f : -1, corner & 2 ? 1.0f : -1, corner & 4 ? 1.0f : -1};
        const Vector3 seen = mirrorCamera->WorldToViewportPoint(glass.center + Vector3::Scale(glass.extents, side));
        // A corner with z at or below 0 lies behind the camera, where its x and y say nothing
        // about visibility.
        if (seen.z <= 0 || std::max(std::abs(seen.x - 0.5f), std::abs(seen.y - 0.5f)) > 0.5f) return false;
    }
    return true;
}

/// What stands behind the glass isn't seen, and all that stands before it is, however near.
void MirrorRender::ClipAtGlass()
{
    using FastOcean::WaterReflection;
    const Vector3 glass = transform().position(), normal = Normal();
    // Turned to point from the camera to the glass. With the glass at x = 0 and the camera at x =
    // -3, the normal (1, 0, 0) gives 3 and stays, while (-1, 0, 0) gives -3 and is reversed.
    const Vector3 ahead = Vector3::Dot(normal, glass - mirrorCamera->transform().position()) < 0 ? -normal : normal;
    mirrorCamera->SetProjectionMatrix(WaterReflection::CalculateObliqueMatrix(
        mirrorCamera->projectionMatrix(), WaterReflection::CameraSpacePlane(*mirrorCamera, ahead, Vector3::Dot(ahead, glass))));
}

void MirrorRender::SetMirrorCamera(Camera* camera)
{
    if (!camera) return;
    theCamera = camera;
    // Taken over at once, because the interface may render before the next `LateUpdate`.
    if (mirrorCamera) mirrorCamera->fieldOfView = camera->fieldOfView;
}

void MirrorRender::UIMirrorCameraRender()
{
    if (mirrorCamera) mirrorCamera->Render();
}

void MirrorRender::SwitchSceneMirror(bool on)
{
    // An interface mirror stays disabled through these events, since it is rendered on request.
    if (mirrorCamera && !isInInterface()) mirrorCamera->SetEnabled(on);
}

void MirrorRender::Describe(TypeBuilder<MirrorRender>& t)
{
    t.Name("Draxen.Mirror.MirrorRender").Base<Component>();
    t.Saved("theType", &MirrorRender::theType);
    t.Saved("theDirection", &MirrorRender::theDirection);
    t.Saved("theRangeType", &MirrorRender::theRangeType);
    t.Saved("renderDistance", &MirrorRender::renderDistance);
    t.Saved("yRenderDistance", &MirrorRender::yRenderDistance);
    t.Saved("rangeBoxSize", &MirrorRender::rangeBoxSize);
    t.Saved("rangeBoxOffset", &MirrorRender::rangeBoxOffset);
    t.Saved("renderLerpDistance", &MirrorRender::renderLerpDistance);
    t.Saved("lowQualityMainTexture", &MirrorRender::lowQualityMainTexture);
    t.Saved("mirrorPath", &MirrorRender::mirrorPath);
    t.Saved("camFarPlane", &MirrorRender::camFarPlane);
    t.Saved("extraCullingMask", &MirrorRender::extraCullingMask);
    t.Saved("rtHackIncrease", &MirrorRender::rtHackIncrease);
}

static const Registered<MirrorRender> registered;

}
