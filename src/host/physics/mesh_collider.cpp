#include "host/physics/mesh_collider.h"

#include "host/object/describe.h"
#include "host/render/mesh.h"

namespace host
{

void MeshCollider::Describe(TypeBuilder<MeshCollider>& t)
{
    t.Name("Host.MeshCollider").Base<Component>();
    t.Saved("mesh", &MeshCollider::mesh);
    t.Saved("convex", &MeshCollider::convex);
}

static const Registered<MeshCollider> registered;

}
