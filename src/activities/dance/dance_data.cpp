/*
 * Tells whether the lists of the dance assets fit together, and names their fields for saving. The
 * checks look at lengths and order alone, not at the numbers in the pose lists, and they must hold
 * before the lists are read by clip.
 */
#include "activities/dance/dance_data.h"

#include "host/object/describe.h"

namespace Draxen::Dancer
{

bool DanceActionData::IsComplete() const
{
    // Two clips need 2 entries in each of the short lists and 2 * 186 = 372 floats in each of the
    // long ones. Longer lists pass, and so does an asset without clips.
    const size_t clips = clipNames.size();
    return std::min({posX.size(), posZ.size(), rot.size()}) >= clips &&
           std::min({startPose.size(), endPose.size(), startVelocity.size(), endVelocity.size()}) >= clips * POSE_FLOATS;
}

bool DanceActionBeatData::IsComplete() const
{
    // Must come first: the span below takes as many ends as there are keys.
    if (indexes.size() < keys.size()) return false;
    const std::span ends(indexes.data(), keys.size());
    // The ends 4, 4, 9 give the first key the values 0 to 3, the second none and the third 4 to 8,
    // so at least 9 values are needed. Without keys there is no first or last end to look at.
    return ends.empty() || (ends.front() >= 0 && std::ranges::is_sorted(ends) && ends.back() <= std::ssize(values));
}

void DanceActionData::Describe(TypeBuilder<DanceActionData>& t)
{
    t.Name("Draxen.Dancer.DanceActionData").Base<DataAsset>();
    t.Saved("posX", &DanceActionData::posX);
    t.Saved("posZ", &DanceActionData::posZ);
    t.Saved("rot", &DanceActionData::rot);
    t.Saved("startPose", &DanceActionData::startPose);
    t.Saved("endPose", &DanceActionData::endPose);
    t.Saved("startVelocity", &DanceActionData::startVelocity);
    t.Saved("endVelocity", &DanceActionData::endVelocity);
    t.Saved("clipNames", &DanceActionData::clipNames);
}

void DanceActionBeatData::Describe(TypeBuilder<DanceActionBeatData>& t)
{
    t.Name("Draxen.Dancer.DanceActionBeatData").Base<DataAsset>();
    t.Saved("keys", &DanceActionBeatData::keys);
    t.Saved("values", &DanceActionBeatData::values);
    t.Saved("indexes", &DanceActionBeatData::indexes);
}

void DanceMusicData::Describe(TypeBuilder<DanceMusicData>& t)
{
    t.Name("Draxen.Dancer.DanceMusicData").Base<DataAsset>();
    t.Saved("keys", &DanceMusicData::keys);
    t.Saved("indexes", &DanceMusicData::indexes);
    t.Saved("values", &DanceMusicData::values);
}

static const Registered<DanceActionData, DanceActionBeatData, DanceMusicData> registered;

}
