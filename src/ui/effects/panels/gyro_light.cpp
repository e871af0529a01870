#include "ui/effects/panels/gyro_light.h"

#include "core/guarded.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/scene/game_object.h"
#include "ui/effects/panels/lit_canvas.h"

#include <algorithm>

namespace Draxen
{

bool PlayAtSpeed(ClipPlayer* player, std::string_view clip, float speed)
{
    ClipState* state = player ? player->State(clip) : nullptr;
    if (!state) return false;
    state->speed = speed;
    return player->Play(clip);
}

void GyroLight::OnEnable()
{
    if (!gyro && (gyro = LitCanvas::LightManager())) gyro->OnLightChange.Add(this, &GyroLight::UpdateLight);
    if (gyro) gyro->AddGyroLevel(true);
}

void GyroLight::Init()
{
    if (!bkganim) bkganim = gameObject().GetComponent<ClipPlayer>();
    if (!gyro || std::exchange(initialized, true)) return;
    if (open.empty()) {
        savedCone = gyro->cone;
        savedEasing = gyro->Eass;
    }
    open.push_back(this);
    savedSource = gyro->source;
    initangle = gyro->defultAngle;
}

void GyroLight::StartPlay(float startspeed)
{
    Init();
    openSpeed = startspeed;
    if (particles) {
        if (!particleSpeed) particleSpeed = particles->main.simulationSpeed;
        particles->main.simulationSpeed *= openSpeed;
    }
    PlayAtSpeed(bkganim.Get(), "ui_3rd_bkg_open", openSpeed);
    if (const Transform* parent = transform().parent(); parent && parent->parent()) {
        if (const Ref<Transform> mask = parent->parent()->Find("Mask"))
            PlayAtSpeed(mask->gameObject().GetComponent<ClipPlayer>().Get(), "ui_3rd_mask_open", openSpeed);
    }
    playFlag = true;
}

void GyroLight::Update()
{
    if (!playFlag || !gyro) return;
    if (bkganim && bkganim->IsPlaying())
        UpdateAngle();
    else if (!std::exchange(recovered, true))
        RestoreDamping();
}

void GyroLight::UpdateAngle()
{
    if (!gyro) return;
    Init();
    gyro->lightVec = LitCanvas::AnglesTowards(angle.XY(), angle.z);
    gyro->Eass = bufferg;
    gyro->cone = cone;
    recovered = false;
}

void GyroLight::UpdateLight(Vector3 point)
{
    if (dust) dust->SetEulerAngles({-point.y * Mathx::RadiansToDegrees, point.x * Mathx::RadiansToDegrees, 180});
}

void GyroLight::RestoreDamping()
{
    gyro->Eass = savedEasing;
    gyro->cone = savedCone;
}

void GyroLight::Recover()
{
    if (particles && particleSpeed) particles->main.simulationSpeed = *std::exchange(particleSpeed, std::nullopt);
    if (!std::exchange(initialized, false)) return;
    const auto next = open.erase(std::ranges::find(open, this));
    if (!gyro) return;
    if (next == open.end()) gyro->lightVec = gyro->defultAngle;  // or it shines at a panel that was opened since
    gyro->source = savedSource;
    gyro->Animating = gyro->recover = recovered = true;
    RestoreDamping();
}

void GyroLight::ReportHidden()
{
    if (!std::exchange(reportedHidden, true)) Guarded("GyroLight.OnHide: ", [&] { OnHide(); });
}

void GyroLight::OnDisable()
{
    ReportHidden();
    Recover();
    if (gyro) gyro->AddGyroLevel(false);
}

void GyroLight::OnDestroy()
{
    ReportHidden();
    Recover();
    if (gyro) gyro->OnLightChange.Remove(this);
}

void GyroLight::CheckSelfShowHalos()
{
    if (halos) halos->SetActive(showHalos);
}

void GyroLight::SetShowHalos(bool show)
{
    showHalos = show;
    CheckSelfShowHalos();
}

void GyroLight::Describe(TypeBuilder<GyroLight>& t)
{
    t.Name("GyroLight").Base<Component>();
    t.Saved<Access::None>("dust", &GyroLight::dust);
    t.Saved<Access::None>("particles", &GyroLight::particles);
    t.Saved<Access::None>("halos", &GyroLight::halos);
    t.Saved<Access::None>("bkganim", &GyroLight::bkganim);
    t.Saved<Access::None>("openSpeed", &GyroLight::openSpeed);
    t.Saved<Access::None>("initangle", &GyroLight::initangle);
    t.Saved<Access::None>("angle", &GyroLight::angle);
    t.Saved<Access::None>("cone", &GyroLight::cone);
    t.Saved<Access::None>("bufferg", &GyroLight::bufferg);
    t.Saved<Access::None>("playFlag", &GyroLight::playFlag);
    t.Saved("showHalos", &GyroLight::showHalos);
    t.Field<Access::Write>("OnHide", &GyroLight::OnHide);
    t.Method("StartPlay", &GyroLight::StartPlay);
    t.Method("CheckSelfShowHalos", &GyroLight::CheckSelfShowHalos);
    t.Method("SetShowHalos", &GyroLight::SetShowHalos);
}

static const Registered<GyroLight> registered;

}
