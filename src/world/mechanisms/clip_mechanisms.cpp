/*
 * Plays and poses animation clips when an event brings a new state. Each mechanism collects its
 * clip players in Init, and its DoEvent picks the clip, the pose and whatever effects or sounds go
 * with it. Two of them also rely on Update: the looping one to go from a transition into its loop,
 * the adjustable one to halt its clip at the wanted point. Where objects, players, effects and
 * sounds are kept in parallel lists, the state is the index into them.
 */
#include "world/mechanisms/clip_mechanisms.h"

#include "audio/studio_event_emitter.h"
#include "core/game_log.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "world/mechanisms/mechanism_helpers.h"

#include <algorithm>

namespace Draxen::Game
{

using Audio::StudioEventEmitter;

// A missing target or one without the child gives an empty span, so the loops of the callers
// simply don't run.
static std::span<Transform* const> SoundNodesOf(const Ref<Transform>& target)
{
    const Ref<Transform> node = target ? target->Find("Audios") : nullptr;
    return node ? node->children() : std::span<Transform* const>();
}

static float ClipLength(const ClipPlayer& player)
{
    return player.defaultClip ? player.defaultClip->length() : 0;
}

static void SetSpeed(ClipPlayer& player, float speed)
{
    for (ClipState& state : player.states()) state.speed = speed;
}

// Holds the pose at a share of the default clip's length: 0.25 of a clip of 4 seconds sets the
// time to 1. The time has to be set before Sample, which applies it. The speed stays 0 afterwards,
// so whoever wants the clip to run again must call SetSpeed.
static void FreezeAt(ClipPlayer& player, float normalizedTime)
{
    player.Play();
    for (ClipState& state : player.states()) state.time = normalizedTime * ClipLength(player);
    player.Sample();
    SetSpeed(player, 0);
}

void DungeonAniMechanism::Init()
{
    if (target) ani = target->gameObject().GetComponent<ClipPlayer>();
    for (const Transform* node : SoundNodesOf(target)) {
        if (const auto emitter = node->gameObject().GetComponent<StudioEventEmitter>())
            audios.push_back(emitter);
        else
            GameLog::Warn("机关Audios节点存在未添加音频脚本的节点 {0}", target->name());
    }
}

void DungeonAniMechanism::DoEvent(int state, LuaTable*, bool)
{
    if (!target) return WarnOfMissingTarget();
    if (state == 2) {
        if (ani) ani->Play();
        for (const Ref<StudioEventEmitter>& emitter : audios) {
            if (emitter) emitter->Play();
        }
    } else {
        StopAt(ani.Get(), state < 2 ? ClipEnd::First : ClipEnd::Last);
    }
    // In state 2 all effects show, above it only those with remainFx, and below it none.
    for (const FxConfig& fx : fxConfigIns) Show(fx.fxPrefab, state == 2 || (state > 2 && fx.remainFx));
}

void DungeonMultiAniMechanism::Init()
{
    // Each child adds an entry even if it has no emitter, which keeps the places in step with the
    // states.
    for (const Transform* node : SoundNodesOf(target)) node->gameObject().Collect(audios.emplace_back());
    anis = TakeClipPlayers(goList);
    ClearState();
}

void DungeonMultiAniMechanism::ClearState()
{
    HideAll(goList);
    HideAll(fxList);
}

void DungeonMultiAniMechanism::DoEvent(int state, LuaTable*, bool isInit)
{
    if (state < 0) return ClearState();
    if (!CheckState(*this, goList, state)) return;

    ShowOnly(goList, state);
    // The player of the new state is stopped as well, so an event that repeats the state starts
    // its clip over.
    for (const Ref<ClipPlayer>& player : anis) {
        if (player) player->Stop();
    }
    if (const Ref<ClipPlayer> player = anis.at(static_cast<size_t>(state))) {
        // At init the clip counts as already played, so its last pose shows; otherwise it is put
        // back to the first pose and played from there.
        StopAt(player.Get(), isInit ? ClipEnd::Last : ClipEnd::First);
        if (!isInit) player->Play();
    }
    ShowOnly(fxList, state);
    PlayAudio(state);
}

void DungeonMultiAniMechanism::PlayAudio(int state)
{
    for (size_t i = 0; i < audios.size(); ++i) {
        for (const Ref<StudioEventEmitter>& emitter : audios[i]) {
            if (!emitter) continue;
            // A state beyond the end of the list matches no entry, so all sounds stop.
            if (std::cmp_equal(i, state))
                emitter->Play();
            else
                emitter->Stop();
        }
    }
}

void DungeonLoopAniMechanism::Init()
{
    if (target) anim = TakeClipPlayer(&target->gameObject());
    if (!anim) return;
    // ChangeState hides only the effect of the state it leaves, so all of them have to be hidden
    // once at the start.
    for (const StateInfo& info : stateList) Show(info.effect, false);
    ChangeState(RestingState());
}

void DungeonLoopAniMechanism::DoEvent(int state, LuaTable*, bool isInit)
{
    // Outside init only the goal is noted here. Update brings the object there through the
    // transitions.
    isExited = state == 1;
    if (isInit) ChangeState(RestingState());
}

void DungeonLoopAniMechanism::ChangeState(LoopState state)
{
    const auto next = std::ranges::find(stateList, state, &StateInfo::state);
    // Without a player or an entry for the state nothing changes, and entering the current state
    // again doesn't restart its clip.
    if (!anim || next == stateList.end() || (curState && curState->state == state)) return;
    if (curState) Show(curState->effect, false);
    curState = *next;
    Show(curState->effect, true);
    anim->Play(curState->clipName);
}

void DungeonLoopAniMechanism::Update()
{
    if (!curState || !anim) return;
    const LoopState state = curState->state;
    const bool isLoop = state == LoopState::RISED_LOOP || state == LoopState::FALLEN_LOOP;
    // A loop is left once it isn't the resting state any more, a transition once its clip has
    // ended. The states follow in a ring, 1 to 2, 2 to 3, 3 to 4 and 4 to 1. If isExited becomes
    // true in state 2, the next update enters 3, and the end of that clip enters 4, where it
    // rests. A goal that changes during a transition waits until the transition is over.
    if (isLoop ? state != RestingState() : !anim->IsPlaying(curState->clipName))
        ChangeState(static_cast<LoopState>(static_cast<int>(state) % 4 + 1));
}

void DungeonReentrantMechanism::Init()
{
    if (!target) return;
    ani = TakeClipPlayer(&target->gameObject());
    // The initial curState of -1 differs from 1, so this call gets past the check for repeats and
    // shows the first pose.
    DoEvent(1, nullptr, true);
}

void DungeonReentrantMechanism::DoEvent(int state, LuaTable*, bool isInit)
{
    // The state is stored even if there is no player. A repeated state returns here and leaves a
    // running clip alone.
    if (std::exchange(curState, state) == state || !ani) return;
    if (isInit) return StopAt(ani.Get(), state == 1 ? ClipEnd::First : ClipEnd::Last);
    if (state != 1 && state != 2) return;

    const bool opens = state == 2;
    SetSpeed(*ani, opens ? 1 : -1);
    // A clip that is still running has just been given its new direction and goes on from where it
    // is. Only a player at rest needs a starting point: the beginning when it runs forwards, the
    // end when backwards.
    if (ani->IsPlaying()) return;
    for (ClipState& clip : ani->states()) clip.time = opens ? 0 : clip.length();
    ani->Play();
}

void AdjustableSpeedAniMechanism::Init()
{
    anis = TakeClipPlayers(goList);
    HideAll(goList);
}

void AdjustableSpeedAniMechanism::DoEvent(int state, LuaTable* param, bool isInit)
{
    if (!CheckState(*this, goList, state)) return;
    const bool isSameState = std::exchange(targetState, state) == state;
    targetAnim = nullptr;
    curSpeed = 1;
    ShowOnly(goList, state);
    if (state < 0) return;

    const Ref<ClipPlayer> shown = anis.at(static_cast<size_t>(state));
    for (const Ref<ClipPlayer>& other : anis) {
        if (!other || other == shown) continue;
        if (isInit) FreezeAt(*other, 0);
        // Also outside init the other clips are halted, though they keep the pose they have.
        SetSpeed(*other, 0);
    }
    if (!shown) return;
    // Must be read before the next line overwrites it. In an unchanged state the clip sets out
    // from the previous goal, whether it was reached or not: after 0.3, an event with 0.7 starts
    // at 0.3. A new state starts at 0.
    const float from = isSameState ? targetNormalizedTime : 0;
    targetNormalizedTime = EventParams(param).Float("framePercent");
    if (isInit)
        FreezeAt(*shown, targetNormalizedTime);
    else
        DriveTo(*shown, from, param);
}

void AdjustableSpeedAniMechanism::DriveTo(ClipPlayer& player, float from, const LuaTable* param)
{
    targetAnim = &player;
    FreezeAt(player, from);
    if (const float frame = EventParams(param).Float("framePercent", -1); frame != -1) {
        // Seconds of clip to cover per second of time. From 0.25 to 0.75 of a clip of 4 seconds
        // within 2 seconds gives 0.5 * 4 / 2 = 1. An earlier goal gives a negative speed, which
        // runs the clip backwards.
        curSpeed = (frame - GetAnimCurNormalizedTime()) * ClipLength(player) / EventParams(param).Float("speedUpdateDuration", 1);
        // A duration of 0 divides to infinity, or to NaN if there is no way to go either. The clip
        // then jumps to the goal and holds.
        if (!std::isfinite(curSpeed)) {  // within no time
            curSpeed = 0;
            FreezeAt(player, frame);
        }
    }
    SetSpeed(player, curSpeed);
}

// Needs a targetAnim. The first clip state speaks for all, and a player without any counts as
// being at 0.
float AdjustableSpeedAniMechanism::GetAnimCurNormalizedTime() const
{
    return targetAnim->states().empty() ? 0 : targetAnim->states().front().normalizedTime();
}

bool AdjustableSpeedAniMechanism::CheckAnimPassTargetFrame() const
{
    const float now = GetAnimCurNormalizedTime();
    if (!targetAnim->IsPlaying() && (curSpeed != 0 || now == targetNormalizedTime))
        return now != targetNormalizedTime;  // a long frame may have ended it
    // Forwards the goal 0.75 is passed at 0.76, backwards the goal 0.25 at 0.24.
    return curSpeed >= 0 ? now >= targetNormalizedTime : now <= targetNormalizedTime;
}

void AdjustableSpeedAniMechanism::Update()
{
    // Brings an overshoot back to the goal exactly. curSpeed keeps its value here although the
    // clip is halted, so later updates still judge by the same direction. A goal of 0 isn't held
    // by this.
    if (targetAnim && targetNormalizedTime > 0 && CheckAnimPassTargetFrame()) FreezeAt(*targetAnim, targetNormalizedTime);
}

void FxConfig::Describe(TypeBuilder<FxConfig>& t)
{
    t.Name("Draxen.Game.FxConfig");
    t.Saved("fxPrefab", &FxConfig::fxPrefab);
    t.Saved("remainFx", &FxConfig::remainFx);
}

void DungeonAniMechanism::Describe(TypeBuilder<DungeonAniMechanism>& t)
{
    t.Name("Draxen.Game.DungeonAniMechanism").Base<DungeonMechanism>();
    t.Saved("target", &DungeonAniMechanism::target);
    t.Saved("fxConfigIns", &DungeonAniMechanism::fxConfigIns);
}

void DungeonMultiAniMechanism::Describe(TypeBuilder<DungeonMultiAniMechanism>& t)
{
    t.Name("Draxen.Game.DungeonMultiAniMechanism").Base<DungeonMechanism>();
    t.Saved("target", &DungeonMultiAniMechanism::target);
    t.Saved("goList", &DungeonMultiAniMechanism::goList);
    t.Saved("fxList", &DungeonMultiAniMechanism::fxList);
}

void DungeonLoopAniMechanism::StateInfo::Describe(TypeBuilder<StateInfo>& t)
{
    t.Name("Draxen.Game.DungeonLoopAniMechanism.StateInfo");
    t.Saved("state", &StateInfo::state);
    t.Saved("clipName", &StateInfo::clipName);
    t.Saved("effect", &StateInfo::effect);
}

// Only the set-up is listed. The player, the goal and the current state come from Init and
// DoEvent.
void DungeonLoopAniMechanism::Describe(TypeBuilder<DungeonLoopAniMechanism>& t)
{
    t.Name("Draxen.Game.DungeonLoopAniMechanism").Base<DungeonMechanism>();
    t.Saved("target", &DungeonLoopAniMechanism::target);
    t.Saved("stateList", &DungeonLoopAniMechanism::stateList);
}

void DungeonReentrantMechanism::Describe(TypeBuilder<DungeonReentrantMechanism>& t)
{
    t.Name("Draxen.Game.DungeonReentrantMechanism").Base<DungeonMechanism>();
    t.Saved("target", &DungeonReentrantMechanism::target);
}

void AdjustableSpeedAniMechanism::Describe(TypeBuilder<AdjustableSpeedAniMechanism>& t)
{
    t.Name("Draxen.Game.AdjustableSpeedAniMechanism").Base<DungeonMechanism>();
    t.Saved("goList", &AdjustableSpeedAniMechanism::goList);
}

// FxConfig and StateInfo aren't mechanisms, but the saved lists fxConfigIns and stateList consist
// of them.
static const Registered<FxConfig, DungeonAniMechanism, DungeonMultiAniMechanism, DungeonLoopAniMechanism::StateInfo,
                        DungeonLoopAniMechanism, DungeonReentrantMechanism, AdjustableSpeedAniMechanism>
    registered;

}
