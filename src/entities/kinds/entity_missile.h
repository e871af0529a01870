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
    void Hang();
    void MeetGrip();
    void ReturnToRoot();

    Ref<LineRenderer> throwLine;
    Ref<Transform> rootTransform;  // the missile's parent while nobody holds it
    Ref<Game::ModelView> heldBy;
    std::string holdBone;
    Vector3 holdOffset;
    bool isHiddenForBone = false;  // it was to hang on a bone that doesn't exist
};

}
