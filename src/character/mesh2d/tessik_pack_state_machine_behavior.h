#pragma once

#include "core/names.h"
#include "host/animation/animator_controller.h"

namespace Draxen
{

class TessikPackRenderer;

/// Lets a state of an animator choose what the 2D mesh renderer on the same object plays.
class TessikPackStateMachineBehavior : public StateBehaviour
{
public:
    Ref<TessikPackRenderer> pack_renderer;  // set by the renderer
    std::string play_animation_name;        // a composite or an animation
    bool do_blending = false;
    float blend_delta = 0.1f;        // per frame
    bool custom_clip_range = false;  // the animator's "CustomRangeDone" tells when its end is reached
    int custom_start_frame = 0, custom_end_frame = 100;

    void OnEnter(Animator& animator, const PlayingState&, int) override;
    void OnUpdate(Animator& animator, const PlayingState&, int) override;

    static void Describe(TypeBuilder<TessikPackStateMachineBehavior>& t);

private:
    bool HasPlayer() const;
};

}
