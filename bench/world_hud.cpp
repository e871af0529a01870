/*
 * Times two parts of the heads-up display, each next to a plain loop of similar work. For the
 * first, 300 name plates follow fixed points under a swaying camera, against bare markers set to
 * the projections of the same points. For the second, 100 damage numbers are animated, against
 * filling a mesh with as many quads as they have digits. The code sets the game's clock by hand
 * and puts it back at the end.
 */
#include "booted_game.h"
#include "camera/camera_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/render/camera.h"
#include "host/render/mesh.h"
#include "host/scene/time.h"
#include "ratio.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/damage/damage_number_manager.h"
#include "ui/hud/damage/hud_number_render.h"
#include "ui/hud/plates/top_logo.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "ui/hud/world_to_ui.h"

#include <benchmark/benchmark.h>

// These boot the whole game, which can't be undone. The file's name makes them run among the last.

using namespace Draxen;
using namespace Draxen::TopLogos;

namespace
{

// Digits fits the values shown below: 10000 + 899 * i runs from 10000 to 99001 for i up to 99,
// always five digits.
constexpr int Plates = 300, Numbers = 100, Digits = 5;

/// A camera that sways to and fro before a crowd, and the time that goes with it.
struct Crowd {
    Crowd()
    {
        BootedGame::Ensure();
        camera = Manager::CameraManager::worldCamera();
        // Rows of 20 in the camera's space: x from -10 to 9, z from 15 to 29. The points are fixed
        // in the world here, so they shift on screen once the camera sways.
        for (int i = 0; i < Plates; ++i)
            places.push_back(
                camera->transform().TransformPoint({static_cast<float>(i % 20 - 10), 0, static_cast<float>(15 + i / 20)}));
    }
    ~Crowd() { Time::unscaledTime = start; }

    void Sway()
    {
        // Out of 64 steps, 32 go right and 32 left, so the camera is back where it was after each
        // round and the crowd stays in view however long the benchmark runs.
        camera->transform().Translate({++frame % 64 < 32 ? 0.05f : -0.05f, 0, 0});
        Time::unscaledTime += BootedGame::Frame;
    }

    Ref<Camera> camera;
    std::vector<Vector3> places;
    // The clock as it was on construction; the destructor restores it.
    const float start = Time::unscaledTime;
    int frame = 0;
};

void MovePlates(benchmark::State& state)
{
    Crowd crowd;
    std::vector<std::pair<Ref<TopLogo>, Held<TopLogoNode>>> plates;
    for (const Vector3 place : crowd.places) {
        // The names refer into the vector, which may move its elements when it grows, so they are
        // good only until the next emplace_back.
        const auto& [plate, info] = plates.emplace_back(TopLogoManager::GetTopLogoInstance(), Make<TopLogoNode>());
        info->Load("GUI/prefabs/toplogo_panel/info.prefab", plate->transform().parent());  // it has two texts
        plate->OnGet();
        plate->SetFixedPosition(place);
        plate->AttachNode(TopLogoConst::TOPLOGO_NODE_NAME_INFO, *info, true);
    }
    // The camera moves first, so each update sees a view that has changed.
    const auto frame = [&] { crowd.Sway(), AppFacade::toplogoManager->CommonLateUpdate(); };
    // Untimed, so that the start of the texts doesn't count.
    for (int i = 0; i < 20; ++i) frame();  // the texts start
    for (auto _ : state) frame();

    // The reverse of the setup: the plate is abandoned, its node unloaded, and only then does the
    // plate go back to the manager, whose cache is emptied last.
    for (const auto& [plate, info] : plates) {
        plate->Abandon();
        info->UnLoad();
        TopLogoManager::ReturnTopLogoInstance(plate.Get());
    }
    TopLogoManager::ClearTopLogoCache(true);
}
BENCHMARK(MovePlates);

void ProjectPoints(benchmark::State& state)
{
    Crowd crowd;
    std::vector<Transform*> markers;
    for (int i = 0; i < Plates; ++i) {
        markers.push_back(&GameObject::Create("marker")->transform());
        markers.back()->SetParent(&AppFacade::uiManager->toplogoRoot()->transform());
    }
    // Computed once. Only the world-to-camera part changes with the sway, so each frame needs a
    // single matrix product before the 300 projections.
    const Matrix4 viewToUi = Hud::ViewToUi(*crowd.camera, *AppFacade::uiManager->uiCamera());
    for (auto _ : state) {
        crowd.Sway();
        const Matrix4 worldToUi = viewToUi * crowd.camera->worldToCamera();
        for (size_t i = 0; i < Plates; ++i) markers[i]->SetPosition(worldToUi.ProjectPoint(crowd.places[i]));
    }
    for (Transform* const marker : markers) DestroyNow(&marker->gameObject());
}
BENCHMARK(ProjectPoints);
const Ratio platesRatio("MovePlates", "ProjectPoints", 2, Ratio::Unnoticed);

void AnimateNumbers(benchmark::State& state)
{
    BootedGame::Ensure();
    // Raised or lowered to the count before anything is shown; the check after the loop expects
    // all 100 to be alive.
    DamageNumberManager::maxCount = Numbers;
    for (int i = 0; i < Numbers; ++i)
        AppFacade::damageNumberManager->Show("dn_monster", {.entId = AppFacade::me()->id, .value = 10000 + 899 * i});
    const float start = Time::time;
    int frame = 0;
    for (auto _ : state) {
        // Goes round within 25 frames from the start instead of running on: frame 24 gives start +
        // 24 frames, frame 25 start again. The numbers would otherwise reach their end during a
        // long run.
        Time::time = start + static_cast<float>(++frame % 25) * BootedGame::Frame;
        AppFacade::damageNumberManager->CommonUpdate();
    }
    // If some had ended, the loop would have animated fewer than it claims, so the result is
    // marked as an error.
    if (HudNumberRender::Instance().liveCount() != Numbers) state.SkipWithError("numbers have ended");
    Time::time = start;
    AppFacade::damageNumberManager->ClearAllAssets();
}
BENCHMARK(AnimateNumbers);

void FillQuads(benchmark::State& state)
{
    // Four corners for each of 100 * 5 digits: 2000 vertices.
    constexpr size_t Vertices = 4 * Numbers * Digits;
    std::vector<Vector3> positions(Vertices);
    std::vector<Vector2> uvs(Vertices), offsets(Vertices);
    std::vector<Color32> colors(Vertices);
    const Ref<Mesh> mesh = New<Mesh>();
    float time = 0;
    for (auto _ : state) {
        time += BootedGame::Frame;
        for (size_t i = 0; i < Vertices; ++i) {
            // The two lowest bits choose the corner: i = 0 to 3 gives (0, 0), (1, 0), (0, 1) and
            // (1, 1).
            const Vector2 corner{static_cast<float>(i & 1), static_cast<float>(i >> 1 & 1)};
            // All four corners of a quad share one position, as i / 4 is the same for them; the
            // offsets below spread them.
            positions[i] = {static_cast<float>(i / 4), time, 0};
            uvs[i] = corner;
            offsets[i] = corner * time;
            colors[i] = {255, 255, 255, static_cast<uint8_t>(i)};
        }
        // Handing the arrays to the mesh is part of the timed work.
        mesh->SetVertices(positions);
        mesh->SetUvs(0, uvs);
        mesh->SetUvs(1, offsets);
        mesh->SetColors(colors);
    }
    DestroyNow(mesh.Get());
}
BENCHMARK(FillQuads);
const Ratio numbersRatio("AnimateNumbers", "FillQuads", 3);

}
