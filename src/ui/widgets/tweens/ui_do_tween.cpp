/*
 * Applies one operation to a whole group of tween animations. The group is collected anew on each
 * call, so animations added or enabled since the last one are included.
 */
#include "ui/widgets/tweens/ui_do_tween.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void UIDOTween::Steer(const std::function<void(TweenAnimation&)>& how)
{
    std::vector<Ref<TweenAnimation>> animations;
    // Without the second argument, inactive objects are left out.
    gameObject().Collect(animations);
    for (const Ref<TweenAnimation>& animation : animations) {
        // The null test covers an animation that is destroyed while the loop runs.
        if (animation && animation->enabled()) how(*animation);
    }
}

void UIDOTween::Describe(TypeBuilder<UIDOTween>& t)
{
    t.Name("Host.UI.UIDOTween").Base<Component>();
    t.Method("Complete", &UIDOTween::Complete);
    t.Method("Kill", &UIDOTween::Kill);
    t.Method("Pause", &UIDOTween::Pause);
    t.Method("Play", &UIDOTween::Play);
    t.Method("PlayBackwards", &UIDOTween::PlayBackwards);
    t.Method("PlayForward", &UIDOTween::PlayForward);
    t.Method("Restart", &UIDOTween::Restart);
    t.Method("Rewind", &UIDOTween::Rewind);
    t.Method("TogglePause", &UIDOTween::TogglePause);
}

static const Registered<UIDOTween> registered;

}
