#include "ui/effects/panels/halo_array.h"

#include "app/const/res_const.h"
#include "core/game_log.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_group.h"
#include "host/ui/image.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/effects/panels/lit_canvas.h"
#include "ui/effects/panels/ui_god_ray_shadow.h"

namespace Draxen
{

static constexpr float YawDivisor = 10;  // the flare turns so much slower than the model

void HaloArray::Start()
{
    if ((gyro = LitCanvas::LightManager())) gyro->OnCanvasScaleChange.Add(this, &HaloArray::UpdateScale);
    anim = gameObject().InParents<ClipPlayer>();
    if (!_flareMat) _flareMat = SharedAssets::LoadOnce(loadedFlare, Const::ResUIConst::UI_LENS_FLARE_MAT);
    if (_flareMat) flareMaterial = New<Material>(*_flareMat);
    if (surfaceMat) camscale = surfaceMat->GetFloat("_CamDis"_id);
}

void HaloArray::OnDestroy()
{
    if (gyro) gyro->OnCanvasScaleChange.Remove(this);
    SharedAssets::Unload(loadedFlare);
    DestroyOwned(flareMaterial);
}

void HaloArray::Update()
{
    if (!center && !gameObject().InChildren<CanvasGroup>()) return;
    if (!center) DelayedInit();
    UpdateRect();  // it moves, and its picture shows another part
    if (gyro) UpdateLight();
    if (flareMaterial && anim && anim->IsPlaying()) flareMaterial->SetFloat("_Brightness"_id, brightness);
    if (!captureRT) return;
    TakeMask();
    if (gyro) FollowModel();
}

void HaloArray::DelayedInit()
{
    try {
        const Ref<UIGodrayRender> rays = gameObject().InParents<UIGodrayRender>();
        renderMat = rays ? rays->RenderMat : nullptr;
        if (captureRT) {
            scale = _scale = {1.2f, 1};
            if (const auto avatar = gameObject().InParents<GUIs::UIAvatar>()) model = avatar->model();
        }
        UpdateScale(LitCanvas::Size());

        center = gameObject().InChildren<CanvasGroup>();
        std::vector<Ref<Image>> flares;
        center->gameObject().Collect(flares, true);
        for (const Ref<Image>& flare : flares) flare->SetMaterial(flareMaterial.Get());
    } catch (const std::exception& error) {
        GameLog::DevError("HaloArray.DelayedInit error {0}", error.what());
    }
}

/// The character's picture is another one after each time the avatar has given its memory back.
void HaloArray::TakeMask()
{
    const auto caster = gameObject().GetComponent<UIGodRayShadow>();
    if (!caster || !caster->maskTex || caster->maskTex == maskTex) return;
    maskTex = caster->maskTex;
    if (!flareMaterial) return;
    flareMaterial->SetTexture("_MaskTex"_id, maskTex.Get());
    LitCanvas::SetKeyword(flareMaterial.Get(), "_RChannelAsAlpha", rChannelAsAlpha);
}

void HaloArray::UpdateScale(Vector2 size)
{
    resolution = size;
    refres = LitCanvas::ReferenceResolution();  // an upright screen has another one
    _scale = {size.x * scale.x / refres.x, size.y * scale.y / refres.y};
    UpdateSurface();
    UpdateRect();
    onUpdateScale.Raise();
}

void HaloArray::UpdateSurface()
{
    const float narrowing = std::min(1.0f, (resolution.x / resolution.y) / (refres.x / refres.y));
    const Vector2 toReference{refres.x / resolution.x, refres.y / resolution.y};
    if (surface) {
        surfaceScale = {surface->rect().width * resolution.y / resolution.x, surface->rect().height};
        screenScale = {toReference.x, narrowing * toReference.y};
        return;
    }
    const float height = LitCanvas::ScreenSize().y;
    surfaceScale = Vector2::One * (resolution.y * narrowing * std::min(1.0f, refres.y / height));
    screenScale = {std::min(toReference.x, 1.0f), std::min(toReference.y, 1.0f) * narrowing * std::max(1.0f, height / refres.y)};
}

void HaloArray::UpdateRect()
{
    const RectTransform* rect = gameObject().rectTransform();
    if (!rect) return;
    const auto picture = captureRT ? gameObject().GetComponent<RawImage>() : nullptr;
    const Vector2 shownPart = picture ? picture->uvRect().size() : Vector2::One;
    const Vector2 size = LitCanvas::SizeOf(*rect);
    ST.x = shownPart.x * resolution.x / size.x;
    ST.y = shownPart.y * resolution.y / size.y;
    const Vector3 place = rect->position() / LitCanvas::HalfHeight();
    ST.z = place.x * ST.x * -0.5f * resolution.y / resolution.x;
    ST.w = place.y * ST.y * -0.5f;
    if (flareMaterial) flareMaterial->SetVector("_MaskTex_ST"_id, ST);
    if (renderMat) renderMat->SetVector("_AlphaTex_ST"_id, ST);
}

void HaloArray::UpdateLight()
{
    const Vector3 middle = (center ? center->transform() : transform()).position();
    const Vector2 away = Vector2::Scale(Vector2::Scale(_scale, gyro->source.XY() * -camscale - middle.XY()), screenScale);
    pos = middle + away.WithZ();
    rot = away.x == 0 ? 0 : std::atan(away.x / pos.y) * Mathx::RadiansToDegrees;
    if (!flareMaterial) return;
    const Vector2 source = Vector2::Scale(pos.XY(), surfaceScale) * 0.5f, direction = away.Normalized();
    flareMaterial->SetVector("_Source"_id, {source.x, source.y, source.x - middle.x, source.y - middle.y});
    flareMaterial->SetVector("_Rotate"_id, {direction.x, direction.y, 0, 0});
}

void HaloArray::FollowModel()
{
    if (model) rot = model->eulerAngles().y;
    if (rot != lastYaw) {
        const float yaw = rot * Mathx::DegreesToRadians, turn = Mathx::DeltaAngle(std::exchange(lastYaw, rot), rot);
        if (flareMaterial) flareMaterial->SetFloat("_Rotation"_id, yaw / YawDivisor);
        if (!gyro->Animating && screenScale.y > 0)
            lightOffset += std::cos(yaw) * followRate * (turn / (std::abs(turn) + 1)) / std::min(screenScale.y, 1.0f);
    }
    if (std::abs(lightOffset) > 0.01f) {
        gyro->lightVec.y = gyro->defultAngle.y - lightOffset;
        lightOffset *= recession;
    } else if (!std::exchange(hasSettled, true)) {
        lightOffset = 0;
        gyro->lightVec.y = gyro->defultAngle.y;
    }
}

void FlareOffset::Start()
{
    source = gameObject().InParents<HaloArray>();
}

void FlareOffset::Update()
{
    if (!source || !transform().parent()) return;
    const Vector3 rest = transform().parent()->position();  // which moves while the window unfolds
    transform().SetPosition(rest + (Vector2::Scale((source->pos - rest).XY(), source->_scale) * offset).WithZ());
    if (rotate) transform().SetEulerAngles({0, 0, rotz - source->rot});
}

void HaloArray::Describe(TypeBuilder<HaloArray>& t)
{
    t.Name("HaloArray").Base<Component>();
    t.Saved("surface", &HaloArray::surface);
    t.Saved("surfaceMat", &HaloArray::surfaceMat);
    t.Saved("_flareMat", &HaloArray::_flareMat);
    t.Saved("maskTex", &HaloArray::maskTex);
    t.Saved("captureRT", &HaloArray::captureRT);
    t.Saved("rChannelAsAlpha", &HaloArray::rChannelAsAlpha);
    t.Saved("resolution", &HaloArray::resolution);
    t.Saved("ST", &HaloArray::ST);
    t.Saved("camscale", &HaloArray::camscale);
    t.Saved("pos", &HaloArray::pos);
    t.Saved("rot", &HaloArray::rot);
    t.Saved("followRate", &HaloArray::followRate);
    t.Saved("recession", &HaloArray::recession);
    t.Saved("scale", &HaloArray::scale);
    t.Saved("_scale", &HaloArray::_scale);
    t.Saved("brightness", &HaloArray::brightness);
}

void FlareOffset::Describe(TypeBuilder<FlareOffset>& t)
{
    t.Name("FlareOffset").Base<Component>();
    t.Saved("offset", &FlareOffset::offset);
    t.Saved("rotz", &FlareOffset::rotz);
    t.Saved("rotate", &FlareOffset::rotate);
}

static const Registered<HaloArray, FlareOffset> registered;

}
