#pragma once

#include <cstdint>
#include <string_view>

namespace VoxelRuntime
{

struct VoxelLayer {
    static constexpr uint8_t LAYER_DEFAULT = 0, LAYER_GROUND = 1, LAYER_IGNORE_RAYCAST = 2, LAYER_WATER = 3,
                             LAYER_OCEAN_WATER = 4, LAYER_WATER_SHOAL = 5, LAYER_AIR_WALL = 6, LAYER_CAMERA_COLLISION = 7,
                             LAYER_MAX_VALUE = 8;

    static std::string_view GetVoxelLayerName(int layer);
    static uint8_t FromObjectLayer(int layer);  // of the scene's objects
};

/// The word of a span, unpacked.
struct VoxelCustomData {
    int32_t layer = 0, MateriaInfo = 0, IndependentTriggerInfo = 0, TriggerInfo = 0;
};

/// Packs and unpacks the word that every span carries.
struct VoxelCustomDataTools {
    static constexpr int LayerLength = 3, MaterialLength = 4, TriggerLength = 8, IndTriggerLength = 10, otherLength = 7;
    static constexpr int LayerMaxValue = 7, MaterialMaxValue = 15, TriggerMaxValue = 255, IndTriggerMaxValue = 1023,
                         OtherMaxValue = 127;

    struct Section {
        int offset, mask;
    };
    static constexpr Section Layer{0, LayerMaxValue}, Material{3, MaterialMaxValue}, Trigger{7, TriggerMaxValue},
        IndTrigger{15, IndTriggerMaxValue}, Other{25, OtherMaxValue};

    static constexpr int32_t DecompressData(int32_t data, Section section)
    {
        return static_cast<int32_t>(static_cast<uint32_t>(data) >> section.offset) & section.mask;
    }
    static constexpr VoxelCustomData DecompressData(int32_t data)
    {
        return {DecompressData(data, Layer), DecompressData(data, Material), DecompressData(data, IndTrigger),
                DecompressData(data, Trigger)};
    }
    static constexpr VoxelCustomData DecompressDataNoGC(int32_t data) { return DecompressData(data); }

    /// Without triggers.
    static constexpr int32_t CompressData(int32_t layer, int32_t materialInfo, int32_t other)
    {
        const auto pack = [](int32_t value, Section section) {
            return static_cast<uint32_t>(value & section.mask) << section.offset;
        };
        return static_cast<int32_t>(pack(layer, Layer) | pack(materialInfo, Material) | pack(other, Other));
    }
};

/// A solid run of one column, as the native library writes it.
struct VoxelSpan {
    uint16_t minLayer = 0, maxLayer = 0;  // its lowest height and its top surface
    int32_t customData = 0;
};
static_assert(sizeof(VoxelSpan) == 8);

/// A span with its word unpacked. An empty record stands for no span.
struct VoxelSpanInfo {
    VoxelSpan span;
    VoxelCustomData parsedCustomData;
    bool valid = false;

    bool ResetSpanData(const VoxelSpan& data);  // always false
    void Reset() { *this = {}; }

    int VoxelHeightY() const { return span.maxLayer; }
    float WorldHeightY() const;
    int Layer() const { return valid ? parsedCustomData.layer : -1; }
    int Material() const { return valid ? parsedCustomData.MateriaInfo : -1; }
    int TriggerID() const { return valid ? parsedCustomData.TriggerInfo : -1; }
};

/// How the voxel data was built, and where it lies.
struct VoxelDefineData {
    static constexpr float CellSize = 0.5f, CellHeight = 0.01f;  // world units
    static constexpr int VoxelCellSize = 50;
    static constexpr float RegionLengthX = 64, RegionLengthZ = 64;
    static constexpr float MaxCharacterHeight = 1.8f;

    /// From a floor up to `height` above it. The ground is known in steps, so who stands on that floor may be a little below it.
    static constexpr bool IsAtHeight(float feet, float floor, float height)
    {
        return feet > floor - CellHeight && feet <= floor + height;
    }

    static constexpr const char* DirectoryPrefix = "AssetsExtra/Voxel";
    static constexpr const char* VoxelDataPath = "{0}/{1}";  // root, scene

    // ---- Nothing here reads these: the tools that build the data go by them.
    static constexpr bool Output_lzo = true, Output_pmap = true, Merge_file = true, SurfaceOpt = true, AirWallOpOpt = true;
    static constexpr bool FindPathOpt = false, LoadFromLzo = true;
    static constexpr int CellDataVersion = 1, CompressLevel = 3;
    static constexpr int OneMeterInLogicXZ = 100, OneMeterInLogicY = 100;
    static constexpr int RegionSizeX = 128, RegionSizeZ = 128;  // cells
    static constexpr int MaxSceneWidth = 65535, MaxSceneLength = 65535;
    static constexpr float MaxClimbHeight = 2;
    static constexpr const char* DynamicDataPath = "AssetsExtra/Voxel/Dynamic";
    static constexpr const char* RegionDataPath = "{0}/{1}/region_{2:D4}{3}";  // and region, suffix
    static constexpr const char* SceneNamePostfix = "_Scene";
    static constexpr const char* RegionNamePostfix = "_Region";
    static constexpr const char* filePostfix = ".pmap";
    static constexpr const char* ModelPostfix = ".pmap";
    static constexpr const char* RegionFileName = "region.pmap";
    static constexpr const char* SceneCfgFilePostfix = ".cfg";
    static constexpr const char* SceneJudgeFilePostfix = ".sjf";
    static constexpr const char* CacheFilePostfix = ".cont";
    static constexpr const char* DataBrushPostfix = ".brush";
    static constexpr const char* DataBrushPath = "AssetsExtra/Voxel/Common_DataBrush";
    static constexpr const char* JPSNavDataPath = "AssetsExtra/Voxel/jps_nav_data";
    static constexpr const char* LzoSuffix = ".lzo";
};

}
