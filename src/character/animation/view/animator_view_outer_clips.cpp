/*
 * Passes requests for outer clips, which are named by path and clip instead of by a state, to the
 * playable controller. Without a controller the commands do nothing and the queries return fixed
 * values, so callers need not check first. Starting a clip can be refused by Refuses, while the
 * calls that adjust, stop or query one do not ask it.
 */
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"

namespace Draxen::Game
{

void AnimatorView::PlayOuterAction(std::string_view path, std::string_view clip, bool quitLoop, bool forceLoop, float fadeInTime,
                                   bool force)
{
    // `force` skips the question to Refuses, but not the need for a controller.
    if (playableController && (force || !Refuses(clip)))
        playableController->PlayOuterClip(path, clip, quitLoop, forceLoop, fadeInTime);
}

void AnimatorView::PlayOuterAnimationClip(std::string_view path, std::string_view clip, bool quitLoop, bool forceLoop,
                                          float fadeInTime)
{
    if (playableController && !Refuses(clip))
        playableController->PlayOuterAnimationClip(path, clip, quitLoop, forceLoop, fadeInTime);
}

void AnimatorView::PlayOuterActions(const std::vector<std::string>& paths, const std::vector<std::string>& clips,
                                    bool isKeepLastLoop, float fadeInTime)
{
    // The whole list is accepted or refused at once, not clip by clip.
    if (playableController && !Refuses("")) playableController->PlayOuterClips(paths, clips, isKeepLastLoop, fadeInTime);
}

void AnimatorView::SetOuterActionFade(float fadeTime)
{
    if (playableController) playableController->SetOuterClipFade(fadeTime);
}

void AnimatorView::StopOuterAction()
{
    if (playableController) playableController->StopOuterClip(true);
}

void AnimatorView::JumpOuterFrame(int frameCount)
{
    if (playableController) playableController->JumpOuterCipFrame(frameCount);
}

void AnimatorView::JumpOuterTime(float normalizedTime)
{
    if (playableController) playableController->JumpOuterClipTime(normalizedTime);
}

bool AnimatorView::InOuterAction() const
{
    return playableController && playableController->outerClipPlaying();
}

std::string AnimatorView::GetOuterClipName() const
{
    return playableController ? playableController->getCurOuterAnimationClip() : "";
}

std::string AnimatorView::GetOuterAnimName() const
{
    return playableController ? playableController->GetOuterAnimName() : "";
}

double AnimatorView::GetOuterAnimSpeed() const
{
    return playableController ? playableController->GetOuterAnimSpeed() : 1;
}

int AnimatorView::GetOutClipStatus() const
{
    return playableController ? playableController->GetOutClipStatus() : -1;
}

// Without a controller the frame is 1 while GetOutClipTotalFrame gives 0, so check the total
// before dividing by it.
int AnimatorView::GetOutClipFrame() const
{
    return playableController ? playableController->GetOutClipFrame() : 1;
}

double AnimatorView::GetOutClipTime() const
{
    return playableController ? playableController->GetOutClipTime() : 0;
}

int AnimatorView::GetOutClipTotalFrame() const
{
    return playableController ? playableController->GetOutClipTotalFrame() : 0;
}

// False means only that there is no controller; true says that the request was handed over, not
// that clips have changed. The controller is also told whether the pose is locked at this moment.
bool AnimatorView::ResetReplaceClipInfo(const ReplaceClipInfo* replaceInfo, bool loadAll, bool noResetBake)
{
    if (!playableController) return false;
    playableController->ResetReplaceInfo(replaceInfo, forbidAnim(), loadAll, noResetBake);
    return true;
}

void AnimatorView::ChangeAnimationClip(std::string_view state, std::string_view path, std::string_view clip)
{
    if (playableController) playableController->ChangeAnimationClip(state, path, clip);
}

}
