#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Loads every asset of the client.
class ResourcesManager : public DZ::Core::BaseMonoManager
{
public:
    std::vector<const Type*> GetDeps() override;

    /// Loads at once. None before the manager is set up, for an empty name and for a missing asset.
    template <class T>
    Ref<T> LoadAsset(std::string_view bundleName, int sessionKey)
    {
        return LoadAsset(bundleName, TypeOf<T>(), bundleName, sessionKey).template As<T>();
    }
    Ref<Object> LoadAsset(std::string_view bundleName, const Type& type, std::string_view assetName, int sessionKey,
                          bool forceUnloadAssetBundle = false);
    Ref<Shader> GetShaderByName(std::string_view shaderName);  // at the quality of its family

    // cancel what is still to be instantiated for one that ends
    void OnObjectDestroy(Component* owner);
    void OnDestroyEntity(uint32_t entityId);

    std::string sceneName;  // of the level requested last

    static void Describe(TypeBuilder<ResourcesManager>& t);
};

}
