#pragma once

#include "entities/kinds/modelled_entity.h"

namespace host
{
class RayHitRecord;
}

namespace Draxen::Entites
{

/// A thrown object. A character can hold it, and it shows the line of its throw.
class EntityMissile : public ModelledEntity
{
public:
    using ModelledEntity::ModelledEntity;

    void PreInitialize() override;
    void InitializeViewComponents() override;
    void LoadDefaultResources() override;

    void DrawThrowLine(const std::vector<Vector3>& points);
    Held<RayHitRecord> CheckCollision(Vector3 start, Vector3 end) const;  // without a collider when nothing is hit
    void SetHangData(Game::ModelView* holder, std::string_view holdPosition, Vector3 offset);  // null releases it

    Ref<GameObject> throwLineGo;

    static void Describe(TypeBuilder<EntityMissile>& t);

private:
    Ref<LineRenderer> throwLine;
    Ref<Transform> rootTransform;  // its parent while nobody holds it
};

}
