#include "ui/effects/panels/panel_effect.h"

#include "core/guarded.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"
#include "ui/effects/panels/gyro_light.h"
#include "ui/effects/panels/ui_bkg_capture.h"

#include <ranges>

namespace Draxen
{

Ref<GameObject> PanelEffect::Child(std::string_view path) const
{
    const Ref<Transform> child = transform().Find(path);
    return child ? &child->gameObject() : nullptr;
}

void PanelEffect::Init()
{
    anim.clear();
    for (const std::string& path : prefab) {
        const Ref<GameObject> child = Child(path);
        anim.push_back(child ? child->InChildren<ClipPlayer>() : nullptr);
    }
    for (const std::string& path : hide) Show(Child(path), false);
    if (const auto child = Child(mask)) Enable(child->GetComponent<Image>(), true);
    if (const auto child = Child(particleroot)) child->Collect(particles, true);
    particleSpeeds.clear();
    for (const Ref<ParticleSystem>& system : particles) particleSpeeds.push_back(system->main.simulationSpeed);
    Show(Child("Window/Bkg/Effects/Burn"), true);
    gyro = gameObject().InChildren<GyroLight>();
    if (const auto blur = gameObject().InChildren<UIBkgCapture>()) {
        Show(&blur->gameObject(), false);
        Enable(blur, false);
    }
    isSetUp = true;
}

void PanelEffect::Show(const Ref<GameObject>& child, bool shown)
{
    if (!child || child->activeSelf() == shown) return;
    child->SetActive(shown);
    undo.emplace_back(Call(child.Get(), &GameObject::SetActive, !shown));
}

void PanelEffect::Enable(const Ref<Component>& part, bool enabled)
{
    if (!part || part->enabled() == enabled) return;
    part->SetEnabled(enabled);
    undo.emplace_back(Call(part.Get(), &Component::SetEnabled, !enabled));
}

void PanelEffect::StartPlay(float startspeed)
{
    closeSpeed = startspeed;
    if (!hasPlayers()) Init();
    if (gyro) gyro->Init();
    for (size_t i = 0; i < std::min(anim.size(), clip.size()); ++i) {
        if (clip[i]) PlayAtSpeed(anim[i].Get(), clip[i]->name, closeSpeed);
    }
    for (const Ref<ParticleSystem>& system : particles) {
        if (system) system->main.simulationSpeed *= closeSpeed;
    }
    if (gyro) {
        gyro->UpdateAngle();
        gyro->playFlag = true;
    }
    finished = false;
}

bool PanelEffect::IsPlaying() const
{
    for (size_t i = 0; i < std::min(anim.size(), clip.size()); ++i) {
        if (anim[i] && clip[i] && anim[i]->IsPlaying(clip[i]->name)) return true;
    }
    return false;
}

void PanelEffect::Update()
{
    if (std::exchange(rePlay, false)) StartPlay(closeSpeed);
    if (!finished && hasPlayers() && !IsPlaying()) Finish();
}

void PanelEffect::Finish()
{
    finished = true;
    const Ref<GameObject> panel = &gameObject();
    Guarded("PanelEffect.OnAniFinsh: ", [&] { OnAniFinsh(); });
    if (panel) panel->SetActive(false);
}

/// By itself or with what it lies in; what is being destroyed isn't.
static bool IsHidden(const Transform* at)
{
    while (at && at->gameObject().activeSelf()) at = at->parent();
    return at;
}

/// Hidden before its clips have ended, it is closed all the same: else the next opening would end in this closing.
void PanelEffect::OnDisable()
{
    for (size_t i = 0; i < particles.size(); ++i) {  // before the panel's light hides, which undoes the opening's speed
        if (particles[i]) particles[i]->main.simulationSpeed = particleSpeeds[i];
    }
    particles.clear();
    if (!isSetUp || !IsHidden(&transform())) return;
    for (const Ref<ClipPlayer>& player : anim) {
        if (player) player->Stop();
    }
    for (const Callback<void()>& step : std::exchange(undo, {}) | std::views::reverse) step();
    isSetUp = false;
    if (!finished) Finish();
}

void PanelEffect::Describe(TypeBuilder<PanelEffect>& t)
{
    t.Name("PanelEffect").Base<Component>();
    t.Saved("prefab", &PanelEffect::prefab);
    t.Saved("clip", &PanelEffect::clip);
    t.Saved("hide", &PanelEffect::hide);
    t.Saved("mask", &PanelEffect::mask);
    t.Saved("particleroot", &PanelEffect::particleroot);
    t.Saved("rePlay", &PanelEffect::rePlay);
    t.Saved("closeSpeed", &PanelEffect::closeSpeed);
    t.Field<Access::Write>("OnAniFinsh", &PanelEffect::OnAniFinsh);
    t.Method("Init", &PanelEffect::Init);
    t.Method("StartPlay", &PanelEffect::StartPlay);
}

static const Registered<PanelEffect> registered;

}
