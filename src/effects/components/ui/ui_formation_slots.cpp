/*
 * Lays out pages of cards over shared slots and moves them in and out by one signed clock.
 * InitPages has to come first, as it sizes the pages and builds the slots; SetNext then makes the
 * wanted cards and names the page. Update does the rest: TickClock runs the clock out and swaps
 * the page, CurrentFormation lets each card settle or leave by its own time window, and ClearPast
 * drives off what is left of the page before. A scene change shares one phase between the cards
 * and the background.
 */
#include "effects/components/ui/ui_formation_slots.h"

#include "core/text.h"
#include "effects/components/ui/ui_bone_update.h"
#include "effects/components/ui/ui_wind_field.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_group.h"
#include "host/ui/canvas_scaler.h"
#include "host/ui/image.h"

#include <algorithm>

namespace Draxen
{

constexpr int MostCards = 1000;

static void Hide(std::span<const UIFormationSlots::Aeolians> cards)
{
    for (const auto& card : cards) {
        if (card.gameObject) card.gameObject->SetActive(false);
    }
}

static float RatioOf(Vector2 size)
{
    return size.y != 0 ? size.x / size.y : 1;
}

// ---- Setting up

void UIFormationSlots::InitPages(std::vector<int> cardCounts)
{
    // Init starts on page 1, so a single page would put curt out of range.
    if (cardCounts.size() < 2) throw std::out_of_range("UIFormationSlots needs two pages at least");
    if (!aeolians.empty() && cardCounts.size() > aeolians.size())
        throw std::out_of_range(Format("UIFormationSlots has room for {0} pages", aeolians.size()));
    if (std::ranges::min(cardCounts) < 0 || std::max(slots, std::ranges::max(cardCounts)) > MostCards)
        throw std::out_of_range(Format("a page of UIFormationSlots has 0 to {0} cards", MostCards));

    pages = std::move(cardCounts);
    const auto imageNamed = [panel = transform().parent() ? transform().parent()->parent() : nullptr](std::string_view name) {
        const Ref<Transform> found = panel ? panel->Find(name) : nullptr;
        return found ? found->gameObject().GetComponent<Image>() : nullptr;
    };
    bkg0 = imageNamed("Image");
    bkg1 = imageNamed("ImageTransition");
    ratio = RatioOf(rectTransform().rect().size());
    viewUnit = UIWindField::ViewUnit(gameObject());
    const auto scaler = gameObject().InParents<CanvasScaler>(true);
    refratio = scaler ? RatioOf(scaler->referenceResolution) : ratio;

    if (aeolians.empty()) aeolians.resize(pages.size());
    for (size_t page = 0; page < aeolians.size(); ++page) {
        const size_t count = page < pages.size() ? static_cast<size_t>(pages[page]) : 0;
        aeolians[page].resize(std::max(count, aeolians[page].size()));
        Hide(aeolians[page]);  // those that come in again are shown then
    }
    slots = std::max(slots, std::ranges::max(pages));
    Init();
}

void UIFormationSlots::Init()
{
    curt = prev = 1;
    if (next >= pages.size()) next = 0;
    exit = 0;
    clock = DurationOf(curt);
    opening = true;
    clear = false;
    // Without cards the size below would be -1, which becomes huge as a size_t.
    if (slots == 0) return;

    slot.resize(static_cast<size_t>(2 * slots - 1));
    BuildSlots();
    for (size_t page = 0; page < pages.size(); ++page) {
        // Starting at slots minus the count and taking every second slot centres a page: of the 9
        // slots for 5 cards, a page of 4 takes 1, 3, 5, 7 and a page of 3 takes 2, 4, 6.
        auto place = static_cast<size_t>(slots - pages[page]);
        for (Aeolians& card : CardsOf(page)) {
            card.slot = std::exchange(place, place + 2);
            card.velocity = 0;
            card.entered = false;
            card.alpha = -fadedely;
            if (card.gameObject) card.gameObject->transform().SetLocalScale(Vector3::One * slot[card.slot].z);
        }
    }
}

/// Each slot is as wide as its size, and the row is centred.
void UIFormationSlots::BuildSlots()
{
    const size_t middle = slot.size() / 2;
    // Up to 11 slots the width and the tilt grow with their number: 9 slots give 9/11 of the full
    // width.
    const float fullness = std::min(static_cast<float>(slot.size()) / 11, 1.0f);
    float total = 0;
    for (size_t i = 0; i < slot.size(); ++i) {
        const float distance = std::abs(static_cast<float>(i) - static_cast<float>(middle));
        total += slot[i].z = sizeCurve.Evaluate(middle > 0 ? distance / (static_cast<float>(middle) * fullness) : 0, 1);
    }

    const float width = viewUnit * fullness * rectA.z * std::min(ratio, refratio);
    float before = 0;
    for (size_t i = 0; i < slot.size(); ++i) {
        const float size = slot[i].z;
        // Sizes of 1, 2, 1 put the centres at -0.375, 0 and 0.375 of the width.
        slot[i].x = total != 0 ? width * ((before + size / 2) / total - 0.5f) : 0;
        slot[i].y = viewUnit * (rectA.y + fullness * (size - 1) * (i <= middle ? -rectA.w : rectA.w));
        before += size;
    }
}

void UIFormationSlots::OnEnable()
{
    if (ratio != RatioOf(rectTransform().rect().size())) OnRectDimensionsChanged();  // perhaps while it was hidden
}

void UIFormationSlots::OnRectDimensionsChanged()
{
    ratio = UIWindField::ScreenRatio();
    BuildSlots();
}

Vector3 UIFormationSlots::TargetOf(const Aeolians& card, size_t page) const
{
    // With slots 5 and a page of 3 this is 4 / 2 = 2, so at expand 1 its cards stand twice as far
    // from the centre. The maximum keeps a page of one card from dividing by 0.
    const float fullSpread = static_cast<float>(slots - 1) / static_cast<float>(std::max(pages[page] - 1, 1));
    return {Mathx::Lerp(1, fullSpread, expand) * slot[card.slot].x, slot[card.slot].y, 0};
}

void UIFormationSlots::InstantiateGo(size_t page)
{
    const auto pageCount = static_cast<float>(pages.size());
    const float side =
        std::abs(static_cast<float>(page) - pageCount / 2) > pageCount / 4 ? -viewUnit * offScreen : viewUnit * offScreen;
    const int fullSpread = (slots - 1) / std::max(pages[page] - 1, 1);
    const std::span<Aeolians> cards = CardsOf(page);
    for (size_t i = 0; i < cards.size(); ++i) {
        Aeolians& card = cards[i];
        if (card.gameObject) continue;
        const Vector3 place = slot[card.slot];
        const Ref<GameObject> made = Instantiate(&*aeolian, &transform(), false);
        made->name = Format("aeolian{0}{1}", page, i);
        made->transform().SetPosition({side + Mathx::Lerp(1, static_cast<float>(fullSpread), expand) * place.x, place.y, 0});
        made->transform().SetLocalScale(Vector3::One * place.z);
        made->SetActive(false);
        card.gameObject = made;
        card.bone = made->GetComponent<UIBoneUpdate>();
        card.canvas = made->InChildren<CanvasGroup>(true);
    }
}

// ---- Requests

void UIFormationSlots::SetNext(int index)
{
    if (index < 0 || index >= std::ssize(pages)) throw std::out_of_range(Format("UIFormationSlots has no page {0}", index));
    next = static_cast<size_t>(index);
    if (next != curt) {
        positive = next < curt;
        // A lower page sends the old cards towards positive x and brings the new ones from the
        // other side; a higher page does the reverse.
        exit = positive ? viewUnit * offScreen : -viewUnit * offScreen;
    } else if (opening) {
        // The first request may be for page 1, where Init has put curt. Moving curt to 0 makes
        // this a change of page too, or TickClock would not reach RePosition.
        curt = prev = 0;
    }
    // With exit 0 RePosition puts the first cards right at their targets, so they fade in without
    // sliding.
    if (std::exchange(opening, false)) exit = 0;
    InstantiateGo(next);
}

void UIFormationSlots::ChangeScene(int number)
{
    if (number < 0 || number >= std::ssize(bkg) || pages.empty())
        throw std::out_of_range(Format("UIFormationSlots has no scene {0}", number));
    phase = 0;
    scene = number;
    // The loop below uses each card's bone, so the cards of this page must exist. Other pages
    // catch up in RePosition.
    InstantiateGo(curt);
    for (const Aeolians& card : CardsOf(curt)) card.bone->ChangeScene(scene, 0);
    if (!bkg1) return;
    bkg1->SetSprite(bkg[static_cast<size_t>(scene)].Get());
    bkg1->SetColor(Color::Clear);
    bkg1->gameObject().SetActive(true);
}

// ---- Each frame

void UIFormationSlots::Update()
{
    if (pages.empty()) return;
    TickClock();
    CurrentFormation();
    if (!clear) ClearPast();
    FadeBkg();
}

void UIFormationSlots::TickClock()
{
    fadevalue = Time::deltaTime * fade;
    // Without a request the clock runs to 0, where the cards are in. A request taken back lands
    // here too, and cards that had left return.
    if (next == curt) {
        clock = Mathx::MoveTowards(clock, 0, Time::deltaTime);
        return;
    }
    const float direction = next < curt ? 1 : -1;
    clock += direction * Time::deltaTime;
    // With dely 0.3, interval 0.08 and 5 cards a page takes 0.3 + 4 * 0.08 = 0.62 seconds to
    // leave.
    if (direction * clock <= DurationOf(curt)) return;

    // Has to run before the swap, since it places the cards of next and hides those of the old
    // prev.
    RePosition();
    prev = std::exchange(curt, next);
    // Jumps to the other end and runs on the same way: for a lower page from 0 to 0.62, then from
    // -0.62 to 0. So the cards enter in the order in which the others left.
    clock = positive ? -DurationOf(curt) : DurationOf(curt);
    clear = false;
}

void UIFormationSlots::RePosition()
{
    for (Aeolians& card : CardsOf(next)) {
        if (!card.gameObject) continue;
        card.gameObject->transform().SetPosition(TargetOf(card, next) - Vector3{exit, 0, 0});
        card.velocity = 0;
        card.entered = false;
        card.bone->ChangeScene(scene, phase);
    }
    // These may still be on their way out, and ClearPast will only look after the page that prev
    // names from now on.
    Hide(CardsOf(prev));
}

void UIFormationSlots::CurrentFormation()
{
    const float time = reverse ? -clock : clock;
    const std::span<Aeolians> cards = CardsOf(curt);
    for (size_t i = 0; i < cards.size(); ++i) {
        Aeolians& card = cards[i];
        if (!card.gameObject) continue;
        const float turn = interval * static_cast<float>(i) + dely / 2;
        // With the times of the header and 5 cards, card 4 is in from -0.47 to 0.15 and card 0
        // from -0.15 to 0.47. As time rises card 4 enters and leaves first; when it falls, card 0
        // leads.
        if (time >= -turn && time <= DurationOf(curt) - turn) {
            // With fade 1 and fadedely 0.2 a card starts at -0.2 and stays invisible for 0.2
            // seconds. On reaching 1 it jumps to 1.4, so it stays opaque for 0.4 seconds when it
            // leaves.
            card.alpha = card.alpha < 1 ? card.alpha + fadevalue : 1 + 2 * fadedely;
            Settle(card);
        } else {
            card.alpha = card.alpha < 0 ? -fadedely : card.alpha - fadevalue;
            // A card that hasn't come in yet waits at its starting place.
            if (card.entered) DriveOff(card);
        }
        card.canvas->alpha = Mathx::Clamp01(card.alpha);
        if (card.alpha > fadevalue && card.alpha < 1) card.bone->Addforce(positive == reverse ? -swing : swing);
        card.gameObject->SetActive(std::abs(card.gameObject->transform().position().x) < viewUnit * (ratio + visableEdge));
        card.bone->phase = phase;
    }
    // Stops at exactly 1, which FadeBkg tests for. The cards get that last value in the next
    // frame's loop.
    if (phase < 1) phase = std::min(phase + transpeed * Time::deltaTime, 1.0f);
}

void UIFormationSlots::Settle(Aeolians& card) const
{
    Transform& place = card.gameObject->transform();
    // The arguments run from the target to the place, so 0.93 leaves about half of the way after
    // ten frames.
    place.SetPosition(Vector3::Lerp(TargetOf(card, curt), place.position(), lerpspeed));
    card.entered = true;
}

void UIFormationSlots::DriveOff(Aeolians& card) const
{
    card.velocity += viewUnit * (exit > 0 ? accelation : -accelation) * Time::deltaTime;
    card.gameObject->transform().Translate({card.velocity, 0, 0}, Space::World);
}

void UIFormationSlots::ClearPast()
{
    // Assumes that all are hidden and takes it back for each card that was still showing, so one
    // more pass finds none and ends the calls.
    clear = true;
    for (Aeolians& card : CardsOf(prev)) {
        if (!card.gameObject || !card.gameObject->activeSelf()) continue;
        clear = false;
        DriveOff(card);
        card.alpha = std::max(card.alpha - fadevalue, -fadedely);
        card.canvas->alpha = Mathx::Clamp01(card.alpha);
        if (card.canvas->alpha >= fadevalue) continue;
        card.gameObject->SetActive(false);
        card.alpha = -fadedely;
    }
}

void UIFormationSlots::FadeBkg()
{
    if (!bkg0 || !bkg1) return;
    if (bkg1->color().a != phase) bkg1->SetColor(Color::White.WithAlpha(phase));
    if (phase != 1 || !bkg1->gameObject().activeSelf()) return;
    if (scene < std::ssize(bkg)) bkg0->SetSprite(bkg[static_cast<size_t>(scene)].Get());
    bkg1->gameObject().SetActive(false);
}

// ---- On request

void UIFormationSlots::MoveBackDrops() const
{
    for (size_t i = 0; i < backDrops.size(); ++i) {
        if (!backDrops[i]) continue;
        const float across = backDrops.size() > 1 ? static_cast<float>(i) / static_cast<float>(backDrops.size() - 1) * 2 - 1 : 0;
        backDrops[i]->transform().SetPosition({across * ratio * rectB.z + rectB.x, across * rectB.w + rectB.y, 0});
        backDrops[i]->transform().SetLocalScale(Vector3::One * sizeB);
    }
}

float UIFormationSlots::AccelerateToPos(float x, const Aeolians& card, float acc) const
{
    Transform& place = card.gameObject->transform();
    const Vector3 position = place.position();
    // The card is const here, so the caller has to store the returned velocity in it, or the next
    // call starts from the old one.
    const float velocity = card.velocity + AccToDis(x - position.x, card.velocity, Time::deltaTime * acc);
    place.SetPosition({position.x + velocity, slot.at(card.slot).y, position.z});
    card.bone->Lock(std::abs(velocity) > accelation * 0.1f ? eassing : 0);
    card.bone->Addforce(rolling * velocity);
    return velocity;
}

/// The change of velocity that brings something to rest after the distance `dis`.
float UIFormationSlots::AccToDis(float dis, float vol, float acc)
{
    const float speed = std::abs(vol);
    // Near enough to arrive in one step: the new velocity equals dis.
    if (std::abs(dis) < std::max(acc, speed)) return dis - vol;
    if (acc == 0) return 0;
    const float stoppingWay = speed * vol / acc / 2, spare = std::abs(dis) - std::abs(stoppingWay);
    // Brakes harder than acc if the way to a stop is too long. With dis 6, vol 4 and acc 1
    // stopping takes 8, so the change is 4 / (4 - 1) = 1.33, the same as 4 * 4 / (2 * 6), which
    // just fits the 6. speed can't be 0 in this case, as spare would not be negative.
    const float change = spare < 0 ? speed / (speed / acc + 2 * spare / speed) : acc;
    return dis - stoppingWay > 0 ? change : -change;
}

void UIFormationSlots::Describe(TypeBuilder<UIFormationSlots>& t)
{
    using T = UIFormationSlots;
    t.Name("UIFormationSlots").Base<UiComponent>();
    t.Saved("aeolian", &T::aeolian);
    t.Saved("rectA", &T::rectA);
    t.Saved("sizeCurve", &T::sizeCurve);
    t.Saved("offScreen", &T::offScreen);
    t.Saved("visableEdge", &T::visableEdge);
    t.Saved("expand", &T::expand);
    t.Saved("slots", &T::slots);
    t.Saved("accelation", &T::accelation);
    t.Saved("lerpspeed", &T::lerpspeed);
    t.Saved("interval", &T::interval);
    t.Saved("dely", &T::dely);
    t.Saved("reverse", &T::reverse);
    t.Saved("fade", &T::fade);
    t.Saved("fadedely", &T::fadedely);
    t.Saved("swing", &T::swing);
    t.Saved("rolling", &T::rolling);
    t.Saved("eassing", &T::eassing);
    t.Saved("transpeed", &T::transpeed);
    t.Saved("bkg", &T::bkg);
    t.Saved("sizeB", &T::sizeB);
    t.Saved("rectB", &T::rectB);
    t.Saved("backDrops", &T::backDrops);
    t.Method("InitPages", &T::InitPages);
    t.Method("SetNext", &T::SetNext);
    t.Method("ChangeScene", &T::ChangeScene);
}

static const Registered<UIFormationSlots> registered;

}
