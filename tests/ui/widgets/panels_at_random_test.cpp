/*
 * Builds random interfaces and checks rules that hold whatever the moves were: a tap goes to the
 * panel drawn on top, a layout ends up like a fresh copy of itself, and drags that begin also end.
 * Play seeds the engine, makes a root and hands it to the test, whose moves pick panels through
 * Any, and destroys the root afterwards. A seed fixes the numbers drawn, so one draw more or less
 * changes all that follows it. A failed ASSERT leaves only the lambda it stands in, and Play then
 * starts no further seed.
 */
#include "host/assets/instantiate.h"
#include "host/device/screen_info.h"
#include "host/render/device/gl/gl_device.h"
#include "host/render/textures/render_texture.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/layout/grid_layout_group.h"
#include "host/ui/layout/layout_element.h"
#include "host/ui/layout/line_layout_group.h"
#include "host/ui/layout/size_fitter.h"
#include "host/ui/masks.h"
#include "support/scoped_manager.h"
#include "support/ui_test.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/controls/touch_pan.h"
#include "ui/widgets/drag/card_handlers.h"
#include "ui/widgets/drag/drag_drop.h"
#include "ui/widgets/drag/skill_system_drag_item.h"
#include "ui/widgets/drag/ui_drag_component.h"

#include <map>
#include <random>
#include <set>

using namespace Draxen;

namespace
{

/// Plays with an interface at random. What a seed brings is the same in each run.
class RandomPanels : public UiTest
{
protected:
    // Gives 0 to below - 1, so `below` must be above zero. The numbers of mt19937 are fixed by the
    // standard, while those of the standard distributions may differ between libraries.
    int To(int below) { return static_cast<int>(engine() % static_cast<unsigned>(below)); }
    bool OneIn(int many) { return To(many) == 0; }
    // Moves in thousandths of the range and never reaches `high`: between 0 and 200 the largest
    // result is 199.8.
    float Between(float low, float high) { return low + (high - low) * static_cast<float>(To(1000)) / 1000; }
    Vector2 Within(Vector2 low, Vector2 high) { return {Between(low.x, high.x), Between(low.y, high.y)}; }

    /// Runs `play` with each of so many seeds until one fails. All that it has added goes after it.
    template <class F>
    void Play(unsigned seeds, F&& play)
    {
        for (unsigned seed = 1; seed <= seeds && !HasFailure(); ++seed) {
            SCOPED_TRACE("seed " + std::to_string(seed));
            engine.seed(seed);
            const Ref<Image> root = Add("root", {1920, 1080});
            // The root stays at the front for the whole seed. Tests compare with panels.front() to
            // leave it alone.
            panels = {root};
            play(*root);
            // Takes along everything below the root. The input is reset as well, or a finger still
            // down would reach into the next seed.
            DestroyNow(&root->gameObject());
            InputDriver::Reset();
        }
    }
    Ref<Image> Any()
    {
        // Destroying a panel destroys its children too, so several entries can be dead at once.
        // The root outlives the play, which keeps the list from becoming empty and To from
        // dividing by zero.
        std::erase_if(panels, std::logical_not<>());
        return panels[static_cast<size_t>(To(static_cast<int>(panels.size())))];
    }
    /// Shows, hides, raises, moves or removes one that isn't the first.
    void Shuffle()
    {
        const Ref<Image> one = Any(), other = Any();
        if (one == panels.front()) return;
        switch (To(6)) {
            case 0: return one->gameObject().SetActive(!one->gameObject().activeSelf());
            case 1: return one->transform().SetAsLastSibling();
            case 2: return one->transform().SetAsFirstSibling();
            case 3: return one->rectTransform().SetSizeDelta(Within({10, 10}, {200, 100}));
            case 4:
                // A panel can't go below its own descendant, as that would close the hierarchy
                // into a ring.
                if (!other->transform().IsChildOf(one->transform())) one->transform().SetParent(&other->transform(), false);
                return;
            default:
                if (OneIn(3)) DestroyNow(&one->gameObject());
        }
    }

    std::mt19937 engine;
    std::vector<Ref<Image>> panels;
};

struct Ear : Component, IPointerDown {
    // Shared by all ears, so it holds the name of the last object touched. Whoever taps must clear
    // it first.
    static inline std::string heard;
    void OnPointerDown(PointerEvent&) override { heard = name(); }
};

}

