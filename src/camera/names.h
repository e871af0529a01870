#pragma once

#include "core/names.h"

// The classes of the camera, for those who only refer to one.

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
