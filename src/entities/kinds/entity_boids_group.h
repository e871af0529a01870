#pragma once

#include "entities/entity.h"

namespace Draxen::Boids
{
class BoidsGroup;
}

namespace Draxen::Entites
{

/// The scripts' handle on a flock of the scene, which it doesn't own. Without a flock the queries return zero or false.
class EntityBoidsGroup : public Entity
{
public:
    using Entity::Entity;

    static constexpr float MAX_INVERSE_CAST_LEN = 1000;

    bool BindBoidsInstance(Boids::BoidsGroup* src);
    bool CheckIsValid() const { return static_cast<bool>(boids); }
    Vector3 GetBoidsPos() const;
    float GetBoidsCullDis() const;
    int GetBoidsInsId() const { return boids ? boids.Id() : 0; }
    Bounds GetBoundingVolume() const;

    /// How far along the ray it enters the flock's box, or from inside leaves it; -1 when it misses.
    float CheckVisiableDis(Vector3 ori, Vector3 dir) const;
    bool CheckIsVisiable(Vector3 ori, Vector3 dir) const { return CheckVisiableDis(ori, dir) >= 0; }

    void SetVisiable(bool visiable);
    bool GetVisiable() const;
    void SetEnableBounding(bool enable);
    bool GetEnableBounding() const;
    void SetDebugCube(bool vis, Vector3 pos);

    static void Describe(TypeBuilder<EntityBoidsGroup>& t);

private:
    Ref<Boids::BoidsGroup> boids;
};

}
