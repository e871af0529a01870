#pragma once

#include "app/base_manager.h"
#include "app/const/res_const.h"
#include "app/const/sound.h"
#include "audio/audio_utils.h"
#include "core/containers/ordered_map.h"
#include "script/lua_arr_access.h"

#include <deque>
#include <optional>
#include <span>

namespace Draxen::Audio
{

class AudioVisualizeManager;
class RawTypeAudioPlayer;

/// Why a spoken line has ended, for its callback.
enum class VoiceStopReason : int {
    PLAY_TO_END = 0,
    ALL_VOICE_STOP = 2,
    VOICE_MODE_NOT_PLAY = 3,
    BREAK_BY_HIGH_PRIORITY = 4,
    WRONG_AUDIO_CONFIG = 5
};

/// The game's front of the sound system: the player's volumes, sounds by id, spoken lines and footsteps.
/// Fades, and the look at sounds and voices once a second, follow game time.
class AudioManager : public DZ::Core::BaseManager
{
public:
    AudioManager();

    void Destroy() override;
    void CommonUpdate() override;

    static AudioVisualizeManager& visualizeMgr();

    // ---- volumes (audio_manager_mixing.cpp), as sliders show them. Fade times are seconds.
    void SetVolumeMain(float volume);
    void SetMusicVolume(float volume, bool fade, float fadeTime) { Change(music, {}, volume, fade, fadeTime); }
    void SetSoundVolume(float volume, bool fade, float fadeTime) { Change(sound, {}, volume, fade, fadeTime); }
    void SetMusicianVolume(float volume, bool fade, float fadeTime) { Change(musician, {}, volume, fade, fadeTime); }
    void SetChatVoiceVolume(float volume, bool fade, float fadeTime) { Change(chatVoice, {}, volume, fade, fadeTime); }

    // Each source may turn a category down by a factor, and gives it back by 1. The smallest factor counts.
    void SetMusicPressedRate(float value, int source, bool fade, float time) { Change(music, source, value, fade, time); }
    void SetSoundPressedRate(float value, int source, bool fade, float time) { Change(sound, source, value, fade, time); }
    void SetMusicianPressedRate(float value, int source, bool fade, float time) { Change(musician, source, value, fade, time); }
    void SetChatVoicePressedRate(float value, int source, bool fade, float time) { Change(chatVoice, source, value, fade, time); }

    void MuteMusic(bool isMute) { Mute(music, isMute); }
    void MuteSound(bool isMute) { Mute(sound, isMute); }
    void MuteMusician(bool isMute) { Mute(musician, isMute); }
    void MuteChatVoice(bool isMute) { Mute(chatVoice, isMute); }
    void MuteBackgroundAudio(bool isMute);
    void OnEnterCutscene() { SetCutsceneMode(true); }
    void OnExitCutscene() { SetCutsceneMode(false); }

    float mainVolume() const { return mainVolume_; }
    float musicVolume() const { return music.volume; }
    float soundVolume() const { return sound.volume; }
    float musicianVolume() const { return musician.volume; }
    float chatVoiceVolume() const { return chatVoice.volume; }
    bool cutsceneMode() const { return cutsceneMode_; }
    bool isMuteByBgAudioMute() const { return backgroundAudioMute && !isApplicationFocus; }

    bool LockBus(std::string_view busPath);  // its channel group exists from now on, also while nothing plays
    bool UnLockBus(std::string_view busPath);
    void FmodCmdFlush();
    int GetFmodSampleRate() const;
    void SetProfileState(bool isProfile);

    void OnFocus(bool focus);
    void SystemAudioSessionCallBack(bool isInterrupted);
    void OtherAppAudioSessionCallBack(bool isInterrupted);

    float skillVolumeDownSpeedValue = 2;  // skills that are played faster than this sound softer
    float skillVolumeValueInSpeedUp = 0.5f;
    void SetSkillVolumeConfig(float speedValue, float volumeValue);
    void SetDubLanguage(std::string_view dbl) { dubLanguage = dbl; }
    const std::string& GetDubLanguage() const { return dubLanguage; }

