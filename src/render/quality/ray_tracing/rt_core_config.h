#pragma once

#include "core/containers/ordered_map.h"
#include "host/object/data_asset.h"
#include "render/quality/ray_tracing/rt_object.h"

#include <set>
#include <string>

namespace Huawei
{

struct RTScene {
    std::string rtSceneName;
    std::vector<std::string> bvhObjects, reflectableObjects;  // by name

    static void Describe(TypeBuilder<RTScene>& t);
};

struct ReflectiveTypeMap {
    ReflType reflectiveType = ReflType::None;
    std::vector<std::string> objectNames;

    static void Describe(TypeBuilder<ReflectiveTypeMap>& t);
};

struct ReflectFactorsTable {
    std::string objectName;
    float factor = 0;

    static void Describe(TypeBuilder<ReflectFactorsTable>& t);
};

/// What the plug-in is told of the materials of one shader.
struct RTMaterialInfo {
    std::string shaderName;  // after its last "/"
    ShaderType shaderType = ShaderType::CharacterPBR;
    std::vector<std::string> texPropertyNames, vectorPropertyNames, colorPropertyNames, keywordEnabledNames, floatPropertyNames;

    static void Describe(TypeBuilder<RTMaterialInfo>& t);
};

/// The first sizes of the staging buffers, and the frames to wait after entering a scene.
struct Constants {
    int DEFAULT_OBJECTS_NUM = 0, DEFAULT_VERTEXS_NUM = 0, DEFAULT_BONES_NUM = 0, DEFAULT_TEXTURE_NUM = 0;
    int DEFAULT_WAIT_FRAMES = 0, DEFAULT_BLENDSHAPE_NUM = 0;

    static void Describe(TypeBuilder<Constants>& t);
};

/// Where rays are traced, and what takes part.
class HuaweiRTCoreConstants : public DataAsset
{
public:
    std::vector<RTScene> rtScenes;
    std::vector<std::string> enableRTSceneName;
    std::vector<ReflectiveTypeMap> reflectiveTypeMap;
    std::vector<ReflectFactorsTable> reflectFactorsTable;
    std::vector<RTMaterialInfo> materialInfos;
    Constants constants;

    static void Describe(TypeBuilder<HuaweiRTCoreConstants>& t);
};

/// That asset as tables for looking up. They are empty until it is loaded.
struct RTCoreConfig {
    using Names = std::set<std::string>;
    struct SceneObjects {
        Names BVHObjects, ReflectableObjects;
    };

    static constexpr char VERSION[] = "0.0121.1";
    static constexpr char AssetPath[] = "Adapter/Prefabs/HuaweiRTCoreConfig.asset";

    static inline Ref<HuaweiRTCoreConstants> instance;
    static inline Constants defaults;
    static inline Names EnableRTSceneName;
    static inline OrderedMap<std::string, SceneObjects> RTObjectsNames;  // by scene
    static inline OrderedMap<std::string, float> ReflectFactorsTable;
    static inline OrderedMap<ReflType, Names> TypeList;
    static inline OrderedMap<std::string, RTMaterialInfo> MaterialNames;

    /// Loads the asset once; while it is missing, each call tries again. A key that a list repeats throws.
    static void InitRTCoreConfig();
};

}
