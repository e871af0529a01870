#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"

namespace Draxen::Dancer
{

/// How each dance clip begins and ends, and where it leads. All lists go by clip.
class DanceActionData : public DataAsset
{
public:
    static constexpr size_t POSE_FLOATS = 62 * 3;  // of one clip, in each of the four long lists

    std::vector<float> posX, posZ, rot;  // the way and the turn, in degrees, over the whole clip
    std::vector<float> startPose, endPose, startVelocity, endVelocity;
    std::vector<std::string> clipNames;

    bool IsComplete() const;

    static void Describe(TypeBuilder<DanceActionData>& t);
};

/// The beats of each dance clip, as fractions of its play time.
class DanceActionBeatData : public DataAsset
{
public:
    std::vector<std::string> keys;
    std::vector<float> values;  // clip after clip
    std::vector<int> indexes;   // where those of each key end

    bool IsComplete() const;

    static void Describe(TypeBuilder<DanceActionBeatData>& t);
};

/// The onsets of each piece of music, laid out in the same way. Only the scripts read it.
class DanceMusicData : public DataAsset
{
public:
    std::vector<int> keys, indexes;
    std::vector<float> values;

    static void Describe(TypeBuilder<DanceMusicData>& t);
};

}
