/*
 * Fetches the settings asset by path through `SharedAssets` and registers its type with three
 * saved fields, which a loaded asset fills and which otherwise keep the defaults of the header.
 */
#include "effects/components/screen/sr_data_asset.h"

#include "host/object/describe.h"
#include "render/shared_assets.h"

namespace Draxen
{

Ref<SRDataAsset> SRDataAsset::LoadAsset(std::string_view assetPath)
{
    return SharedAssets::Load<SRDataAsset>(assetPath);
}

void SRDataAsset::Describe(TypeBuilder<SRDataAsset>& t)
{
    t.Name("SRDataAsset").Base<DataAsset>();
    t.Saved("antiAliasingMode", &SRDataAsset::antiAliasingMode);
    t.Saved("sharpness", &SRDataAsset::sharpness);
    t.Saved("sharpnessThreshold", &SRDataAsset::sharpnessThreshold);
}

static const Registered<SRDataAsset> registered;

}
