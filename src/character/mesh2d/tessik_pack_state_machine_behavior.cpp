/*
 * Steers the renderer's player from an animator state. Entering the state starts a composite or a
 * single clip, optionally from a given frame; each update then compares the play time with the end
 * of that range and reports it through an animator flag. It relies on the renderer to have
 * introduced itself, and does nothing while there is no player.
 */
#include "character/mesh2d/tessik_pack_state_machine_behavior.h"

#include "character/mesh2d/tessik_pack_renderer.h"
#include "host/animation/animator.h"
#include "host/animation/name_hash.h"
#include "host/object/describe.h"

namespace Draxen
{

static const int32_t CustomRangeDone = NameHash("CustomRangeDone");

bool TessikPackStateMachineBehavior::HasPlayer() const
{
    return pack_renderer && pack_renderer->pack_player;
}

void TessikPackStateMachineBehavior::OnEnter(Animator& animator, const PlayingState&, int)
{
    if (!HasPlayer()) return;
    const auto* composites = pack_renderer->composites();
    // A composite wins over a clip of the same name. The flag is written on every entry, so a
    // state with a plain clip also leaves composite mode. Blending and the custom range apply to
    // plain clips only.
    pack_renderer->use_composite_clips = composites && composites->hasCompositeName(play_animation_name);
    if (pack_renderer->use_composite_clips) {
        pack_renderer->setCompositeActiveClip(play_animation_name);
        return;
    }

    auto& player = *pack_renderer->pack_player;
    // Blending to the clip that is already active lets it run on, while the other branch restarts
    // it. Both ignore an unknown name.
    if (do_blending)
        player.blendToAnimation(play_animation_name, blend_delta);
    else
        player.setActiveAnimation(play_animation_name);

    // For an unknown name the former clip is still active, and the time below would be set on that
    // one.
    if (custom_clip_range && player.data().animClipMap().Contains(play_animation_name)) {
        // Comes before `setRunTime`, which uses it to fit the time into the clip.
        player.isLooping = false;
        player.setRunTime(static_cast<float>(custom_start_frame));
        // Clears what an earlier run through a range may have left set.
        animator.SetBool(CustomRangeDone, false);
    }
}

void TessikPackStateMachineBehavior::OnUpdate(Animator& animator, const PlayingState&, int)
{
    if (!custom_clip_range || custom_start_frame >= custom_end_frame || !HasPlayer()) return;
    // A step can jump over the end frame, so equality wouldn't do: from 99, a step of 2 reaches
    // 101 and passes an end of 100.
    if (pack_renderer->pack_player->getRunTime() >= static_cast<float>(custom_end_frame)) animator.SetBool(CustomRangeDone, true);
}

// `pack_renderer` isn't saved, as the renderer sets it in `InitRenderer`.
void TessikPackStateMachineBehavior::Describe(TypeBuilder<TessikPackStateMachineBehavior>& t)
{
    t.Name("TessikPackStateMachineBehavior").Base<StateBehaviour>();
    t.Saved<Access::None>("play_animation_name", &TessikPackStateMachineBehavior::play_animation_name);
    t.Saved<Access::None>("do_blending", &TessikPackStateMachineBehavior::do_blending);
    t.Saved<Access::None>("blend_delta", &TessikPackStateMachineBehavior::blend_delta);
    t.Saved<Access::None>("custom_clip_range", &TessikPackStateMachineBehavior::custom_clip_range);
    t.Saved<Access::None>("custom_start_frame", &TessikPackStateMachineBehavior::custom_start_frame);
    t.Saved<Access::None>("custom_end_frame", &TessikPackStateMachineBehavior::custom_end_frame);
}

static const Registered<TessikPackStateMachineBehavior> registered;

}
