#pragma once

namespace Draxen::Game
{

/// Waits for a number of loads that finish in any order. Arrivals are counted, not matched to their requests, so the owner
/// reads the results from the asset cache, which loads at once whatever is still missing.
class ArrivalCounter
{
public:
    /// Call it before the first request: a cached asset arrives within that call.
    void Expect(int count)
    {
        expected = count;
        arrived = 0;
    }
    void Finish() { expected = 0; }
    bool isWaiting() const { return expected > 0; }

    /// Counts one arrival. True for the last one, and for every further one until `Finish`.
    bool Arrive()
    {
        if (arrived < expected) ++arrived;
        return isWaiting() && arrived == expected;
    }

private:
    int expected = 0, arrived = 0;
};

}
