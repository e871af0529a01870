/*
 * Moves an object along a path, hides it for a rest after each pass, and adds sounds and splashes.
 * UpdateTick drives it: during the rest it returns early, so the object neither moves nor repeats
 * its sound. Three separate flags, for time, rest and cutscene, meet in RefreshVisible, and the
 * object shows only while all are true.
 */
#include "world/props/tween_path_view.h"

#include "app/app_facade.h"
#include "audio/audio_manager.h"
#include "core/engine/transform_ex.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

#include <algorithm>

namespace Draxen::Game
{

void TweenPathView::UpdateTick(float deltaTime)
{
    if (!intervalVisible) {
        if (Time::time - intervalStartTime < static_cast<float>(showInterval)) return;
        intervalVisible = true;
        RefreshVisible();
    }
    if (!audioPath.empty() && Time::time > lastAudioPlayTime + audioInterval) PlayWhaleAudio(audioPath, audioInterval);
    if (!HasLength()) return;

    const float before = EvaluatePosition(current().offset).y;  // shown again, it is itself still where it was hidden
    TrajectoryPath::UpdateTick(deltaTime);
    transform().SetPositionAndRotation(EvaluatePosition(), Quaternion::LookRotation(EvaluateTangent()));
    const float now = transform().position().y;
    // Tests for a crossing within this step, not for a height, so one passage splashes once. With
    // leaveWaterY at 2, a step from 1.8 to 2.3 splashes and the next to 2.6 doesn't.
    if ((before <= leaveWaterY && now > leaveWaterY) || (before >= enterWaterY && now < enterWaterY)) Splash();
}

void TweenPathView::Splash()
{
    const auto me = AppFacade::me();
    if (!me) return;
    const Ref<Transform> bone = TransformEx::FindRecursive(&transform(), "biped_bone63");
    // The effect takes x and z from the bone, or from the object if it has no such bone, and its
    // height from waterY.
    const Vector3 place = (bone ? *bone : transform()).position();
    me->actionPlayWhaleEffect(changeWaterEff, {place.x, waterY, place.z});
}

void TweenPathView::OnPathEnd()
{
    intervalStartTime = Time::time;
    intervalVisible = showInterval <= 0;  // without a rest it would blink
    RefreshVisible();
}

void TweenPathView::RefreshVisible()
{
    const bool visible = timeVisible && intervalVisible && cutsceneVisible;
    // The scale is written only when the combined result changes. Scaling to zero hides the object
    // but leaves it active.
    if (std::exchange(totalVisible, visible) != visible) transform().SetLocalScale(visible ? Vector3::One : Vector3::Zero);
}

void TweenPathView::OnChangeTimeId(int timeId)
{
    timeVisible = std::ranges::count(hideTimeIds, timeId) == 0;
    RefreshVisible();
}

void TweenPathView::ChangeCutsceneVisible(bool visible)
{
    cutsceneVisible = visible;
    RefreshVisible();
}

void TweenPathView::PlayWhaleAudio(std::string_view audio, float repeatInterval)
{
    AppFacade::audioManager->PlayAudioBind(audio, &transform(), 0, nullptr, 0);
    // A sound without a positive interval plays once and leaves an earlier repeating one in force.
    // Otherwise its data is stored, and UpdateTick calls this again after each interval, which
    // restarts the clock.
    if (!(repeatInterval > 0)) return;
    audioPath = audio;
    audioInterval = repeatInterval;
    lastAudioPlayTime = Time::time;
}

void TweenPathView::Describe(TypeBuilder<TweenPathView>& t)
{
    t.Name("Draxen.Game.TweenPathView").Base<TrajectoryPath>();
    t.Saved("showInterval", &TweenPathView::showInterval);
    t.Saved("hideTimeIds", &TweenPathView::hideTimeIds);
    t.Saved("changeWaterEff", &TweenPathView::changeWaterEff);
    t.Saved("leaveWaterY", &TweenPathView::leaveWaterY);
    t.Saved("enterWaterY", &TweenPathView::enterWaterY);
    t.Saved("waterY", &TweenPathView::waterY);
    t.Method<Access::None>("OnShelved", [](TweenPathView& whale) {
        whale.timeVisible = whale.intervalVisible = whale.cutsceneVisible = whale.totalVisible = true;
        // An empty path ends the repeating sound, as UpdateTick tests for it.
        whale.audioPath.clear();
        whale.onPathEnd.Clear();
    });
}

static const Registered<TweenPathView> registered;

}