    // Sampled once a second while profiling. Those that begin with "cpu" are set and read by scripts only.
    int curMemAlloc = 0, maxMemAlloc = 0, attachedInstCnt = 0, totalInstCnt = 0;
    int bufferCmdQueueCapacity = 0, bufferCmdQueueCurUsage = 0, bufferCmdQueuePeakUsage = 0;
    int bufferHandleCapacity = 0, bufferHandleCurUsage = 0, bufferHandlePeakUsage = 0;
    float updateTime = 0;
    float cpuDspUsage = 0, cpuStreamUsag = 0, cpuGeometryUsage = 0, cpuUpdateUsage = 0, cpuStudioUsage = 0;

    // ---- sounds by id (audio_manager_playback.cpp). An id lasts until its sound is seen to stop.
    static constexpr int INVALID_AUDIO_ID = -1;
    static constexpr int SE_TYPE_NORMAL = 0, SE_TYPE_MAIN_PLAYER = 1, SE_TYPE_UI = 2, SE_TYPE_VOICE = 3;

    /// Names and values of event parameters. A call reads the first `audioParamCnt` of them.
    void RegAudioParamAccess(Held<LuaCSMemory::LuaArrAccess> keyAccess, Held<LuaCSMemory::LuaArrAccess> valueAccess);

    int PlayAudioAt(std::string_view audio, Vector3 position, int audioParamCnt, const Callback<void()>& startCallback, int type);
    /// When too many sounds follow objects already, it returns `INVALID_AUDIO_ID`: a sound that ends by itself then stays where
    /// it begins, and any other doesn't play.
    int PlayAudioBind(std::string_view key, Transform* transform, int audioParamCnt, const Callback<void()>& startCallback,
                      int type);
    int PlayAudioBind(std::string_view key, uint32_t entId, int audioParamCnt, const Callback<void()>& startCallback, int type);
    void StopAudio(int id);

    EventInst GetEventById(int id) const;
    void SetVolumeById(int id, float volume);
    void SetTimelineById(int id, float seconds);
    float GetTimelineById(int id) const;  // -1 for an unknown id
    void SetParameterById(int id, int audioParamCnt);
    void SetAudioCallback(int id, Callback<void()> startCallback, Callback<void()> stopCallback);
    void SetAudioBoundHeight(uint32_t entId, int audioId, float height);  // "height" follows how far the entity is above it

    bool IsNewAudioEnabled(int type) const;
    bool IsNewAttachedInstEnabled() const;
    float GetAudioLength(std::string_view eventPath) const;  // seconds; -1 for an unknown event
    bool SyncLoadBankOfEvent(std::string_view eventPath);
    Held<RawTypeAudioPlayer> CreateRawTypeAudioPlayer(std::string_view resPath);
    void ClearOldRemoteSoundRes(bool ignoreTime);
    void OnResPackInstalled();

    // ---- spoken lines (audio_manager_voices.cpp)
    static constexpr int VoiceModeDrop = 0, VoiceModeQueue = 1, VoiceModeInterrupt = 2;

    /// A higher priority interrupts, a lower one waits, and among equals `mode` decides. A negative one plays at once, and is
    /// turned down to `volume` while a priority above 0 speaks. The callback gets a `VoiceStopReason`, exactly once.
    void PlayVoice(int mode, int priority, uint32_t entId, bool recovery, float volume, std::string_view path, int paramCnt,
                   Callback<void(int)> callback);
    void StopVoice();

    // ---- steps and landings (audio_manager_footsteps.cpp). `key` is the player's weight level.
    void PlayFootstepSound(int key, Vector3 position, std::span<const float> values);  // surface, count, rain, snow
    void PlayJumpSound(int key, Vector3 pos, const NameMap<float>& audioParams);
    void PlayFallSound(int key, Vector3 pos, const NameMap<float>& audioParams);
    void ClearFootstepInstance();

