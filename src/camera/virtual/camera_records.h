#pragma once

#include "camera/virtual/camera_state.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// A copy of a `CameraState`, as scripts get it.
class CameraStateRecord : public Shared, public CameraState
{
public:
    CameraStateRecord() = default;
    explicit CameraStateRecord(const CameraState& state) : CameraState(state) {}

    static void Describe(TypeBuilder<CameraStateRecord>& t);
};

/// A copy of a `CameraLens`, as scripts get it.
class CameraLensRecord : public Shared, public CameraLens
{
public:
    CameraLensRecord() = default;
    explicit CameraLensRecord(const CameraLens& lens) : CameraLens(lens) {}

    static void Describe(TypeBuilder<CameraLensRecord>& t);
};

}
