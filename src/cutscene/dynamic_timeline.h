#pragma once

#include "cutscene/loan.h"
#include "entities/names.h"
#include "host/object/callback.h"
#include "host/object/object.h"

#include <unordered_map>

namespace Draxen::Timeline
{

/// A small timeline that the scripts put together at run time: animations, straight moves and callbacks. Times are seconds.
/// Once it plays it lives until it is disposed, whether or not the scripts keep it.
class DynamicTimeline : public Shared
{
public:
    explicit DynamicTimeline(std::string_view name);

    void AddAnimation(float start, float duration, Game::ModelView* modelView, AnimationClip* clip, float clipIn);  // 0: whole
    void AddTransform(float start, float duration, GameObject* target, Vector3 from, Vector3 to, bool faceDirector);
    void AddEventTrack(float start, Callback<void()> callback);
    void RegisterEndAction(Callback<void()> action);

    void Play();
    void StepTo(float time);
    void Dispose();            // the end actions run if it was playing
    static void DisposeAll();  // without their end actions

    static void Describe(TypeBuilder<DynamicTimeline>& t);

private:
    struct Animated {
        Ref<AnimationTrack> track;
        Loan<LocalPlace> place;          // a clip may move its root
        Ref<Game::AnimatorView> driver;  // has let go of its animator meanwhile
        Ref<Game::ModelView> model;
    };

    void OnBodyLeaves(Ref<Game::ModelView> wearer);
    void OnStopped(TimelineDirector&);

    Ref<TimelineDirector> director;
    Ref<TimelineAsset> timeline;
    std::unordered_map<Ref<GameObject>, Animated> animTrackMap;
    std::vector<Callback<void()>> onFinish;
};

}
