#pragma once

#include "core/names.h"

// Declares the classes of the camera, for headers that only refer to them.

namespace Draxen::Game
{
class CameraDistanceAreaGroup;
struct CameraLens;
class CameraSkillCurve;
struct CameraState;
class CameraView;
enum class CameraViewType : int;
class CombineRigCamera;
class InputSolverCamera;
class IVirtualCamera;
class VirtualCameraProcessor;
}
