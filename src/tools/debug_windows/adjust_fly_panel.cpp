/*
 * Supplies the tuning panel's rows for flight, taken from the main player, its motor and the
 * camera view. Nothing is kept between calls: FindSources tests that the motor and the camera view
 * are there, and Rows looks them up again. Rows therefore depends on FindSources having succeeded
 * for the same player.
 */
#include "tools/debug_windows/adjust_fly_panel.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "movement/motor/player_motor_view.h"

namespace Draxen::GUIs
{

static Ref<Game::PlayerMotorView> Motor()
{
    // Null when there is no main player, and also when its motor view is of another class, since
    // the pointer cast then fails.
    const auto me = AppFacade::me();
    return me ? dynamic_cast<Game::PlayerMotorView*>(me->motorView().Get()) : nullptr;
}

bool AdjustFlyPanel::FindSources()
{
    return Motor() && AppFacade::cameraManager->GetCameraView();
}

std::vector<TuningPanel::Row> AdjustFlyPanel::Rows()
{
    const auto me = AppFacade::me();
    // The gyro values belong to the player itself, not to its motor, so the player is needed here
    // too. Without one the panel gets no rows.
    if (!me) return {};
    Game::FlightTuning& flight = *Motor();
    return {Editing(flight.verticalFlyMax),
            Editing(flight.verticalFlySpeedUp),
            Editing(flight.verticalFlySpeedDown),
            Editing(flight.verticalBoostMax),
            Editing(flight.verticalBoostSpeedUp),
            Editing(flight.verticalBoostSpeedDown),
            Editing(flight.forwardFlyMax),
            Editing(flight.forwardFlySpeedUp),
            Editing(flight.forwardFlySpeedDown),
            Editing(flight.forwardBoostMax),
            Editing(flight.forwardBoostSpeedUp),
            Editing(flight.forwardBoostSpeedDown),
            Editing(flight.flyRotateSpeedX),
            Editing(flight.flyRotateSpeedY),
            Editing(flight.flyAngularSpeed),
            Editing(me->gyroMinX),
            Editing(me->gyroUpMaxY),
            Editing(me->gyroDownMinY),
            Editing(me->gyroDownMaxY),
            Editing(me->gyroX),
            Editing(me->gyroY),
            Editing(AppFacade::cameraManager->GetCameraView()->flyDelay),
            {},  // unused
            Editing(flight.flyRotateXMin),
            Editing(flight.flyRotateXMax),
            Editing(flight.flyRotateYMin),
            Editing(flight.flyRotateYMax),
            Editing(flight.autoFlyRotateXMin),
            Editing(flight.autoFlyRotateXMax),
            Editing(flight.autoFlyRotateYMin),
            Editing(flight.autoFlyRotateYMax)};
}

void AdjustFlyPanel::Describe(TypeBuilder<AdjustFlyPanel>& t)
{
    t.Name("Draxen.GUIs.AdjustFlyPanel").Base<Component>();
}

static const Registered<AdjustFlyPanel> registered;

}
