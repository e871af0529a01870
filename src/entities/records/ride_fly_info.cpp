/*
 * Reads a mount or wings from its own array and, if slot 6 says so, the riders stacked on it from
 * a second array. Both arrays must be filled before Inflate is called. DeepCopy carries such a
 * record over to another holder.
 */
#include "entities/records/ride_fly_info.h"

#include "core/putil.h"
#include "entities/records/slots.h"

namespace Draxen::Entites
{

void RideFlyInfo::Inflate()
{
    const Slots& slots = *Arrays().rideFlyAcc;
    modelId = slots.GetInt(1);
    modelSubId = slots.GetInt(2);
    modelScale = slots.GetFloat(3);
    animator = slots.GetString(4);
    const FlagWord flags{slots.GetInt(5)};
    reverse = flags[0];
    noStartAnim = flags[1];
    isWing = flags[2];
    showInUI = flags[3];
    specialStartAnim = flags[4];
    forbidAnim = flags[5];
    hideOwnerModel = flags[6];
    if (slots.GetBool(6))
        InflateStack();
    else
        stackRideInfo.reset();
}

void RideFlyInfo::InflateStack()
{
    const Slots& slots = *Utility::PUtil::luaArrAccess.As<Slots>();
    const int riders = slots.GetInt(1);
    // With no riders this returns before emplace, so a stack read earlier stays.
    if (riders < 1) return;

    StackRideListInfo& stack = stackRideInfo.emplace();
    stack.inertia = slots.GetFloat(2);
    stack.reboundVelocity = slots.GetFloat(3);
    stack.reboundAcc = slots.GetFloat(4);
    stack.dampingTime = slots.GetFloat(5);
    stack.fps = slots.GetFloat(6);
    stack.direct = slots.GetVector3(7);
    stack.heightInertia = slots.GetFloat(10);
    stack.heigthDumpingTime = slots.GetFloat(11);
    for (int i = 0; i < riders; ++i) {
        // A rider takes eight slots, as the offset fills three: rider 0 has 12 to 19, rider 1
        // starts at 20.
        const int first = 12 + 8 * i;
        stack.infoList.push_back({.modelId = slots.GetInt(first),
                                  .modelSubId = slots.GetInt(first + 1),
                                  .modelScale = slots.GetFloat(first + 2),
                                  .animator = slots.GetString(first + 3),
                                  .offset = slots.GetVector3(first + 4),
                                  .mountBone = slots.GetString(first + 7)});
    }
}

void RideFlyInfo::DeepCopy(Rare<RideFlyInfo>& dest, const Rare<RideFlyInfo>& src)
{
    // Without a stack in src nothing is merged, and dest loses its own stack.
    if (!src || !src->stackRideInfo) {
        dest = src;
        return;
    }
    // The sway must be saved before dest is overwritten below; only infoList then comes from src.
    StackRideListInfo stack = dest && dest->stackRideInfo ? *dest->stackRideInfo : StackRideListInfo();
    stack.infoList = src->stackRideInfo->infoList;
    dest = src;
    dest->stackRideInfo = std::move(stack);
}

}
