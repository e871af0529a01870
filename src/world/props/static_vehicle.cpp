/*
 * Keeps a static table from place to transform, so that a vehicle can be found by coordinates
 * alone. Enabling enters it and disabling removes it, and lookups go through the same rounding and
 * coding as entries.
 */
#include "world/props/static_vehicle.h"

#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen
{

uint64_t StaticVehicle::GetPosCode(float x, float y, float z)
{
    const auto tenths = [](float v) {
        // Negative values move above 10000 to keep them apart from positive ones below it: -3.25
        // becomes 10003.25 and then 100032.
        const int whole = Mathx::FloorToInt((v < 0 ? 10000 - v : v) * 10);
        return static_cast<uint64_t>(static_cast<int64_t>(whole));
    };
    // Each axis gets its own decimal digits: (12.34, 0.5, -3.25) gives 123, 5 and 100032, together
    // 1230000050100032.
    return tenths(x) * 10'000'000'000'000 + tenths(y) * 10'000'000 + tenths(z);
}

uint64_t StaticVehicle::GetPosCode(Vector3 position)
{
    // Without this, 2.4999 and 2.5 would fall into tenths 24 and 25; rounded, both give 25.
    const auto rounded = [](float v) { return static_cast<float>(std::nearbyint(static_cast<double>(v) * 100) / 100); };
    return GetPosCode(rounded(position.x), rounded(position.y), rounded(position.z));
}

Ref<Transform> StaticVehicle::GetStaticVehicle(float x, float y, float z)
{
    const auto found = staticVehicleDict.find(GetPosCode(Vector3{x, y, z}));  // rounded as at its registration
    return found == staticVehicleDict.end() ? nullptr : found->second;
}

void StaticVehicle::OnEnable()
{
    // The code is kept because the vehicle may have moved by the time OnDisable looks for its
    // entry.
    code = GetPosCode(transform().position());
    staticVehicleDict[code] = &transform();
}

void StaticVehicle::OnDisable()
{
    // Another may have taken its place, as when a level of detail replaces the one before.
    if (const auto found = staticVehicleDict.find(code); found != staticVehicleDict.end() && found->second == &transform())
        staticVehicleDict.erase(found);
}

void StaticVehicle::Describe(TypeBuilder<StaticVehicle>& t)
{
    t.Name("Draxen.StaticVehicle").Base<Component>();
    t.Saved("vehicleId", &StaticVehicle::vehicleId);
}

static const Registered<StaticVehicle> registered;

}
