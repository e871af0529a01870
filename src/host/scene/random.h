#pragma once

#include "host/maths/values.h"

namespace host
{

/// The one random generator that the whole game shares. Equal seeds give equal numbers.
class Random
{
public:
    static void Seed(int seed);
    static float Value();                       // 0 to 1, both included
    static int Range(int low, int high);        // without `high`, unless both are equal
    static float Range(float low, float high);  // with `high`
    static Vector3 InsideUnitSphere();
    static Quaternion Rotation();  // every direction equally likely
};

}
