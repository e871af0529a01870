#pragma once

#include "activities/dance/dance_data.h"
#include "host/maths/vectors.h"
#include "host/object/name_map.h"

#include <array>
#include <optional>

namespace Draxen::Dancer
{

/// Scores from 0 to 100 how well one dance clip follows another at a moment of the music.
class DanceAnalyzer
{
public:
    using ClipName = std::optional<std::string_view>;

    static DanceAnalyzer& Instance();  // with the game's data; it stays with the process
    /// Data whose lists don't fit together is left out, with an error.
    void Init(const DanceActionData& motions, const DanceActionBeatData& beats);

    /// `start` and `clipLength` are seconds of the music, `offset` the dancer's (x, y, z, yaw). Without a previous clip only the
    /// beats count.
    float GetClipScore(ClipName prevClipName, std::string_view nextClipName, float start, float clipLength,
                       const Vector4& offset) const;
    std::optional<std::vector<float>> GetClipBeats(ClipName clipName) const;
    bool CheckMotionValid(ClipName clipName) const;

    std::array<float, 5> scoreWeight{0.2f, 0.2f, 0.2f, 0.2f, 0.2f};  // of beats, pose, velocity, position and facing
    std::optional<std::vector<float>> musicBeats;                    // the onsets of the music, in seconds

private:
    using Pose = std::array<float, DanceActionData::POSE_FLOATS>;
    struct MotionClip {
        Vector2 pos;  // along x and z
        float rot = 0;
        Pose startPose, endPose, startVelocity, endVelocity;
    };

    void LoadMotions(const DanceActionData& data);
    float Score(const MotionClip& previous, const MotionClip& next, float beatScore, Vector2 position, float facing) const;
    float MotionBeats(std::string_view clipName, float clipLength, float start) const;

    bool inited = false;
    NameMap<MotionClip> motionDict;
    NameMap<std::vector<float>> motionBeatData;
};

}
