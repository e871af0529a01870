/*
 * Counts frames and their time until more than `fpsDelta` seconds have passed, then keeps the
 * average for OnGui to draw.
 */
#include "effects/gpu_particles/fps_ui.h"

#include "core/text.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/ui/debug_gui.h"

namespace Draxen::GpuParticleSystem
{

void FPSUI::Update()
{
    ++frameCount;
    timePassed += Time::deltaTime;
    // 61 frames in 1.02 seconds give about 59.8. Both counters restart here, and until the first
    // measurement `fps` is 0.
    if (timePassed > fpsDelta) fps = static_cast<float>(std::exchange(frameCount, 0)) / std::exchange(timePassed, 0);
}

void FPSUI::OnGui()
{
    const GuiStyle style{.fontSize = 40, .textColor = {1, 0.5f, 0}};
    DebugGui::Label({static_cast<float>(ScreenInfo::width / 2), 0, 200, 200}, Format("FPS: {0}", fps), &style);
}

void FPSUI::Describe(TypeBuilder<FPSUI>& t)
{
    t.Name("Draxen.GpuParticleSystem.FPSUI").Base<Component>();
    t.Saved("fpsDelta", &FPSUI::fpsDelta);
}

static const Registered<FPSUI> registered;

}
