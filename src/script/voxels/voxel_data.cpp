/*
 * Implements the voxel value types: vector length and text, layer names, the mapping from object
 * layers to voxel layers, and the refilling of a VoxelSpanInfo. ResetSpanData unpacks the span's
 * word once, so that later reads of layer, material and trigger only pick a field.
 */
#include "script/voxels/voxel_data.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "script/voxel_vector3.h"
#include "script/voxels/voxel_manager.h"

namespace VoxelRuntime
{

float VoxelVector3::GetMagnitude() const
{
    // Squares are taken in 64 bits: 50000 squared is 2500000000, more than a 32-bit int holds.
    const auto square = [](int64_t v) { return static_cast<double>(v * v); };
    return static_cast<float>(std::sqrt(square(x) + square(y) + square(z)));
}

std::string VoxelVector3::ToString() const
{
    return host::Format("({0},{1},{2})", x, y, z);
}

std::string_view VoxelLayer::GetVoxelLayerName(int layer)
{
    constexpr std::string_view Names[] = {"LAYER_DEFAULT",  "LAYER_GROUND",          "LAYER_IGNORE_RAYCAST",
                                          "LAYER_WATER",    "LAYER_OCEAN_WATER",     "LAYER_WATER_SHOAL",
                                          "LAYER_AIR_WALL", "LAYER_CAMERA_COLLISION"};
    return layer >= 0 && layer < LAYER_MAX_VALUE ? Names[layer] : "InValid";
}

uint8_t VoxelLayer::FromObjectLayer(int layer)
{
    switch (layer) {
        case 2: return LAYER_IGNORE_RAYCAST;
        case 4: return LAYER_WATER;
        case 10: return LAYER_GROUND;
        case 16: return LAYER_AIR_WALL;
        case 17: return LAYER_OCEAN_WATER;
        case 19: return LAYER_GROUND;
        case 24: return LAYER_CAMERA_COLLISION;
        default: return LAYER_DEFAULT;
    }
}

float VoxelSpanInfo::WorldHeightY() const
{
    // Needs a live voxelManager, whose minPosition the conversion uses.
    return Draxen::AppFacade::voxelManager->ChangeVoxelY2PosY(span.maxLayer);
}

bool VoxelSpanInfo::ResetSpanData(const VoxelSpan& data)
{
    span = data;
    parsedCustomData = VoxelCustomDataTools::DecompressDataNoGC(data.customData);
    // A record of zeros throughout stands for no span; Layer, Material and TriggerID then give -1.
    valid = data.minLayer != 0 || data.maxLayer != 0 || data.customData != 0;
    return false;
}

}
