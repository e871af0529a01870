#include "ui/effects/panels/gyro_clamp.h"

#include "core/math_util.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen
{

void GyroClamp::Start()
{
    gyro.Borrow();
    stable = BorrowedGyro::Attitude();
    SetCamera(cam ? cam.Get() : &transform());
    open.push_back(this);
}

void GyroClamp::OnDestroy()
{
    SetCamera(nullptr);  // others may use what it has tilted
    gyro.GiveBack();
    std::erase(open, this);
}

/// False once anybody else has turned it.
bool GyroClamp::HasTilted(const Transform& target) const
{
    return applied && cam.Get() == &target && Utility::MathUtil::Approximately(target.rotation(), *applied);
}

void GyroClamp::SetCamera(Transform* target)
{
    if (cam && HasTilted(*cam)) cam->SetRotation(initQuat);
    applied.reset();
    if (!(cam = target)) return;
    const auto other = std::ranges::find_if(open, [&](const GyroClamp* clamp) { return clamp->HasTilted(*target); });
    initQuat = other == open.end() ? cam->rotation() : (*other)->initQuat;
}

void GyroClamp::Update()
{
    const Quaternion attitude = BorrowedGyro::Attitude(), tilt = stable.Inverse() * attitude, wanted = tilt * initQuat;
    applied = LimitRoll(Quaternion::Slerp(applied.value_or(wanted), wanted, sensitivity));
    if (cam) cam->SetRotation(*applied);

    const float pull = (1 - (tilt * Vector3::Forward).z) * restriction;
    stable = Quaternion::Slerp(stable, attitude, pull * pull * Time::deltaTime);
}

Quaternion GyroClamp::LimitRoll(const Quaternion& rotation) const
{
    const Vector3 angles = rotation.EulerAngles();
    const float roll = Mathx::Repeat(angles.z + 180, 360) - 180;
    const float softened = regressZ == 0 ? 0 : roll / (std::abs(roll / regressZ) + 1);
    return Quaternion::Euler(angles.x, angles.y, clampZ ? Mathx::Clamp(roll, -maxZ, maxZ) : softened);
}

void GyroClamp::Describe(TypeBuilder<GyroClamp>& t)
{
    t.Name("GyroClamp").Base<Component>();
    t.Saved("cam", &GyroClamp::cam);
    t.Saved("sensitivity", &GyroClamp::sensitivity);
    t.Saved("restriction", &GyroClamp::restriction);
    t.Saved("clampZ", &GyroClamp::clampZ);
    t.Saved("maxZ", &GyroClamp::maxZ);
    t.Saved("regressZ", &GyroClamp::regressZ);
    t.Method("SetCamera", &GyroClamp::SetCamera);
    t.Method("SetInitRotaion", &GyroClamp::SetInitRotaion);
    t.Method("SetInitRotaionEula", &GyroClamp::SetInitRotaionEula);
}

static const Registered<GyroClamp> registered;

}
