/*
 * Chooses the last clip at full weight and sets the face to the moment that clip's time stands
 * for. A face component is taken by TakeFaceOf, marked as in the cutscene by Sample, and given up
 * by Release. Sample and Release ask whether the player still shows what was loaded here, so that
 * Release does not put to rest a face that another has taken over.
 */
#include "cutscene/tracks/character/face_mixer.h"

#include "character/model/model_view.h"

namespace Draxen::Timeline
{

float FaceMixer::LoopedTime(float time, float length, float loopOffset)
{
    if (loopOffset < 0 && length > 0) return std::fmod(time, length);
    if (loopOffset <= 0 || time <= length) return time;
    // For length 10 and offset 4, time 17 gives 4 + 7 mod 6 = 5. Equal values would divide by
    // zero, so the end is held.
    return loopOffset == length ? length : loopOffset + std::fmod(time - length, length - loopOffset);
}

Ref<FacialAnimation::FacialAnimationPlayer> FaceMixer::player() const
{
    return component ? component->GetPlayer(FacialAnimation::MaskType::All) : nullptr;
}

bool FaceMixer::isOwn() const
{
    const auto face = player();
    return face && face->data() == data && !face->isPlaying();
}

void FaceMixer::TakeFaceOf(Game::ModelView& view)
{
    view.CreateFacialAnimationComponent();
    if (component == view.facialAnimationComponent) return;
    Release();
    component = view.facialAnimationComponent;
}

void FaceMixer::Sample(Playable node)
{
    const auto face = player();
    if (!face) return;
    if (!std::exchange(component->isInCutscene, true) && !isOwn()) face->Rest();  // the game's last animation is over
    component->SetMask(FacialAnimation::MaskType::All);  // a clip for a part of the face may have left its own mask
    int chosen = -1;
    for (const auto& input : Inputs<FaceBehaviour>(node)) {
        if (input.weight >= 1) chosen = input.index;
    }
    const bool isNew = std::exchange(playedIndex, chosen) != chosen;
    if (chosen < 0) {
        if (isNew && isOwn()) face->SampleAnimation(0);  // another track may move it
        return;
    }

    const Playable input = node.Input(chosen);
    FaceBehaviour& clip = *input.Behaviour<FaceBehaviour>();
    // Also loads again when another track has put its own animation on the player.
    if (std::exchange(clip.isRenewed, false) || isNew || !isOwn()) {
        clip.Load(*face);
        data = face->data();
    }
    face->SampleAnimation(LoopedTime(static_cast<float>(input.time()), face->animLength(), clip.face().loopOffset));
}

void FaceMixer::Release()
{
    Undo();
    if (isOwn()) player()->Rest();
    component = nullptr;
}

}
