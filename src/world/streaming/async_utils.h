#pragma once

namespace Draxen::JobStream
{

class AssetLod;

/// Gets a variant its instance: loads the template unless it is at hand, and has it copied into the scene.
class AsyncUtils
{
public:
    static void LoadAssetAsync(AssetLod& lod);   // either step may end within the call
    static void CancelAsyncLoad(AssetLod* lod);  // nothing for null, or when nothing is on its way
};

}
