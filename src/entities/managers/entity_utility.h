#pragma once

#include "entities/names.h"
#include "host/maths/vectors.h"

namespace Draxen::Utility
{

/// Gives entities their models.
class EntityUtility
{
public:
    // The body that a record asks for. The main player's clones have bodies of their own.
    static int GetModelId(const Entites::ViewInfoEntity& viewInfo, bool isClone);
    static int GetModelSubId(const Entites::ViewInfoEntity& viewInfo);
    static bool HasModelPart(const Entites::ViewInfoEntity& viewInfo);

    static bool IsEmptyModelId(int modelId) { return modelId == 19999 || modelId == 39999; }

    static Ref<Transform> CreateModelRoot(Transform* parent, int layer);
    /// The model view with its dependent views and an effect generator, and the model root if that is missing.
    static void CreateModelRelatedViews(Entites::Entity* entity, bool useLowShadow);
    /// Null in the interface, and once a newer entity has the id.
    static Ref<Entites::MovableEntity> GetWearer(const Game::ModelView& modelView);
    static Held<Game::EffectGenerator> CreateEffectGenerator(Game::ModelView* modelView, int ownerId);

    // w is the yaw in degrees
    static void SetWorldPostionAndRotation(Transform* transform, const Vector4& posAndRot);
    static void SetMatrix(Transform* transform, const Vector4& posAndRot, Vector3 localScale);
};

}
