/*
 * Gives each image of a puzzle the shared material, a common mask and its own range of mask
 * values. The range goes both to the mesh modifier and to the raycast mask, so that what is drawn
 * and what can be touched follow the same bounds.
 */
#include "activities/puzzle/puzzle_generate_utility.h"

#include "activities/puzzle/puzzle_raycast_mask.h"
#include "core/engine/game_object_ex.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/scene/random.h"
#include "host/ui/image.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "script/lua_table.h"
#include "ui/widgets/puzzle_mesh_modifier.h"

namespace Draxen::Utility
{

Ref<Material> PuzzleGenerateUtility::puzzleMat()
{
    return SharedAssets::LoadOnce(puzzleMat_, MATERIAL_PATH);
}

void PuzzleGenerateUtility::GenerateModifyMaterial(LuaTable& imgObj)
{
    const std::vector<Value> images = imgObj.ToArray();
    if (images.empty()) return;

    const int count = static_cast<int>(images.size());
    // The mask is made for a number of pieces: nine images load the one whose name ends in 9.
    const Ref<Texture2D> mask = SharedAssets::Load<Texture2D>(Format("{0}{1}.png", MASK_PATH, count));
    Vector4 maskPass;
    // Drawn once before the loop, because all pieces must be cut by the same pattern to fit
    // together.
    maskPass[3 - Random::Range(0, 4)] = 1;  // one of the four patterns

    const float share = 256.0f / static_cast<float>(count);
    for (int i = 0; i < count; ++i) {
        Image& image = *images[static_cast<size_t>(i)].As<Ref<Image>>();
        image.SetMaterial(puzzleMat().Get());
        image.material()->SetVector("_MaskPass"_id, maskPass);
        image.material()->SetTexture("_MaskTex"_id, mask.Get());

        // Neighbouring ranges meet without a gap. With four images the share is 64, so the second
        // piece gets 0.25 to 0.5.
        const float floor = static_cast<float>(i) * share / 256, ceil = static_cast<float>(i + 1) * share / 256;
        const Ref<PuzzleMeshModifier> modifier = ComponentEx::GetOrAddComponent<PuzzleMeshModifier>(image);
        modifier->floor = floor, modifier->ceil = ceil;
        modifier->MarkVertices();
        const Ref<PuzzleRaycastMask> touches = ComponentEx::GetOrAddComponent<PuzzleRaycastMask>(image);
        touches->mask = mask, touches->maskPass = maskPass;
        touches->floor = floor, touches->ceil = ceil;
    }
}

void PuzzleGenerateUtility::Describe(TypeBuilder<PuzzleGenerateUtility>& t)
{
    t.Name("Draxen.Utility.PuzzleGenerateUtility");
    t.Property("puzzleMat", &PuzzleGenerateUtility::puzzleMat, nullptr);
    t.Method("GenerateModifyMaterial", &PuzzleGenerateUtility::GenerateModifyMaterial);
}

static const Registered<PuzzleGenerateUtility> registered;

}
