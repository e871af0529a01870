// The tracks that change the course of the timeline: its speed, stretches that may be skipped, and branches.

#include "cutscene/tracks/field_clip.h"
#include "cutscene/tracks/story/press_gate.h"
#include "host/device/log.h"

#include <optional>

namespace Draxen::StoryTelling
{

// ---- Speed. Nothing resets it when a clip ends.

struct GlobalEvaluateSpeedFields {
    float speedUp = 1;

    static void Save(auto& t) { t.Saved("speedUp", &GlobalEvaluateSpeedFields::speedUp); }
};

struct GlobalEvaluateSpeedBehaviour : PlayableBehaviour, GlobalEvaluateSpeedFields {};

/// The last speed stays. A clip fades from and to the usual one, or the cutscene would all but stop where it fades out.
struct GlobalEvaluateSpeedMixerBehaviour : PlayableBehaviour {
    void PrepareFrame(Playable node, const FrameData&) override
    {
        float speed = 0, usual = 1;
        for (const auto& input : Inputs<GlobalEvaluateSpeedBehaviour>(node)) {
            speed += input.weight * input.behaviour.speedUp;
            usual -= input.weight;
        }
        if (speed > 0) node.graph().Root(0).SetSpeed(speed + std::max(usual, 0.0f));
    }
};

using GlobalEvaluateSpeedClip =
    FieldClip<"Draxen.StoryTelling.GlobalEvaluateSpeedClip", GlobalEvaluateSpeedBehaviour, GlobalEvaluateSpeedFields, Can::Blend>;
using GlobalEvaluateSpeedTrack = SimpleTrack<"Draxen.StoryTelling.GlobalEvaluateSpeedTrack", GlobalEvaluateSpeedMixerBehaviour>;

// ---- Stretches that a press skips

static double SkipLimit(Playable timeline)
{
    double limit = std::numeric_limits<double>::infinity();
    for (int track = 0; track < timeline.inputCount(); ++track) {
        for (const auto& input : Inputs<UnskippableBehaviour>(timeline.Input(track))) {
            const double left = input.behaviour.SkipLimit(input.duration()) - input.time();
            if (input.weight > 0) limit = std::min(limit, timeline.time() + std::max(0.0, left));
        }
    }
    return limit;
}

/// As if the stretch had played: a slow motion that ends in it is over.
static void PassSpeeds(const TimelineDirector& director, Playable timeline, double from, double to)
{
    for (const Ref<TimelineTrack>& track : director.asset->outputTracks()) {
        for (const Ref<TimelineClip>& clip : track->clips) {
            const auto speed = clip && !track->muted ? clip->asset.As<GlobalEvaluateSpeedClip>() : nullptr;
            if (!speed || speed->speedUp <= 0 || clip->end() <= from || clip->end() > to) continue;
            from = clip->end();  // the last one counts, in whatever order they are stored
            timeline.SetSpeed(std::lerp(1, speed->speedUp, clip->WeightAt(std::nextafter(from, 0))));
        }
    }
}

/// Other tracks may have jumped for the same press, which leads to the farthest end, or to a branch of the story before it.
void JumpToClipEnd(Playable clip)
{
    const Ref<TimelineDirector> director = DirectorOf(clip.graph());
    const Playable timeline = clip.graph().Root(0);
    const double now = timeline.time(), end = std::min(now + clip.duration() - clip.time(), SkipLimit(timeline));
    if (!director || director->time() < now) return;
    const double target = std::max(director->time(), end);
    PassSpeeds(*director, timeline, now, target);
    Seek(*director, target);
    director->DeferEvaluate();
}

class SkipBlockBehaviour : public PlayableBehaviour
{};

class SkipBlockMixerBehaviour : public PlayableBehaviour
{
public:
    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        if (!presses.AcceptFromInterval(node.time())) return;
        for (const auto& input : Inputs<SkipBlockBehaviour>(node)) {
            if (input.weight > 0 && 0 < input.time() && input.time() < input.duration()) return JumpToClipEnd(input.node);
        }
    }

private:
    PressGate presses;
};

using SkipBlockClip = SimpleClip<"Draxen.StoryTelling.SkipBlockClip", SkipBlockBehaviour, Can::Blend>;
using SkipBlockTrack = SimpleTrack<"Draxen.StoryTelling.SkipBlockTrack", SkipBlockMixerBehaviour>;

// ---- Branches

enum class StayType : int {
    Stay,  // creeps through the clip's last stretch
    Loop,  // plays the whole clip again, slowly
};

/// Asks the scripts for a choice when it begins. Near its end it jumps to the chosen branch, or holds until there is one.
class StoryBranchBehaviour : public UnskippableBehaviour, public ILuaCutsceneCmd
{
public:
    StayType stayType = StayType::Stay;
    float backInterval = 0.4f;      // seconds before the end at which it acts
    float timeScale = 0.1f;         // the speed of a `Loop`; a `Stay` has a tenth of it
    std::vector<double> jumpArray;  // where each branch begins
    int multipleBranchIndex = 0;    // which choices the scripts offer

    void SetBranch(int index);
    void Steer(const MixerInput<StoryBranchBehaviour>& clip, TimelineDirector& director, Playable root, double frameStep);

