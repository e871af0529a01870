/*
 * Moves a transform along a projectile's path while turning it at a steady rate, and reports the
 * arrival once. `Init` must come first, since a throw without a transform is ignored.
 * `SetBouquetThrow` then computes a flight from the place the bouquet has at that moment, and
 * `Update` advances it by scaled frame time. `SimulateBouquetThrow` works out the same path on a
 * projectile of its own.
 */
#include "movement/throwing/wedding_bouquet_throwable_component.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "entities/managers/entity_manager.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::PhysicThrowable
{

static constexpr int MAX_SAMPLES = 100000;

void WeddingBouquetThrowableComponent::Init(Transform* bouquet)
{
    if (!bouquet) return Log::Write(LogType::Error, "WeddingBouquetThrowableComponent.Init: the transform is null");
    bouquetTran = bouquet;
    // A flight left from an earlier transform would otherwise move the new one.
    flight.reset();
    AppFacade::entityManager->AddWeddingBouquetThrowComp(this);
}

void WeddingBouquetThrowableComponent::Destroy()
{
    if (AppFacade::entityManager) AppFacade::entityManager->RemoveWeddingBouquetThrowComp(this);
}

void WeddingBouquetThrowableComponent::SetBouquetThrow(Vector3 target, float beginUpSpeed, Vector3 rotationalVelocity,
                                                       float throwTimeScale)
{
    if (!bouquetTran) return;
    flight = Projectile::WithVerticalSpeed(bouquetTran->position(), target, beginUpSpeed);
    rotation = bouquetTran->localEulerAngles();
    spin = rotationalVelocity;
    timeScale = throwTimeScale;
}

std::vector<Vector3> WeddingBouquetThrowableComponent::SimulateBouquetThrow(Vector3 target, float beginUpSpeed,
                                                                            int trajectorySampleNum)
{
    if (trajectorySampleNum > MAX_SAMPLES) throw std::invalid_argument(Format("Too many samples: {0}", trajectorySampleNum));
    if (!bouquetTran) return {};
    // A count of zero or less becomes one, which keeps the division below from a zero.
    const int samples = std::max(trajectorySampleNum, 1);
    Projectile preview = Projectile::WithVerticalSpeed(bouquetTran->position(), target, beginUpSpeed);
    const float step = preview.TotalTimeToReachDestination() / static_cast<float>(samples);
    std::vector<Vector3> trajectory{preview.GetPosition()};
    // One step more than asked for is allowed, as rounded steps can add up to less than the whole
    // time: 4 samples give at most 5 steps and 6 points.
    for (int i = 0; i <= samples && preview.Update(step); ++i) trajectory.push_back(preview.GetPosition());
    trajectory.back() = target;
    return trajectory;
}

void WeddingBouquetThrowableComponent::Update()
{
    if (!bouquetTran || !flight) return;
    // At a time scale of 2, a frame of 0.02 s counts as 0.04 s, so a spin of 90 degrees a second
    // turns the bouquet by 3.6.
    if (const float step = Time::deltaTime * timeScale; flight->Update(step)) {
        rotation += spin * step;
        bouquetTran->SetPosition(flight->GetPosition());
        bouquetTran->SetLocalEulerAngles(rotation);
    }
    if (arrivalReported || !OnReachTargetCallBack || !flight->DestinationReached()) return;
    // Set before the call, so that a callback that throws or leads back here isn't called again.
    arrivalReported = true;
    OnReachTargetCallBack();
}

void WeddingBouquetThrowableComponent::Describe(TypeBuilder<WeddingBouquetThrowableComponent>& t)
{
    using Bouquet = WeddingBouquetThrowableComponent;
    t.Name("Draxen.PhysicThrowable.WeddingBouquetThrowableComponent").Base<Shared>();
    t.Constructor<>();
    t.Method("Init", &Bouquet::Init);
    t.Method("Destroy", &Bouquet::Destroy);
    t.Method("SetBouquetThrow", &Bouquet::SetBouquetThrow);
    t.Method("SimulateBouquetThrow", &Bouquet::SimulateBouquetThrow);
    t.Field<Access::Write>("OnReachTargetCallBack", &Bouquet::OnReachTargetCallBack);
}

static const Registered<WeddingBouquetThrowableComponent> registered;

}
