#pragma once

namespace Draxen::Utility
{

/// Lets the game load as fast as the device can for a while.
class AsyncLoadConfig
{
public:
    static void SpeedUp();
    static void Restore();  // the limits from before

private:
    int backgroundLoadingPriority = 0;
    int streamAsyncLimit = 0, bundleAsyncLimit = 0, assetAsyncLimit = 0;
    bool instantiateMultiFrame = false;
    bool isSpedUp = false;  // the others are still to be put back

    static AsyncLoadConfig bkup;
};

}