    double SkipLimit(double duration) const override
    {
        const bool isOver = jumpState == JumpState::Done || jumpArray.empty();
        return isOver ? std::numeric_limits<double>::infinity() : duration - backInterval;
    }

    void OnShown(Playable node, bool shown) override
    {
        Playable root = node.graph().Root(0);
        if (root.speed() == std::exchange(holdSpeed, {})) root.SetSpeed(1);  // something else has moved the timeline on
        if (shown) hasAsked = false;
    }
    void OnPlay(Playable node, const FrameData& frame) override;
    void OnGraphStop(Playable node) override { OnShown(node, false); }

    static void Describe(TypeBuilder<StoryBranchBehaviour>& t);

private:
    enum class JumpState { Waiting, Chosen, Done };

    JumpState jumpState = JumpState::Chosen;
    double jumpTo = 0;
    std::optional<double> holdSpeed;  // of the timeline, while it holds
    bool hasAsked = false;            // since the clip began; a pause doesn't ask again
};

/// The scripts keep it until the player has chosen.
struct StoryBranchHandler : Shared {
    Ref<StoryBranchBehaviour> owner;

    void SetBranch(int index)
    {
        if (owner) owner->SetBranch(index);
    }

    static void Describe(TypeBuilder<StoryBranchHandler>& t)
    {
        t.Name("Draxen.StoryTelling.StoryBranchHandler").Base<Shared>();
        t.Method("SetBranch", &StoryBranchHandler::SetBranch);
    }
};

class StoryBranchMixerBehaviour : public PlayableBehaviour
{
public:
    void OnPlay(Playable node, const FrameData&) override { director = DirectorOf(node.graph()); }
    void OnPause(Playable, const FrameData&) override { director = nullptr; }
    void ProcessFrame(Playable node, const FrameData& frame, Object*) override
    {
        if (!director) return;
        const Playable root = node.graph().Root(0);
        for (const auto& input : Inputs<StoryBranchBehaviour>(node))
            input.behaviour.Steer(input, *director, root, frame.deltaTime * root.speed());
    }

private:
    Ref<TimelineDirector> director;
};

using StoryBranchClip = SimpleClip<"Draxen.StoryTelling.StoryBranchClip", StoryBranchBehaviour, Can::Nothing>;
using StoryBranchTrack = SimpleTrack<"Draxen.StoryTelling.StoryBranchTrack", StoryBranchMixerBehaviour>;

void StoryBranchBehaviour::SetBranch(int index)
{
    if (index < 0 || index >= std::ssize(jumpArray)) return;
    jumpTo = jumpArray[static_cast<size_t>(index)];
    jumpState = JumpState::Chosen;
}

void StoryBranchBehaviour::OnPlay(Playable, const FrameData&)
{
    if (std::exchange(hasAsked, true)) return;
    jumpState = JumpState::Waiting;
    if (jumpArray.size() >= 2) {
        const auto handler = Make<StoryBranchHandler>();
        handler->owner = this;
        Value takesChoice;
        Log::Guard([&] { takesChoice = cmdLua("chooseBranch", handler, multipleBranchIndex); });
        if (takesChoice.kind == Kind::Bool && takesChoice.As<bool>()) return;
    }
    SetBranch(0);
}

/// A choice that comes while it holds doesn't wait for the slowed clip to reach its end again.
void StoryBranchBehaviour::Steer(const MixerInput<StoryBranchBehaviour>& clip, TimelineDirector& director, Playable root,
                                 double frameStep)
{
    if (clip.weight <= 0) return;
    const double actingTime = clip.duration() - std::max<double>(backInterval, frameStep);  // the next frame may be past the end
    const bool isDue = clip.time() >= actingTime;
    const bool slowsDown = stayType == StayType::Stay || stayType == StayType::Loop;
    if (jumpState == JumpState::Chosen && (isDue || holdSpeed)) {
        Seek(director, jumpTo);
        jumpState = JumpState::Done;
        holdSpeed.reset();
        if (slowsDown) root.SetSpeed(1);
    } else if (jumpState == JumpState::Waiting && isDue && slowsDown) {
        constexpr double rounding = 0.001;  // of the director's time. Outside the clip it would ask again
        const bool loops = stayType == StayType::Loop;
        const double back = std::min(loops ? actingTime : backInterval, clip.time() - rounding);
        holdSpeed = loops ? timeScale : timeScale / 10;
        root.SetSpeed(*holdSpeed);
        Seek(director, director.time() - std::max(0.0, back));
    }
}

void StoryBranchBehaviour::Describe(TypeBuilder<StoryBranchBehaviour>& t)
{
    t.Name("Draxen.StoryTelling.StoryBranchBehaviour").Base<PlayableBehaviour>();
    t.Saved("stayType", &StoryBranchBehaviour::stayType);
    t.Saved("backInterval", &StoryBranchBehaviour::backInterval);
    t.Saved("timeScale", &StoryBranchBehaviour::timeScale);
    t.Saved("jumpArray", &StoryBranchBehaviour::jumpArray);
    t.Saved("multipleBranchIndex", &StoryBranchBehaviour::multipleBranchIndex);
}

static const Registered<GlobalEvaluateSpeedClip, GlobalEvaluateSpeedTrack, SkipBlockClip, SkipBlockTrack, StoryBranchBehaviour,
                        StoryBranchHandler, StoryBranchClip, StoryBranchTrack>
    registered;

}
