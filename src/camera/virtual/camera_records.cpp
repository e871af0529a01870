/*
 * Describes the camera state and lens to the scripting side: the names, fields, properties and
 * methods that scripts can use. Where the plain struct takes or returns a `CameraState`, a lambda
 * converts between it and the shared record.
 */
#include "camera/virtual/camera_records.h"

#include "host/object/describe.h"

namespace Draxen::Game
{

void CameraStateRecord::Describe(TypeBuilder<CameraStateRecord>& t)
{
    using Record = CameraStateRecord;
    t.Name("Draxen.Game.CameraState").Base<Shared>();
    t.Constructor<>();
    t.Field("position", &CameraState::position);
    t.Field("rotation", &CameraState::rotation);
    t.Field("fov", &CameraState::fov);
    t.Field("control", &CameraState::control);
    t.Field("weight", &CameraState::weight);
    // Each read makes a new record, so a script that changes the result doesn't change the
    // constant. Without a setter the property is read-only.
    t.Property("Default", [] { return Make<Record>(Default); }, nullptr);
    t.Property("controlPosition", &CameraState::controlPosition, &CameraState::SetControlPosition);
    t.Property("controlRotation", &CameraState::controlRotation, &CameraState::SetControlRotation);
    t.Property("controlFov", &CameraState::controlFov, &CameraState::SetControlFov);
    // This and `eulerAngles` are worked out from `rotation` and have no setter; a script turns the
    // state through `rotation`.
    t.Property("forward", &CameraState::forward, nullptr);
    t.Property("eulerAngles", &CameraState::eulerAngles, nullptr);
    t.Method("Add", [](Record& sum, Ref<Record> state) { sum.Add(CameraState(*state)); });
    // Overwrites the whole `CameraState` part, weight and control bits included, and leaves the
    // `Shared` base alone.
    t.Method("Copy", [](Record& state, Ref<Record> copy) { state.Copy(*copy); });
    t.Method("GetActualState", [](const Record& sum) { return Make<Record>(sum.GetActualState()); });
    t.Method("MultRotation", &CameraState::MultRotation);
    t.Method("Equals", [](const Record& state, Ref<Shared> other) {
        // An object of another type gives null here, and so compares as unequal.
        const Ref<Record> same = other.As<Record>();
        return same && state.Equals(*same);
    });
    // `a` is copied first, so the addition leaves both operands as they were.
    t.Method("__add", [](const Record& a, Ref<Record> b) { return Make<Record>(CameraState(a) + CameraState(*b)); });
    // Uses the operator that allows for rounding, so `__eq` can hold where `Equals` doesn't.
    t.Method("__eq", [](const Record& a, Ref<Record> b) { return CameraState(a) == CameraState(*b); });
    t.Method("GetHashCode", &CameraState::GetHashCode);
    t.Method("ToString", &CameraState::ToString);
}

void CameraLensRecord::Describe(TypeBuilder<CameraLensRecord>& t)
{
    t.Name("Draxen.Game.CameraLens").Base<Shared>();
    t.Constructor<>();
    t.Field("fov", &CameraLens::fov);
    t.Field("aspect", &CameraLens::aspect);
    t.Field("near", &CameraLens::near);
    t.Field("far", &CameraLens::far);
    t.Property("zero", [] { return Make<CameraLensRecord>(zero); }, nullptr);
}

// A static object, so it is constructed without a call from elsewhere.
static const Registered<CameraStateRecord, CameraLensRecord> registered;

}
