#pragma once

#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

/// A clip that stores its fields itself and not in a "template". Clip and behaviour both derive from the record `Fields`,
/// whose `Save` lists them, and whose `length`, if it has one, is how long a new clip lasts.
template <ClassName className, class Behaviour, class Fields, int caps = Can::Unannounced>
class FieldClip final : public ClipOf<Behaviour, caps>, public Fields
{
public:
    double duration() override
    {
        if constexpr (requires { Fields::length(); })
            return Fields::length();
        else
            return ClipAsset::duration();
    }

    static void Describe(TypeBuilder<FieldClip>& t)
    {
        t.Name(className.text).template Base<TimelineClipAsset>();
        Fields::Save(t);
    }

protected:
    void Fill(Behaviour& behaviour, PlayableGraph) override { static_cast<Fields&>(behaviour) = *this; }
};

/// A track whose new mixer takes what it needs of it, mostly the bound object, in `Bind(track, graph)`.
template <ClassName className, class Mixer>
class BindingTrack final : public TrackOf<Mixer>
{
public:
    static void Describe(TypeBuilder<BindingTrack>& t) { t.Name(className.text).template Base<CutsceneTrack>(); }

protected:
    void Fill(Mixer& mixer, PlayableGraph graph) override { mixer.Bind(*this, graph); }
};

/// How much of a clip has played, from 0 to 1.
inline double Progress(Playable clip)
{
    return clip.duration() > 0 ? clip.time() / clip.duration() : 1;
}

}
