#include "tools/qa/test_util.h"
#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "host/render/camera.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "support/run_folder.h"

#include <fstream>

using namespace Draxen;
using namespace Draxen::Utility;

TEST(TestUtil, MeasuresTheSceneWithoutEachOfItsParts)
{
    const RunFolder folder;
    const auto add = [](std::string_view name, Ref<GameObject> parent) {
        const Ref<GameObject> object = GameObject::Create(name);
        if (parent) object->transform().SetParent(&parent->transform());
        return object;
    };
    const Ref<GameObject> rig = add("rig", nullptr), eye = add("eye", rig);
    eye->tag = "MainCamera";
    eye->AddComponent<Camera>();
    const Ref<GameObject> root = add("root", add("root", nullptr)), model = add("model", root);
    const Ref<GameObject> parts[] = {add("house", model), add("tree", model), add("grassmanager_far", root), add("water", root)};
    add("GrassManager", root);

    const Held<Manager::CameraManager> cameras = Make<Manager::CameraManager>();
    AppFacade::cameraManager = cameras;
    cameras->SetCameraView(rig->AddComponent<Game::CameraView>().Get());
    AppFacade::coroutineManager = add("managers", nullptr)->AddComponent<Manager::CoroutineManager>();
    TestUtil::ProfilerScenePoint({1, 2, 3}, {0, 90, 0});

    std::string measured;
    for (int frame = 0; frame < 500; ++frame) {
        FrameLoop::Step(0.02f);
        for (const Ref<GameObject>& part : parts) {
            if (part->activeSelf() || TestUtil::currentScenePointNode != part->name) continue;
            if (!measured.ends_with(part->name + " ")) measured += part->name + " ";
        }
    }
    EXPECT_EQ(measured, "house tree grassmanager_far water ");
    for (const Ref<GameObject>& part : parts) EXPECT_TRUE(part->activeSelf());
    EXPECT_EQ(rig->transform().position(), Vector3(1, 2, 3));
    EXPECT_TRUE(cameras->disableCameraView);
    EXPECT_FALSE(std::filesystem::is_empty(HostPaths::persistentDataPath() + "/SProfilerLog"));

    Scenes::UnloadAll();
    FreeEnded();
}

TEST(TestUtil, ListsPicturesAndEncodesFiles)
{
    const RunFolder folder;
    const std::string pictures = HostPaths::streamingAssetsPath() + "/bundles/gui/images/test_pic";
    std::filesystem::create_directories(pictures);
    std::ofstream(pictures + "/a.png") << "abc";
    std::ofstream(pictures + "/a.png.meta") << "x";
    EXPECT_EQ(TestUtil::GetTestPicAllName(), std::vector<std::string>{"a"});
    EXPECT_EQ(TestUtil::Base64EncodeFromFile(pictures + "/a.png"), "YWJj");
}
