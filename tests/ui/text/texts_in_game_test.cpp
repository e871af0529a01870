/*
 * Runs text components inside the sample game, with its canvas, atlases, pools, touch input and
 * frame loop. The tests change a component, play frames and then read what it shows, and callbacks
 * append words to one string so that a single comparison covers their number and order. Pooled
 * labels are noted once, then shelved and activated again for a second owner, who must find the
 * same as the first. Counts of shared things such as render textures and sprite users are compared
 * before and after, since they outlive the components.
 */
#include "app/locale_manager.h"
#include "core/engine/pooled_copy.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/object/member_path.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/render/textures/sprite.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/events/event_system.h"
#include "host/ui/image.h"
#include "host/ui/text/mesh_text.h"
#include "host/ui/text/text.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"
#include "support/sample_game.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_manager.h"
#include "ui/text/lyric_roll.h"
#include "ui/text/mesh_sprite_3d.h"
#include "ui/text/multilingual_text_setting.h"
#include "ui/text/rich_text.h"
#include "ui/text/ui_image_atlas.h"
#include "ui/text/ui_input_field.h"

using namespace Draxen;

namespace
{

class TextsInGame : public SampleGame
{
protected:
    static Ref<GameObject> InPanel(std::string_view name)
    {
        const auto object = GameObject::Create(name);
        // A new object doesn't have the canvas's layer by itself, and parenting it isn't relied on
        // to pass that on.
        object->layer = AppFacade::uiManager->uiRootCanvas()->gameObject().layer;
        object->AddComponent<RectTransform>()->SetParent(AppFacade::uiManager->uiRootCanvasRt().Get(), false);
        return object;
    }
};

TEST_ALONE(TextsInGame, IconsShareThePagesOfTheirAtlas)
{
    // The game may have textures lent already, so only the difference counts.
    const int lent = RenderTexture::lentCount();
    const auto atlas = InPanel("bag")->AddComponent<UIImageAtlas>();
    const auto image = InPanel("cell")->AddComponent<RawImage>();
    const Sprite icon(New<Texture2D>(64, 64).Get(), {0, 0, 64, 64});
    // A page has 8 by 8 cells of 64 pixels. Icons 0 to 63 fill the first one and icon 64 opens the
    // second; adding "0" again must not take another page.
    for (int i = 0; i < 65; ++i) atlas->AddSprite(std::to_string(i), &icon);
    atlas->AddSprite("0", &icon);
    EXPECT_EQ(RenderTexture::lentCount() - lent, 2);

    // A cell is 1/8 = 0.125 of the page. Cells run from the top, where v is 1 - 0.125 = 0.875, and
    // "8" begins the second row at 0.75.
    const std::pair<const char*, Rect> cells[] = {{"0", {0, 0.875f, 0.125f, 0.125f}}, {"8", {0, 0.75f, 0.125f, 0.125f}}};
    for (const auto& [name, uv] : cells) {
        EXPECT_TRUE(atlas->SetSprite(name, *image));
        EXPECT_EQ(image->uvRect(), uv);
    }
    EXPECT_FALSE(atlas->SetSprite("65", *image));
    // The pages go back with the atlas, even though the image that showed them is still there.
    DestroyNow(atlas.Get());
    EXPECT_EQ(RenderTexture::lentCount(), lent);
}

TEST_ALONE(TextsInGame, ASpriteInTheSceneTellsItsShaderThatItIsGrey)
{
    const auto sign = GameObject::Create("sign");
    sign->AddComponent<MeshRenderer>()->SetSharedMaterial(Graphic::defaultMaterial().Get());
    const auto sprite = sign->AddComponent<MeshSprite3D>();
    sprite->SetSprite(AppFacade::uiManager->GetAtlasSprite("minimap_atlas", "player").Get());
    sprite->SetGray(true);
    const Mesh& mesh = *sign->GetComponent<MeshFilter>()->sharedMesh;
    EXPECT_EQ(mesh.uvs(0)[1].x, 0.5f);
    EXPECT_EQ(mesh.colors()[0], (Color32{0, 255, 255, 255}));
    // This reference is kept across the second SetGray, which therefore has to change the same
    // material and not put another in its place.
    const Material& material = *sign->GetComponent<MeshRenderer>()->sharedMaterial();
    EXPECT_EQ(material.GetColor("_FilterColor"), Color::White);
    sprite->SetGray(false);
    EXPECT_EQ(material.GetColor("_FilterColor"), Color::Clear);
}

TEST_ALONE(TextsInGame, ATextTakesTheLayoutOfItsLanguage)
{
    const auto label = InPanel("label")->AddComponent<Text>();
    const auto setting = label->gameObject().AddComponent<MultilingualTextSetting>();
    // languageNameHmt is a mask with one bit for each locale.
    const int language = 1 << AppFacade::localeManager->GetCurLocale();
    setting->multilingualSettingList.resize(3);
    // The records hold sizes 20, 21, 22 and widths 100, 101, 102. The label is left with the last
    // values, so finding 21 and 101 later proves that a record was applied.
    for (int i = 0; i < 3; ++i) {
        label->SetFontSize(20 + i);
        label->rectTransform().SetSizeDelta({100.0f + static_cast<float>(i), 50});
        setting->RecordCurrentData(i);
    }
    setting->multilingualSettingList[0].applyBranch = 2;  // another region
    setting->multilingualSettingList[1].applyBranch = setting->multilingualSettingList[2].applyBranch = 1;
    // Record 0 has the language but another branch, and record 2 has the branch but not the
    // language. Only record 1 has both.
    setting->multilingualSettingList[0].languageNameHmt = setting->multilingualSettingList[1].languageNameHmt = language;
    PooledCopy::Note(label->gameObject());
    for (const char* owner : {"first", "next"}) {
        Play(FRAME);
        EXPECT_EQ(label->fontSize(), 21) << owner;
        EXPECT_EQ(label->rectTransform().sizeDelta().x, 101) << owner;
        // The second pass starts with a label from the pool, which has to come out with the same
        // layout.
        ASSERT_TRUE(PooledCopy::Shelve(label->gameObject(), label->transform().parent(), true));
        label->gameObject().SetActive(true);
    }
    // There are three records, so 7 is out of range, and the call has only to return.
    setting->ApplyData(7);
}

TEST_ALONE(TextsInGame, AMeshTextFollowsItsFields)
{
    const auto label = InPanel("label")->AddComponent<MeshText>();
    label->rectTransform().SetSizeDelta({500, 100});
    label->SetText("abc");
    Play(FRAME);
    const float width = label->mesh()->bounds.size().x;
    // The field is written by its path, without a setter, and the mesh must still follow. Twice
    // the width at 72 means that the label starts at 36.
    TypeOf<MeshText>().Path("fontSize").Set(label.Get(), Value::Of(72.0f));
    Play(FRAME);
    EXPECT_NEAR(label->mesh()->bounds.size().x, 2 * width, 2);
}

TEST_ALONE(TextsInGame, PicturesAndLinksRollWithTheirText)
{
    const auto label = InPanel("notice")->AddComponent<RichText>();
    label->rectTransform().SetSizeDelta({100, 50});
    label->SetFontSize(30);
    label->SetHorizontalOverflow(HorizontalWrap::Overflow);
    label->autoRoll = true;
    label->rollSpeed = 1000;
    label->EnableAutoRoll();
    std::string heard;
    label->SetClickAction([&](std::string_view link) { heard += std::string(link) + ' '; }, nullptr);
    Play(FRAME);
    for (const std::string end : {".", "!!"}) {  // it rolls on when that changes
        label->SetText("Follow this way <#101000> to the <a=mill>MILL MILL</a>" + end);
        Play(FRAME);
        InputDriver::Tap(InputDriver::CentreOf(label->gameObject()));
        Play(1.5);
    }
    // The first tap comes before the text has moved and hits plain words, which adds an empty link
    // and a space. The second comes after 1.5 s of rolling and hits the link. Had the new ending
    // started the roll afresh, it would have hit plain words again.
    EXPECT_EQ(heard, " mill ");
    const Ref<Image> picture = label->gameObject().InChildren<Image>();
    EXPECT_EQ(picture->material(), label->material());
    label->SetEnabled(false);
    // The picture is an object of its own, so disabling the label doesn't hide it by itself; it is
    // scaled to nothing and not destroyed.
    EXPECT_EQ(picture->transform().localScale(), Vector3::Zero);
}

TEST_ALONE(TextsInGame, ALabelFromAPoolHasItsPictures)
{
    const auto label = InPanel("plate")->AddComponent<RichText>();
    const Transform& panel = *label->transform().parent();
    const int parts = panel.childCount();
    PooledCopy::Note(label->gameObject());
    // Both owners set the same text, and the second must get a picture all the same, though the
    // first one's went away on shelving.
    for (const char* owner : {"first", "next"}) {
        label->SetText("<#101000>");
        Play(FRAME);
        EXPECT_TRUE(label->gameObject().InChildren<Image>()) << owner;
        ASSERT_TRUE(PooledCopy::Shelve(label->gameObject(), label->transform().parent(), true));
        EXPECT_EQ(panel.childCount(), parts) << "no picture stays behind";
        label->gameObject().SetActive(true);
    }
}

TEST_ALONE(TextsInGame, ALabelKeepsThePicturesOfItsTemplate)
{
    const auto label = InPanel("price")->AddComponent<RichText>();
    const auto group = GameObject::Create("group"), icon = GameObject::Create("icon");
    // The icon sits two levels below the label and wasn't made by it. Replacing one text with a
    // picture by another must clear only the label's own pictures.
    group->transform().SetParent(&label->transform());
    icon->transform().SetParent(&group->transform());
    icon->AddComponent<Image>();
    for (const char* price : {"<#101000> 5", "<#101000> 6"}) label->SetText(price);
    EXPECT_TRUE(icon);

    label->gameObject().SetActive(false);
    while (label->transform().childCount() > 0) DestroyNow(&label->transform().Child(0)->gameObject());
    // The label is noted with its text but without children. No text is set from here on, so
    // showing it has to be enough to make the picture, for each owner.
    PooledCopy::Note(label->gameObject());
    for (const char* owner : {"first", "next"}) {
        label->gameObject().SetActive(true);
        EXPECT_TRUE(label->gameObject().InChildren<Image>()) << owner;
        ASSERT_TRUE(PooledCopy::Shelve(label->gameObject(), label->transform().parent(), true));
    }
}

TEST_ALONE(TextsInGame, ALongPressOnATextIsNoTapOnItsLink)
{
    const auto label = InPanel("chat")->AddComponent<RichText>();
    label->rectTransform().SetSizeDelta({600, 100});
    label->SetText("<a=1>Meet me</a>");
    std::string heard;
    label->actionLongPress = [&] { heard += "long "; };
    label->SetClickAction([&](std::string_view) { heard += "tap "; }, nullptr);
    Play(FRAME);
    // The long press fires while the finger is still down after 0.7 s, and lifting it then adds no
    // tap. A touch of 0.1 s is a tap only.
    for (const double seconds : {0.7, 0.1}) {
        InputDriver::TouchDown(0, InputDriver::CentreOf(label->gameObject()));
        Play(seconds);
        InputDriver::TouchUp(0);
        Play(2 * FRAME);
    }
    EXPECT_EQ(heard, "long tap ");

    for (const int finger : {0, 1}) InputDriver::TouchDown(finger, InputDriver::CentreOf(label->gameObject()));
    Play(0.7);
    // Two fingers held together give one long press, not two. The exchange puts the earlier words
    // back for the last comparison.
    EXPECT_EQ(std::exchange(heard, "long tap "), "long tap long ");
    InputDriver::Reset();
    Play(FRAME);

    InputDriver::TouchDown(0, InputDriver::CentreOf(label->gameObject()));
    Play(0.1);
    // Hiding the label drops the press that has begun: the second that passes brings neither a
    // long press nor a tap.
    label->gameObject().SetActive(false);
    Play(1);
    EXPECT_EQ(heard, "long tap ");
}

TEST_ALONE(TextsInGame, HotKeysRestWhileAFieldIsSelected)
{
    const auto hotKeys = [] { return AppFacade::inputManager->enableHotKey(); };
    const auto field = InPanel("name")->AddComponent<UIInputField>();
    field->gameObject().AddComponent<Image>();
    std::string heard;
    field->actionSelect = [&] { heard += "select "; };
    field->actionClick = [&] { heard += "click "; };
    field->actionDeselect = [&] { heard += "deselect "; };
    Play(FRAME);
    InputDriver::Tap(InputDriver::CentreOf(field->gameObject()));
    EXPECT_FALSE(hotKeys());
    ScreenKeyboard::area.height = static_cast<float>(ScreenInfo::width) / 4;
    // The height is in canvas units: a quarter of the screen's width is 480 when the canvas is
    // 1920 wide, whatever the screen has in pixels.
    EXPECT_EQ(field->keyBoardHeight(), 480);
    EventSystem::current()->Select(nullptr);
    EXPECT_TRUE(hotKeys());
    EXPECT_EQ(heard, "select click deselect ");
    const auto other = InPanel("other")->AddComponent<UIInputField>();
    // The other field isn't selected, so destroying it in the second pass must not bring the hot
    // keys back. Hiding the selected field must, with one deselect.
    for (const bool ends : {false, true}) {
        InputDriver::Tap(InputDriver::CentreOf(field->gameObject()));
        if (ends) DestroyNow(&other->gameObject());
        EXPECT_FALSE(hotKeys());
        heard.clear();
        field->gameObject().SetActive(false);
        EXPECT_TRUE(hotKeys());
        EXPECT_EQ(heard, "deselect ");
        field->gameObject().SetActive(true);
    }
}

TEST_ALONE(TextsInGame, ASingleLineShowsTheVerseOfItsTime)
{
    const auto panel = AppFacade::uiManager->InstantiateUIView("Story", false, false);
    const auto item = panel->transform().Find("Window/Song/Line");
    const auto words = item->Find("Words")->gameObject().GetComponent<Text>();
    // The sung words lie in a part of their own whose width grows over the line, so the ratio runs
    // from 0 to 1.
    const auto sungPart = [&] {
        return item->Find("Sung")->gameObject().rectTransform()->sizeDelta().x / words->rectTransform().rect().width;
    };
    const auto roll = panel->AddComponent<LyricRollSingleLine>();
    roll->lineItem = item->gameObject().GetComponent<LyricRollItem>();
    // A syllable's time may be a number or a string, as in the second line. At 0.25 the a is half
    // sung, which is a quarter of the line.
    roll->SetLyricPage(*Lua<Held<LuaTable>>("{{startTime = 0, endTime = 1, lyrics = {'a', 'b'}, lyricsTime = {0.5, 0.5}}, "
                                            "{startTime = 1, endTime = 2, lyrics = {'cd'}, lyricsTime = {'1'}}}"),
                       0.25f);
    EXPECT_EQ(words->text(), "ab");
    EXPECT_NEAR(sungPart(), 0.25f, 0.01f);
    // The clock runs on from 0.5 to 1.4, which is 0.4 into the second line.
    roll->SetCurTime(0.5f, true);
    Play(0.9);
    EXPECT_EQ(words->text(), "cd");
    EXPECT_NEAR(sungPart(), 0.4f, 0.1f);
    roll->SetCurTime(0, true);
    for (int i = 0; i < 3; ++i) FrameLoop::Step(0.3f);  // slow frames don't slow down the song
    EXPECT_NEAR(sungPart(), 0.9f, 0.05f);
    roll->SetCurTime(-0.1f, true);
    FrameLoop::Step(0.3f);  // the first line begins late
    // -0.1 + 0.3 + 0.9 = 1.1, so the second line has begun.
    Play(0.9);
    EXPECT_EQ(words->text(), "cd");
    // 9 is past the end of the song, and the last line stays, fully sung.
    roll->SetCurTime(9, false);
    EXPECT_EQ(sungPart(), 1);

    roll->SetCurTime(0.2f, true);
    panel->SetActive(false);
    Play(1);
    panel->SetActive(true);  // the song has gone on
    // 0.2 + 1 + 0.2 = 1.4: the second spent hidden counts as well.
    Play(0.2);
    EXPECT_EQ(words->text(), "cd");
    EXPECT_NEAR(sungPart(), 0.4f, 0.1f);
}

TEST_ALONE(TextsInGame, OnAPageOnlyTheVerseThatIsSungIsHighlighted)
{
    const auto panel = AppFacade::uiManager->InstantiateUIView("Story", false, false);
    const auto page = panel->InChildren<LyricRollPage>();
    page->lineItem->transform().SetParent(page->ScrollView->content.Get(), false);  // as in other templates
    panel->transform().SetLocalScale({});                                           // it is folded
    page->SetLyricPage(*Lua<Held<LuaTable>>("{{startTime = 0, endTime = 1, lyrics = {'ab'}, lyricsTime = {1}}, "
                                            "{startTime = 2, endTime = 3, lyrics = {'cd'}, lyricsTime = {1}}}"),
                       0);
    // The lines were made under a panel scaled to zero. Their own scale must be one, or they would
    // stay invisible once the panel unfolds.
    EXPECT_EQ(page->ScrollView->content->Child(0)->localScale(), Vector3::One);
    panel->transform().SetLocalScale(Vector3::One);
    page->SetCurTime(0, true);
    const auto sung = [&](int line) {
        return page->ScrollView->content->Child(line)->Find("Sung")->gameObject().rectTransform()->sizeDelta().x;
    };
    // 1.2 lies in the pause from 1 to 2, where the verse before keeps its highlight.
    Play(1.2);
    EXPECT_GT(sung(0), 0);
    panel->SetActive(false);  // between the two
    panel->SetActive(true);
    // The clock is now at 2.5, in the second verse, and the first one has lost its highlight.
    Play(1.3);
    EXPECT_GT(sung(1), 0);
    EXPECT_EQ(sung(0), 0);
    page->ScrollView->velocity = {0, 2000};
    // The fling was set before this jump, so the jump itself has to end it for the place to hold.
    page->SetCurTime(0, false);
    const Vector2 place = page->ScrollView->content->anchoredPosition();
    Play(0.5);
    EXPECT_EQ(page->ScrollView->content->anchoredPosition(), place) << "a fling doesn't carry the line away";
}

TEST_ALONE(TextsInGame, ALabelThatWasNeverShownLeavesNoSpriteLoaded)
{
    const Ref<Sprite> emoji = AppFacade::uiManager->GetAtlasSprite("expression_atlas", "101000");
    const auto users = [&] {
        int count = 0;
        if (emoji) AppFacade::resManager->atlasSpriteCache->TryGetAssetRefCount(emoji, count);
        return count;
    };
    const auto page = InPanel("page");
    // The label is added under a page that is already hidden, so it isn't active at any time. The
    // sprite is loaded by SetText all the same, and its release can't depend on the label being
    // hidden or disabled.
    page->SetActive(false);
    page->AddComponent<RichText>()->SetText("<#101000>");
    EXPECT_EQ(users(), 1);
    DestroyNow(page.Get());
    Play(FRAME);
    // The test's own handle still exists here and isn't counted as a user.
    EXPECT_EQ(users(), 0);
}

}
