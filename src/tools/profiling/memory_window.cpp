/*
 * Shows a debug window with the memory use of several subsystems. The toggle creates or destroys
 * the single window; Update lets Refresh build the lines at intervals, and OnGui draws the stored
 * lines each time, so drawing doesn't query the subsystems.
 */
#include "tools/profiling/memory_window.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "core/text.h"
#include "host/device/system_info.h"
#include "host/render/textures/texture.h"
#include "host/scene/application.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "host/sound/sound_system.h"
#include "render/environment/culling/visibility_runtime.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "script/logic/core_dll.h"
#include "script/voxels/voxel_manager.h"
#include "tools/hidden_window.h"

namespace Draxen::Profile
{

static double Megabytes(std::integral auto bytes)
{
    // Divides by 1048576, so 3145728 bytes give 3.
    return static_cast<double>(bytes) / (1 << 20);
}

void MemoryWindow::ToggleMemoryProfilePanel()
{
    // Close doesn't reset memoryWindow, so this test relies on the reference being false once its
    // object is destroyed.
    if (memoryWindow) return Close();
    memoryWindow = CreateHiddenWindow<MemoryWindow>("memoryWindow");
    Scenes::KeepAcrossLoads(&memoryWindow->gameObject());
}

void MemoryWindow::Close()
{
    if (memoryWindow) DestroyNow(&memoryWindow->gameObject());
}

int MemoryWindow::GetCoreMemStat()
{
    // Static, so the entry is set up on the first call and reused afterwards.
    static Core::NativeEntry<int32_t()> getCoreMemStat{"getCoreMemStat"};
    return getCoreMemStat();
}

void MemoryWindow::Awake()
{
    windowRect = FiguresWindowPlace();
}

void MemoryWindow::Update()
{
    // Starting at 0 makes the first frame refresh. With frames of 0.2 seconds the sum reaches 0.6
    // after three, and the fourth resets it and refreshes again.
    if (updateTime >= 0.5f) updateTime = 0;
    if (updateTime == 0) Refresh();
    updateTime += Time::deltaTime;
}

void MemoryWindow::Refresh()
{
    using Lightmaps = VolumetricLightmap::VolumetricLightmapRuntime;
    constexpr int LuaKilobytes = 3;  // an option of the garbage collector
    int sound = 0, soundPeak = 0;
    SoundSystem::GetMemoryStats(sound, soundPeak, true);
    const Ref<VisibilityRuntime> visibility = VisibilityRuntime::instance();
    // The lines must fit the array's nine places. A subsystem that isn't there counts as 0, and
    // the first line is a constant 0. Lua's figure comes in kilobytes, hence its division by 1024
    // instead of Megabytes.
    displayResult = {
        Format("RevedReserved: {0:N2} MB", 0.0),
        Format("Gfx: {0:N2} MB", Megabytes(Texture::totalMemory())),
        Format("Fmod Current MemSize：{0:N2} MB  Max MemSize：{1:N2} MB", Megabytes(sound), Megabytes(soundPeak)),
        Format("Mono: {0:N2} MB", Megabytes(SystemInfo::usedMemory())),
        Format("Lua: {0:N2} MB", AppFacade::luaManager ? AppFacade::luaManager->LuaGC(LuaKilobytes, 0) / 1024.0 : 0),
        Format("VolulmetricLightmap: {0:N2} MB",
               Megabytes(Lightmaps::ready() ? Lightmaps::instance().GetVolumetricLightmapMemory() : 0)),
        Format("Visibility: {0:N2} MB", Megabytes(visibility ? visibility->GetVisibilityDataMemory() : 0)),
        Format("Voxel: {0:N2} MB", Megabytes(AppFacade::voxelManager ? AppFacade::voxelManager->GetCurVoxelSceneMemory() : 0)),
        Format("Client World: {0:N2} MB", Megabytes(GetCoreMemStat()))};
}

void MemoryWindow::OnGui()
{
    // The window is kept across scene loads, so it has to close itself when play ends.
    if (!Application::playing) return Close();
    // The returned rectangle is kept, so that a dragged window stays where it was put.
    windowRect = DebugGui::Window(DebugGui::NewPassiveId(), windowRect, Call(this, &MemoryWindow::DrawContent));
}

void MemoryWindow::DrawContent(int)
{
    // Leaves at once after closing, before a scroll view is begun that would need its end.
    if (DrawTitleRow("Memory Stats", "Close")) return Close();
    scrollPos = DebugGui::BeginScroll(scrollPos);
    for (const std::string& line : displayResult) DebugGui::Label(line);
    scrollPos = DebugGui::EndScroll(scrollPos);
    DebugGui::DragWindow();
}

}
