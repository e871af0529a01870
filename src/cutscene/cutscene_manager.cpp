/*
 * Loads, updates and destroys cutscenes and switches the surroundings while they are there.
 * `LoadCutscene` enters a cutscene in `cutsceneList` and, by its flags, in the lists of those that
 * control or animate the camera; `DestroyCutscene` takes it out again. `InitEnvironment` and
 * `UnsetEnvironment` decide by the state of these lists, so they have to run after the lists have
 * changed. Scripts may destroy cutscenes during an update or a disposal, which the loops and the
 * order of the steps allow for.
 */
#include "cutscene/cutscene_manager.h"

#include "app/app_facade.h"
#include "core/guarded.h"
#include "cutscene/cutscene_initializer.h"
#include "cutscene/cutscene_lua_stub.h"
#include "cutscene/cutscene_player.h"
#include "cutscene/dynamic_timeline.h"
#include "cutscene/environment_handle.h"
#include "entities/managers/entity_lod_manager.h"
#include "host/animation/animator_lod.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "ui/hud/plates/top_logo_manager.h"

#include <algorithm>
#include <filesystem>

namespace Draxen::Manager
{

using Timeline::CutsceneInitializer;

void CutsceneManager::CommonUpdate()
{
    for (size_t i = 0; i < cutsceneList.size();) {
        // A copy of the reference, which keeps the cutscene alive and lets it be recognised below
        // after scripts have changed the list.
        const Cutscene cutscene = cutsceneList[i];
        if (cutscene->controlCamera) {
            Log::Guard([&] { cutscene->UpdateDurationToUI(); });  // characters come also when the scripts' progress bar fails
            Log::Guard([&] { cutscene->UpdateAssetTime(); });
        }
        // If the cutscene at place 1 of 3 has been destroyed, the one from place 2 is now at 1, so
        // the index stays and none is skipped.
        if (i < cutsceneList.size() && cutsceneList[i] == cutscene) ++i;  // else the scripts have destroyed one
    }
}

// `DestroyCutscene` takes a cutscene off the lists before disposing it, so an error during the
// disposal doesn't bring the loop back to the same one.
void CutsceneManager::Destroy()
{
    while (IsPlaying()) Guarded("CutsceneManager.Destroy Error ", [&] { DestroyCutscene(currentCutscene()); });
    Timeline::DynamicTimeline::DisposeAll();
    // Comes after the cutscenes are closed, because their last commands still look up the canvas
    // through the environment.
    StoryTelling::EnvironmentHandle::UnRegisterAll();
}

CutsceneManager::Cutscene CutsceneManager::LoadCutscene(std::string_view name, Held<LuaTable> cmd)
{
    const auto initializer = Make<CutsceneInitializer>();
    const Cutscene cutscene = initializer->LoadCutscene(name);
    if (!cutscene) {
        // The initializer has to be disposed by hand on both ways of failing, as no cutscene is
        // handed out that would do it later.
        initializer->Dispose();
        return nullptr;
    }
    try {
        initializer->InitLuaStub(cutscene.Get(), cmd);
    } catch (const std::exception&) {
        initializer->Dispose();
        throw;
    }
    // Entered after the stub is set up, so a failed load leaves nothing in the lists.
    cutsceneList.push_back(cutscene);
    if (cutscene->controlCamera) presetList.push_back(cutscene);
    if (cutscene->animateCamera) animateCameraList.push_back(cutscene);
    InitEnvironment();
    return cutscene;
}

/// The scripts may have changed its flags since it was loaded.
void CutsceneManager::DestroyCutscene(Cutscene cutscene)
{
    // The number of erased entries serves as the test: a second call for the same cutscene finds
    // none and returns.
    if (!cutscene || !std::erase(cutsceneList, cutscene)) return;
    std::erase(presetList, cutscene);
    std::erase(animateCameraList, cutscene);
    UnsetEnvironment();
    // Comes last, so scripts called by the closing tracks already see the lists without this
    // cutscene, and a nested destroy ends at the test above.
    cutscene->Dispose();
}

void CutsceneManager::InitEnvironment()
{
    if (controlCameraCount() == 1 && AppFacade::toplogoManager) AppFacade::toplogoManager->SetInCutscene(true);
    // The switch happens with the first cutscene that animates the camera. A second one makes the
    // size 2 and changes nothing.
    if (animateCameraList.size() != 1) return;
    if (AppFacade::entityLodMgr) AppFacade::entityLodMgr->EnterHighLODMode();
    AnimatorLod::enabled = false;
}

void CutsceneManager::UnsetEnvironment()
{
    // The cutscene is already off the lists here, so the plates return when no other one controls
    // the camera.
    if (!IsControlCamera() && AppFacade::toplogoManager) AppFacade::toplogoManager->SetInCutscene(false);
    if (IsAnimateCamera()) return;
    if (const auto quality = AppFacade::qualityManager; quality && quality->current) {  // null until the first quality settings
        quality->RefreshApplyAnimatorLOD();
        quality->InitShadowLevel();
    }
    if (AppFacade::entityLodMgr) AppFacade::entityLodMgr->ExitHighLODMode();
}

CutsceneManager::Cutscene CutsceneManager::FindCutscene(std::string_view name) const
{
    // Names are set by the scripts and needn't be unique. The cutscene loaded first wins.
    for (const Cutscene& cutscene : cutsceneList) {
        if (cutscene->name == name) return cutscene;
    }
    return nullptr;
}

bool CutsceneManager::CheckPlayingValid() const
{
    // A cutscene that has no player yet makes this false, and an empty list gives true.
    return std::all_of(cutsceneList.begin(), cutsceneList.end(), [](const Cutscene& cutscene) {
        return cutscene->lua && cutscene->player && !cutscene->player->hasException();
    });
}

Ref<GameObject> CutsceneManager::WarmCutsceneTemplate(std::string_view assetPath)
{
    // The result is to be given back through `UnloadCutsceneTemplate`, which uses the same session
    // key.
    return AppFacade::resManager->LoadAsset<GameObject>(assetPath, LoadSessionKey::InvalidKey);
}

void CutsceneManager::UnloadCutsceneTemplate(Ref<GameObject> source)
{
    AppFacade::resManager->UnloadAsset(source, true, LoadSessionKey::InvalidKey);
}

std::optional<std::string> CutsceneManager::GetRequireSceneName(std::string_view cutsceneName)
{
    // Loads the cutscene just to read its data and disposes the initializer again. Nothing is
    // entered in the lists and the surroundings stay as they are.
    const auto initializer = Make<CutsceneInitializer>();
    initializer->LoadCutscene(cutsceneName);
    // Copied into a string of its own, since it is used after the initializer has been disposed.
    const std::string scenePath = initializer->refData ? initializer->refData->scenePath : "";
    initializer->Dispose();
    if (scenePath.empty()) return {};
    // Leaves the file name without folders and the last extension: "Scenes/City/Dock.scene" gives
    // "Dock".
    return std::filesystem::path(scenePath).stem().string();
}

void CutsceneManager::Describe(TypeBuilder<CutsceneManager>& t)
{
    t.Name("Draxen.Manager.CutsceneManager").Base<DZ::Core::BaseManager>();
    // The properties have no setter, so the scripts can read them but change the state through the
    // methods alone.
    t.Property("currentCutscene", &CutsceneManager::currentCutscene, nullptr);
    t.Property("currentPresetCutscene", &CutsceneManager::currentPresetCutscene, nullptr);
    t.Property("playingCount", &CutsceneManager::playingCount, nullptr);
    t.Property("controlCameraCount", &CutsceneManager::controlCameraCount, nullptr);
    t.Method("LoadCutscene", &CutsceneManager::LoadCutscene);
    t.Method("DestroyCutscene", &CutsceneManager::DestroyCutscene);
    t.Method("GetAllPresetCutscene", &CutsceneManager::GetAllPresetCutscene);
    t.Method("GetAllCutscene", &CutsceneManager::GetAllCutscene);
    t.Method("FindCutscene", &CutsceneManager::FindCutscene);
    t.Method("WarmCutsceneTemplate", &CutsceneManager::WarmCutsceneTemplate);
    t.Method("UnloadCutsceneTemplate", &CutsceneManager::UnloadCutsceneTemplate);
    t.Method("CheckPlayingValid", &CutsceneManager::CheckPlayingValid);
}

static const Registered<CutsceneManager> registered;

}
