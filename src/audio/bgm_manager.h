#pragma once

#include "app/base_manager.h"
#include "audio/audio_utils.h"

#include <optional>

namespace Draxen::Audio
{

/// Plays one piece of background music at a time and cross-fades to the next, in game time.
class BgmManager : public DZ::Core::BaseManager
{
public:
    using Path = std::optional<std::string>;

    Callback<void()> actionBgmStopped;  // the current piece has ended by itself

    /// Without a path the music fades out. With `cache` the replaced piece plays on silently, and is taken up where it is when
    /// it is asked for again. A fade time that isn't positive stands for the default.
    void PlayBgm(Path bgm, const NameMap<float>& params, Vector3 position, bool cache, float fadeTime);
    void PlayCachedBgm();
    bool StopBgm();  // by the event's own release; false when nothing plays
    void KillBgm() { curBgmInfo.Kill(); }

    void SetGlobalBgmCrossFadeDefaultDuration(float duration) { globalBgmCrossFadeDefaultDuration = duration; }
    void SetBgmTimelinePos(float seconds) { AudioUtils::SetTimeline(curBgmInfo.instance, seconds); }
    float GetBgmTimelinePos() const;  // -1 while nothing plays

    void Destroy() override;
    void CommonUpdate() override;

    static void Describe(TypeBuilder<BgmManager>& t);

private:
    struct BgmInfo {
        float volume = 0;
        EventInst instance;
        Path path;  // none while it is idle
        float fadeTime = -1;
        bool needCache = false;

        void Kill();
        void SetVolume(float value);
    };

    void CheckBgmStatus();
    void SwitchTo(const Path& bgm, const NameMap<float>& params, bool cache, float fadeTime);
    void CheckBgmVolume();

    BgmInfo curBgmInfo{.volume = 1}, preBgmInfo;
    Vector3 targetPosition;
    static constexpr float DefaultCrossFade = 2;  // seconds
    float globalBgmCrossFadeDefaultDuration = DefaultCrossFade;
    double prevCheckVolumeTime = 0;
};

}
