/*
 * Hands sprites the textures of the atlas they name, however late that atlas turns up. Need notes
 * the name of an absent atlas and raises `requested` with Register as the callback; whoever
 * answers calls it, at once or later, which fills in the textures and raises `arrived`. The set of
 * missing names is shared by the static methods and keeps further sprites of an atlas from
 * repeating the request.
 */
#include "host/ui/sprite_atlas.h"

#include "host/object/describe.h"
#include "host/render/textures/sprite.h"

#include <set>

namespace host
{

static std::set<std::string, std::less<>>& Missing()
{
    static auto& names = *new std::set<std::string, std::less<>>;
    return names;
}

Ref<Sprite> SpriteAtlas::Find(std::string_view spriteName) const
{
    for (const Ref<Sprite>& sprite : sprites_) {
        if (sprite && sprite->name == spriteName) return sprite;
    }
    return nullptr;
}

void AtlasRegistry::Register(SpriteAtlas* atlas)
{
    if (!atlas) return;
    Missing().erase(atlas->name);
    for (size_t i = 0; i < atlas->sprites_.size(); ++i) {
        // Without an entry in `pages` a sprite takes texture 0. A negative entry becomes a huge
        // size_t, which the range check below skips.
        const size_t page = i < atlas->pages.size() ? static_cast<size_t>(atlas->pages[i]) : 0;
        if (atlas->sprites_[i] && page < atlas->textures_.size()) atlas->sprites_[i]->texture = atlas->textures_[page];
    }
    arrived.Raise(atlas);
}

void AtlasRegistry::Forget(std::string_view name)
{
    if (const auto found = Missing().find(name); found != Missing().end()) Missing().erase(found);
}

bool AtlasRegistry::CanBind(const Sprite* sprite)
{
    return sprite && !sprite->atlas.empty();
}

bool AtlasRegistry::Need(const Sprite* sprite)
{
    if (!CanBind(sprite) || sprite->texture) return true;
    if (Missing().insert(sprite->atlas).second) Request(sprite->atlas);
    return static_cast<bool>(sprite->texture);  // the request may have been answered at once
}

void AtlasRegistry::RequestMissing()
{
    // Copied first, since an answer given at once makes Register erase from the set during the
    // loop.
    const std::vector<std::string> names(Missing().begin(), Missing().end());
    for (const std::string& name : names) Request(name);
}

void AtlasRegistry::Request(const std::string& name)
{
    requested.Raise(name, &AtlasRegistry::Register);
}

void SpriteAtlas::Describe(TypeBuilder<SpriteAtlas>& t)
{
    t.Name("Host.SpriteAtlas").Base<Named>();
    t.Saved<Access::None>("sprites", &SpriteAtlas::sprites_);
    t.Saved<Access::None>("textures", &SpriteAtlas::textures_);
    t.Saved<Access::None>("pages", &SpriteAtlas::pages);
    t.Method("GetSprite", &SpriteAtlas::Find);
}

static const Registered<SpriteAtlas> registered;

}
