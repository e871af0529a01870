#pragma once

#include "host/object/values.h"
#include "host/scene/component.h"

namespace host
{

/// What would move in a real simulation. Here only its velocity is known, to whoever writes it.
class Body : public Component
{
public:
    Vector3 velocity;
    bool isKinematic = false, useGravity = true;

    static void Describe(TypeBuilder<Body>& t);
};

class Body2D : public Component
{
public:
    Vector2 velocity;

    static void Describe(TypeBuilder<Body2D>& t);
};

}
