#pragma once

#include "entities/kinds/creatures/entity_sprite.h"

namespace Draxen::Entites
{

/// A character whose model the scripts load and unload. It can fly, also with the main player, and leave footprints.
class EntityPuppet : public EntitySprite
{
public:
    using EntitySprite::EntitySprite;

    void CreateViewComponents() override { CreateDefaultMovableComponents(); }
    void InitializeViewComponents() override { InitDefaultMovableComponents(); }
    void LoadDefaultResources() override {}
    void CustomizedLoadResources(bool forceSync);
    void CommonUpdate() override;

    void StartFlyAnimImmediately(bool fly, bool noStartAnim);
    void PlayDoubleFlyAction(std::string_view action);
    void PlayFootsteps(int right) override;

    // For the path animation below it, if it has one
    void OnChangeTimeId(int newTimeId);
    void ChangeWhaleVisible(bool visible);
    void PlayWhaleAudio(std::string_view audio, float repeatInterval);

    bool hasFootSteps = false;

    static void Describe(TypeBuilder<EntityPuppet>& t);

private:
    void CustomizedInitializeComponents();
    Routine FlyStart();
    void EndFlyStart();
    void LeaveFootprint(bool right);

    RoutineRef flyStartRoutine;
};

}
