/*
 * Checks how one mask divides a picture among puzzle pieces, for touching and for drawing. The
 * first test sets up a piece's touch filter by hand, then varies its range, its sprite and the
 * mask under it. The second hands a Lua table of images to the generator and reads back the mesh
 * data, material and filter that each image got. Both rest on the same idea: a piece owns a range
 * of mask values.
 */
#include "activities/puzzle/puzzle_generate_utility.h"
#include "activities/puzzle/puzzle_raycast_mask.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/textures/sprite.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "script/lua_table.h"
#include "support/loaded_content.h"

using namespace host;
using Draxen::Utility::PuzzleGenerateUtility;
using Draxen::Utility::PuzzleRaycastMask;

TEST(Puzzle, APieceTakesTouchesWhereItsMaskSaysSo)
{
    // Half the picture belongs to the second of four pieces, by the blue channel.
    const Ref<Texture2D> mask = New<Texture2D>(2, 1);
    // With the floor 0.25 and the ceil 0.5 set below, the left pixel's blue of 0.1 falls outside
    // the range and the right pixel's 0.4 inside.
    mask->SetPixel(0, 0, {1, 1, 0.1f, 1});
    mask->SetPixel(1, 0, {1, 1, 0.4f, 1});
    const Ref<Texture2D> picture = New<Texture2D>(200, 100);
    // The sprite covers only the pixels 50 to 150 of the picture's 200. The answers have to be the
    // same as for a piece that has no sprite yet.
    const Ref<Sprite> sprite = New<Sprite>(picture.Get(), Rect{50, 0, 100, 100});

    const Ref<Canvas> canvas = GameObject::Create("canvas")->AddComponent<Canvas>();
    const Ref<GameObject> piece = GameObject::Create("piece");
    piece->transform().SetParent(&canvas->transform(), false);
    const Ref<Image> image = piece->AddComponent<Image>();
    const Ref<PuzzleRaycastMask> touches = piece->AddComponent<PuzzleRaycastMask>();

    const Vector3 middle = piece->transform().position();
    // The distance counts from the middle of the piece, so -25 asks in its left half and 25 in its
    // right half.
    const auto hits = [&](float dx) { return touches->IsHitAt({middle.x + dx, middle.y}, nullptr); };
    EXPECT_TRUE(hits(-25));  // no mask yet
    touches->mask = mask;
    touches->maskPass = {0, 0, 1, 0};
    touches->floor = 0.25f, touches->ceil = 0.5f;
    for (Sprite* shown : {static_cast<Sprite*>(nullptr), sprite.Get()}) {  // the picture may come later, and from an atlas
        image->SetSprite(shown);
        EXPECT_FALSE(hits(-25));
        EXPECT_TRUE(hits(25));
    }
    // The ceil now equals the right pixel's blue, so a touch there shows that the bound itself is
    // excluded.
    touches->ceil = 0.4f;  // an edge belongs to nobody
    EXPECT_FALSE(hits(25));

    // The second argument gives up the pixels that the CPU can read, so this comes after the
    // checks that need them. Touches are refused at once, and the component is gone after the next
    // frame.
    mask->Apply(false, true);
    EXPECT_FALSE(hits(25));
    FrameLoop::Step(0.02f);
    EXPECT_FALSE(touches);  // unreadable
    Scenes::UnloadAll();
    // The textures and the sprite belong to no scene, so unloading the scenes leaves them to be
    // destroyed by hand.
    for (Object* asset :
         {static_cast<Object*>(mask.Get()), static_cast<Object*>(picture.Get()), static_cast<Object*>(sprite.Get())})
        DestroyNow(asset);
    FreeEnded();
}

TEST(Puzzle, PicturesThatAreShownBecomeItsPieces)
{
    LoadedContent content;
    // Both assets have to exist before the run starts. The generator finds them itself, as it is
    // passed nothing but the images.
    LoadedContent::Write("gui/images/puzzle/ui_puzzle_mask_2.png", R"("type": "Texture2D")");
    LoadedContent::Write("shader/materials/uipuzzlemask.mat", R"("type": "Material")");
    content.run.Start();
    const Ref<Canvas> canvas = GameObject::Create("canvas")->AddComponent<Canvas>();
    const auto table = content.run.scripts->DoString<Held<Draxen::LuaTable>>("return {}");
    Ref<Image> pieces[2];
    for (int i = 0; i < 2; ++i) {
        const Ref<GameObject> object = GameObject::Create("piece");
        object->transform().SetParent(&canvas->transform(), false);
        pieces[i] = object->AddComponent<Image>();
        // Lua arrays count from 1, so pieces[0] lies under the key 1.
        table->RawSet(i + 1, Value::Of(pieces[i]));
    }
    content.Frames(1);

    PuzzleGenerateUtility::GenerateModifyMaterial(*table);
    content.Frames(1);
    for (int i = 0; i < 2; ++i) {
        // Two pieces share the values from 0 to 1 evenly: the first gets 0 to 0.5, the second 0.5
        // to 1.
        const float floor = 0.5f * static_cast<float>(i);
        const std::span<const Vector4> ranges = pieces[i]->mesh()->uvs(1);
        ASSERT_FALSE(ranges.empty());
        // x and y carry the range, the same at both vertices. z and w carry the place within the
        // piece, from 0, 0 at one corner to 1, 1 at the opposite one.
        EXPECT_EQ(ranges[0], (Vector4{floor, floor + 0.5f, 0, 0}));
        EXPECT_EQ(ranges[2], (Vector4{floor, floor + 0.5f, 1, 1}));
        EXPECT_EQ(pieces[i]->material(), PuzzleGenerateUtility::puzzleMat());
        const Ref<PuzzleRaycastMask> touches = pieces[i]->gameObject().GetComponent<PuzzleRaycastMask>();
        EXPECT_EQ(touches->mask, pieces[i]->material()->GetTexture("_MaskTex"));
        EXPECT_TRUE(touches->mask);
    }
    EXPECT_EQ(content.run.scripts->DoString<Ref<Material>>("return Draxen.Utility.PuzzleGenerateUtility.puzzleMat"),
              PuzzleGenerateUtility::puzzleMat());
    DestroyNow(&canvas->gameObject());
}
