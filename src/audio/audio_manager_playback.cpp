/*
 * Starts sounds, names the running ones by integer ids and follows them until they end.
 * PlayAudioAt takes an id from idPool and stores the instance in audios, where the methods that
 * take an id look it up. CheckAudioData has to be called repeatedly: it compares playback states,
 * runs the start and stop callbacks, drops ended sounds and refills the pool through FreeId.
 * CheckAudioHeight likewise needs repeated calls to follow entities. Parameters arrive in two
 * shared arrays, which must be registered by RegAudioParamAccess before a call passes a count
 * above zero.
 */
#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "audio/audio_manager.h"
#include "audio/raw_type_audio_player.h"
#include "audio/remote/remote_sounds.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"
#include "render/quality/quality_manager.h"

namespace Draxen::Audio
{

// The caller writes names and values to equal positions of these arrays and then passes only their
// count to the methods that play or set parameters.
void AudioManager::RegAudioParamAccess(Held<LuaCSMemory::LuaArrAccess> keyAccess, Held<LuaCSMemory::LuaArrAccess> valueAccess)
{
    paramKeys = std::move(keyAccess);
    paramValues = std::move(valueAccess);
}

NameMap<float> AudioManager::ReadParams(int paramCnt) const
{
    NameMap<float> params;
    // A call without parameters never touches the arrays, so it works before they are registered.
    if (paramCnt <= 0) return params;
    if (!paramKeys || !paramValues || std::cmp_greater(paramCnt, paramKeys->GetArrayCapacity()))
        throw std::out_of_range(Format("the arrays of RegAudioParamAccess don't hold {0} parameters", paramCnt));
    // Positions run from 1 up to and including paramCnt, as in Lua, so a count equal to the
    // capacity still fits. If a name occurs twice, the later value wins.
    for (int i = 1; i <= paramCnt; ++i) params[paramKeys->GetString(i)] = static_cast<float>(paramValues->GetDouble(i));
    return params;
}

// Main player, UI and voice sounds pass whatever the load. Others are refused once audios has
// reached the limit: with a limit of 32, the 33rd is turned away. Without a quality manager there
// is no limit.
bool AudioManager::IsNewAudioEnabled(int type) const
{
    if (type == SE_TYPE_MAIN_PLAYER || type == SE_TYPE_UI || type == SE_TYPE_VOICE) return true;
    return !AppFacade::qualityManager || audios.Count() < AppFacade::qualityManager->GetMaxSoundEffectCount();
}

bool AudioManager::IsNewAttachedInstEnabled() const
{
    return !AppFacade::qualityManager ||
           RuntimeManager::AttachedInstCount() < AppFacade::qualityManager->GetMaxAttachedSoundEffectCount();
}

// INVALID_AUDIO_ID does not always mean silence: with the pool empty, a sound that ends by itself
// is still played, but cannot be reached afterwards.
int AudioManager::PlayAudioAt(std::string_view audio, Vector3 position, int audioParamCnt, const Callback<void()>& startCallback,
                              int type)
{
    if (!IsNewAudioEnabled(type)) return INVALID_AUDIO_ID;
    const NameMap<float> params = ReadParams(audioParamCnt);  // first: it may throw
    const bool hasId = !idPool.empty();
    if (!hasId) GameLog::Warn("Audio Data id out of range");
    if (!hasId && !AudioUtils::EndsByItself(audio)) return INVALID_AUDIO_ID;  // nobody could stop it
    const EventInst event = AudioUtils::CreateEvent(audio, position);
    if (!event) return INVALID_AUDIO_ID;
    // Set before the start, so that the sound begins with these values.
    AudioUtils::SetParameter(event, params);
    event->start();
    // In FMOD a released instance plays on and is freed once it has stopped, so nobody has to
    // release it at the end.
    event->release();
    // Without an entry in audios the sound is not followed, so startCallback is not called either.
    if (!hasId) return INVALID_AUDIO_ID;

    const int id = idPool.back();
    idPool.pop_back();
    audios.Add(id, {event, startCallback});
    return id;
}

// When no more instances may be attached, a sound that ends by itself is still played where the
// transform is now, but does not follow it. The caller gets INVALID_AUDIO_ID for it, although
// audios keeps the entry and startCallback can still run.
int AudioManager::PlayAudioBind(std::string_view key, Transform* transform, int audioParamCnt,
                                const Callback<void()>& startCallback, int type)
{
    const bool canFollow = IsNewAttachedInstEnabled();
    if (!canFollow && !AudioUtils::EndsByItself(key)) return INVALID_AUDIO_ID;  // nobody could stop it
    const int id = PlayAudioAt(key, Ref(transform)->position(), audioParamCnt, startCallback, type);
    if (id == INVALID_AUDIO_ID || !canFollow) return INVALID_AUDIO_ID;
    RuntimeManager::AttachInstanceToGameObject(GetEventById(id), transform);
    return id;
}

int AudioManager::PlayAudioBind(std::string_view key, uint32_t entId, int audioParamCnt, const Callback<void()>& startCallback,
                                int type)
{
    Transform* const place = AudioUtils::PlaceOfEntity(entId);
    return place ? PlayAudioBind(key, place, audioParamCnt, startCallback, type) : INVALID_AUDIO_ID;
}

/// A fresh id takes the place of one that has ended, so that nobody reaches a later sound by an old id.
void AudioManager::FreeId()
{
    // Each ended sound puts one id back for the one it took, so the pool does not shrink as sounds
    // come and go. PlayAudioAt takes from the same end, so the newest id is used first.
    idPool.push_back(nextNewId);
    // Looks ahead for the next id that neither plays nor waits in the pool. If 7 was just added
    // and 8 still plays, 9 is next. After INT32_MAX the count goes on at 1.
    do {
        nextNewId = nextNewId == INT32_MAX ? 1 : nextNewId + 1;
    } while (audios.Contains(nextNewId) || std::ranges::count(idPool, nextNewId));
}

EventInst AudioManager::GetEventById(int id) const
{
    const AudioData* const audio = audios.Find(id);
    return audio ? audio->instance : nullptr;
}

// The entry stays in audios for now. CheckAudioData notices the end, runs the stop callback and
// removes it.
void AudioManager::StopAudio(int id)
{
    if (const EventInst event = GetEventById(id); AudioUtils::IsPlaying(event)) event->stop(StopMode::ALLOWFADEOUT);
}

void AudioManager::SetVolumeById(int id, float volume)
{
    if (const EventInst event = GetEventById(id); AudioUtils::IsPlaying(event)) event->setVolume(volume);
}

void AudioManager::SetTimelineById(int id, float seconds)
{
    AudioUtils::SetTimeline(GetEventById(id), seconds);
}

float AudioManager::GetTimelineById(int id) const
{
    const EventInst event = GetEventById(id);
    return event ? AudioUtils::GetTimeline(*event) : -1;
}

void AudioManager::SetParameterById(int id, int audioParamCnt)
{
    // The arrays are read only for a known id, so a bad count does not throw when the sound is
    // already gone.
    if (const EventInst event = GetEventById(id)) AudioUtils::SetParameter(event, ReadParams(audioParamCnt));
}

// Replaces both callbacks, including the one given to PlayAudioAt. If CheckAudioData has already
// seen the sound playing, a new startCallback waits until the state enters PLAYING again.
void AudioManager::SetAudioCallback(int id, Callback<void()> startCallback, Callback<void()> stopCallback)
{
    AudioData* const audio = audios.Find(id);
    if (!audio) return;
    audio->startCallback = std::move(startCallback);
    audio->stopCallback = std::move(stopCallback);
}

void AudioManager::SetAudioBoundHeight(uint32_t entId, int audioId, float height)
{
    AudioData* const audio = audios.Find(audioId);
    if (!audio || !AudioUtils::PlaceOfEntity(entId)) return;
    const EventInstance event = audio->instance->inst();
    // 3D events and snapshots are left without height tracking. An instance that has no handle yet
    // cannot be tested and is accepted.
    if (event.HasHandle() && (AudioUtils::CheckIs3D(event) || AudioUtils::CheckIsSnapshot(event))) return;
    // The event's present value becomes the starting offset, so CheckAudioHeight writes only when
    // the entity's height differs enough from it.
    float offset = 0;
    audio->instance->getParameterByName(GameConst::AUDIO_HEIGHT_PARAM_NAME, offset);
    audio->heightInfo = {entId, height, offset};
}

void AudioManager::CheckAudioData()
{
    // A sound that a callback starts waits for the next pass.
    int remaining = audios.Count();
    // Entries are removed here and may be added by callbacks during the walk, so audios must be a
    // container that allows both. A standard map would not do.
    for (auto& [id, audio] : audios) {
        if (remaining-- == 0) break;
        // The old state is replaced before any callback runs, so each change of state is reported
        // once.
        const PlaybackState now = AudioUtils::StateOf(*audio.instance), before = std::exchange(audio.playState, now);
        if (now == PlaybackState::PLAYING && before != now) Log::Guard(audio.startCallback);
        if (AudioUtils::IsPlaying(now)) continue;
        // Runs before the removal, so the callback can still reach the sound by its id. A sound
        // that the previous pass did not see as playing gets no stop callback.
        if (AudioUtils::IsPlaying(before)) Log::Guard(audio.stopCallback);
        audios.Remove(id);
        FreeId();
    }
}

void AudioManager::CheckAudioHeight()
{
    for (auto& [id, audio] : audios) {
        const Transform* const place = audio.heightInfo ? AudioUtils::PlaceOfEntity(audio.heightInfo->entId) : nullptr;
        if (!place) continue;
        // With the entity at 12 and a height of 10 the offset is 2. It is compared with the last
        // value written, not with the last pass, so slow movement adds up until it counts.
        const float offset = place->position().y - audio.heightInfo->height;
        if (std::fabs(audio.heightInfo->offset - offset) < GameConst::AUDIO_HEIGHT_RESET_OFFSET) continue;
        audio.heightInfo->offset = offset;
        audio.instance->setParameterByName(GameConst::AUDIO_HEIGHT_PARAM_NAME, offset);
    }
}

float AudioManager::GetAudioLength(std::string_view eventPath) const
{
    const int milliseconds = RuntimeManager::GetEventLength(eventPath);
    // Lengths come in milliseconds, so 2500 gives 2.5 seconds. A negative length becomes -1.
    return milliseconds < 0 ? -1 : static_cast<float>(milliseconds) / 1000;
}

bool AudioManager::SyncLoadBankOfEvent(std::string_view eventPath)
{
    const auto loaded = RuntimeManager::LoadBankOfEvent(eventPath);
    return loaded && loaded->Bank.HasHandle();
}

Held<RawTypeAudioPlayer> AudioManager::CreateRawTypeAudioPlayer(std::string_view resPath)
{
    return Make<RawTypeAudioPlayer>(resPath);
}

void AudioManager::ClearOldRemoteSoundRes(bool ignoreTime)
{
    AppFacade::coroutineManager->StartRoutine(RuntimeManager::ClearOldRemoteSoundRes(ignoreTime));
}

void AudioManager::OnResPackInstalled()
{
    // The routine may still be running when this returns, and the remote sounds are told without
    // waiting for it.
    AppFacade::coroutineManager->StartRoutine(RuntimeManager::checkUpdateLocalResMd5(false));
    RuntimeManager::remoteSounds().OnResPackInstalled();
}

void AudioManager::DescribePlayback(TypeBuilder<AudioManager>& t)
{
    using OnStart = const Callback<void()>&;
    // Callers by name may leave out the last two arguments, which gives no start callback and the
    // type SE_TYPE_NORMAL.
    const std::initializer_list<Value> plain = {Value(), Value::Of(SE_TYPE_NORMAL)};
    t.Method("PlayAudioAt", &AudioManager::PlayAudioAt, plain);
    // Both versions share one name and differ in the second argument, an entity id or a Transform,
    // so each has to be picked by its full signature.
    t.Method("PlayAudioBind", Overload<int(std::string_view, uint32_t, int, OnStart, int)>(&AudioManager::PlayAudioBind), plain);
    t.Method("PlayAudioBind", Overload<int(std::string_view, Transform*, int, OnStart, int)>(&AudioManager::PlayAudioBind),
             plain);
    t.Method("StopAudio", &AudioManager::StopAudio);
    t.Method("SetVolumeById", &AudioManager::SetVolumeById);
    t.Method("SetTimelineById", &AudioManager::SetTimelineById);
    t.Method("GetTimelineById", &AudioManager::GetTimelineById);
    t.Method("SetParameterById", &AudioManager::SetParameterById);
    t.Method("SetAudioCallback", &AudioManager::SetAudioCallback);
    t.Method("RegAudioParamAccess", &AudioManager::RegAudioParamAccess);
    t.Method("SetAudioBoundHeight", &AudioManager::SetAudioBoundHeight);
    t.Method("GetAudioLength", &AudioManager::GetAudioLength);
    t.Method("SyncLoadBankOfEvent", &AudioManager::SyncLoadBankOfEvent);
    t.Method("CreateRawTypeAudioPlayer", &AudioManager::CreateRawTypeAudioPlayer);
    t.Method("ClearOldRemoteSoundRes", &AudioManager::ClearOldRemoteSoundRes);
    t.Method("OnResPackInstalled", &AudioManager::OnResPackInstalled);
    t.Method("WarmUpEvent", [](AudioManager&, std::string_view eventPath) { RuntimeManager::WarmUpEvent(eventPath); });
    t.Method("OnEnterWorld", [](AudioManager&) {});

    t.Method("OnEnableRemoteSoundChanged", [](AudioManager&, bool enable) { RuntimeManager::remoteSounds().SetEnabled(enable); });
    t.Method("SetEnableLocalRemoteSound", [](AudioManager&, bool enable) { RemoteSounds::EnableLocalRemoteEvent = enable; });
    t.Method("RefreshRemoteSoundUrlPrefix", [](AudioManager&) { RuntimeManager::remoteSounds().RefreshRemoteSoundUrlPrefix(); });
    t.Method("OnRemoteConfigChange", [](AudioManager&) { RuntimeManager::OnRemoteConfigChange(); });
    t.Method("SetFuncResType", [](AudioManager&, int value) { RuntimeManager::remoteSounds().SetFuncResType(value); });
}

}
