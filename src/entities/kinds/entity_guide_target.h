#pragma once

#include "entities/kinds/template_entity.h"

namespace Draxen::Entites
{

/// A way point of the guidance: a trigger, and perhaps an effect.
class EntityGuideTarget : public TemplateEntity
{
public:
    using TemplateEntity::TemplateEntity;

    void InitializeViewComponents() override;
    void CreateEntityObject(std::string_view guideWayPointEffect);

    static void Describe(TypeBuilder<EntityGuideTarget>& t);
};

}
