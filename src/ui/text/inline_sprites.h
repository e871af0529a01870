#pragma once

#include "core/names.h"
#include "host/ui/text/text.h"
#include "ui/text/text_tags.h"

namespace Draxen
{

/// The pictures and moving emoji of a label: child images that lie over the quad tags of its text.
class InlineSprites
{
public:
    explicit InlineSprites(Text& label) : label(label) {}
    ~InlineSprites() { Release(); }  // a label that was never shown isn't told that it is destroyed

    std::u16string Convert(std::u16string_view text, bool emojiTakeFontSize);
    void Fill(std::u16string_view output);  // once the text to lay out is final
    void Place(VertexStream& mesh);
    void Hide(size_t first = 0);  // until they are placed again
    void Animate(float deltaTime);
    void Release();  // lets go of the sprites

private:
    struct Slot {
        Ref<Image> image;
        int lastVertex = 0;  // of its quad, where every character has four
        std::vector<Ref<Sprite>> frames;
        size_t frame = 0;
    };

    int OwnerId();
    Ref<Image> PooledImage(size_t index);
    Ref<Sprite> Load(const SpriteInfo& info, std::vector<Ref<Sprite>>& frames);

    Text& label;
    std::vector<SpriteInfo> sprites;
    std::vector<Slot> slots;
    std::vector<Ref<Image>> pool;
    float frameTime = 0;
    int ownerId = 0;  // of the loaded sprites; 0 while there are none
};

}