    static void Describe(TypeBuilder<AudioManager>& t);

private:
    /// One slider of the settings, and the buses that it drives.
    struct Category {
        std::string_view bus, storyBus;  // the second, where there is one, stays audible in cutscenes
        bool isMutedInCutscenes;
        float volume = 0;
        bool mute = false;
        std::vector<std::pair<int, float>> pressedRates;  // by source; none is 1
    };
    using FadeSource = std::optional<int>;  // whose factor is meant; none for the category's volume
    struct FadeRequestInfo {
        Category* category;
        FadeSource source;
        float from, to, duration;
    };

    struct AudioHeight {
        uint32_t entId;
        float height;
        float offset;  // as the event last got it
    };
    struct AudioData {
        EventInst instance;
        Callback<void()> startCallback, stopCallback;
        std::optional<AudioHeight> heightInfo;
        PlaybackState playState = PlaybackState::STOPPED;  // as last seen
    };

    struct ChatVoice {
        int mode, priority;
        uint32_t entId;
        bool recovery;  // those that it has turned down come back after it
        float duckedVolume;
        std::string path;
        NameMap<float> param;
        Callback<void(int)> stopCallback;

        EventInst instance;  // once it plays
        float volume = 1, sourceVolume = 1, targetVolume = 1;

        bool IgnorePriority() const { return priority < 0; }
        bool PriorityLower(int other) const { return !IgnorePriority() && priority <= other; }
        void ShutDown(VoiceStopReason reason) const;
        void CalcApplyVolume();
    };

    struct FootStepData {
        int key;
        EventInst instance;
    };

    void Change(Category& category, FadeSource source, float value, bool fade, float fadeTime);
    static float ValueOf(const Category& category, FadeSource source);
    static void Apply(Category& category, FadeSource source, float value);
    void UpdateFadeRequest();
    void Mute(Category& category, bool isMute);
    void SetCutsceneMode(bool isOn);
    void UpdateIosAudioSessionState();
    void CheckProfile();

    NameMap<float> ReadParams(int paramCnt) const;
    void FreeId();
    void CheckAudioData();
    void CheckAudioHeight();

    void AddVoiceEvent(ChatVoice voice);
    void PlayVoiceImmediately(ChatVoice voice);
    template <class Test>
    std::vector<ChatVoice> TakePlayingVoices(Test test);
    template <class Test>
    std::vector<ChatVoice> CutVoices(Test test);
    void CheckAudioInstance();
    void CheckQueue();
    void CheckDeemphasize();

    EventInst GetFootstepInstance(int key, Vector3 position);

    static void DescribeMixing(TypeBuilder<AudioManager>& t);
    static void DescribePlayback(TypeBuilder<AudioManager>& t);

    double lastUpdateTime = 0;

    float mainVolume_ = 0;
    Category music{ResAudioConst::AUDIO_MUSIC_BUS, ResAudioConst::AUDIO_CUTSCENE_MUSIC_BUS, true},
        sound{ResAudioConst::AUDIO_SOUND_BUS, ResAudioConst::AUDIO_CUTSCENE_SOUND_BUS, true};
    Category musician{ResAudioConst::AUDIO_MUSICIAN_BUS, {}, true}, chatVoice{ResAudioConst::AUDIO_CHAT_VOICE_BUS, {}, false};
    std::vector<FadeRequestInfo> fadeRequestList;
    double lastFadeUpdateTime = 0;  // 0 before the first frame
    bool backgroundAudioMute = true, isApplicationFocus = true, cutsceneMode_ = false;
    bool isInterruptedBySystem = false, isInterruptedByOtherApp = false, isSessionInterrupted = false;
    bool isProfiling = false;
    int64_t lastProfileTime = 0;  // ticks
    std::string dubLanguage = GameConst::DUB_LANGUAGE_CN;

    OrderedMap<int, AudioData> audios;
    std::vector<int> idPool;  // taken from its end
    int nextNewId;
    Held<LuaCSMemory::LuaArrAccess> paramKeys, paramValues;

    std::deque<ChatVoice> voiceQueue;
    std::vector<ChatVoice> playingVoices;
    static constexpr int SILENCE = -1;  // below every voice that has a priority
    int curPriority = SILENCE;
    bool curDeemphasize = false, curRecovery = false;

    std::vector<FootStepData> footStepList;  // oldest first
    EventInst jumpInstance, fallInstance;
};

}
