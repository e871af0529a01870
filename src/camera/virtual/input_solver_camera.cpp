/*
 * Fixes the order around the subclass hooks: a tick updates the bound input, then the pose, then
 * calls `OnUpdate`, while a forced tick leaves the input out.
 */
#include "camera/virtual/input_solver_camera.h"

namespace Draxen::Game
{

void InputSolverCamera::BindInput(ICameraInputModule* newInput)
{
    if (input) input->OnDisactive();
    input = newInput;
    input->OnDisactive();  // it may be listening already
    input->OnActive();
    OnBindInput();
}

void InputSolverCamera::Tick()
{
    if (input) input->UpdateControl();
    UpdatePose();
    OnUpdate();
}

void InputSolverCamera::ForceTick()
{
    UpdatePose();
    OnForceUpdate();
}

void InputSolverCamera::Dispose()
{
    if (input) input->OnDisactive();
    OnDispose();
}

}
