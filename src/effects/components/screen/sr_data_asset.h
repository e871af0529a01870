#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"

namespace Draxen
{

/// The settings of the post-processing layer's super-resolution pass.
class SRDataAsset : public DataAsset
{
public:
    bool antiAliasingMode = false;
    float sharpness = 0.5f;
    float sharpnessThreshold = 0.5f;  // 0 to 1

    float SharpnessThresholdDenormalized() const { return sharpnessThreshold * 0.25f; }
    static Ref<SRDataAsset> LoadAsset(std::string_view assetPath);  // null when it is missing

    static void Describe(TypeBuilder<SRDataAsset>& t);
};

}
