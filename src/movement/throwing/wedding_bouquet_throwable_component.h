#pragma once

#include "host/object/callback.h"
#include "movement/throwing/projectile.h"

#include <optional>
#include <vector>

namespace Draxen::PhysicThrowable
{

/// Throws a spinning bouquet to a place. The entity manager steps it from `Init` to `Destroy`.
class WeddingBouquetThrowableComponent : public Shared
{
public:
    void Init(Transform* bouquet);
    void Destroy();
    void Update();

    void SetBouquetThrow(Vector3 target, float beginUpSpeed, Vector3 rotationalVelocity, float throwTimeScale);
    /// The points of such a throw, from the bouquet to the target. A throw that is under way goes on.
    std::vector<Vector3> SimulateBouquetThrow(Vector3 target, float beginUpSpeed, int trajectorySampleNum);

    static void Describe(TypeBuilder<WeddingBouquetThrowableComponent>& t);

    Callback<void()> OnReachTargetCallBack;  // at most once in the component's life

private:
    Ref<Transform> bouquetTran;
    std::optional<Projectile> flight;
    Vector3 rotation, spin;  // Euler degrees, and those a second
    float timeScale = 1;
    bool arrivalReported = false;
};

}