/// Each panel has a colour of its own, so a pixel tells who is on top there.
TEST_F(RandomPanels, ATouchReachesWhatIsSeenThere)
{
    constexpr int Width = 160, Height = 90;
    GlDevice device{std::make_unique<GlContext>()};
    ScreenInfo::SetResolution(Width, Height, true);
    RenderDevice::Use(&device);
    // Turns a pixel back into the name of the panel that drew it. Move 37 is painted with red 5/15
    // and green 2/15, which reads as 5 + 16 * 2 = 37. A fifteenth is exactly 17 of 255, so eight
    // bits lose nothing. Blue is 1 on each panel and 0 on the black root, which therefore gives no
    // name.
    const auto seenAt = [&](int x, int y) -> std::string {
        PixelImage pixel(TextureFormat::RGBA32, 1, 1);
        device.Read(RenderTexture::display(), {static_cast<float>(x), static_cast<float>(y), 1, 1}, pixel);
        const Color color = pixel.Get(0, 0);
        return color.b > 0 ? std::to_string(Mathx::RoundToInt(color.r * 15) + 16 * Mathx::RoundToInt(color.g * 15)) : "";
    };
    Play(8, [&](Image& root) {
        root.SetColor(Color::Black);
        // A tap beside all panels must reach nobody, to agree with the missing name that seenAt
        // gives for the root.
        root.raycastTarget = false;
        for (int move = 0; move < 40; ++move) {
            const Ref<Image> one = Any();
            GameObject& object = one->gameObject();
            const int kind = To(10);
            if (kind < 3 || panels.size() < 3) {
                // The name is the number of the move, the same one that the colour below encodes.
                const Ref<Image> added =
                    Add(std::to_string(move), Within({5, 5}, {100, 60}), Within({-60, -30}, {60, 30}), one.Get());
                added->SetColor({static_cast<float>(move % 16) / 15, static_cast<float>(move / 16) / 15, 1, 1});
                added->gameObject().AddComponent<Ear>();
                panels.push_back(added);
            } else if (kind < 7) {
                Shuffle();
            } else if (one != panels.front()) {
                const Ref<Canvas> canvas = object.GetComponent<Canvas>();
                if (kind == 7 && !object.GetComponent<RectMask>()) object.AddComponent<RectMask>();
                if (kind == 8 && !object.GetComponent<GraphicMask>()) object.AddComponent<GraphicMask>();
                // Drawn anew even when the mask is already there, so a mask is met both with its
                // image enabled and without.
                if (kind == 8) one->SetEnabled(!OneIn(3));
                // The first 9 drawn for a panel gives it a canvas with an order from 0 to 2, and
                // later ones switch overrideSorting on and off.
                if (kind == 9 && canvas) canvas->overrideSorting = !canvas->overrideSorting;
                if (kind == 9 && !canvas) {
                    object.AddComponent<Canvas>()->sortingOrder = To(3);
                    object.AddComponent<Raycaster>();
                }
            }
            Step();
            for (int tap = 0; tap < 4; ++tap) {
                // Stays one pixel inside the screen, 1 to 158 of 160 across, because the four
                // neighbours are read too.
                const int x = 1 + To(Width - 2), y = 1 + To(Height - 2);
                const std::string seen = seenAt(x, y);
                if (seenAt(x - 1, y) != seen || seenAt(x + 1, y) != seen || seenAt(x, y - 1) != seen || seenAt(x, y + 1) != seen)
                    continue;  // at an edge
                // Without this, a tap that reaches nobody would be compared with the name from the
                // tap before.
                Ear::heard.clear();
                InputDriver::Tap({static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f});
                ASSERT_EQ(Ear::heard, seen) << "at " << x << ", " << y << " after " << move << " moves";
            }
        }
    });
    // Runs after a failure as well, since the ASSERT above returns only from the lambda. The
    // device is a local of this test and must be out of use before it is destroyed.
    ScreenInfo::SetResolution(1920, 1080, true);
    Step();
    RenderDevice::Use(nullptr);
}

