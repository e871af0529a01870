/*
 * Stores blocks by number; since `Clear` resets only the count, old slots are overwritten before
 * the list grows.
 */
#include "host/render/drawing/kept_blocks.h"

#include "host/render/materials/compute_buffer.h"
#include "host/render/textures/texture.h"

namespace host
{

int KeptBlocks::Keep(const PropertyValues* block)
{
    if (!block || block->IsEmpty()) return -1;
    if (count == blocks.size()) blocks.emplace_back();
    blocks[count] = *block;
    return static_cast<int>(count++);
}

}
