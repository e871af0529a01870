/*
 * Keeps a shared list of the enabled bodies, which grows at enabling and shrinks at disabling, and
 * registers both body types with their velocity.
 */
#include "host/physics/body.h"

#include "host/object/describe.h"

namespace host
{

static std::vector<Ref<Body>>& Enabled()
{
    // Never destroyed, so a body that is disabled during exit still finds the list.
    static auto& bodies = *new std::vector<Ref<Body>>;
    return bodies;
}

const std::vector<Ref<Body>>& Body::All()
{
    return Enabled();
}

void Body::OnEnable()
{
    Enabled().push_back(this);
}

void Body::OnDisable()
{
    std::erase(Enabled(), Ref<Body>(this));
}

void Body::Describe(TypeBuilder<Body>& t)
{
    t.Name("Host.Body").Base<Component>();
    t.Saved("velocity", &Body::velocity);
}

void Body2D::Describe(TypeBuilder<Body2D>& t)
{
    t.Name("Host.Body2D").Base<Component>();
    t.Saved("velocity", &Body2D::velocity);
}

static const Registered<Body, Body2D> registered;

}
