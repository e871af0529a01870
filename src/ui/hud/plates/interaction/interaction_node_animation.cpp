/*
 * Plays the changes between the interaction states and sets the poses in which the parts rest.
 * PlayAni starts the clips of the near icon, the items and the name; CheckInteractionAniEnd must
 * be called from then on, as it puts icon and items to rest when their time is up.
 * interactiveCount is what is on offer and curShowingInteractiveCount what is on the screen;
 * SampleAllInteractive brings the second to the first.
 */
#include "host/scene/time.h"
#include "ui/hud/plates/interaction/interaction_node.h"

namespace Draxen::TopLogos
{

using enum InteractionState;

void InteractionNode::SetNearVisible(bool shown) const
{
    nearNode->visible = shown;
    UpdateScale();
}

void InteractionNode::ShowItems(InteractiveNode& node, bool shown) const
{
    node.visible = shown;
    node.SetEnableCollider(shown);
    UpdateScale();
}

// ---- Animated changes

void InteractionNode::PlayAni(InteractionState state, InteractionState prev)
{
    curState = state;
    if (nearNode) PlayNearAni(prev);
    // Switches to the node for the new count before that is animated. At a count of 0 the old
    // items are kept, as PlayInteractiveAni still has to play them out.
    if (!interactiveAni.isPlaying && interactiveCount > 0) SampleAllInteractive(false);
    PlayInteractiveAni(prev);
    if (!interactiveAni.isPlaying) SampleAllInteractive(false);
    PlayNameAni(prev);
}

void InteractionNode::PlayNearAni(InteractionState prev)
{
    SetNearVisible(true);
    nearAni = {};
    nearNode->SetEnableCollider(curState == Near);
    if (curState == Interactive) {
        // A single item replaces the icon without a transition.
        if (curShowingInteractiveCount == 1)
            SetNearVisible(false);
        else if (prev == Far || prev == Near)
            nearAni.Play(nearNode->toInteractiveClip);
    } else if (curState == Far && prev == Near) {
        nearAni.Play(nearNode->hideClip);
    } else if (curState == Near && (prev == Interactive || prev == Far)) {
        nearAni.Play(prev == Far ? nearNode->showClip : nearNode->fromInteractiveClip);
    } else {
        SampleNear();
    }
}

void InteractionNode::PlayInteractiveAni(InteractionState prev)
{
    InteractiveNode* const node = NodeFor(curShowingInteractiveCount);
    if (!node) return;
    // Items on their way out can't be touched.
    node->SetEnableCollider(curState == Interactive);
    if (curState == Interactive) {
        ShowItems(*node, true);
        interactiveAni.Play(node->fromNearClip);
    } else if (prev == Interactive) {
        interactiveAni.Play(curState == Far || curState == Near ? node->toNearClip : node->hideClip);
    }
}

/// The name rises above the items, except above a single one, which shows the name itself.
void InteractionNode::PlayNameAni(InteractionState prev) const
{
    const bool isSingle = curShowingInteractiveCount == 1;
    if (curState == InteractiveName) {
        // Above two or three items the name is already raised, so coming from there it doesn't
        // rise again.
        if (prev != InteractiveName && (prev != Interactive || isSingle)) nameClip.Play();
    } else if (curState != Interactive) {
        nameClip.StopAtStart();
    } else if (isSingle) {
        if (!forceHideItem) nameClip.StopAtStart();
    } else if (prev != InteractiveName && prev != Interactive) {
        nameClip.Play();
    }
}

bool InteractionNode::Running::TakeEnd()
{
    return endTime <= Time::time && std::exchange(isPlaying, false);
}

void InteractionNode::CheckInteractionAniEnd()
{
    // Forced because the counts can be equal although the state has changed: two items that have
    // played out after a change to Near must still be hidden.
    if (interactiveAni.TakeEnd()) SampleAllInteractive(true);
    if (nearAni.TakeEnd()) SampleNear();
}

// ---- Poses without animation

void InteractionNode::InitSample()
{
    interactiveAni.isPlaying = false;
    SampleAllInteractive(true);
}

void InteractionNode::SampleNear() const
{
    if (!nearNode) return;
    nearNode->SetEnableCollider(curState == Near);
    if (curState == Far) return nearNode->hideClip.StopAtEnd();
    if (curState == Near) return nearNode->showClip.StopAtEnd();
    nearNode->toInteractiveClip.StopAtEnd();
    SetNearVisible(false);
}

void InteractionNode::SamepleInteractive(int count) const
{
    if (interactiveAni.isPlaying) return;
    // NodeFor gives null for a count whose node isn't loaded, so RefreshInteractive loads it
    // first.
    InteractiveNode& node = *NodeFor(count);
    node.fromNearClip.StopAtEnd();
    ShowItems(node, curShowingInteractiveCount == count && curState == Interactive);
}

void InteractionNode::SampleAllInteractive(bool force)
{
    if (!force && interactiveCount == curShowingInteractiveCount) return;
    for (int count = 1; count <= TopLogoConst::INTERACTIVE_MAX_COUNT; ++count) {
        InteractiveNode* const node = NodeFor(count);
        if (!node) continue;
        // From one item to three, this hides the node for one and shows that for three.
        ShowItems(*node, count == interactiveCount && curState == Interactive);
        if (node->visible) node->fromNearClip.PoseEnd();
    }
    curShowingInteractiveCount = interactiveCount;
    // Reads curShowingInteractiveCount, so it has to follow the assignment.
    ForceSampleAnimation();
}

void InteractionNode::ForceSampleAnimation() const
{
    const bool isAboveItems = curState == InteractiveName || (curState == Interactive && curShowingInteractiveCount != 1);
    // While the items are hidden by force, the name is raised in every state but None.
    const bool isRaised = forceHideItem ? curState != None : isAboveItems;
    isRaised ? nameClip.StopAtEnd() : nameClip.StopAtStart();
}

}
