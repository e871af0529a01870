#pragma once

#include "host/maths/curve.h"
#include "host/object/data_asset.h"

#include <memory>

namespace host
{

class ClipTracks;
class GameObject;
struct RootPlace;

/// Calls a described method of the animated object's components by its name. The method takes no argument or one of the
/// three, as it declares.
struct AnimationEvent {
    float time = 0;
    std::string function;
    int intParameter = 0;
    float floatParameter = 0;
    std::string stringParameter;

    static void Describe(TypeBuilder<AnimationEvent>& t);
};

/// A curve for one number of a described member.
struct ClipCurve {
    std::string path;                // of the object, below the animated one; empty for that one itself
    std::string type = "Transform";  // the component's class, or "GameObject"
    std::string member;              // "localPosition.x"
    AnimationCurve curve;
    int packedKeys = 0;  // how many of its keys the clip's blob holds: four floats each, one curve after the other

    static void Describe(TypeBuilder<ClipCurve>& t);
};

/// Curves bound to members by name, and events. Clips are shared, so their player keeps the time.
class AnimationClip : public Named, public BlobAsset, public CopiedAsset
{
public:
    float frameRate = 60;  // a higher one than the clip was made with plays it faster, and it gets shorter
    WrapMode wrapMode = WrapMode::Default;
    bool isLooping = false;
    bool legacy = false;

    AnimationClip();
    ~AnimationClip() override;

    float length() const;  // seconds
    bool Loops() const { return isLooping || wrapMode == WrapMode::Loop; }
    std::span<const AnimationEvent> events() const { return events_; }  // in order of time
    void AddEvent(AnimationEvent event);
    void SetCurve(std::string_view path, std::string_view type, std::string_view member, AnimationCurve curve);

    /// Poses the object and all below at once, active or not. Beyond the end the last pose stays. No events are raised.
    void Sample(GameObject& root, float time) const;

    // for players
    const ClipTracks& tracks() const;
    double CurveTime(double time, bool wraps) const;  // of the playing time, which is never wrapped itself
    RootPlace RootAt(double time) const;              // a looping clip goes on from where it ended
    /// The events that a clock passes on its way, forwards or backwards: those at `from`, not those at `to`, and again in
    /// each loop.
    template <class F>
    void VisitEvents(double from, double to, F&& visit) const;

    void SetBlob(Blob keys) override { packed = std::move(keys); }
    void CopyContent(const Object& source) override { packed = static_cast<const AnimationClip&>(source).packed; }
    static void Describe(TypeBuilder<AnimationClip>& t);

protected:
    void OnCreated() override;

private:
    float Rate() const;
    std::vector<ClipCurve>& Curves() const;
    void Unpack() const;

    mutable std::vector<ClipCurve> curves;
    mutable Blob packed;  // keys that haven't been needed yet
    std::vector<AnimationEvent> events_;
    float madeWithRate = 60;
    mutable std::unique_ptr<ClipTracks> tracks_;
};

template <class F>
void AnimationClip::VisitEvents(double from, double to, F&& visit) const
{
    if (events_.empty() || from == to) return;
    const double rate = Rate(), length = this->length() * rate;
    const bool loops = Loops() && length > 0, goesBack = to < from;
    from *= rate, to *= rate;
    double start = loops ? std::floor(from / length) * length : 0;
    if (start > 0 && !goesBack) start -= length;  // an event may stand at a loop's end
    int loopsLeft = 20;                           // for any speed that a script may set
    do {
        for (size_t i = 0; i < events_.size(); ++i) {
            const AnimationEvent& event = events_[goesBack ? events_.size() - 1 - i : i];
            const double time = start + event.time;
            if (goesBack ? time <= from && time > to : time >= from && time < to) visit(event);
        }
        start += goesBack ? -length : length;
    } while (loops && --loopsLeft > 0 && (goesBack ? start + length > to : start < to));
}

}
