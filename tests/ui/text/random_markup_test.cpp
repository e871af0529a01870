/*
 * Feeds random, often broken markup to three kinds of label and checks that the expression sprite
 * is let go when they are destroyed. The labels live through all the rounds, so each text replaces
 * the one before it, while the box size and the static trimVertices change too. Nothing drawn is
 * compared: the rounds have only to get through, and the sprite's use count is read once after
 * them and once after the labels are gone.
 */
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "ui/framework/ui_manager.h"
#include "ui/text/rich_text.h"
#include "ui/text/ui_dialogue_text.h"

#include <random>

using namespace Draxen;

TEST_ALONE(SampleGame, RandomMarkupHarmsNoLabelAndItsSpritesEndWithIt)
{
    const char* pieces[] = {"<#101000>",    "<#101000", "<#>",        "<#expression_atlas/101001/0/-1>",
                            "<a=1>",        "<a=",      "</a>",       "<quad size=9 width=1 />",
                            "<color=#f00>", "</color>", "<b>",        "</b>",
                            "<size=0>",     "</size>",  "[ruby@a:b]", "[ruby@",
                            "\n",           "word ",    "😀",         "\xED\xA0\x80"};
    std::mt19937 random(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    const auto make = [] {
        const auto object = GameObject::Create("label");
        object->AddComponent<RectTransform>()->SetParent(&AppFacade::uiManager->uiRootCanvas()->transform(), false);
        return object;
    };
    const Ref<Text> labels[] = {make()->AddComponent<UIText>(), make()->AddComponent<RichText>(),
                                make()->AddComponent<UIDialogueText>()};
    for (int round = 0; round < 200; ++round) {
        std::string line;
        // Rounds 0 and 1 join 300 pieces, one round in each layout since round % 2 sets
        // trimVertices; the others join 0 to 11, so an empty text can come up too.
        for (size_t count = round < 2 ? 300 : random() % 12; count > 0; --count) line += pieces[random() % std::size(pieces)];
        SCOPED_TRACE(line);
        TextGenerator::trimVertices = round % 2;
        for (const Ref<Text>& label : labels) {
            label->rectTransform().SetSizeDelta({static_cast<float>(random() % 200), static_cast<float>(random() % 80)});
            label->SetText(line);
        }
        Canvas::ForceUpdate();
    }

    const Ref<Sprite> emoji = AppFacade::uiManager->GetAtlasSprite("expression_atlas", "101000");
    const auto users = [&] {
        int count = 0;
        if (emoji) AppFacade::resManager->atlasSpriteCache->TryGetAssetRefCount(emoji, count);
        return count;
    };
    // A null emoji leaves the count at 0, so this also proves that the sprite was found.
    EXPECT_EQ(users(), 1);
    for (const Ref<Text>& label : labels) DestroyNow(&label->gameObject());
    EXPECT_EQ(users(), 0);
}
