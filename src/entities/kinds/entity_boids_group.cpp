/*
 * Passes the scripts' calls on to a bound flock: its place, its bounds, whether it is active, and
 * a ray test against its box. BindBoidsInstance has to come first; until then the setters do
 * nothing and the ray test reports a miss. The ray test also needs the bounds switched on through
 * SetEnableBounding.
 */
#include "entities/kinds/entity_boids_group.h"

#include "host/object/bounds_record.h"
#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "world/boids/boids_group.h"

namespace Draxen::Entites
{

bool EntityBoidsGroup::BindBoidsInstance(Boids::BoidsGroup* src)
{
    // A null source leaves an earlier flock bound, so a result of false doesn't mean that there is
    // none.
    if (src) boids = src;
    return src != nullptr;
}

Vector3 EntityBoidsGroup::GetBoidsPos() const
{
    return boids ? boids->boidsPosition : Vector3::Zero;
}

float EntityBoidsGroup::GetBoidsCullDis() const
{
    return boids ? boids->cullDistance : 0;
}

Bounds EntityBoidsGroup::GetBoundingVolume() const
{
    return boids ? boids->GetBoidsBounds() : Bounds();
}

float EntityBoidsGroup::CheckVisiableDis(Vector3 ori, Vector3 dir) const
{
    // This is false without a flock too, so boids can be dereferenced below.
    if (!GetEnableBounding()) return -1;
    const Bounds box = boids->GetBoidsBounds();
    const Ray ray(ori, dir);
    float distance = 0;
    if (!box.Hits(ray, distance)) return -1;
    if (distance >= 0) return distance;

    // A negative distance is taken to mean that the origin is inside the box. The ray is then cast
    // back from 1000 units ahead: if it strikes the box after 970, the way out is 1000 - 970 = 30.
    // This needs an exit less than MAX_INVERSE_CAST_LEN away.
    box.Hits(Ray(ori + ray.direction * MAX_INVERSE_CAST_LEN, -ray.direction), distance);
    return MAX_INVERSE_CAST_LEN - distance;
}

void EntityBoidsGroup::SetVisiable(bool visiable)
{
    if (boids) boids->active = visiable;
}

bool EntityBoidsGroup::GetVisiable() const
{
    return boids && boids->active;
}

void EntityBoidsGroup::SetEnableBounding(bool enable)
{
    if (boids) boids->needBounds = enable;
}

bool EntityBoidsGroup::GetEnableBounding() const
{
    return boids && boids->needBounds;
}

void EntityBoidsGroup::SetDebugCube(bool vis, Vector3 pos)
{
    if (!boids) return;
    const std::string markerName = boids->gameObject().name + "Debug";
    // Looked up by name, so that repeated calls move one cube instead of adding more. Flocks of
    // the same name share it.
    Ref<GameObject> marker = GameObject::Find(markerName);
    if (!marker) {
        marker = GameObject::CreatePrimitive(Primitive::Cube);
        marker->name = markerName;
        marker->transform().SetLocalScale(Vector3::One * 0.3f);
    }
    marker->GetComponent<Renderer>()->SetEnabled(vis);
    marker->transform().SetPosition(pos);
}

void EntityBoidsGroup::Describe(TypeBuilder<EntityBoidsGroup>& t)
{
    t.Name("Draxen.Entites.EntityBoidsGroup").Base<Entity>();
    t.Constructor<GameObject*>();
    t.Method("BindBoidsInstance", &EntityBoidsGroup::BindBoidsInstance);
    t.Method("GetBoidsPos", &EntityBoidsGroup::GetBoidsPos);
    t.Method("GetBoidsInsId", &EntityBoidsGroup::GetBoidsInsId);
    t.Method("GetBoundingVolume", [](const EntityBoidsGroup& group) { return Make<BoundsRecord>(group.GetBoundingVolume()); });
    t.Method("CheckVisiableDis", &EntityBoidsGroup::CheckVisiableDis);
    t.Method("SetVisiable", &EntityBoidsGroup::SetVisiable);
    t.Method("SetEnableBounding", &EntityBoidsGroup::SetEnableBounding);
    t.Method("SetDebugCube", &EntityBoidsGroup::SetDebugCube);
}

static const Registered<EntityBoidsGroup> registered;

}
