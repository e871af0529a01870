/*
 * Registers GyroLight under its name, with no fields or methods described.
 */
#include "ui/effects/gyro_light.h"

#include "host/object/describe.h"

namespace Draxen
{

void GyroLight::Describe(TypeBuilder<GyroLight>& t)
{
    t.Name("GyroLight").Base<Component>();
}

static const Registered<GyroLight> registered;

}
