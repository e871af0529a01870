#include "camera/virtual/input_solver_camera.h"

namespace Draxen::Game
{

void InputSolverCamera::BindInput(ICameraInputModule* input)
{
    if (_input) _input->OnDisactive();
    _input = input;
    _input->OnDisactive();  // it may be listening already
    _input->OnActive();
    OnBindInput();
}

void InputSolverCamera::Tick()
{
    if (_input) _input->UpdateControl();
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
    if (_input) _input->OnDisactive();
    OnDispose();
}

}
