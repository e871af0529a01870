#pragma once

#include "core/names.h"
#include "host/particles/particle_values.h"
#include "host/ui/ui_component.h"

#include <span>
#include <vector>

namespace Draxen
{

class UIBoneUpdate;

/// Shows pages of hanging cards in a row of slots. On a change of page the cards leave one by one to a side, and the next ones
/// come in from the other. Places count in units of the world.
class UIFormationSlots : public UiComponent
{
public:
    /// One card.
    struct Aeolians {
        Ref<GameObject> gameObject;  // null until its page is first asked for
        Ref<UIBoneUpdate> bone;
        Ref<CanvasGroup> canvas;
        size_t slot = 0;
        float velocity = 0;
        float alpha = 0;       // what lies outside 0 to 1 is time to wait
        bool entered = false;  // it has been in its slot
    };

    // These three throw `std::out_of_range` and change nothing for numbers that don't fit.
    void InitPages(std::vector<int> cardCounts);  // two pages at least, and no more than the first time
    void SetNext(int index);
    void ChangeScene(int number);

    void MoveBackDrops() const;
    float AccelerateToPos(float x, const Aeolians& card, float acc) const;  // returns the card's new velocity
    static float AccToDis(float dis, float vol, float acc);

    // ---- The row
    Ref<GameObject> aeolian;  // the template of a card
    int slots = 0;            // the most cards of any page
    Vector4 rectA;            // the height in y, the width in z, the tilt in w
    ParticleValue sizeCurve;  // by the distance from the middle
    float expand = 0;         // how far pages with fewer cards spread out
    float offScreen = 0.5f, visableEdge = 1;

    // ---- The change of page
    float interval = 0.08f, dely = 0.3f;  // seconds between two cards, and beyond those
    bool reverse = false;
    float accelation = 0.02f,
          lerpspeed = 0.93f;       // of leaving cards; the share of the distance that a settling card keeps in a frame
    float fade = 1, fadedely = 0;  // alpha by the second, and alpha to wait
    float swing = 0, rolling = 50, eassing = 0;

    // ---- Scenes
    std::vector<Ref<Sprite>> bkg;
    float transpeed = 1;
    std::vector<Ref<GameObject>> backDrops;
    Vector4 rectB;
    float sizeB = 0;

    static void Describe(TypeBuilder<UIFormationSlots>& t);

protected:
    void OnEnable() override;
    void Update() override;
    void OnRectDimensionsChanged() override;

private:
    void Init();
    void BuildSlots();
    void InstantiateGo(size_t page);
    std::span<Aeolians> CardsOf(size_t page) { return std::span(aeolians[page]).first(static_cast<size_t>(pages[page])); }
    float DurationOf(size_t page) const { return dely + interval * static_cast<float>(pages[page] - 1); }
    Vector3 TargetOf(const Aeolians& card, size_t page) const;

    void TickClock();
    void RePosition();
    void CurrentFormation();
    void Settle(Aeolians& card) const;
    void DriveOff(Aeolians& card) const;
    void ClearPast();
    void FadeBkg();

    std::vector<int> pages;                       // how many cards each has
    std::vector<std::vector<Aeolians>> aeolians;  // by page; cards beyond its count are hidden
    std::vector<Vector3> slot;                    // the size in z; a page takes every other one
    float viewUnit = 1;                           // what the lengths above are counted in
    float ratio = 1, refratio = 1;
    size_t prev = 0, curt = 0, next = 0;
    float clock = 0, fadevalue = 0;
    float exit = 0;        // towards where cards leave
    bool positive = true;  // the last change led to a lower page
    bool clear = false;    // the cards of `prev` are hidden
    bool opening = false;  // no page has been asked for yet

    Ref<Image> bkg0, bkg1;  // the background, and the next one
    int scene = 0;
    float phase = 0;
};

}
