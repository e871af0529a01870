#pragma once

#include "core/singleton.h"
#include "host/object/no_case.h"

#include <vector>

namespace Draxen::Manager
{

/// Loads the interface's atlases and gives up those without a sprite in use.
class UISpriteAtlasManager : public Utility::TSingleton<UISpriteAtlasManager>
{
public:
    static inline bool EnableForceRequestAtlas = false;  // the engine asks again for atlases that came late

    void Setup();  // from now on it serves the engine's requests
    static void GetAtlasBundlePath(std::string_view atlasName, std::string& bundleName, std::string& assetName);

    // These load the atlas when it isn't there. A sprite that they hand out is released like any asset.
    Ref<Sprite> LoadSprite(std::string_view bundleName, std::string_view assetName, std::string_view spriteName);
    bool IsSpriteInAtlasAfterAtlasLoaded(std::string_view bundleName, std::string_view assetName, std::string_view spriteName);
    /// The callback runs within the call, and leaves `taskId` at 0, when the atlas is there. It never runs when there is none.
    void LoadSpriteAsync(std::string_view bundleName, std::string_view assetName, std::string_view spriteName, int64_t& taskId,
                         Callback<void(Ref<Sprite>)> callback);

    // From the counts of the resources manager: a sprite has got its first user, or lost its last one.
    void OnSpriteLoaded(Sprite* sprite);
    void OnSpriteUnload(Sprite* sprite);

    void UnloadAtlas();  // those without a sprite in use; every frame
    void ForceRequestAtlas();
    void CheckAllAtlasInfo() const;  // logs wrong counts

protected:
    void OnResetInstance() override;

private:
    struct AtlasInfo {
        Ref<SpriteAtlas> sa;
        int validCount = 0;  // of its sprites
    };
    struct SpriteInfo {
        bool valid = false;  // somebody uses it
        AtlasInfo* atlasInfo = nullptr;
    };

    AtlasInfo* LoadAtlas(std::string_view bundleName, std::string_view assetName);  // none when it is missing
    AtlasInfo& RegisterAtlas(std::string_view bundleName, const Ref<SpriteAtlas>& sa);
    void OnAtlasRequested(std::string_view atlasName, Callback<void(SpriteAtlas*)> answer);
    void OnAtlasLoaded(const std::string& bundleName, const std::string& spriteName, const Callback<void(Ref<Sprite>)>& callback,
                       Ref<Object> asset);
    static Ref<Sprite> TakeSprite(const AtlasInfo& atlas, std::string_view spriteName);

    NoCaseMap<AtlasInfo> atlasCache;                // by bundle
    std::unordered_map<int, SpriteInfo> spriteMap;  // by id; a sprite may be there before its atlas
    std::vector<AtlasInfo*> atlasUnloadQueue;
};

}
