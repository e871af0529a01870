#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/routine.h"

#include <string>
#include <vector>

namespace Draxen::Utility
{

/// Measures the parts of a scene on a device, and other helps for testers.
class TestUtil
{
public:
    static constexpr std::string_view SCENE_ROOT = "root/root", SCENE_MODEL = "model", SCENE_WATER = "water",
                                      SCENE_EFFECT = "effect", SCENE_GRASSMANAGER = "grassmanager";

    // For an outside profiler: whether to measure now, and the part of the scene that is hidden meanwhile.
    inline static bool scenePointProfileEnable = false;
    inline static std::string currentScenePointNode;

    /// Looks at a place, takes a picture, then switches the parts of the scene off one by one.
    static void ProfilerScenePoint(Vector3 cameraPos, Vector3 cameraRot);
    static Routine DisableAndEnableNode(Vector3 cameraPos, Vector3 cameraRot);

    static std::string Base64EncodeFromFile(const std::string& filePath);
    static std::vector<std::string> GetTestPicAllName();
    static void OOMCrash(int sizeInMb);  // takes memory for good

    static void Describe(TypeBuilder<TestUtil>& t);

private:
    static Routine MeasureWithout(Ref<GameObject> part);

    inline static std::vector<std::vector<char>> oomList;
};

}
