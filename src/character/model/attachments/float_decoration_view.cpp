/*
 * Moves a floating decoration after its model, frame by frame. The target is an offset in the
 * space of the model root, measured from the bone by MeasureOffset and then kept, so the bone's
 * own swaying does not shake the decoration. Update measures again once the animations are loaded,
 * when the decoration is lost, and some time after the mount or wings change. Init must run first;
 * without an owner, Update does nothing.
 */
#include "character/model/attachments/float_decoration_view.h"

#include "app/app_facade.h"
#include "app/const/time.h"
#include "app/coroutine_manager.h"
#include "character/model/model_view.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void FloatDecorationView::Init(ModelView* owner, Vector3 offsetFromBone, Transform* bone)
{
    modelView = owner;
    baseOffset = offsetFromBone;
    boneTrans = bone;
    aniInited = false;
    rideState = modelView->isInRide;
    ForceUpdatePosition();
}

bool FloatDecorationView::HasOwner() const
{
    return modelView && modelView->modelRoot && boneTrans;
}

void FloatDecorationView::MeasureOffset()
{
    // A bone at (0, 1.5, 0) in root space with a base offset of (0.2, 0, 0) gives (0.2, 1.5, 0).
    offset = modelView->modelRoot->InverseTransformPoint(boneTrans->position()) + baseOffset;
}

void FloatDecorationView::ForceUpdatePosition()
{
    if (!HasOwner()) return;
    MeasureOffset();
    PutAt(transform(), modelView->modelRoot->TransformPoint(offset));
}

void FloatDecorationView::Update()
{
    if (!HasOwner()) return;
    const Transform& root = *modelView->modelRoot;
    // Init may have measured before the animations were loaded, so the bone is measured once more
    // when they are.
    if (!aniInited && modelView->CheckAniLoaded()) {
        ForceUpdatePosition();
        aniInited = true;
    }
    if (IsLost(transform(), root)) ForceUpdatePosition();
    if (rideState != modelView->isInRide || curHorseAnim != modelView->horseAnim || curWingAnim != modelView->wingAnim)
        AppFacade::coroutineManager->BeginCoroutine(UpdatePos());

    Follow(transform(), {.owner = root,
                         .offset = offset,
                         .horizontalClock = Time::realtimeSinceStartup(),
                         .leastSpeed = minSpeed,
                         .leastVerticalSpeed = verticalMinSpeed,
                         .arrival = 0.1f,
                         .maySnap = false,
                         .isOwnerJumping = false});
}

/// Waits for the rider to take his new pose.
Routine FloatDecorationView::UpdatePos()
{
    co_await GameConst::WAIT_SEC_QUART;
    // The owner may have been cleared or destroyed during the wait.
    if (!HasOwner()) co_return;
    MeasureOffset();
    StartRunning();
    // Noted only after measuring, so these describe the state at the end of the wait, including
    // changes made during it.
    rideState = modelView->isInRide;
    curHorseAnim = modelView->horseAnim;
    curWingAnim = modelView->wingAnim;
}

void FloatDecorationView::Describe(TypeBuilder<FloatDecorationView>& t)
{
    t.Name("Draxen.Game.FloatDecorationView").Base<DZBehaviour>();
    t.Saved("radius", &Follower::radius);
    t.Saved("followDelay", &Follower::followDelay);
    t.Saved("minSpeed", &Follower::minSpeed);
    t.Saved("verticalRadius", &Follower::verticalRadius);
    t.Saved("verticalFollowDelay", &Follower::verticalFollowDelay);
    t.Saved("verticalMinSpeed", &Follower::verticalMinSpeed);
    t.Saved("angularSpeed", &Follower::angularSpeed);
    t.Saved("maxDistance", &Follower::maxDistance);
}

static const Registered<FloatDecorationView> registered;

}