/// A copy is laid out anew, so it shows where everything belongs.
TEST_F(RandomPanels, ALayoutForgetsHowItCame)
{
    // Rects are taken relative to the given root, so the copy may stand elsewhere. They are
    // compared by index, which needs both trees to be visited in the same order.
    const auto places = [](const Transform& root) {
        std::vector<Rect> all;
        root.gameObject().Visit(false, [&](GameObject& object) { all.push_back(object.rectTransform()->RectIn(root)); });
        return all;
    };
    // Each of the three kinds comes up a third of the time: one in three is a grid, and the other
    // two thirds are split in half. The casts give both branches the type void.
    const auto arrange = [this](GameObject& object) {
        if (OneIn(3)) return static_cast<void>(object.AddComponent<GridLayoutGroup>());
        OneIn(2) ? static_cast<void>(object.AddComponent<HorizontalLayoutGroup>())
                 : static_cast<void>(object.AddComponent<VerticalLayoutGroup>());
    };
    Play(40, [&](Image& root) {
        arrange(root.gameObject());
        for (int move = 0; move < 60; ++move) {
            const Ref<Image> one = Any();
            const Ref<LineLayoutGroup> line = one->gameObject().GetComponent<LineLayoutGroup>();
            const Ref<GridLayoutGroup> grid = one->gameObject().GetComponent<GridLayoutGroup>();
            if (OneIn(3) && panels.size() < 12) {
                const Ref<Image> added = panels.emplace_back(Add("part", Within({10, 10}, {200, 200}), {}, one.Get()));
                GameObject& object = added->gameObject();
                if (OneIn(3)) arrange(object);
                if (OneIn(3)) object.AddComponent<SizeFitter>()->SetHorizontalFit(FitMode::PreferredSize);
                if (OneIn(3)) object.AddComponent<LayoutElement>()->SetPreferred(Within({}, {200, 200}));
            } else if (OneIn(2)) {
                Shuffle();
            } else if (line) {
                OneIn(2) ? line->SetControlsSize(To(2), OneIn(2)) : line->SetForcesExpand(To(2), OneIn(2));
            } else if (grid) {
                OneIn(2) ? grid->SetCellSize(Within({10, 10}, {90, 90}))
                         : grid->SetConstraint(static_cast<GridConstraint>(To(3)));
            }
            // Changes made while the root is hidden pile up, and the comparison waits until it
            // shows again.
            if (OneIn(8)) root.gameObject().SetActive(!root.gameObject().activeSelf());
            if (!root.IsActive() || !OneIn(3)) continue;

            // Several frames let nested groups settle, so that final places are compared and not a
            // state on the way there.
            for (int frame = 0; frame < 4; ++frame) Step();
            const Ref<GameObject> copy = Instantiate(&root.gameObject(), &canvas->transform(), false);
            for (int frame = 0; frame < 4; ++frame) Step();
            const std::vector<Rect> now = places(root.transform()), anew = places(copy->transform());
            // Must come before the checks: a failing ASSERT leaves the lambda at once, and the
            // copy hangs under the canvas, where destroying the root wouldn't reach it.
            DestroyNow(copy.Get());
            ASSERT_EQ(now.size(), anew.size());
            for (size_t i = 0; i < now.size(); ++i) {
                ASSERT_LT(Vector2::Distance(now[i].position(), anew[i].position()), 0.1f) << "after " << move << " moves";
                ASSERT_LT(Vector2::Distance(now[i].size(), anew[i].size()), 0.1f) << "after " << move << " moves";
            }
        }
    });
}

