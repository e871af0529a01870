#pragma once

#include "core/containers/ordered_map.h"
#include "core/names.h"
#include "host/object/object.h"

#include <memory>
#include <string>

namespace Draxen
{

class Caustics;
class FrameSequence;

/// Animates the light that water throws on the ground: in one copy of each material that `Caustics` name, and in a global
/// texture while the camera is under water. The weather ticks it.
class CausticsManager
{
public:
    static constexpr int animationSpeed = 16;  // steps a second of real time

    static CausticsManager& instance();
    static bool qualityCausticsEnables();

    /// The copy to draw with. Null when the material is already animated in another layer or by other frames.
    Ref<Material> RegisterMaterial(Caustics* user, Material* material, int causticsTexIndex, const std::string& fileFormat,
                                   const std::string& originalTexFormat, int frameCount);
    void UnregisterMaterial(Caustics* user, const Ref<Material>& material);

    int globalFrameCount() const { return globalFrameCount_; }
    void SetGlobalFrameCount(int count);  // loads the frames again

    void Update();
    void OnSceneUnloaded();
    void OnDestroy() { OnSceneUnloaded(); }

private:
    struct MaterialInfo {
        Ref<Material> copiedMaterial;
        std::vector<Ref<Caustics>> users;
        int causticsTexIndex = 0;
        std::string fileFormat;
        std::shared_ptr<FrameSequence> animatedTexs, originalTex;  // null where there is nothing to load
        int currentFrame = 0;

        void RefreshAnimationTextures(std::string originalTexFormat, int frameCount);
        void UpdateFrame();
        void ShowOriginal() const;
        void Show(Texture* texture) const;
        void Release();
    };

    static bool AreCausticsOn();
    void UpdateGlobalCaustics();
    void RefreshGlobalAnimationTextures();
    void ClearGlobalCaustics();

    OrderedMap<Ref<Material>, MaterialInfo> causticsMaterials;  // by source material
    std::shared_ptr<FrameSequence> globalAnimatedTexs;
    int globalFrameCount_ = 32, globalCurrentFrame = 0;
    double lastUpdateTime = 0;
    bool preCausticEnabled = true;
};

}
