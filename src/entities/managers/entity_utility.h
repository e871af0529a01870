#pragma once

#include "entities/names.h"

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

    static Ref<Transform> CreateModelRoot(Transform* parent, int layer);
};

}
