/*
 * Builds the pack's loader on the first request and hands out the same shared one until the state
 * is reset.
 */
#include "character/mesh2d/tessik_pack_asset.h"

#include "host/device/log.h"
#include "host/object/data_asset.h"
#include "host/object/describe.h"

namespace Draxen
{

using TessikPackModule::TessikPackLoader;

std::shared_ptr<TessikPackLoader> TessikPackAsset::GetTessikPackLoader()
{
    if (HasNoValidAsset()) {
        Log::Write(LogType::Error, "Input TessikPack file not set for TessikPackAsset: " + name());
        // Also drops a loader built from an earlier file, so that the return below gives null.
        ResetState();
    } else if (!packData) {
        // If the constructor throws, packData stays null and the dirty flag is untouched, so the
        // next request tries again.
        packData = std::make_shared<TessikPackLoader>(tessikPackBytes->bytes(), load_multicore);
        is_dirty = true;
    }
    return packData;
}

void TessikPackAsset::ResetState()
{
    tessikPackBytes = nullptr;
    // Gives up only this share; whoever still holds the loader keeps it alive.
    packData.reset();
    is_dirty = false;
}

void TessikPackAsset::Describe(TypeBuilder<TessikPackAsset>& t)
{
    t.Name("TessikPackAsset").Base<Component>();
    t.Saved<Access::None>("tessikPackBytes", &TessikPackAsset::tessikPackBytes);
    t.Saved<Access::None>("load_multicore", &TessikPackAsset::load_multicore);
}

void TessikPackSplitAnimAsset::Describe(TypeBuilder<TessikPackSplitAnimAsset>& t)
{
    t.Name("TessikPackSplitAnimAsset").Base<Component>();
    t.Saved<Access::None>("tessikPackSplitAnimBytes", &TessikPackSplitAnimAsset::tessikPackSplitAnimBytes);
}

static const Registered<TessikPackAsset, TessikPackSplitAnimAsset> registered;

}
