#pragma once

#include "host/object/event.h"
#include "host/object/object.h"

#include <string>
#include <vector>

namespace host
{

class Sprite;
class Texture2D;

/// Many sprites on few textures. The sprites may be there long before it.
class SpriteAtlas : public Named
{
public:
    Ref<Sprite> Find(std::string_view spriteName) const;  // the one that everybody shares
    const std::vector<Ref<Sprite>>& sprites() const { return sprites_; }
    const std::vector<Ref<Texture2D>>& textures() const { return textures_; }

    static void Describe(TypeBuilder<SpriteAtlas>& t);

private:
    friend class AtlasRegistry;

    std::vector<Ref<Sprite>> sprites_;
    std::vector<Ref<Texture2D>> textures_;
    std::vector<int> pages;  // the texture of each sprite; the first one where it says nothing
};

/// Brings sprites and the textures of their atlases together.
class AtlasRegistry
{
public:
    /// A sprite of this atlas is shown, but the atlas isn't loaded. Raised once, until it comes.
    inline static Event<std::string_view, Callback<void(SpriteAtlas*)>> requested;
    inline static Event<SpriteAtlas*> arrived;

    static void Register(SpriteAtlas* atlas);  // its sprites get their textures
    static void Forget(std::string_view name);
    static void RequestMissing();
    static bool CanBind(const Sprite* sprite);  // it gets its texture from an atlas

    /// It is to be shown. False while it has no picture yet, which comes with its atlas.
    static bool Need(const Sprite* sprite);

private:
    static void Request(const std::string& name);
};

}
