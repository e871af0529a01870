#pragma once

#include "entities/entity.h"

namespace Draxen::Entites
{

/// An entity that shows instances of plain templates. Its teardown cancels what is on its way and releases what has come.
class TemplateEntity : public Entity
{
public:
    using Entity::Entity;

    void OnDestroyEntity() override;

protected:
    void LoadTemplate(std::string_view path);                      // each call makes its own instances
    virtual void OnTemplateLoaded(const Ref<GameObject>& prefab);  // makes one below the position agent
    void InstantiateUnder(const Ref<GameObject>& prefab, Transform* parent);
    virtual void OnInstantiated(Ref<GameObject> instance) {}

private:
    void OnAssetLoaded(Ref<Object> asset);

    std::vector<int64_t> assetTaskIds;  // finished ones too: cancelling those does nothing
    std::vector<int> instantiateTaskIds;
    std::vector<Ref<GameObject>> prefabs;
};

}
