/*
 * Loads the settings by path through the post-processing resources, so the path must be one that
 * this loader knows, and registers the type as "SRDataAsset".
 */
#include "effects/components/sr_data_asset.h"

#include "host/object/describe.h"
#include "render/postprocess/post_process_resources.h"

namespace Draxen
{

Ref<SRDataAsset> SRDataAsset::LoadAsset(std::string_view assetPath)
{
    return PostProcessing::PostProcessResources::LoadResources<SRDataAsset>(assetPath);
}

void SRDataAsset::Describe(TypeBuilder<SRDataAsset>& t)
{
    t.Name("SRDataAsset").Base<DataAsset>();
    @SAVED SRDataAsset antiAliasingMode sharpness sharpnessThreshold
}

static const Registered<SRDataAsset> registered;

}
