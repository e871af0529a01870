/*
 * Evaluates a curve, looping or not, and keeps samples of it that can be blended with those of
 * other curves. Both `Cache` and `Mix` stamp the samples with a frame, and `Cache` leaves them
 * alone while the stamp matches, so mixed samples last for the rest of their frame.
 */
#include "render/postprocess/settings/spline.h"

#include "host/object/describe.h"

#include <bit>

namespace Draxen::PostProcessing
{

Spline::Spline(AnimationCurve curve, float zeroValue, bool loop, float range)
    : curve(std::move(curve)), loop(loop), zeroValue(zeroValue), range(range)
{}

void Spline::Cache(int frame) const
{
    if (frame == frameCount) return;
    frameCount = frame;
    if (isSampled && curve == sampledCurve) return;

    if (Loops()) {
        loopingCurve = curve;
        // Puts a copy of each key one range before and one after, so that the curve interpolates
        // across its ends: with a range of 1, a key at 0.9 also stands at -0.1 and 1.9.
        for (CurvePoint key : curve.keys()) {
            const float time = key.time;
            for (const float shift : {-range, range}) {
                key.time = time + shift;
                loopingCurve.AddKey(key);
            }
        }
    }
    // Must follow the loop above, whose result `Evaluate` reads. The last sample is at 127/128,
    // not at 1.
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = Evaluate(static_cast<float>(i) * k_Step);
    sampledCurve = curve;
    isSampled = true;
}

float Spline::Evaluate(float t) const
{
    if (curve.length() == 0) return zeroValue;
    // A looping curve is read from the copy made by `Cache`, which must have run since the last
    // change of `curve`.
    return (Loops() ? loopingCurve : curve).Evaluate(t);
}

void Spline::Mix(const Spline& from, const Spline& to, float t, int frame)
{
    // If `from` is this spline and was already mixed in this frame, its samples are kept, so that
    // blends can build on one another.
    from.Cache(frame);
    to.Cache(frame);
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = Mathx::LerpUnclamped(from.samples[i], to.samples[i], t);
    frameCount = frame;
    // Makes `Cache` sample the curve again in the next frame, even if its keys are unchanged.
    isSampled = false;
}

uint32_t Spline::GetHash() const
{
    uint32_t hash = 17;
    for (const CurvePoint& key : curve.keys()) {
        for (const float part : {key.time, key.value, key.inTangent, key.outTangent})
            hash = hash * 23 + std::bit_cast<uint32_t>(part);
    }
    return hash;
}

void Spline::Describe(TypeBuilder<Spline>& t)
{
    t.Name("Host.PostProcessing.Spline");
    t.Saved("curve", &Spline::curve);
    t.Saved<Access::None>("m_Loop", &Spline::loop);
    t.Saved<Access::None>("m_ZeroValue", &Spline::zeroValue);
    t.Saved<Access::None>("m_Range", &Spline::range);
}

static const Registered<Spline> registered;

}
