/*
 * Holds the one recorder and the steps that its back ends share: a setup that runs once until
 * UnInit, render events, and a single copy routine that runs on MonoObject.
 */
#include "platform/screenrecord/screen_shot.h"

#include "host/render/command_buffer.h"
#include "host/render/graphics.h"
#include "platform/screenrecord/mono_object.h"
#include "platform/screenrecord/screen_shot_android.h"

namespace Kerrow::QXV1::ScreenShot
{

ScreenShot& ScreenShot::Inst()
{
    MonoObject::Inst();
    static const auto& instance = *new Held<ScreenShot>(Make<ScreenShotAndroid>());
    return *instance;
}

int ScreenShot::Setup(std::string_view initJson)
{
    CheckReleased();
    // A failing code is kept as well, so another try needs UnInit first.
    if (!setupResult) setupResult = Open(initJson);
    return *setupResult;
}

void ScreenShot::UnInit()
{
    CheckReleased();
    // The routine has to end before Close lets go of the textures it reads.
    StopCopying();
    Close();
    setupResult.reset();
}

void ScreenShot::Issue(RenderEvent event)
{
    const auto commands = Make<CommandBuffer>();
    commands->PluginEvent(event, 0);
    Graphics::Execute(*commands);
}

void ScreenShot::StartCopying(Routine routine)
{
    StopCopying();
    copying = MonoObject::Inst().StartRoutine(std::move(routine));
}

void ScreenShot::StopCopying()
{
    if (copying) Routines::Stop(std::exchange(copying, {}));
}

}
