/*
 * Throws random presses, moves and lifts at four things in a row and checks that what begins on a
 * thing also ends there. RandomFingers keeps its own account of where each finger went down and
 * where it is now, and derives from it the clicks that are due and the expected mouse position.
 * The things count what really reaches them. After each round input is released, quiet frames
 * pass, and both accounts are compared and reset for the next round.
 */
#include "support/random_seed.h"
#include "support/ui_test.h"

#include <map>

using namespace host;

namespace
{

/// Whatever comes to it begins and ends in its turn.
struct Thing : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick, IDrop {
    std::map<int, int> over, pressed;  // by pointer
    int clicks = 0;

    // Separates hovering pointers from the rest: a press with another button must find the thing
    // not entered by its pointer, so the expected count is 0 there and 1 for the left button.
    static bool Hovers(const PointerEvent& event) { return event.button == PointerButton::Left; }
    void OnPointerEnter(PointerEvent& event) override { EXPECT_EQ(++over[event.pointerId], 1); }
    void OnPointerExit(PointerEvent& event) override { EXPECT_EQ(--over[event.pointerId], 0); }
    void OnPointerDown(PointerEvent& event) override
    {
        EXPECT_EQ(++pressed[event.pointerId], 1);
        EXPECT_EQ(over[event.pointerId], Hovers(event));
    }
    void OnPointerUp(PointerEvent& event) override { EXPECT_EQ(--pressed[event.pointerId], 0); }
    void OnPointerClick(PointerEvent& event) override { clicks += Hovers(event); }
    void OnDrop(PointerEvent& event) override { EXPECT_EQ(over[event.pointerId], Hovers(event)); }
};

// Empty handlers are enough to make it a drag target. Its clicks are judged like those of a plain
// Thing, so a drag that ends where it began must still click.
struct Handle : Thing, IBeginDrag, IDrag, IEndDrag {
    void OnBeginDrag(PointerEvent&) override {}
    void OnDrag(PointerEvent&) override {}
    void OnEndDrag(PointerEvent&) override {}
};

/// Two fingers, or a mouse whose left button is one, on things in a row, in quick and slow frames.
struct RandomFingers : UiTest {
    // The mouse's id lies apart from the fingers' 0 and 1, so one map holds them all.
    static constexpr int Things = 4, Mouse = 10;
    struct Finger {
        int from = 0, to = 0;
        Vector2 at;
        bool isDown = false;
    };

    std::mt19937 random{RandomSeed()};
    std::vector<Ref<Thing>> things;
    std::map<int, Finger> fingers;
    std::map<int, int> clicks;  // that are due
    int leader = 0;
    Vector2 pointer;

    // Gives 0 to count - 1; count must be above 0. All choices come from the one engine, so the
    // same seed repeats them.
    int Pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    Vector2 At(int place)
    {
        return {500 + 200 * static_cast<float>(place), 540 + static_cast<float>(Pick(3))};
    }  // the last is free
    bool IsAnyDown() const
    {
        return std::ranges::any_of(fingers, [](const auto& finger) { return finger.second.isDown; });
    }

    void Press(int id)
    {
        Finger& finger = fingers[id];
        if (finger.isDown) return;
        // The first finger of a group leads until all are up; lifting it doesn't hand the lead to
        // another.
        if (!IsAnyDown()) leader = id;
        const int place = Pick(Things + 1);
        finger = {place, place, At(place), true};
        InputDriver::TouchDown(id, finger.at);
        Follow(id);
    }
    void Move(int id)
    {
        Finger& finger = fingers[id];
        if (!finger.isDown) return;
        // Without a new place only the height changes, by up to 2 pixels, so the finger stays on
        // its thing.
        if (Pick(2)) finger.to = Pick(Things + 1);  // else it trembles
        const Vector2 before = std::exchange(finger.at, At(finger.to));
        InputDriver::TouchMove(id, finger.at - before);
        Follow(id);
    }
    void Lift(int id)
    {
        Finger& finger = fingers[id];
        // Adds 1 only if the finger was down and is back at the place of its press. Clicks due on
        // the free place gather under 4, which is not compared.
        if (std::exchange(finger.isDown, false)) InputDriver::TouchUp(id), clicks[finger.from] += finger.from == finger.to;
    }
    void Follow(int id)
    {
        if (id == leader) pointer = fingers[id].at;
    }
};

}

TEST_F(RandomFingers, PressAndLetGoInTheirTurn)
{
    for (int i = 0; i < Things; ++i) {
        // Centres lie at 960 - 460 + 200 * i, so 500, 700, 900 and 1100 as in At; the free place
        // at 1300 is past the last edge, 1175.
        GameObject& object = Add("thing", {150, 150}, {200 * static_cast<float>(i) - 460, 0})->gameObject();
        things.push_back(i % 2 ? Ref<Thing>(object.AddComponent<Handle>()) : object.AddComponent<Thing>());
    }
    bool isRightDown = false;
    for (int round = 0; round < 200 && !HasFailure(); ++round) {
        const bool isMouse = round >= 100;
        for (int frame = 0; frame < 40; ++frame) {
            for (int steps = Pick(5); steps > 0; --steps) {
                const int id = isMouse ? Mouse : Pick(2), step = Pick(isMouse ? 6 : 4);
                // Step 3 does all three at once, so a whole tap can fall between two frames.
                if (step == 0 || step == 3) Press(id);
                if (step == 1 || step == 3) Move(id);
                if (step == 2 || step == 3) Lift(id);
                // Only with the button up, for a held mouse must go through Move, or its finger's
                // place and the next delta would be stale.
                if (step == 4 && !IsAnyDown()) InputDriver::MouseMove(pointer = At(Pick(Things + 1)));
                if (step == 5) InputDriver::Mouse(1, isRightDown = !isRightDown);
            }
            FrameLoop::Step(std::array{0.016f, 0.1f, 0.4f}[static_cast<size_t>(Pick(3))]);
        }
        for (const int id : {0, 1, Mouse}) Lift(id);
        if (std::exchange(isRightDown, false)) InputDriver::Mouse(1, false);
        for (int frame = 0; frame < 300; ++frame) Step();
        EXPECT_EQ(DeviceInput::mousePosition(), pointer) << "it ends where the last finger was";
        EXPECT_FALSE(DeviceInput::mouse(0));
        // A mouse goes on hovering after its button is up, so it is taken to the corner before the
        // counts must be 0.
        if (isMouse) InputDriver::MouseMove(pointer = {}), Step();
        for (int i = 0; i < Things; ++i) {
            Thing& thing = *things[static_cast<size_t>(i)];
            EXPECT_EQ(std::exchange(thing.clicks, 0), std::exchange(clicks[i], 0)) << "pressed and let go on the same thing";
            for (const auto* open : {&thing.over, &thing.pressed}) {
                for (const auto& [id, count] : *open) EXPECT_EQ(count, 0) << id;
            }
        }
    }
}
