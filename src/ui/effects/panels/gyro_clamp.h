#pragma once

#include "host/scene/component.h"
#include "ui/effects/panels/borrowed_gyro.h"

#include <optional>

namespace Draxen
{

/// Tilts a transform by how far the device has turned from a rest that slowly follows it.
class GyroClamp : public Component
{
public:
    Ref<Transform> cam;  // its own where missing
    float sensitivity = 0.01f;
    float restriction = 128;          // how fast the rest follows
    bool clampZ = true;               // the roll stops at `maxZ`; else it nears `regressZ` softly
    float maxZ = 10, regressZ = 200;  // degrees

    void SetCamera(Transform* target);
    void SetInitRotaion(Quaternion rotation) { initQuat = rotation; }
    void SetInitRotaionEula(Vector3 degrees) { initQuat = Quaternion::Euler(degrees); }

    static void Describe(TypeBuilder<GyroClamp>& t);

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    bool HasTilted(const Transform& target) const;
    Quaternion LimitRoll(const Quaternion& rotation) const;

    BorrowedGyro gyro;
    Quaternion initQuat, stable;
    std::optional<Quaternion> applied;
    inline static std::vector<GyroClamp*> open;  // panels that replace one another share a camera
};

}
