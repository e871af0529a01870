/*
 * Takes the quality settings in from the scripts, passes requests back to them and describes the
 * manager to them. An apply builds a whole settings object and puts it in `current`; operations
 * that need applied settings reach it through `Applied`. Requests to the scripts go by function
 * name into clientQualityUtils. `InitAction` ties the manager to window and panel events, and
 * `Destroy` puts back the state that modes and panels have changed.
 */
#include "render/quality/quality_manager.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "platform/hub_sdk_manager.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/quality/frame_rate/frc_controller.h"
#include "resources/resources_manager.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_table.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen::Quality
{

std::vector<const Type*> QualityManager::GetDeps()
{
    return {&typeOf<Manager::ResourcesManager>,   &typeOf<Manager::PlayableManager>,
            &typeOf<JobStream::StreamManager>,    &typeOf<Manager::LuaManager>,
            &typeOf<Manager::EntityManager>,      &typeOf<Manager::UIAvatarManager>,
            &typeOf<Manager::UIManager>,          &typeOf<Manager::GameManager>,
            &typeOf<Manager::EntityCacheManager>, &typeOf<HubSdkManager>};
}

// Leaves `current` alone, so `settings()` goes on answering from the last apply.
void QualityManager::Destroy()
{
    isInDialogShadow = isInZOVIShadow = false;
    isUpdateShadowDistanceByCamera = true;
    shadowDistanceMul = 1;
    // The flag is static and outlives this manager; left true, it would still hold for the next
    // one.
    FRCController::forceClose = false;
    auto& resolution = PostProcessing::DynamicResolutionManager::Instance();
    resolution.EnableLerpMode(false, 0);
    if (!resolution.IsEnabled()) resolution.Enable(true);
    if (blackenedCamera) blackenedCamera->clearFlags = CameraClear::Depth;  // it outlives the panel
}

// The caller's name goes into the error, so a script's author sees which call came too early.
// Don't keep the reference across an apply, which puts another object in `current`.
CustomDetailQuality& QualityManager::Applied(std::string_view operation)
{
    if (!current) throw MissingObject(std::string(operation) + ": no quality settings have been applied yet");
    return *current;
}

void QualityManager::ApplyQuality(Held<LuaTable> table)
{
    // The new object is complete before the assignment starts, so an exception from `FromTable`
    // can't leave half-read settings behind.
    current = CustomDetailQuality::FromTable(*table);
}

void QualityManager::ApplyQualityNew(Held<LuaCSMemory::LuaJitArrAccess> array)
{
    current = CustomDetailQuality::FromArray(*array);
}

// Changes the applied object in place, where the two applies above replace it. The next apply
// therefore drops these counts in favour of its own.
void QualityManager::SetUserCharCount(Held<LuaTable> table)
{
    Applied("SetUserCharCount").ReadCharCount(*table);
}

void QualityManager::InitAction()
{
    const auto listen = [this](Event<>& event, void (QualityManager::*listener)()) {
        // Removing first keeps a repeated `InitAction` from adding a second listener, which would
        // run the handler twice for each event.
        event.Remove(this);
        event.Add(this, listener);
    };
    // A service that doesn't exist yet is passed over without an error; its events are heard only
    // after a later `InitAction`.
    if (AppFacade::winSizeManager) listen(AppFacade::winSizeManager->onWindowSizeChanged, &QualityManager::InitResolutionLevel);
    if (AppFacade::uiManager) {
        listen(AppFacade::uiManager->onActionFullScreenOpen, &QualityManager::OnGUIFullScreenEnter);
        listen(AppFacade::uiManager->onActionFullScreenClose, &QualityManager::OnGUIFullScreenExit);
    }
}

void QualityManager::LoadShader(std::string_view name)
{
    Manager::ResourcesManager::LoadShader(name);
}

void QualityManager::InitQuality()
{
    // The compiler can't check this name: renaming the function in the scripts means changing the
    // string here as well.
    AppFacade::instance().CallLuaFunc("clientQualityUtils.initQuality");
}

void QualityManager::UpdateFpsLimit()
{
    AppFacade::instance().CallLuaFunc("clientQualityUtils.onApplyFpsLimit");
}

void QualityManager::EnableCustomShadow(bool enable)
{
    AppFacade::instance().CallLuaFunc("clientQualityUtils.enableCustomShadow", enable);
}

// The scripts work out this answer at each call; it doesn't come from `settings()`.
bool QualityManager::GetEnableCharacterShadowAlwaysOn() const
{
    return AppFacade::instance().InvokeLua<bool>("clientQualityUtils.getEnableCharacterShadowAlwaysOn");
}

// Both events are raised each time, the plain one first. Its listeners aren't told the new state,
// and `on` isn't stored here.
void QualityManager::OnApplyScreenSpaceReflectionLevel(bool on)
{
    onApplyScreenSpaceReflectionLevel.Raise();
    onApplyScreenSpaceReflectionLevelWithSwitch.Raise(on);
}

// Needs the hub SDK manager to exist, which is one of the dependencies in `GetDeps`.
bool QualityManager::IsEmulator() const
{
    return AppFacade::hubSdkManager->IsEmulator();
}

// The strings are the names the scripts call, independent of the C++ names. The groups at the end
// add to the same description.
void QualityManager::Describe(TypeBuilder<QualityManager>& t)
{
    t.Name("Draxen.Quality.QualityManager").Base<DZ::Core::BaseManager>();
    t.Method("ApplyQuality", &QualityManager::ApplyQuality);
    t.Method("ApplyQualityNew", &QualityManager::ApplyQualityNew);
    t.Method("SetUserCharCount", &QualityManager::SetUserCharCount);
    t.Method("SetPlatform", &QualityManager::SetPlatform);
    t.Method("ChangeQualityLevel", &QualityManager::ChangeQualityLevel);
    t.Method("InitAction", &QualityManager::InitAction);
    t.Method("LoadShader", &QualityManager::LoadShader);
    t.Method("InitQuality", &QualityManager::InitQuality);
    t.Method("UpdateFpsLimit", &QualityManager::UpdateFpsLimit);
    t.Method("EnableCustomShadow", &QualityManager::EnableCustomShadow);
    t.Method("GetEnableCharacterShadowAlwaysOn", &QualityManager::GetEnableCharacterShadowAlwaysOn);
    t.Method("OnCustomQualityApply", &QualityManager::OnCustomQualityApply);
    t.Method("OnApplyCharacterLodDistance", &QualityManager::OnApplyCharacterLodDistance);
    t.Method("OnTriangleSortChanged", &QualityManager::OnTriangleSortChanged);
    t.Method("OnShadowQualityChanged", &QualityManager::OnShadowQualityChanged);
    t.Method("OnApplyScreenSpaceReflectionLevel", &QualityManager::OnApplyScreenSpaceReflectionLevel);
    t.Method("IsEmulator", &QualityManager::IsEmulator);
    t.Method("GetEditorSimDeviceMem", &QualityManager::GetEditorSimDeviceMem);
    // The scripts can call these two names, and nothing happens.
    for (const char* withoutEffect : {"InitQualityVolume", "CloseAutoInstancing"})
        t.Method(withoutEffect, [](QualityManager&) {});
    DescribeQueries(t);
    DescribeResolution(t);
    DescribeShadows(t);
    DescribePostProcessing(t);
    DescribeScene(t);
    DescribePlugins(t);
}

static const Registered<QualityManager> registered;

}
