#pragma once

#include "app/logic_update_mono_behaviour_manager.h"
#include "cutscene/names.h"
#include "host/animation/timeline/timeline_tracks.h"

// Components that authors put on the objects of a cutscene.

namespace Draxen::StoryTelling
{

/// Lets an effect's clip set the time of the animation on this object.
class TimelineAnimation : public Component, public TimeControl
{
public:
    Ref<AnimationClip> clip;
    bool played = false;

    static void Copy(GameObject& root);  // adds one to each clip player from there down, up to the first that has no clip

    void OnControlStart() override;
    void SetTime(double time) override;
    void OnControlStop() override { played = false; }

    static void Describe(TypeBuilder<TimelineAnimation>& t);
};

/// Shows an effect where its object drops below a height, and again and again while it stays there.
class TimelineCollisionShowEffect : public Component
{
public:
    Ref<GameObject> showEffectObj;
    float showTime = 0;   // seconds
    float maxHeight = 0;  // in the world

    static void Describe(TypeBuilder<TimelineCollisionShowEffect>& t);

protected:
    void OnEnable() override;
    void Update() override;

private:
    double lastTime = 0;  // the game time until which it shows
};

}

namespace Draxen::Timeline
{

/// Ties its object to another. Where it overrides, the target follows it; elsewhere it follows the target.
class BoneHandler : public Component, public ICommonUpdateComponent
{
public:
    Ref<Transform> target;
    bool overridePosition = false, overrideRotation = false;
    bool overrideScale = false;  // the scale is tied only between siblings

    void CommonUpdate() override {}
    void CommonLateUpdate() override;

    static void Describe(TypeBuilder<BoneHandler>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}
