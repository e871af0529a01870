/*
 * Finds the entity manager's arrays and converts colours and runs of floats to and from slots.
 */
#include "entities/records/slots.h"

#include "app/app_facade.h"
#include "entities/managers/entity_manager.h"

namespace Draxen::Entites
{

const AppearanceArrays& Arrays()
{
    return *AppFacade::entityManager;
}

Color GetColor(const Slots& slots, int first)
{
    const Vector4 v = slots.GetVector4(first);
    return {v.x, v.y, v.z, v.w};
}

void SetFloats(Slots& slots, int first, std::initializer_list<float> values)
{
    // Three values with first 5 go to slots 5, 6 and 7.
    for (const float value : values) slots.SetDouble(first++, value);
}

}
