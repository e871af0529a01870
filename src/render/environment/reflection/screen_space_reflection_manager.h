#pragma once

#include "app/base_manager.h"

namespace Draxen::ScreenSpaceReflection
{

/// Switches the reflections in screen space of water and of floors, as the quality says.
class ScreenSpaceReflectionManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;
    void Init() override;
    void Destroy() override;

    void ApplyWaterScreenSpaceReflection();
    void SetSSRActive(bool enable);  // of the floors

    // Registered objects are active while floors reflect.
    void RegisterSSRObject(GameObject* obj);
    void UnregisterSSRObject(GameObject* obj);

    static void Describe(TypeBuilder<ScreenSpaceReflectionManager>& t);

private:
    std::optional<std::vector<Ref<GameObject>>> ssrObjs;  // from `Init` to `Destroy`
    bool ssrEnabled = false;
};

/// Its object draws the reflection of a floor.
class ScreenSpaceReflectionObject : public Component
{
public:
    static void Describe(TypeBuilder<ScreenSpaceReflectionObject>& t);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    Ref<ScreenSpaceReflectionManager> ssrManager;
};

}
