#pragma once

#include "cutscene/loan.h"
#include "entities/names.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/maths/curve.h"
#include "host/maths/values.h"
#include "host/object/callback.h"

namespace Draxen
{
class LuaTable;
}
namespace Draxen::GUIs
{
class UIAvatar;
}

namespace Draxen::Dancer
{

class DanceRibbonOffsetController;

/// Makes one character dance a chain of clips in time with the music. Each clip is anchored where the one before it ends, so
/// the model wanders away from its root; collider, effects and camera follow it. Play time is that of the music, and
/// `danceCurve` turns it into the timeline's.
class DanceController : public Shared
{
public:
    // Without a model or an animator the controller is returned destroyed.
    static Held<DanceController> Create(uint32_t entId);
    static Held<DanceController> Create(GUIs::UIAvatar* avatar, bool cameraFollow);
    DanceController();
    ~DanceController() override;
    void Destroy();

    // ---- Building
    /// Appends the clip, or the frames given, for `clipLength` seconds of music; negative numbers mean all of it at its own
    /// speed. Each pair in `beatInfo` says what fraction of the clip (second) is reached at what fraction of that time (first).
    void AddClip(const std::string& clipName, float clipLength, float lerpLength, const LuaTable* beatInfo, int startFrame,
                 int endFrame);
    void ClearTrack();
    Vector4 EvaluateOffset(float time);  // (x, 0, z, yaw): the dance's start as seen from its pose at that time of the timeline

    // ---- Playing
    void StartLoadTrack();
    void EndLoadTrack();
    void Play();
    void Pause();
    void Stop();
    void Seek(float time) { playedTime = time; }
    void CommonUpdate(float deltaTime);

    bool isPlaying() const;
    double duration() const { return curveLength; }
    Ref<Transform> modelTransform() const { return targetTransform; }
    void RegistEventTrackProxy(LuaTable* proxy);

    uint32_t bindEntityId = 0;  // 0 for an avatar of the interface
    int physique = 0;           // chooses the folder of the clips
    bool isPaused = false, isDestroyed = false;
    double playedTime = 0;
    Ref<Game::ModelView> modelView;
    std::vector<Vector3> offsetList;  // the anchor of each clip after the first
    Held<LuaTable> eventTrackProxy;   // kept for the scripts
    Callback<void()> stopCallback;    // the dance has ended by itself
    Callback<void()> actionPlay, actionPause, actionStop;
    Callback<void(float timelineTime)> actionUpdate;

    static void Describe(TypeBuilder<DanceController>& t);

private:
    // Setting up
    bool TakeModel(Ref<Game::ModelView> model);  // false when it has no animator
    void CreateDirector(GameObject& owner);
    void CreateOrigin(Transform* modelRoot);
    void CopyCollider(Entites::Entity& entity);
    void OnSkeletonLoaded();

    // Building
    void CreateTracks();
    void DeleteTracks();
    Ref<AnimationClip> LoadClip(const std::string& clipName);
    void AddBeats(const LuaTable& beatInfo, float playLength, float timelineStart, float timelineLength);
    void AddStraightKey(float playTime, float timelineTime);
    void Anchor(TimelineClip& clip, const Matrix4& previousEnd, float lerpLength);
    Matrix4 PlaceAt(double time) const;
    Matrix4 TrackOffset() const;

    // Playing
    void FollowModel();
    void LeaveDance();
    void FollowGround(float deltaTime);
    void EndPlayback();
    void ResetDynamicSimulation();
    void SetRibbonsActive(bool active);

    Ref<TimelineDirector> director;
    Ref<TimelineAsset> timeline;
    Ref<AnimationTrack> animationTrack;
    Ref<TimelineClip> lastClip;
    std::vector<Ref<AnimationClip>> loadedClips;
    AnimationCurve danceCurve;
    float curveLength = 0;
    bool playingLastFrame = false;  // we have started the director, and neither paused nor stopped it

    Ref<Animator> targetAnimator;
    Ref<Game::AnimatorView> drivenView;  // the one that was told that a timeline animates the model
    Ref<Transform> targetTransform;      // the animator's own, which root motion moves
    Timeline::Loan<Timeline::LocalPlace> place;
    Ref<Transform> dancerOrigin;  // follows it
    Ref<Game::EffectGenerator> targetGenerator;
    Ref<Camera> followingCamera;
    Vector3 cameraOffset;  // from the model
    Held<DanceRibbonOffsetController> ribbonOffsetController;
};

}
