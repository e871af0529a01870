/*
 * Draws random points from a turned box and names its two saved fields.
 */
#include "weather/models/oriented_bounds.h"

#include "host/object/describe.h"
#include "host/scene/random.h"

namespace Draxen::Weather
{

Vector3 OrientedBounds::RandomPoint() const
{
    const Vector3 drawn{Random::Value(), Random::Value(), Random::Value()};
    // A draw of 0.75 becomes 0.5 extents; the turn comes before the shift, so the centre stays
    // put.
    return rotation * Vector3::Scale(bounds.extents, drawn * 2 - Vector3::One) + bounds.center;
}

void OrientedBounds::Describe(TypeBuilder<OrientedBounds>& t)
{
    t.Name("Draxen.Weather.OrientedBounds");
    t.Saved("bounds", &OrientedBounds::bounds);
    t.Saved("rotation", &OrientedBounds::rotation);
}

static const Registered<OrientedBounds> registered;

}
