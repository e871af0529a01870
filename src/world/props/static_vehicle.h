#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

#include <unordered_map>

namespace Draxen
{
using namespace host;

/// A vehicle that stands in the scene, such as a seat or a swing. Characters find it by its place while it is enabled.
class StaticVehicle : public Component
{
public:
    int vehicleId = 0;

    static Ref<Transform> GetStaticVehicle(float x, float y, float z);  // where one was enabled
    static uint64_t GetPosCode(Vector3 position);                       // rounded to hundredths first
    static uint64_t GetPosCode(float x, float y, float z);              // tenths of a unit

    static void Describe(TypeBuilder<StaticVehicle>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    inline static std::unordered_map<uint64_t, Ref<Transform>> staticVehicleDict;
    uint64_t code = 0;
};

}
