/*
 * Chains dance clips on one animation track and grows the curve that turns music time into
 * timeline time along with it. AddClip does this in a fixed order: measure where the last clip
 * ends, place the new one, add its beats, anchor it and close the curve. `curveLength` counts
 * seconds of music, the timeline's duration its own seconds, and the two may drift apart. AddClip
 * uses the director and its track unchecked, so both must exist before it is called.
 */
#include "activities/dance/dance_controller.h"
#include "app/const/services.h"
#include "core/game_log.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/clip_tracks.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/scene/game_object.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"
#include "update/dz_manager.h"

namespace Draxen::Dancer
{

namespace
{

constexpr double INSIDE_CLIP = 0.00001;  // seconds from a clip's edge at which its pose is taken
constexpr double OUT_OF_THE_WAY = 100;   // seconds

// The diagonal gives the size of each component, the differences across it the sign; w is never
// negative. Rounding may push a sum just below zero, hence the max before the root. A quarter turn
// about y has the diagonal 0, 1, 0, which gives y = w = sqrt(2) / 2 and x = z = 0.
Quaternion QuaternionFromMatrix(const Matrix4& m)
{
    const auto part = [](float trace, float sign) { return std::sqrt(std::max(0.0f, 1 + trace)) / 2 * Mathx::Sign(sign); };
    return Quaternion{part(m(0, 0) - m(1, 1) - m(2, 2), m(2, 1) - m(1, 2)), part(-m(0, 0) + m(1, 1) - m(2, 2), m(0, 2) - m(2, 0)),
                      part(-m(0, 0) - m(1, 1) + m(2, 2), m(1, 0) - m(0, 1)), part(m(0, 0) + m(1, 1) + m(2, 2), 1)}
        .Normalized();
}

/// Returns how long it plays. A single frame is stretched over a second.
float CutFrames(TimelineClip& clip, const AnimationClip& animation, int startFrame, int endFrame)
{
    // A negative frame, or a clip without a frame rate, means the whole clip.
    if (startFrame < 0 || endFrame < 0 || !(animation.frameRate > 0)) return animation.length();
    const float from = static_cast<float>(startFrame) / animation.frameRate;
    clip.clipIn = from;
    // Frames 30 to 90 at 30 frames a second start 1 s into the clip and last 2 s.
    if (startFrame != endFrame) return static_cast<float>(endFrame) / animation.frameRate - from;
    clip.timeScale = 1 / animation.frameRate;
    return 1;
}

}

void DanceController::CreateTracks()
{
    animationTrack = timeline->CreateTrack<AnimationTrack>("Animation");
    director->Bind(animationTrack.Get(), targetAnimator.Get());
}

// LoadClip adds an entry for each load, so a clip danced twice is also unloaded twice.
void DanceController::DeleteTracks()
{
    timeline->DeleteTrack(animationTrack.Get());
    for (const Ref<AnimationClip>& clip : std::exchange(loadedClips, {})) SharedAssets::Unload(clip);
    lastClip = nullptr;
}

void DanceController::ClearTrack()
{
    if (!director) return;
    DeleteTracks();
    danceCurve = {};
    curveLength = 0;
    offsetList.clear();
    CreateTracks();
    // Only now is the new track there and bound to the animator.
    director->RebuildGraph();
}

// A clip made for the physique wins over the common one: for physique 2, "spin" is sought in
// DanceAnimations/2 first, then in DanceAnimations itself.
Ref<AnimationClip> DanceController::LoadClip(const std::string& clipName)
{
    std::string path = Format("DanceAnimations/{0}/{1}.anim", physique, clipName);
    if (!Manager::ResourcesManager::IsAssetExists(path)) path = "DanceAnimations/" + clipName + ".anim";
    if (const auto clip = SharedAssets::Load<AnimationClip>(path)) {
        // Only what places the dancer can be anchored, also a dance on the spot.
        if (!clip->tracks().hasRootMotion) clip->SetCurve("", "Host.Animator", "rootPosition.x", {{0, 0}});
        return loadedClips.emplace_back(clip);
    }
    Update::DzManager::Instance().OnFuncResMissing(GameConst::FuncType::Dancer);
    GameLog::Warn("Clip not found {0}", clipName);
    return nullptr;
}

void DanceController::AddClip(const std::string& clipName, float clipLength, float lerpLength, const LuaTable* beatInfo,
                              int startFrame, int endFrame)
{
    // Thrown before anything has changed. A negative end frame passes, as it stands for the whole
    // clip.
    if (!std::isfinite(clipLength) || !std::isfinite(lerpLength) || (endFrame >= 0 && endFrame < startFrame))
        throw std::invalid_argument("The dance clip " + clipName + " has no valid length");

    // Read before the last clip is lengthened. If that one ended at 4 and the fade takes 0.5, it
    // now ends at 4.5, and the new clip starts at 4.5 - 0.5 = 4, the old end of the timeline.
    const auto timelineStart = static_cast<float>(director->duration());
    Matrix4 previousEnd = Matrix4::Identity;
    if (lastClip) {
        lastClip->duration += lerpLength;  // it goes on while the new one fades in
        previousEnd = PlaceAt(lastClip->end() - lerpLength - INSIDE_CLIP);
    }
    // AddStraightKey draws its line from the key before, so the curve needs a first one.
    if (danceCurve.length() == 0) danceCurve.AddKey(CurvePoint{0, 0});

    const Ref<AnimationClip> animation = LoadClip(clipName);
    if (!animation) return;
    const Ref<TimelineClip> clip = animationTrack->CreateClip<AnimationClipAsset>();
    clip->asset.As<AnimationClipAsset>()->clip = animation;
    clip->start = lastClip ? lastClip->end() - lerpLength : 0;
    const float timelineLength = CutFrames(*clip, *animation, startFrame, endFrame);
    clip->duration = timelineLength;

    // A clip of 2 s given 3 s of music makes the curve climb by 2 over 3 s, so it is danced at two
    // thirds of its speed.
    const float playLength = clipLength < 0 ? timelineLength : clipLength;
    // Beats count from the clip's start in the music, so they are added before `curveLength` moves
    // on.
    if (beatInfo) AddBeats(*beatInfo, playLength, timelineStart, timelineLength);
    curveLength += playLength;

    if (lastClip) Anchor(*clip, previousEnd, lerpLength);
    // By now Anchor has given the clip its final place and blend. It needed `lastClip` to be the
    // previous clip, which is why that changes last.
    director->RenewTrack(*animationTrack);
    AddStraightKey(curveLength, static_cast<float>(timeline->duration()));
    lastClip = clip;
}

void DanceController::AddBeats(const LuaTable& beatInfo, float playLength, float timelineStart, float timelineLength)
{
    for (const auto& [key, value] : beatInfo.ToDictTable()) {
        // Entries that are no tables are skipped, and a missing number counts as 0. With 10 s of
        // music so far, a play length of 4, and a clip that starts at 8 and lasts 2, the pair
        // (0.5, 0.25) sets a key at 12 with the value 8.5.
        const auto beat = value.OrDefault<Held<LuaTable>>();
        if (!beat) continue;
        const float when = beat->Get(1, 0.0f), reached = beat->Get(2, 0.0f);
        // The sum is not finite if either number is not, so one test serves both.
        if (std::isfinite(when + reached))
            AddStraightKey(curveLength + playLength * when, timelineStart + timelineLength * reached);
    }
}

/// The curve runs straight from the key before it. A time that has a key keeps that one.
void DanceController::AddStraightKey(float playTime, float timelineTime)
{
    const int index = danceCurve.AddKey(CurvePoint{playTime, timelineTime});
    if (index < 1) return;
    // These are copies; MoveKey writes them back. From (0, 0) to (3, 2) both tangents become 2/3.
    CurvePoint before = danceCurve[index - 1], added = danceCurve[index];
    before.outTangent = added.inTangent = (added.value - before.value) / (added.time - before.time);
    danceCurve.MoveKey(index - 1, before);
    danceCurve.MoveKey(index, added);
}

/// Shifts and turns the clip so that it begins in the pose in which the last one ends, and lets the two cross-fade.
void DanceController::Anchor(TimelineClip& clip, const Matrix4& previousEnd, float lerpLength)
{
    // The two clips overlap from here on. The last one is moved away for a moment so that the new
    // clip's start is measured without it.
    const double lastStart = std::exchange(lastClip->start, lastClip->start + OUT_OF_THE_WAY);
    const Matrix4 fromOwnStart = PlaceAt(clip.start + INSIDE_CLIP).Inverse(), offset = TrackOffset();
    lastClip->start = lastStart;

    AnimationClipAsset& asset = *clip.asset.As<AnimationClipAsset>();
    // PlaceAt includes the track's offset, which is taken out on both sides to leave the anchor in
    // the track's own space. If the last clip ends at x = 3 and the new one by itself starts at x
    // = 1, without any turn, the anchor is x = 2. The height is dropped, so it cannot add up from
    // clip to clip.
    const Matrix4 anchor =
        offset.Inverse() * previousEnd * fromOwnStart * offset * Matrix4::Placement(asset.position, asset.rotation, Vector3::One);
    asset.position = {anchor(0, 3), 0, anchor(2, 3)};
    asset.rotation = QuaternionFromMatrix(anchor);
    offsetList.push_back(asset.position);
    clip.blendIn = lastClip->blendOut = lerpLength;
}

/// Where the dance has led by that time. A stand-in takes the steps: the dancer may be seen.
Matrix4 DanceController::PlaceAt(double time) const
{
    const auto standIn = GameObject::Create("StandIn");
    // With a director and an animator of its own, the time and pose of the real dancer stay
    // untouched.
    const auto steps = standIn->AddComponent<TimelineDirector>();
    steps->asset = timeline;
    steps->Bind(animationTrack.Get(), standIn->AddComponent<Animator>().Get());
    steps->SetTime(std::clamp(time, 0.0, timeline->duration()));
    steps->Evaluate();
    const Matrix4 reached = standIn->transform().localToWorld();
    DestroyNow(standIn.Get());
    return reached;
}

Matrix4 DanceController::TrackOffset() const
{
    return Matrix4::Placement(animationTrack->offsetPosition, animationTrack->offsetRotation, Vector3::One);
}

Vector4 DanceController::EvaluateOffset(float time)
{
    const Matrix4 offset = TrackOffset().Inverse() * PlaceAt(time).Inverse() * PlaceAt(0) * TrackOffset();
    return {offset(0, 3), 0, offset(2, 3), QuaternionFromMatrix(offset).EulerAngles().y};
}

}
