/*
 * Loads the ray tracing settings from an asset and turns its lists into tables that can be
 * searched by scene, object, type or shader. InitRTCoreConfig does this once, and the rest of the
 * ray tracing code reads the static tables. The Describe functions give the asset system the name
 * of each type and of its saved members, which is how the lists get their contents.
 */
#include "render/quality/ray_tracing/rt_core_config.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "resources/resources_manager.h"

namespace Huawei
{

using Draxen::AppFacade;

// Names repeated within one list collapse into one here, unlike repeated keys in the tables.
static RTCoreConfig::Names SetOf(const std::vector<std::string>& names)
{
    return {names.begin(), names.end()};
}

void RTCoreConfig::InitRTCoreConfig()
{
    constexpr int NoSession = -1;
    // Returns early when the asset is already loaded or the resource manager doesn't exist yet; in
    // the second case a later call can still succeed.
    if (instance || !AppFacade::resManager) return;
    instance = AppFacade::resManager->LoadAsset<HuaweiRTCoreConstants>(AssetPath, NoSession);
    // The tables are left as they were, and since instance is still null the next call loads
    // again.
    if (!instance) return;

    // Add doesn't accept a key twice, so the tables are emptied before they are filled.
    RTObjectsNames.Clear();
    ReflectFactorsTable.Clear();
    TypeList.Clear();
    MaterialNames.Clear();
    EnableRTSceneName = SetOf(instance->enableRTSceneName);
    // The initializer follows the order of the members in SceneObjects, BVH names first. Both are
    // sets of strings, so swapping them would compile.
    for (const RTScene& scene : instance->rtScenes)
        RTObjectsNames.Add(scene.rtSceneName, {SetOf(scene.bvhObjects), SetOf(scene.reflectableObjects)});
    for (const auto& [objectName, factor] : instance->reflectFactorsTable) ReflectFactorsTable.Add(objectName, factor);
    for (const auto& [type, objectNames] : instance->reflectiveTypeMap) TypeList.Add(type, SetOf(objectNames));
    // The key has to be the part of the shader's name after its last slash, because that is what
    // the material code searches for.
    for (const RTMaterialInfo& info : instance->materialInfos) MaterialNames.Add(info.shaderName, info);
    defaults = instance->constants;
}

// The strings are the names under which the members are saved. Renaming a member in the code is
// harmless as long as its string stays the same.
void RTScene::Describe(TypeBuilder<RTScene>& t)
{
    t.Name("Huawei.RTScene");
    t.Saved("rtSceneName", &RTScene::rtSceneName);
    t.Saved("bvhObjects", &RTScene::bvhObjects);
    t.Saved("reflectableObjects", &RTScene::reflectableObjects);
}

// One entry is a reflection type with all the objects that have it, which becomes one row of
// TypeList.
void ReflectiveTypeMap::Describe(TypeBuilder<ReflectiveTypeMap>& t)
{
    t.Name("Huawei.ReflectiveTypeMap");
    t.Saved("reflectiveType", &ReflectiveTypeMap::reflectiveType);
    t.Saved("objectNames", &ReflectiveTypeMap::objectNames);
}

void ReflectFactorsTable::Describe(TypeBuilder<ReflectFactorsTable>& t)
{
    t.Name("Huawei.ReflectFactorsTable");
    t.Saved("objectName", &ReflectFactorsTable::objectName);
    t.Saved("factor", &ReflectFactorsTable::factor);
}

// The order of the names inside each list matters too: textures and factors are sent to the
// plug-in in that order.
void RTMaterialInfo::Describe(TypeBuilder<RTMaterialInfo>& t)
{
    t.Name("Huawei.RTMaterialInfo");
    t.Saved("shaderName", &RTMaterialInfo::shaderName);
    t.Saved("shaderType", &RTMaterialInfo::shaderType);
    t.Saved("texPropertyNames", &RTMaterialInfo::texPropertyNames);
    t.Saved("vectorPropertyNames", &RTMaterialInfo::vectorPropertyNames);
    t.Saved("colorPropertyNames", &RTMaterialInfo::colorPropertyNames);
    t.Saved("keywordEnabledNames", &RTMaterialInfo::keywordEnabledNames);
    t.Saved("floatPropertyNames", &RTMaterialInfo::floatPropertyNames);
}

void Constants::Describe(TypeBuilder<Constants>& t)
{
    t.Name("Huawei.Constants");
    t.Saved("DEFAULT_OBJECTS_NUM", &Constants::DEFAULT_OBJECTS_NUM);
    t.Saved("DEFAULT_VERTEXS_NUM", &Constants::DEFAULT_VERTEXS_NUM);
    t.Saved("DEFAULT_BONES_NUM", &Constants::DEFAULT_BONES_NUM);
    t.Saved("DEFAULT_TEXTURE_NUM", &Constants::DEFAULT_TEXTURE_NUM);
    t.Saved("DEFAULT_WAIT_FRAMES", &Constants::DEFAULT_WAIT_FRAMES);
    t.Saved("DEFAULT_BLENDSHAPE_NUM", &Constants::DEFAULT_BLENDSHAPE_NUM);
}

// The only type here with DataAsset as its base, since it is the one that is loaded by path; the
// others are stored inside it.
void HuaweiRTCoreConstants::Describe(TypeBuilder<HuaweiRTCoreConstants>& t)
{
    t.Name("Huawei.HuaweiRTCoreConstants").Base<DataAsset>();
    t.Saved("rtScenes", &HuaweiRTCoreConstants::rtScenes);
    t.Saved("enableRTSceneName", &HuaweiRTCoreConstants::enableRTSceneName);
    t.Saved("reflectiveTypeMap", &HuaweiRTCoreConstants::reflectiveTypeMap);
    t.Saved("reflectFactorsTable", &HuaweiRTCoreConstants::reflectFactorsTable);
    t.Saved("materialInfos", &HuaweiRTCoreConstants::materialInfos);
    t.Saved("constants", &HuaweiRTCoreConstants::constants);
}

// Runs during static initialization and registers all types described above. A new type needs to
// be added to this list as well as given a Describe.
static const Registered<RTScene, ReflectiveTypeMap, ReflectFactorsTable, RTMaterialInfo, Constants, HuaweiRTCoreConstants>
    registered;

}
