#include "tools/camera_tool/utils.h"

#include "core/game_log.h"
#include "host/device/whole_file.h"
#include "host/object/ascii_json.h"
#include "host/object/hide_flags.h"
#include "host/particles/line_renderers.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"
#include "tools/camera_tool/const.h"

#include <filesystem>

namespace Draxen::PCCameraTool
{

static Ref<LineRenderer> CreatePathLine()
{
    const Ref<GameObject> object = GameObject::Create("PCCameraPathRender");
    object->hideFlags = HideFlags::NotSaved;
    const Ref<Material> material = New<Material>(Shader::Find("Sprites/Default").Get());
    material->SetMainColor(Color::Yellow);

    const Ref<LineRenderer> line = object->AddComponent<LineRenderer>();
    line->SetSharedMaterial(material.Get());
    line->widthCurve = {{0, 0.02f}, {1, 0.02f}};
    line->SetStartColor(Color::Yellow);
    line->SetEndColor(Color::Yellow);
    return line;
}

void Utils::RefreshPath(const CutScene* scene, ESamplingType type)
{
    constexpr float Step = 0.005f;          // seconds
    constexpr size_t MostPoints = 720'000;  // an hour: a file may hold any time
    if (!scene) return;
    if (!pathRender) pathRender = CreatePathLine();

    std::vector<Vector3> points;
    const float end = scene->lenght();
    for (float time = 0; time <= end && points.size() < MostPoints; time += Step)
        points.push_back(scene->positionCurve.GetPosition(time, type));
    pathRender->SetPositionCount(static_cast<int>(points.size()));
    pathRender->SetPositions(points);
}

void Utils::ShowOrHidePath(const CutScene* scene, ESamplingType type)
{
    if (showPath) return HidePath(false);
    showPath = true;
    if (pathRender) pathRender->gameObject().SetActive(true);
    RefreshPath(scene, type);
}

void Utils::HidePath(bool destroy)
{
    showPath = false;
    if (!pathRender) return;
    pathRender->gameObject().SetActive(false);
    if (!destroy) return;
    DestroyLater(pathRender->sharedMaterial().Get());
    DestroyLater(&pathRender->gameObject());
    pathRender = nullptr;
}

void Utils::ShowOrHideModel(bool show)
{
    for (const std::string_view name : Const::HIDEORSHOW_GO_LIST) {
        const auto known = models.find(name);
        const Ref<GameObject> model = known == models.end() ? GameObject::Find(name) : known->second;
        if (!model) continue;
        models[name] = model;
        model->SetActive(show);
    }
}

bool Utils::IsPlainFileName(std::string_view name)
{
    using namespace std::string_view_literals;
    return !name.empty() && name != ".." && name.find_first_of("/\\\0"sv) == name.npos;
}

std::string Utils::PathOf(const CutScene& scene)
{
    return Format("{0}/{1}.json", Const::QZ31_CUTSCENE_PATH(), scene.Name);
}

void Utils::SaveCutScene(const CutScene* scene)
{
    if (!scene) return;
    if (!IsPlainFileName(scene->Name)) return GameLog::Error("The shot \"{0}\" isn't saved: that is no file name", scene->Name);
    std::filesystem::create_directories(Const::QZ31_CUTSCENE_PATH());
    ReplaceFileDurably(PathOf(*scene), WriteAsciiJson(scene->ToJson()));
}

}
