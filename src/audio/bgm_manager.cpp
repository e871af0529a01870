/*
 * Keeps two slots, the current piece and the one before it, and moves the volume from one to the
 * other. PlayBgm and CommonUpdate both look first whether the current piece has ended and then
 * advance the fade; a change of piece happens in between, in SwitchTo. A slot's path and instance
 * are set and cleared together, so a path means that the slot is in use.
 */
#include "audio/bgm_manager.h"

#include "core/game_log.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "script/lua_table.h"

namespace Draxen::Audio
{

void BgmManager::BgmInfo::Kill()
{
    if (instance) instance->stop(StopMode::IMMEDIATE);
    *this = {};
}

// The volume is kept even without an instance, so an idle slot can take part in the fade while
// music goes out to silence.
void BgmManager::BgmInfo::SetVolume(float value)
{
    volume = value;
    if (instance) instance->setVolume(value);
}

/// Nobody is left to end what the scripts have played, and no fade goes on.
void BgmManager::Destroy()
{
    StopBgm();
    preBgmInfo.Kill();
    actionBgmStopped = nullptr;
    globalBgmCrossFadeDefaultDuration = DefaultCrossFade;
}

void BgmManager::PlayBgm(Path bgm, const NameMap<float>& params, Vector3 position, bool cache, float fadeTime)
{
    // This must come before the comparison: a piece that has ended loses its path here, so asking
    // for it again starts it anew.
    CheckBgmStatus();
    targetPosition = position;
    if (bgm == curBgmInfo.path) {
        AudioUtils::SetParameter(curBgmInfo.instance, params);
        curBgmInfo.fadeTime = fadeTime;
    } else {
        SwitchTo(bgm, params, cache, fadeTime);
    }
    CheckBgmVolume();
}

void BgmManager::PlayCachedBgm()
{
    // If the cached piece has ended meanwhile, SwitchTo clears its slot and creates the event
    // again. The path is passed by value and survives that.
    if (preBgmInfo.path) PlayBgm(preBgmInfo.path, {}, targetPosition, true, -1);
}

void BgmManager::SwitchTo(const Path& bgm, const NameMap<float>& params, bool cache, float fadeTime)
{
    if (preBgmInfo.path && !AudioUtils::IsPlaying(preBgmInfo.instance)) preBgmInfo.Kill();  // it has ended unheard
    if (bgm) {
        curBgmInfo.SetVolume(1);  // what goes fades from its full volume, or the music would drop
    } else {
        // With the current piece at 0.3 and the previous at 0.7, the previous one is kept for the
        // fade and the other is cut.
        if (preBgmInfo.instance && preBgmInfo.volume > curBgmInfo.volume)
            std::swap(curBgmInfo, preBgmInfo);  // the louder one fades out
        preBgmInfo.Kill();
        curBgmInfo.needCache = false;  // or it would play on unheard after its fade
    }
    // When no music is wanted, preBgmInfo has just been cleared, so the two empty paths match and
    // the swap moves the outgoing piece to where it fades down.
    if (bgm == preBgmInfo.path) {  // also none for none
        std::swap(curBgmInfo, preBgmInfo);
        AudioUtils::SetParameter(curBgmInfo.instance, params);
        curBgmInfo.fadeTime = fadeTime;
    } else if (!bgm->empty()) {
        // Only two pieces are held, so the older one gives way. The swap then leaves an idle slot
        // as the current one, and it stays idle if the event can't be created.
        preBgmInfo.Kill();
        std::swap(curBgmInfo, preBgmInfo);
        preBgmInfo.needCache = cache;
        if (const EventInst music = AudioUtils::CreateEvent(*bgm, targetPosition)) {
            AudioUtils::SetParameter(music, params);
            music->start();
            music->release();
            curBgmInfo = {.volume = 1, .instance = music, .path = bgm, .fadeTime = fadeTime};
        }
    }
    // The new piece starts silent only if an audible one has to fade out; otherwise a newly
    // created one keeps its full volume.
    if (preBgmInfo.instance && preBgmInfo.volume != 0) curBgmInfo.SetVolume(0);
    // Without this the time before the switch would count as part of the fade.
    prevCheckVolumeTime = Time::time;
}

bool BgmManager::StopBgm()
{
    if (!curBgmInfo.instance) return false;
    curBgmInfo.instance->stop(StopMode::ALLOWFADEOUT);
    // Clearing the path keeps CheckBgmStatus from reporting a requested stop as a piece that ended
    // by itself.
    curBgmInfo = {.volume = 1};
    return true;
}

float BgmManager::GetBgmTimelinePos() const
{
    return AudioUtils::IsPlaying(curBgmInfo.instance) ? AudioUtils::GetTimeline(*curBgmInfo.instance) : -1;
}

void BgmManager::CommonUpdate()
{
    CheckBgmStatus();
    CheckBgmVolume();
}

void BgmManager::CheckBgmStatus()
{
    if (!curBgmInfo.path || AudioUtils::IsPlaying(curBgmInfo.instance)) return;
    std::exchange(curBgmInfo.instance, nullptr)->stop(StopMode::IMMEDIATE);
    GameLog::Warn("BgmInfo eventInst stop by instance set");
    // The path goes before the callback, so a PlayBgm from inside it finds an idle slot and the
    // same end isn't reported twice.
    curBgmInfo.path.reset();
    Log::Guard(actionBgmStopped);
}

/// Both pieces fade by the time of the one that comes.
void BgmManager::CheckBgmVolume()
{
    const float passed = Time::time - std::exchange(prevCheckVolumeTime, Time::time);
    const float duration = curBgmInfo.fadeTime > 0 ? curBgmInfo.fadeTime : globalBgmCrossFadeDefaultDuration;
    // With a duration of 2 and 0.5 seconds passed the step is 0.25: the volumes go from 0 and 1 to
    // 0.25 and 0.75. A duration that isn't positive switches at once.
    const float step = duration > 0 ? passed / duration : 1;
    if (step > 0 && (curBgmInfo.volume < 1 || preBgmInfo.volume > 0)) {
        curBgmInfo.SetVolume(std::min(curBgmInfo.volume + step, 1.0f));
        preBgmInfo.SetVolume(std::max(preBgmInfo.volume - step, 0.0f));
    }
    // A cached piece is spared here and stays in its slot at volume 0.
    if (!preBgmInfo.needCache && preBgmInfo.volume <= 0) preBgmInfo.Kill();
}

void BgmManager::Describe(TypeBuilder<BgmManager>& t)
{
    t.Name("Draxen.Audio.BgmManager").Base<DZ::Core::BaseManager>();
    t.Field<Access::Write>("actionBgmStopped", &BgmManager::actionBgmStopped);
    t.Method("PlayBgm",
             [](BgmManager& self, Path bgm, Held<LuaTable> params, Vector3 position, bool cache, float fadeTime) {
                 self.PlayBgm(std::move(bgm), AudioUtils::ConvertParam(params.Get()), position, cache, fadeTime);
             },
             {Value::Of(true), Value::Of(-1.0f)});
    t.Method("StopBgm", &BgmManager::StopBgm);
    t.Method("SetGlobalBgmCrossFadeDefaultDuration", &BgmManager::SetGlobalBgmCrossFadeDefaultDuration);
    t.Method("SetBgmTimelinePos", &BgmManager::SetBgmTimelinePos);
}

static const Registered<BgmManager> registered;

}