/// Whatever three fingers do: what has begun ends once, and nothing goes on when all have lifted.
TEST_F(RandomPanels, DragsOfSeveralFingersComeToTheirEnds)
{
    const ScopedManager<Manager::UIManager> ui{AppFacade::uiManager};
    const ScopedManager<Manager::InputManager> input{AppFacade::inputManager};
    // Holds 1 for a name while its gesture goes on and 0 otherwise. A second begin would give 2
    // and a stray end -1, and either fails at once.
    std::map<std::string, int> going;
    const auto begins = [&](const char* name) {
        return [&going, name](auto&&...) { EXPECT_EQ(++going[name], 1) << name << " begins again"; };
    };
    const auto ends = [&](const char* name) {
        return [&going, name](auto&&...) { EXPECT_EQ(--going[name], 0) << name << " ends again"; };
    };
    Play(40, [&](Image& root) {
        going.clear();
        const Ref<ScrollView> list = Add<ScrollView>("list", {400, 900}, {-700, 0}, &root);
        list->content = &Add("content", {400, 2000}, {}, list.Get())->rectTransform();
        const auto row = [&](float y) -> GameObject& {
            return panels.emplace_back(Add("row", {400, 150}, {0, y}, list->content.Get()))->gameObject();
        };
        std::vector<Ref<GameObject>> icons;  // that show while they are dragged
        for (int i = 0; i < 2; ++i) {
            icons.push_back(&Add("icon", {50, 50}, {}, &root)->gameObject());
            // Icons aren't among the panels, so no move below shows or hides them directly. One
            // that is visible after all fingers have lifted was left by a drag.
            icons[static_cast<size_t>(i)]->SetActive(false);
        }
        const auto piece = row(-240).AddComponent<UIDragComponent>();
        piece->SetNeedDirectionAndAngle(true, false, 0);
        piece->onDragBegin = begins("piece"), piece->onDragEnd = ends("piece");
        const auto card = row(-80).AddComponent<UICardEditHandler>();
        card->InitCardEditHandler(&root.rectTransform(), &icons[0]->transform(), nullptr, &root.rectTransform());
        card->SetEnableDrag(true);
        card->SetScrollRect(list.Get());
        row(80).AddComponent<SkillSystemDragItem>()->SetDragTarget(icons[1]->transform(), nullptr, {}, {});

        const Ref<DragDropSurface> surface = Add<DragDropSurface>("surface", {10, 10}, {}, &root);
        static constexpr const char* Items[] = {"first", "second", "third"};
        // The slots stand at x = -300, -90 and 120, and their width of 200 leaves a gap of 10.
        // Each is both a container and an item, so any can be dragged onto another.
        for (int i = 0; i < 3; ++i) {
            const Ref<Image> slot =
                panels.emplace_back(Add("slot", {200, 200}, {210.0f * static_cast<float>(i) - 300, 300}, &root));
            const auto container = slot->gameObject().AddComponent<DragDropContainer>();
            container->markId = i;
            const auto item = slot->gameObject().AddComponent<DragDropItem>();
            item->Init(container.Get(), &slot->gameObject(), surface.Get());
            item->onBeginDrag = begins(Items[i]), item->onEndDrag = ends(Items[i]);
        }
        const auto pad =
            panels.emplace_back(Add("pad", {500, 800}, {600, 0}, &root))->gameObject().AddComponent<GUIs::TouchPan>();
        pad->actionPress = begins("press"), pad->actionRelease = ends("press");
        pad->actionDragBegin = begins("view"), pad->actionDragEnd = ends("view");
        Step();

        // The fingers that touch now. It keeps a finger from going down twice or lifting without
        // having touched.
        std::set<int> down;
        const auto liftAll = [&] {
            // The exchange empties the set before the loop, which runs over the old content.
            for (const int finger : std::exchange(down, {})) InputDriver::TouchUp(finger);
            Step(), Step();
        };
        for (int move = 0; move < 250 && !HasFailure(); ++move) {
            // Out of 20, 0 to 5 put a finger down, 6 to 13 move it, 14 to 17 lift it, 18 shows or
            // hides a panel and 19 checks.
            const int kind = To(20), finger = To(3);
            const Ref<Image> one = Any();
            // The root is ruled out before the insert, so no finger is noted as down without a
            // touch. If the finger is already down or the root was picked, the draw falls through
            // to a move.
            if (kind < 6 && one != panels.front() && down.insert(finger).second)
                InputDriver::TouchDown(finger, InputDriver::CentreOf(one->gameObject()) + Within({-40, -30}, {40, 30}));
            else if (kind < 14)
                InputDriver::TouchMove(finger, OneIn(2) ? Within({-300, -30}, {300, 30}) : Within({-30, -300}, {30, 300}));
            else if (kind < 18 && down.erase(finger))
                InputDriver::TouchUp(finger);
            else if (kind == 18 && one != panels.front())
                one->gameObject().SetActive(!one->gameObject().activeSelf());
            Step();
            if (kind != 19) continue;
            liftAll();
            for (const auto& [name, count] : going) EXPECT_EQ(count, 0) << name << " goes on";
            for (const Ref<GameObject>& icon : icons) EXPECT_FALSE(icon->activeSelf()) << "an icon stays";
            EXPECT_EQ(surface->transform().childCount(), 0) << "a copy floats on";
            EXPECT_FALSE(list->isDragging() || pad->isInGestureZoom);
        }
        // Ends the gestures while their targets still exist, because Play destroys the root next.
        liftAll();
    });
}
