#pragma once

#include "app/base_manager.h"
#include "entities/names.h"

namespace Draxen::Manager
{

/// Ticks the shader views of all characters. Each gets its normal tick every frame. For the low tick the views lie in 100
/// buckets, and a window that moves over those reaches each view about 15 times a second.
class EntityShaderManager : public DZ::Core::BaseManager
{
public:
    static constexpr float updateInterval = 0.06666667f;  // seconds between the low ticks of a view
    static constexpr int TOTAL_BUCKET_COUNT = 100;
    static constexpr int COMMON_UPDATE_MAX_BUCKET = 50;  // in one frame

    void RegisterEntity(Game::ShaderView* view);  // registering again chooses a new bucket
    void UnregisterEntity(Game::ShaderView* view);

    void CommonUpdate() override;
    void Destroy() override;
    void ForceUpdate();  // every view gets its low tick

    void BeginUpdateFrame(float deltaTime);
    bool IsBucketUpdate(int bucket) const;
    void UpdateAllShaderView();
    void EndUpdateFrame();

    static void Describe(TypeBuilder<EntityShaderManager>& t);

private:
    struct UpdateInfo {
        Ref<Game::ShaderView> view;  // null once it has left; the entry goes after the next walk
        int bucket = 0;
        float tickPassed = 0;  // seconds since the last low tick
    };

    std::vector<UpdateInfo> shaderViews;
    int updateBucketStart = 0, updateBucketCount = 0;
};

}
