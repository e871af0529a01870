/*
 * Assembles a timeline on a director object of its own, plays it, and puts the animated characters
 * back afterwards. The `Add` methods create tracks and clips, `Play` enters the timeline in
 * `played`, and the director's `stopped` event runs the end actions. `animTrackMap` remembers for
 * each animated object what has to be returned, either when its body is unloaded or in `Dispose`.
 * Adding, playing and stepping need the director and the asset, so they have to come before
 * `Dispose`.
 */
#include "cutscene/dynamic_timeline.h"

#include "character/animation/view/animator_view.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/guarded.h"
#include "cutscene/tracks/event_tracks.h"
#include "cutscene/tracks/transform_track.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/scene/scenes.h"

namespace Draxen::Timeline
{

/// Keeps timelines alive from `Play` to `Dispose`.
static auto& played = *new std::vector<Held<DynamicTimeline>>;

/// It may play already.
template <class Asset>
static Asset& AddClip(TimelineDirector& director, TimelineTrack& track, double start, double duration, double clipIn = 0)
{
    director.RenewTrack(track);
    const Ref<TimelineClip> clip = track.CreateClip<Asset>();
    clip->start = start;
    clip->duration = duration;
    clip->clipIn = clipIn;
    return *clip->asset.As<Asset>();
}

DynamicTimeline::DynamicTimeline(std::string_view name) : timeline(New<TimelineAsset>())
{
    const Ref<GameObject> object = GameObject::Create(name);
    Scenes::KeepAcrossLoads(object.Get());
    director = object->AddComponent<TimelineDirector>();
    director->playOnStart = false;
    director->asset = timeline;
    director->stopped.Add(this, &DynamicTimeline::OnStopped);
}

void DynamicTimeline::AddAnimation(float start, float duration, Game::ModelView* modelView, AnimationClip* clip, float clipIn)
{
    const Ref<Animator> animator = modelView ? modelView->animator() : nullptr;
    if (!animator || !clip) return;

    GameObject& target = animator->gameObject();
    // One entry per animator object: a second animation for the same character finds its track
    // here and only adds a clip to it.
    auto& [track, place, driver, model] = animTrackMap[&target];
    model = modelView;
    if (const auto view = modelView->animatorView(); Game::AnimatorView::IsPresent(view.Get())) {
        // Remembered because `Dispose` hands the animator back to this view. A later call that
        // finds no view present leaves the first one in place.
        driver = view;
        view->OnDestroy();
    }
    if (!track) {
        // Read before the track is bound, while the object still stands where the game has put it.
        place.Borrow(&target.transform());
        track = timeline->CreateTrack<AnimationTrack>(target.name);
        director->Bind(track.Get(), &target);
        modelView->physiqueModel->eventSkeletonUnload.Add(this, &DynamicTimeline::OnBodyLeaves, Ref(modelView));
    }
    AddClip<AnimationClipAsset>(*director, *track, start, duration != 0 ? duration : clip->length(), clipIn).clip = clip;
}

/// The next person may wear it.
void DynamicTimeline::OnBodyLeaves(Ref<Game::ModelView> wearer)
{
    const auto left = std::ranges::find_if(animTrackMap, [&](const auto& entry) { return entry.second.model == wearer; });
    if (left == animTrackMap.end()) return;
    // The director is already null when the body leaves during `Dispose`. Erasing the entry below
    // keeps `Dispose` from returning an animator to a model that no longer wears this body.
    if (director) director->Bind(left->second.track.Get(), nullptr);
    left->second.place.GiveBack();
    animTrackMap.erase(left);
}

void DynamicTimeline::AddTransform(float start, float duration, GameObject* target, Vector3 from, Vector3 to, bool faceDirector)
{
    if (!target) return;
    const float shown = std::max(duration, 0.2f);  // longer than any frame, or none might meet it
    TransformClip& move = AddClip<TransformClip>(*director, *timeline->CreateTrack<TransformTrack>("trans"), start, shown);
    move.target = &target->transform();
    move.from = from;
    move.to = to;
    move.faceDirector = faceDirector;
    // The move keeps the duration that was asked for: 0.05 gives a clip of 0.2 seconds but a
    // length of 0.05, while 3 gives 3 for both.
    move.start = start;
    move.length = duration;
    const auto wearer = target->InParents<Game::ModelView>();
    const Ref<Transform> body = wearer ? wearer->skeletonView->skeletonRoot : nullptr;
    // Only a target inside the wearer's skeleton goes away with the body, so only then does the
    // move have to let go of it.
    if (body && move.target->IsChildOf(*body)) wearer->physiqueModel->eventSkeletonUnload.Add(&move, &TransformClip::LetGo);
}

void DynamicTimeline::AddEventTrack(float start, Callback<void()> callback)
{
    if (!callback) return;
    AddClip<EventClip>(*director, *timeline->CreateTrack<EventTrack>("event"), start, 1).prototype.func = std::move(callback);
}

void DynamicTimeline::RegisterEndAction(Callback<void()> action)
{
    if (std::find(onFinish.begin(), onFinish.end(), action) == onFinish.end()) onFinish.push_back(std::move(action));
}

void DynamicTimeline::OnStopped(TimelineDirector&)
{
    // Runs over a copy, since an action may register another or dispose the timeline. One that is
    // added meanwhile waits for the next stop.
    for (const Callback<void()>& action : std::vector(onFinish)) Guarded("DynamicTimeline: ", action);
}

void DynamicTimeline::Play()
{
    director->SetTime(0);
    const Held<DynamicTimeline> self = this;
    // Listed before the director starts, so that a `Dispose` from within `Play` finds the entry to
    // remove. `self` keeps the object alive until `Play` returns even then.
    if (std::find(played.begin(), played.end(), self) == played.end()) played.push_back(self);
    director->Play();
}

void DynamicTimeline::StepTo(float time)
{
    Seek(*director, time);
    director->DeferEvaluate();
}

void DynamicTimeline::Dispose()
{
    // The field is emptied first, so a nested call from an end action skips this block. `Stop`
    // comes before `Clear` because the end actions hang on the `stopped` event.
    if (const Ref<TimelineDirector> leaving = std::exchange(director, nullptr)) {
        leaving->Stop();
        leaving->stopped.Clear();
        DestroyLater(&leaving->gameObject());
    }
    if (const Ref<TimelineAsset> leaving = std::exchange(timeline, nullptr)) {
        for (const Ref<TimelineTrack>& track : std::vector(leaving->rootTracks)) leaving->DeleteTrack(track.Get());
        DestroyLater(leaving.Get());
    }
    for (auto& [target, animated] : std::exchange(animTrackMap, {})) {
        // The object may have ended meanwhile; then only its loan is closed. Without a driver
        // there is no view to return the animator to.
        const Ref<Animator> animator = target ? target->GetComponent<Animator>() : nullptr;
        animated.place.GiveBack();
        if (!animator || !animated.driver) continue;
        animated.driver->TakeBack(animator.Get());
        if (animated.model) animated.model->PutBack();
        animator->Advance(0);  // in the frame in which he returns
    }
    // Comes last, because the list may have the last hold on this object.
    std::erase(played, Held<DynamicTimeline>(this));
}

void DynamicTimeline::DisposeAll()
{
    // A copy, since each `Dispose` erases from `played`. The actions are cleared first, or
    // stopping would run them.
    for (const Held<DynamicTimeline>& timeline : std::vector(played)) {
        timeline->onFinish.clear();
        timeline->Dispose();
    }
}

void DynamicTimeline::Describe(TypeBuilder<DynamicTimeline>& t)
{
    // The scripts call the methods by these strings. `DisposeAll` isn't among them.
    t.Name("Draxen.Timeline.DynamicTimeline").Base<Shared>();
    t.Constructor<std::string_view>();
    t.Method("RegisterEndAction", &DynamicTimeline::RegisterEndAction);
    t.Method("Play", &DynamicTimeline::Play);
    t.Method("StepTo", &DynamicTimeline::StepTo);
    t.Method("AddAnimation", &DynamicTimeline::AddAnimation);
    t.Method("AddTransform", &DynamicTimeline::AddTransform);
    t.Method("AddEventTrack", &DynamicTimeline::AddEventTrack);
    t.Method("Dispose", &DynamicTimeline::Dispose);
}

static const Registered<DynamicTimeline> registered;

}
