/*
 * Rates a dance clip as the successor of another, from motion data and beat data kept in two maps
 * by clip name. GetClipScore checks the names, takes the beat share from MotionBeats and, if there
 * is a previous clip, lets Score weigh it with pose, velocity, position and facing. The caller has
 * to set musicBeats first, since without them the beat part is 0.
 */
#include "activities/dance/dance_analyzer.h"

#include "core/game_log.h"
#include "host/maths/mathx.h"
#include "render/shared_assets.h"

#include <numeric>
#include <set>

namespace Draxen::Dancer
{

namespace
{

constexpr char MOTION_DATA_PATH[] = "Data/Dance/motionData1.asset", BEAT_DATA_PATH[] = "Data/Dance/motionData2.asset";
constexpr float WORST_POSE = 5770, WORST_VELOCITY = 811;  // sums of differences that score 0
constexpr float BEAT_TOLERANCE = 0.2f;                    // seconds

// The score falls in a straight line: with a worst of 5770, a sum of 0 gives 100, 2885 gives 50,
// and 5770 or more gives 0. `start` must be at least as long as `end`, whose size alone bounds the
// loop.
float Likeness(std::span<const float> end, std::span<const float> start, float worst)
{
    float sum = 0;
    for (size_t i = 0; i < end.size(); ++i) sum += std::abs(end[i] - start[i]);
    return 100 * Mathx::Clamp01(1 - sum / worst);
}

/// A step back towards the centre earns 10 points for each whole unit that the dancer is away from it.
float ReturnBonus(float position, float step)
{
    const float after = position + step;
    // From 3.5 a step of -1 leads to 2.5, the squares differ by 6, and the bonus is 30. Closer
    // than one unit the bonus is 0, whatever the step.
    return position * position - after * after > 0.2f ? 10 * std::floor(std::abs(position)) : 0;
}

}

static DanceAnalyzer analyzer;

DanceAnalyzer& DanceAnalyzer::Instance()
{
    if (analyzer.inited) return analyzer;
    // They come with the dance's resources, which may be downloaded later.
    const auto motions = SharedAssets::Load<DanceActionData>(MOTION_DATA_PATH);
    const auto beats = SharedAssets::Load<DanceActionBeatData>(BEAT_DATA_PATH);
    // Only Init sets the flag, so while either asset is missing, callers get an analyzer without
    // data and the next call tries again.
    if (motions && beats) analyzer.Init(*motions, *beats);
    // Init has copied what it needs into the maps, so the assets needn't stay loaded.
    SharedAssets::Unload(motions);
    SharedAssets::Unload(beats);
    return analyzer;
}

void DanceAnalyzer::Init(const DanceActionData& motions, const DanceActionBeatData& beats)
{
    // The flag is set before the checks, so data that doesn't fit is reported once and not loaded
    // again by each Instance call.
    inited = true;
    LoadMotions(motions);
    if (!beats.IsComplete()) return GameLog::Error("The indexes of the dance beat data don't fit its keys and values");
    // An index is the end of its key's values and the start of the next key's. Indexes 3 and 5
    // give the first key values 0 to 2 and the second 3 and 4.
    for (size_t i = 0; i < beats.keys.size(); ++i)
        motionBeatData[beats.keys[i]].assign(beats.values.begin() + (i ? beats.indexes[i - 1] : 0),
                                             beats.values.begin() + beats.indexes[i]);
}

void DanceAnalyzer::LoadMotions(const DanceActionData& data)
{
    if (!data.IsComplete()) return GameLog::Error("The dance motion data is too short for its {0} clips", data.clipNames.size());
    for (size_t i = 0; i < data.clipNames.size(); ++i) {
        // The lists are flat, with one pose after another in the order of the clips. The copy has
        // no bounds check of its own and relies on IsComplete above.
        const auto poseIn = [i](const std::vector<float>& list) {
            Pose pose;
            std::copy_n(&list[i * pose.size()], pose.size(), pose.begin());
            return pose;
        };
        motionDict[data.clipNames[i]] = {{data.posX[i], data.posZ[i]}, data.rot[i],
                                         poseIn(data.startPose),       poseIn(data.endPose),
                                         poseIn(data.startVelocity),   poseIn(data.endVelocity)};
    }
}

bool DanceAnalyzer::CheckMotionValid(ClipName clipName) const
{
    // No name counts as valid, because the first clip of a dance has no predecessor.
    if (!clipName || motionDict.contains(*clipName)) return true;
    GameLog::Error("{0} 动作数据缺失", *clipName);
    return false;
}

std::optional<std::vector<float>> DanceAnalyzer::GetClipBeats(ClipName clipName) const
{
    const auto found = clipName ? motionBeatData.find(*clipName) : motionBeatData.end();
    return found == motionBeatData.end() ? std::nullopt : std::optional(found->second);
}

float DanceAnalyzer::GetClipScore(ClipName prevClipName, std::string_view nextClipName, float start, float clipLength,
                                  const Vector4& offset) const
{
    if (!musicBeats) GameLog::Error("Getting score before loading music beats.");
    // From here both names are known to be in motionDict, so the results of find below can be used
    // without a test.
    if (!CheckMotionValid(prevClipName) || !CheckMotionValid(nextClipName)) return 0;
    const float beatScore = MotionBeats(nextClipName, clipLength, start);
    if (!prevClipName) return beatScore;
    return Score(motionDict.find(*prevClipName)->second, motionDict.find(nextClipName)->second, beatScore, {offset.x, offset.z},
                 offset.w);
}

/// The share of the clip's beats that meet an onset of the music, in whole percent.
float DanceAnalyzer::MotionBeats(std::string_view clipName, float clipLength, float start) const
{
    const auto beats = motionBeatData.find(clipName);
    if (!musicBeats || beats == motionBeatData.end() || beats->second.empty()) return 0;
    // Beats that fall on the same moment merge in the set and count once, among the hits as well
    // as in the total.
    std::set<double> times;
    // Beats are stored as fractions of the clip: 0.5 in a clip of 4 seconds that starts at 10
    // falls at 12.
    for (const float fraction : beats->second) times.insert(start + static_cast<double>(clipLength) * fraction);
    const auto hits = std::ranges::count_if(times, [&](double time) {
        return std::ranges::any_of(*musicBeats,
                                   [&](float onset) { return std::abs(onset - static_cast<float>(time)) < BEAT_TOLERANCE; });
    });
    // The division is between integers and drops the rest, so 2 hits of 3 give 66.
    return static_cast<float>(100 * hits / std::ssize(times));
}

float DanceAnalyzer::Score(const MotionClip& previous, const MotionClip& next, float beatScore, Vector2 position,
                           float facing) const
{
    // The small addend keeps the logarithm finite: at distance 0 the score is about 92. It passes
    // 0 near a squared distance of 1000 and is negative beyond.
    const float distanceScore = -10 * std::log((position - next.pos).SquaredLength() / 1000 + 0.0001f);
    // The turn lies from 0 up to 360 without its sign. The last score below makes 100 of 0, 0 of
    // 180 and 50 of 270.
    const float turn = std::abs(std::fmod(next.rot + facing, 360.0f));
    // The order must match scoreWeight, since the two are multiplied pairwise.
    const float scores[] = {
        beatScore,
        Likeness(previous.endPose, next.startPose, WORST_POSE),
        Likeness(previous.endVelocity, next.startVelocity, WORST_VELOCITY),
        ReturnBonus(position.x, next.pos.x) + ReturnBonus(position.y, next.pos.y) + distanceScore,
        std::abs(180 - turn) / 1.8f,
    };
    const float weights = std::accumulate(scoreWeight.begin(), scoreWeight.end(), 0.0f);
    if (weights == 0) return 0;
    const float total = std::inner_product(scoreWeight.begin(), scoreWeight.end(), scores, 0.0f) / weights;
    // The position score has no bounds of its own, so the weighted mean can leave the range and is
    // clamped here.
    return static_cast<float>(Mathx::ToInt(Mathx::Clamp(total, 0, 100)));
}

}
