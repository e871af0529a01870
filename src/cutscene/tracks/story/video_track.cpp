// Keeps a video of the scripts in step with its clip.

#include "core/putil.h"
#include "cutscene/tracks/field_clip.h"

namespace Draxen::Timeline
{

struct VideoSettings {
    std::string videoClip;
    double preloadTime = 0;  // seconds before the clip
    double clipInTime = 0;   // seconds into the video
};

class MediaPlayerBehaviour : public PlayableBehaviour, public ILuaCutsceneCmd, public VideoSettings
{
public:
    // The scheduler calls this again and again during the preload window, and OnPlay calls it once
    // more; the flag lets the first call through and turns the repeated ones into nothing.
    void Prepare()
    {
        if (std::exchange(isPrepared, true)) return;
        latest = this;
        cmdLua("prepareVideo", videoClip);
    }
    void OnPlay(Playable, const FrameData&) override
    {
        // If clip A is preloaded, then B, and A plays first, the scripts hold B's video. A must
        // then forget its own preparation and ask again.
        if (latest != Ref<MediaPlayerBehaviour>(this)) isPrepared = false;
        Prepare();
        isPlayed = true;
        cmdLua("playVideo", clipInTime);
    }
    void PrepareFrame(Playable node, const FrameData&) override
    {
        // At node time 3 with a clipInTime of 2, the video is to stand at 5 seconds.
        if (isPlayed) cmdLua("syncVideo", node.time() + clipInTime);
    }
    void OnPause(Playable, const FrameData&) override
    {
        // A pause before any play must leave the scripts alone: they may be showing another clip's
        // video, and the preload of this one has to last.
        if (!isPlayed) return;
        isPrepared = isPlayed = false;
        cmdLua("stopVideo");
    }

private:
    bool isPrepared = false, isPlayed = false;
    inline static Ref<MediaPlayerBehaviour> latest;  // the scripts play the one that was prepared last
};

class VideoScriptPlayableAsset : public ClipOf<MediaPlayerBehaviour>, public VideoSettings
{
public:
    /// The downloaded file, or else the one that came with the application.
    std::string VideoFile() const
    {
        const std::string downloaded = Utility::PUtil::persistentDataPath() + "/res/" + videoClip;
        return Utility::PUtil::CheckFileExists(downloaded) ? downloaded : Utility::PUtil::streamingAssetsPath() + "/" + videoClip;
    }

    static void Describe(TypeBuilder<VideoScriptPlayableAsset>& t)
    {
        t.Name("VideoScriptPlayableAsset").Base<TimelineClipAsset>();
        t.Saved("videoClip", &VideoSettings::videoClip);
        t.Saved("preloadTime", &VideoSettings::preloadTime);
        t.Saved("clipInTime", &VideoSettings::clipInTime);
        t.Property("VideoFile", &VideoScriptPlayableAsset::VideoFile, nullptr);
    }

protected:
    // Assigns just the settings part, so the behaviour's own flags stay as they are.
    void Fill(MediaPlayerBehaviour& behaviour, PlayableGraph) override { static_cast<VideoSettings&>(behaviour) = *this; }
};

struct VideoSchedulerPlayableBehaviour : PlayableBehaviour {
    Ref<TimelineDirector> director;
    std::vector<Ref<TimelineClip>> clips;  // one for each input

    void Bind(const CutsceneTrack& track, PlayableGraph graph)
    {
        director = DirectorOf(graph);
        // Taken at binding, in the order of the inputs: ProcessFrame finds the clip by the input's
        // index, and `at` throws if there is none.
        clips = track.clips;
    }
    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        for (const auto& input : Inputs<MediaPlayerBehaviour>(node)) {
            const Ref<TimelineClip> clip = clips.at(static_cast<size_t>(input.index));
            if (!director || !clip) continue;
            // A clip at 10 s with a preloadTime of 2 is prepared once the time is past 8 and
            // before it ends. A negative preload counts as 0.
            const double from = clip->start - std::max(0.0, input.behaviour.preloadTime);
            if (from < director->time() && director->time() < clip->end()) input.behaviour.Prepare();
        }
    }
};

using VideoScriptPlayableTrack = BindingTrack<"VideoScriptPlayableTrack", VideoSchedulerPlayableBehaviour>;

static const Registered<VideoScriptPlayableAsset, VideoScriptPlayableTrack> registered;

}
