/*
 * Follows a closed curve through points by an offset measured in length. GetSectionInfo turns an
 * offset into a section and a share of it, which the spline functions take as their parameter. A
 * tick adds the way moved, handles the end of the path and stores the new place. The section
 * lengths and their total are saved data that has to match the points, as they are not measured
 * here.
 */
#include "world/boids/trajectory_path.h"

#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Utility
{

void TrajectoryPath::OnEnable()
{
    // Plays even if it is to pause at once, so that the offset stands at the start.
    Play();
    if (!playOnEnable) Pause();
}

void TrajectoryPath::Play()
{
    // Going backwards starts at the far end. The sum may exceed the total length; UpdateTick
    // recognises exactly this value.
    current_.offset = moveSpeed < 0 ? pathStart + pathLength() : pathStart;
    isPlaying_ = true;
}

void TrajectoryPath::Update()
{
    tickPassed += Time::deltaTime;
    if (tickPassed >= tickInterval()) UpdateTick(std::exchange(tickPassed, 0.0f));
}

void TrajectoryPath::UpdateTick(float deltaTime)
{
    if (!isPlaying_ || sectionLength.empty()) return;

    // The end of the whole loop is also its start: a follower sent backwards from there has all of it ahead.
    const bool isAtEnd = current_.offset == pathStart + pathLength();
    // Counts from the start of the path, not of the loop: with a start at 80 on a loop of 100,
    // offset 10 is 30 along.
    float progress = isAtEnd ? pathLength() : Mathx::Repeat(current_.offset - pathStart, totalLength);
    progress += GetMoveDelta(deltaTime);
    if (progress < 0 || progress >= pathLength()) {
        // Raised before the offset changes, so listeners still see the old place. On a looping
        // path of 50, a progress of 52 then becomes 2 and one of -2 becomes 48.
        onPathEnd.Raise();
        if (loop) {
            progress = Mathx::Repeat(progress, pathLength());
        } else {
            isPlaying_ = false;
            progress = Mathx::Clamp(progress, 0, pathLength());
        }
    }
    current_ = GetSectionInfo(progress + pathStart);
}

float TrajectoryPath::pathLength()
{
    if (!partialPath) return totalLength;
    // Zero means not calculated yet. It can't be a result on a loop that has a length, because
    // equal ends give the whole loop.
    if (pathLength_ == 0) pathLength_ = GetRangeLength(pathStart, pathEnd);
    return pathLength_;
}

float TrajectoryPath::GetRangeLength(float l, float r) const
{
    l = Mathx::Repeat(l, totalLength);
    r = Mathx::Repeat(r, totalLength);
    // On a loop of 100, from 20 to 70 is 50, from 70 to 20 is also 50, and from 20 to 20 is 100.
    // The zones of BoidsTrace rely on this.
    return l < r ? r - l : r + (totalLength - l);
}

Vector3 TrajectoryPath::operator[](int index) const
{
    if (points.empty()) throw std::out_of_range("the path has no points");
    // The remainder keeps the sign of the index, so negatives are shifted: of 5 points, -1 is
    // number 4 and 6 is number 1.
    const int place = index % Count();
    return points[static_cast<size_t>(place < 0 ? place + Count() : place)];
}

SectionInfo TrajectoryPath::GetSectionInfo(float t) const
{
    t = Mathx::Repeat(t, totalLength);
    float rest = t;
    for (size_t i = 0; i < sectionLength.size(); ++i) {
        // With sections of 10 and 20, offset 15 is 5 into section 1, a share of 0.25. A section of
        // no length is never chosen, which also avoids dividing by zero.
        if (rest < sectionLength[i]) return {t, static_cast<int>(i), rest, rest / sectionLength[i]};
        rest -= sectionLength[i];
    }
    return {t, 0, rest, rest / sectionLength.at(0)};  // rounding at the very end
}

// Narrows down every section in turn and keeps the nearest end seen. Each step leaves two thirds,
// so about 18 steps reach a thousandth. This takes the distance to have one low point within a
// section; with several it may settle on a lesser one.
SectionInfo TrajectoryPath::GetSectionInfo(Vector3 point) const
{
    float best = Mathx::Infinity, bestAmount = 0;
    int bestSection = 0;
    for (int section = 0; section < Count(); ++section) {
        const auto distance = [&](float amount) { return (EvaluatePosition(section, amount) - point).SquaredLength(); };
        float low = 0, high = 1;
        float atLow = distance(low), atHigh = distance(high);
        while (high - low > 0.001f) {  // drops a third at the farther end
            const bool isLowNearer = atLow < atHigh;
            if (const float nearer = isLowNearer ? atLow : atHigh; nearer < best) {
                best = nearer;
                bestSection = section;
                bestAmount = isLowNearer ? low : high;
            }
            if (isLowNearer) {
                high = (2 * high + low) / 3;
                atHigh = distance(high);
            } else {
                low = (high + 2 * low) / 3;
                atLow = distance(low);
            }
        }
    }

    const size_t section = static_cast<size_t>(bestSection);
    // Turns the share back into a length, the reverse of the lookup by offset.
    const float inside = bestAmount * sectionLength.at(section);
    float before = 0;
    for (size_t i = 0; i < section; ++i) before += sectionLength[i];
    return {before + inside, bestSection, inside, bestAmount};
}

Vector3 TrajectoryPath::EvaluatePosition(float t) const
{
    const SectionInfo place = GetSectionInfo(t);
    return EvaluatePosition(place.sectionId, place.sectionAmount);
}

Vector3 TrajectoryPath::EvaluatePosition(int sectionId, float sectionAmount) const
{
    const TrajectoryPath& path = *this;
    // The section runs between the middle two points, and the outer two shape its bend. Indices
    // wrap, so section 0 takes the last point as its predecessor.
    return EvaluatePosition(path[sectionId - 1], path[sectionId], path[sectionId + 1], path[sectionId + 2], sectionAmount);
}

Vector3 TrajectoryPath::EvaluateTangent(int sectionId, float amount) const
{
    const TrajectoryPath& path = *this;
    return EvaluateTangent(path[sectionId - 1], path[sectionId], path[sectionId + 1], path[sectionId + 2], amount);
}

// A Catmull-Rom spline: it gives v2 at 0 and v3 at 1, and the weights add up to 1 for any t, so
// moving all points moves the curve with them.
Vector3 TrajectoryPath::EvaluatePosition(Vector3 v1, Vector3 v2, Vector3 v3, Vector3 v4, float t)
{
    const float t2 = t * t, t3 = t2 * t;
    return v1 * (-0.5f * t + t2 - 0.5f * t3) + v2 * (1 - 2.5f * t2 + 1.5f * t3) + v3 * (0.5f * t + 2 * t2 - 1.5f * t3) +
           v4 * (-0.5f * t2 + 0.5f * t3);
}

// The derivative of the position by t, so its length varies and callers who want a direction
// normalise it. It is (v3 - v1) / 2 at 0 and (v4 - v2) / 2 at 1, which makes adjoining sections
// meet without a kink.
Vector3 TrajectoryPath::EvaluateTangent(Vector3 v1, Vector3 v2, Vector3 v3, Vector3 v4, float t)
{
    const float t2 = t * t;
    return v1 * (-0.5f + 2 * t - 1.5f * t2) + v2 * (-5 * t + 4.5f * t2) + v3 * (0.5f + 4 * t - 4.5f * t2) + v4 * (-t + 1.5f * t2);
}

void TrajectoryPath::Describe(TypeBuilder<TrajectoryPath>& t)
{
    t.Name("Draxen.Utility.TrajectoryPath").Base<Component>();
    t.Saved("points", &TrajectoryPath::points);
    t.Saved("sectionLength", &TrajectoryPath::sectionLength);
    t.Saved("totalLength", &TrajectoryPath::totalLength);
    t.Saved("moveSpeed", &TrajectoryPath::moveSpeed);
    t.Saved("partialPath", &TrajectoryPath::partialPath);
    t.Saved("pathStart", &TrajectoryPath::pathStart);
    t.Saved("pathEnd", &TrajectoryPath::pathEnd);
    t.Saved("playOnEnable", &TrajectoryPath::playOnEnable);
    t.Saved("loop", &TrajectoryPath::loop);
}

static const Registered<TrajectoryPath> registered;

}
