#pragma once

#include "host/animation/playable.h"
#include "host/object/event.h"
#include "host/scene/component.h"

#include <memory>

namespace host
{

class ClipAsset;
class TimelineAsset;
struct TimelinePlan;
class TimelineTrack;

enum class EndMode : int { Stop, Loop, Hold };
enum class DirectorTime : int { GameTime, Manual };
enum class PlayState : int { Stopped, Playing, Paused };

struct BoundTrack {
    Ref<TimelineTrack> track;
    Ref<Object> object;

    static void Describe(TypeBuilder<BoundTrack>& t);
};

struct NamedReference {
    std::string name;
    Ref<Object> object;

    static void Describe(TypeBuilder<NamedReference>& t);
};

/// Plays a timeline: builds a graph of its tracks and clips, tells their behaviours when they begin and end, and writes poses.
/// Hooks may stop it, set its time or end it.
class TimelineDirector : public Component
{
public:
    Ref<TimelineAsset> asset;
    bool playOnStart = true;  // when it comes with its timeline; one that gets it later waits for `Play`
    EndMode endMode = EndMode::Stop;
    DirectorTime timeMode = DirectorTime::GameTime;
    Event<TimelineDirector&> stopped;  // after it was playing or paused
    Callback<void()> onBuild;          // before tracks and clips make their nodes, in a new graph or anew

    double time() const { return time_; }  // 0 once it has stopped
    void SetTime(double time);             // the next evaluation shows exactly this
    double duration() const;
    PlayState state() const { return state_; }
    PlayableGraph graph() const { return graph_; }  // its first root carries the speed

    void Play();
    void Pause();
    void Stop();
    void Evaluate();               // at once, in every state
    void DeferEvaluate();          // in this frame's turn or the next
    void Advance(double seconds);  // as a frame does
    void RebuildGraph();           // time, bindings and state stay
    /// Makes a track again before the next evaluation, as its clips have changed, or for the first time. All others play on.
    void RenewTrack(TimelineTrack& track);
    void RenewTrackOf(const ClipAsset& asset);

    void Bind(TimelineTrack* track, Object* object);
    Ref<Object> Binding(const TimelineTrack* track) const;
    void SetReference(std::string_view name, Object* object);
    Ref<Object> Reference(std::string_view name, bool& found) const;

    static void UpdateAll();  // in the order in which they began
    static void Describe(TypeBuilder<TimelineDirector>& t);

protected:
    void Awake() override { hasComeWithAsset = static_cast<bool>(asset); }
    void Start() override;
    void OnDestroy() override { Stop(); }

private:
    void Join();
    void Build();
    void BuildTracks(TimelinePlan& made, const std::vector<Ref<TimelineTrack>>& tracks);
    bool BuildTrack(TimelinePlan& made, const Ref<TimelineTrack>& track, size_t place, size_t input);
    void RenewStaleTracks(TimelinePlan& now);
    void BeginTrack(TimelinePlan& now, size_t place);
    void Begin();
    void EndGraph();
    size_t PlaceOf(const TimelineTrack* track) const;  // in `bindings`, or their end
    size_t PlaceFor(TimelineTrack* track);             // gives it one if need be
    void TakeTurn(float seconds);
    bool Show(double time, double from, float deltaTime);

    double time_ = 0;
    bool isTimeSet = false, isDeferred = false;
    bool hasComeWithAsset = false;
    PlayState state_ = PlayState::Stopped;
    PlayableGraph graph_;
    std::shared_ptr<TimelinePlan> plan;
    std::vector<BoundTrack> bindings;  // they keep their places
    std::vector<NamedReference> references;
    inline static std::vector<Ref<TimelineDirector>> running, begun;  // the second since the last update
};

}
