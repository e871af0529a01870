#include "tools/qa/test_util.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "camera/camera_manager.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/codecs/crypto.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/render/textures/screen_capture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <filesystem>

namespace Draxen::Utility
{

using DZ::Utils::GameLog;

void TestUtil::ProfilerScenePoint(Vector3 cameraPos, Vector3 cameraRot)
{
    AppFacade::coroutineManager->BeginCoroutine(DisableAndEnableNode(cameraPos, cameraRot));
}

Routine TestUtil::DisableAndEnableNode(Vector3 cameraPos, Vector3 cameraRot)
{
    co_await WaitSeconds{3};
    AppFacade::cameraManager->SetCameraViewEnable(false);
    const Ref<Transform> eye = AppFacade::cameraManager->GetCameraParentTrans();
    eye->SetPosition(cameraPos);
    eye->SetEulerAngles(cameraRot);
    co_await WaitSeconds{2};
    ScreenCapture::ToFile(Format("SProfilerLog/{0}.png", Mathx::ToInt(Time::time)));
    co_await WaitSeconds{2};
    scenePointProfileEnable = true;
    currentScenePointNode = "initOrigin";
    co_await WaitSeconds{0.2f};

    const Ref<GameObject> root = GameObject::Find(SCENE_ROOT);
    if (!root) co_return;
    std::vector<Ref<GameObject>> parts;
    for (const Transform* child : root->transform().children()) {
        if (child->NameEquals(SCENE_MODEL)) {
            for (const Transform* model : child->children()) parts.push_back(&model->gameObject());
        } else if (child->NameEquals(SCENE_WATER) || child->NameEquals(SCENE_EFFECT) ||
                   child->name().starts_with(SCENE_GRASSMANAGER)) {
            parts.push_back(&child->gameObject());
        }
    }
    for (const Ref<GameObject>& part : parts) {
        if (part) co_await MeasureWithout(part);
    }
}

Routine TestUtil::MeasureWithout(Ref<GameObject> part)
{
    part->SetActive(false);
    co_await WaitSeconds{0.2f};
    scenePointProfileEnable = true;
    currentScenePointNode = part->name;
    co_await WaitSeconds{0.2f};
    part->SetActive(true);
}

std::string TestUtil::Base64EncodeFromFile(const std::string& filePath)
{
    const auto content = ReadWholeFile(filePath);
    if (!content) throw std::runtime_error("can't read \"" + filePath + '"');
    return Crypto::ToBase64(*content);
}

std::vector<std::string> TestUtil::GetTestPicAllName()
{
    std::vector<std::string> names;
    for (const auto& entry :
         std::filesystem::directory_iterator(PUtil::streamingAssetsPath() + "/bundles/gui/images/test_pic/")) {
        const std::string path = entry.path().string();
        if (path.find("meta") != std::string::npos) continue;
        const std::string file = path.substr(path.rfind('/') + 1);
        names.push_back(file.substr(0, file.find('.')));
    }
    return names;
}

void TestUtil::OOMCrash(int sizeInMb)
{
    oomList.emplace_back(static_cast<size_t>(sizeInMb) * PUtil::MEGA_BYTES);
    GameLog::Error("OOMCrash: {0} MB more are taken", sizeInMb);
}

void TestUtil::Describe(TypeBuilder<TestUtil>& t)
{
    t.Name("Draxen.Utility.TestUtil");
    t.Field("scenePointProfileEnable", &TestUtil::scenePointProfileEnable);
    t.Field("currentScenePointNode", &TestUtil::currentScenePointNode);
    t.Method("ProfilerScenePoint", &TestUtil::ProfilerScenePoint);
    t.Method("Base64EncodeFromFile", &TestUtil::Base64EncodeFromFile);
    t.Method("GetTestPicAllName", &TestUtil::GetTestPicAllName);
    t.Method("OOMCrash", &TestUtil::OOMCrash);
}

static const Registered<TestUtil> registered;

}
