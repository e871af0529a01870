/*
 * Plays clips on an object and those below it, several at once by weight. UpdateAll gives a turn
 * to the enabled players that are playing: Progress moves the clocks and weights of their states,
 * passes events, writes the summed pose and then starts what is queued. A state's clock counts
 * seconds and isn't wrapped, so looping is left to the clip. Play, CrossFade and PlayQueued change
 * states and the queue but write no pose; that follows in the player's next turn.
 */
#include "host/animation/clip_player.h"

#include "host/animation/animation_clip.h"
#include "host/animation/animation_order.h"
#include "host/animation/clip_events.h"
#include "host/animation/clip_tracks.h"
#include "host/animation/pose_layout.h"
#include "host/animation/pose_sum.h"
#include "host/object/describe.h"
#include "host/object/lent.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <limits>

namespace host
{

float ClipState::length() const
{
    return clip ? clip->length() : 0;
}

void ClipPlayer::OnEnable()
{
    all.push_back(this);
    if (playAutomatically && !IsPlaying()) Play();
}

void ClipPlayer::OnDisable()
{
    std::erase(all, this);
}

// ---- the list

std::span<ClipState> ClipPlayer::states()
{
    for (ClipState& state : states_) {
        if (state.name.empty() && state.clip) state.name = state.clip->name;  // content needn't repeat it
    }
    const auto isDefault = [this](const ClipState& state) { return state.clip == defaultClip; };
    // Adding the default clip may move the list, so pointers to states taken earlier no longer
    // hold.
    if (defaultClip && std::none_of(states_.begin(), states_.end(), isDefault)) AddClip(defaultClip.Get(), defaultClip->name);
    return states_;
}

ClipState* ClipPlayer::State(std::string_view name)
{
    for (ClipState& state : states()) {
        if (state.name == name) return &state;
    }
    return nullptr;
}

void ClipPlayer::AddClip(AnimationClip* clip, std::string_view name)
{
    if (!clip) return;
    const auto same = std::find_if(states_.begin(), states_.end(), [name](const ClipState& state) { return state.name == name; });
    ClipState& state = same == states_.end() ? states_.emplace_back() : *same;
    // A state of the same name starts from scratch, losing its time and weight.
    state = ClipState();
    state.name = name;
    state.clip = clip;
}

void ClipPlayer::RemoveClip(std::string_view name)
{
    std::erase_if(states_, [name](const ClipState& state) { return state.name == name; });
}

// ---- playing

bool ClipPlayer::Play()
{
    for (const ClipState& state : states()) {
        if (defaultClip && state.clip == defaultClip) return Play(state.name);
    }
    return false;
}

bool ClipPlayer::Play(std::string_view name)
{
    ClipState* const wanted = State(name);
    // Failure leaves the queue and whatever is playing untouched.
    if (!wanted || !wanted->clip) return false;
    queued.clear();
    for (ClipState& state : states_) {
        // The wanted one is spared, so a state that is already playing goes on from its time.
        if (&state != wanted && state.enabled) state.Stop();
    }
    wanted->enabled = true;
    wanted->weight = 1;
    wanted->fade = 0;
    return true;
}

void ClipPlayer::CrossFade(std::string_view name, float seconds)
{
    ClipState* const wanted = State(name);
    if (!wanted || !wanted->clip) return;
    if (seconds <= 0 || !IsPlaying()) {
        Play(name);
        return;
    }
    queued.clear();
    for (ClipState& state : states_) {
        // Fades are weight per second: from 0.5 over half a second gives -1. This marks the wanted
        // state too, whose fade is set again below.
        if (state.enabled) state.fade = -state.weight / seconds;
    }
    // One that is still fading out keeps its weight and turns back from there: at 0.25, over half
    // a second, it gains 1.5 per second.
    if (!wanted->enabled) wanted->weight = 0;
    wanted->enabled = true;
    wanted->fade = (1 - wanted->weight) / seconds;
}

void ClipPlayer::PlayQueued(std::string_view name, QueueMode mode)
{
    if (mode == QueueMode::CompleteOthers && IsPlaying()) {
        queued.emplace_back(name);
        return;
    }
    // A state that runs backwards begins at its end.
    if (ClipState* const state = State(name)) state->time = state->speed < 0 ? state->length() : 0;
    Play(name);
}

void ClipPlayer::Stop()
{
    queued.clear();
    for (ClipState& state : states_) state.Stop();
}

bool ClipPlayer::IsPlaying() const
{
    return std::any_of(states_.begin(), states_.end(), [](const ClipState& state) { return state.enabled; });
}

bool ClipPlayer::IsPlaying(std::string_view name) const
{
    return std::any_of(states_.begin(), states_.end(), [name](const ClipState& s) { return s.enabled && s.name == name; });
}

// ---- each frame

void ClipPlayer::UpdateAll()
{
    static std::vector<Ref<ClipPlayer>>& turns = *new std::vector<Ref<ClipPlayer>>;
    turns.clear();
    // Copied first, as a player that gets disabled during a turn removes itself from the list.
    for (ClipPlayer* player : all) {
        if (player->IsPlaying()) turns.push_back(player);
    }
    for (const Ref<ClipPlayer>& player : turns) {  // what one writes may end another
        if (player && player->IsActiveAndEnabled()) player->Progress(Time::deltaTime);
    }
}

/// False once it has come to its end.
bool ClipPlayer::Advance(ClipState& state, float deltaTime)
{
    if (state.fade != 0) {
        state.weight = Mathx::Clamp01(state.weight + state.fade * deltaTime);
        if (state.weight <= 0) return false;
        if (state.weight >= 1) state.fade = 0;
    }
    const AnimationClip* const clip = state.clip.Get();
    if (!clip) return false;
    const double before = state.time, length = clip->length();
    state.time += state.speed * deltaTime;
    // PingPong and ClampForever don't end by themselves, so they stay enabled until stopped or
    // faded out.
    const bool goesOn = clip->Loops() || clip->wrapMode == WrapMode::PingPong || clip->wrapMode == WrapMode::ClampForever;
    const bool ends = !goesOn && ((state.speed > 0 && state.time >= length) || (state.speed < 0 && state.time <= 0));
    // the events that stand at its end are passed too
    const double to = ends ? std::copysign(std::numeric_limits<double>::infinity(), state.speed) : state.time;
    // At 1.75 seconds of a 2 second clip, a step of 0.25 lands exactly on 2. VisitEvents leaves
    // out events at the far time, so one at 2 would be lost; an infinite far time takes it in.
    // That works because a clip that ends here has no loops to run through.
    ClipEvents::Pass(*clip, before, to, gameObject());
    // Back within the clip, so that Sample shows its very end, or its beginning when it ran
    // backwards.
    if (ends) state.time = std::clamp(state.time, 0.0, length);
    return !ends;
}

void ClipPlayer::Progress(float deltaTime)
{
    // A hidden player stands still: its clocks don't move and no events pass.
    if (IsHidden()) return;
    // Ended states are only marked here, since Sample skips disabled ones and the final pose would
    // be missing.
    for (ClipState& state : states_) state.hasEnded = state.enabled && !Advance(state, deltaTime);
    Sample();
    for (ClipState& state : states_) {
        if (std::exchange(state.hasEnded, false)) state.Stop();
    }
    if (IsPlaying() || queued.empty()) return;
    // PlayQueued leads to Play, which clears the queue, so the rest is set aside and put back: of
    // A, B and C, A starts while B and C wait.
    std::vector<std::string> left = std::exchange(queued, {});
    PlayQueued(left.front(), QueueMode::PlayNow);
    left.erase(left.begin());
    queued = std::move(left);
}

void ClipPlayer::Sample()
{
    if (!pose) pose.Bind(gameObject());
    const std::shared_ptr<PoseLayout> layout = pose.sharedLayout();
    const Lent<PoseSum> sum;
    sum->Clear(layout->slots().size());
    for (const ClipState& state : states_) {
        const AnimationClip* const clip = state.enabled && state.weight > 0 ? state.clip.Get() : nullptr;
        if (!clip) continue;
        const RootPlace root = clip->tracks().hasRootMotion ? clip->RootAt(state.time) : RootPlace();
        layout->AddClip(*sum, *clip, state.time, state.weight, root);
    }
    pose.keepsRest = true;
    pose.Write(*sum, 1, true);
}

bool ClipPlayer::IsHidden()
{
    if (culling == ClipCulling::AlwaysAnimate) return false;
    // Kept once found; while there are none, each call looks again.
    if (renderers.empty()) gameObject().Collect(renderers, true);
    return !renderers.empty() &&
           std::none_of(renderers.begin(), renderers.end(), [](const Ref<Renderer>& r) { return r && r->isVisible(); });
}

void ClipState::Describe(TypeBuilder<ClipState>& t)
{
    t.Name("Host.ClipState");
    t.Saved("name", &ClipState::name);
    t.Saved("clip", &ClipState::clip);
    t.Saved("speed", &ClipState::speed);
}

void ClipPlayer::Describe(TypeBuilder<ClipPlayer>& t)
{
    t.Name("Host.ClipPlayer").Base<Component>();
    t.Saved("defaultClip", &ClipPlayer::defaultClip);
    t.Saved("playAutomatically", &ClipPlayer::playAutomatically);
    t.Saved("culling", &ClipPlayer::culling);
    t.Saved<Access::None>("clips", &ClipPlayer::states_);
    t.Method("Play", Overload<bool()>(&ClipPlayer::Play));
    t.Method("Play", Overload<bool(std::string_view)>(&ClipPlayer::Play));
    t.Method("CrossFade", &ClipPlayer::CrossFade, {Value::Of(0.3f)});
    t.Method("Stop", &ClipPlayer::Stop);
    t.Method<Access::None>("OnShelved", &ClipPlayer::Stop);
    t.Method("IsPlaying", Overload<bool()>(&ClipPlayer::IsPlaying));
    t.Method("IsPlaying", Overload<bool(std::string_view)>(&ClipPlayer::IsPlaying));
}

static const Registered<ClipState, ClipPlayer> registered;

// The earliest of the turns, so controllers, graphs and directors write over these poses.
static const int clipPlayersHook = FrameLoop::AddHook(FramePoint::Animation, AnimationOrder::ClipPlayers, &ClipPlayer::UpdateAll);

}
