#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

#include <vector>

namespace host
{

/// An object that a real simulation would move. Here it only keeps the velocity that is written to it.
class Body : public Component
{
public:
    Vector3 velocity;

    static const std::vector<Ref<Body>>& All();  // the enabled ones

    static void Describe(TypeBuilder<Body>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

class Body2D : public Component
{
public:
    Vector2 velocity;

    static void Describe(TypeBuilder<Body2D>& t);
};

}
