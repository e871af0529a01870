#pragma once

#include "core/names.h"
#include "host/scene/component.h"

// What the client carries of the tool that merges the meshes and textures of scenes.

namespace BatchCombiner
{

/// These two mark the objects that the tool has handled.
class BatchCombinerMarker : public Component
{
public:
    static void Describe(TypeBuilder<BatchCombinerMarker>& t);
};

class BatchCombinerObject : public Component
{
public:
    static void Describe(TypeBuilder<BatchCombinerObject>& t);
};

/// Reports each problem once.
class BatchCombinerLogMessage
{
public:
    enum class LogType : int {
        CHANNEL_EMPTY,
        CHANNEL_OUTPUT_EMPTY_CLEAR,
        CHANNEL_OUTPUT_EMPTY,
        SOURCE_OR_TARGET_TEX_MISSED,
        REPLACE_RESOURCE_MESH_MISSED,
        MESH_RENDERER_NULL_INPUT,
        MESH_UV_BEYOND_LIMIT,
        OBJECT_UV_BEYOND_LIMIT,
        UNEXPECTED_MESH_PATH_FORMAT_FOR_LOD_CHECK,
        MESHRENDERER_OR_MESHFILTER_MISSED,
        MESH_MISSED,
        MATERIAL_LAYER_NAME_INCONSISTENT,
        TEXTURE_LAYER_NAME_INCONSISTENT,
        MATERIAL_MISSED,
        DIFFUSE_TEX_MISSED,
        TEX_SIZE_INCONSISTENT,
        TEX_SIZE_NOT_SQUARE,
        COPY_COMPONENT_FAILED,
        MESH_NULL_REFERENCE,
        BATCH_COMBINER_OBJECT_MISSED,
        BUILDED_PREFAB_PATH_NOT_EXIST,
        ORIGIN_PREFAB_PATH_NOT_EXIST,
        BUILD_MESH_MESH_MISSED,
        GS_STONE_NAME_INCORRECT,
        LOD0_LOD1_SUBMESH_NUMBER_INCONSISTENT,
        PREFAB_MISSED_IN_REVERT,
        PREFAB_MISSED_IN_RUN,
        PREFAB_ASSET_CREATE_FAILED
    };

    static void LogMessage(LogType type, const std::vector<std::string>& parameters = {});
    static void ClearLogMessage();  // all can be reported again
};

/// Stopwatches that nest: each end belongs to the latest start.
class BatchCombinerTimer
{
public:
    static void StartTimer();
    static void EndTimer(std::string_view prompt);
};

}
