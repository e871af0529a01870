#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

namespace Draxen
{

class SpriteAnimator;

/// One sheet of a book: its front shows on the right, its back on the left.
struct Paper {
    Ref<GameObject> Front, Back;

    static void Describe(TypeBuilder<Paper>& t);
};

enum class FlipMode : int {
    None,
    RightToLeft,
    LeftToRight,
    RightToLeftTop,
    LeftToRightTop,
    RightToLeftMiddle,
    LeftToRightMiddle
};

/// An open book whose pages curl as they are turned, by the pointer or by themselves.
class FlipBook : public Component
{
public:
    static constexpr char BOOK_DRAG_SHOT[] = "event:/Fx/Quest/quest_pages_01";
    static constexpr char BOOK_OPEN_SHOT[] = "event:/UI/ui_book_open", BOOK_CLOSE_SHOT[] = "event:/UI/ui_book_close";
    static constexpr char BOOK_OPEN_ANIM[] = "BookOpen", BOOK_CLOSE_ANIM[] = "BookClose";

    Ref<RectTransform> bookPanel;  // both pages; its space is the book's
    std::vector<Ref<SpriteAnimator>> bookCover;
    Ref<Image> clippingPlane;  // masks the turning page along the fold
    Ref<Image> Shadow, ShadowLTR, LeftPageShadow, RightPageShadow;
    Ref<RectTransform> LeftPageTransform, RightPageTransform;  // where the pages rest
    bool interactable = true, enableShadowEffect = true;
    Ref<GameObject> leftPageButton, rightPageButton;
    std::vector<Paper> papers;
    int startPaper = 0, endPaper = 1;  // the first and the last that can be turned
    Callback<void()> onFlip;           // after a completed turn

    int currentPaper() const { return currentPaper_; }  // whose front lies on the right
    void SetCurrentPaper(int paper);
    int GetFirstPaper() const { return startPaper; }
    int GetLastPaper() const { return Mathx::ToInt(endPaper + 1.0); }
    void SetLastPaper(int lastPaper) { endPaper = Mathx::ToInt(lastPaper - 1.0); }

    // Without that cover, `onFinished` is never called. Either takes the place of the other.
    void OpenBook(int cover, Callback<void()> onFinished);
    void CloseBook(int cover, Callback<void()> onFinished);

    void FlipToNextPage() { FlipByItself(FlipMode::RightToLeft); }
    void FlipToPrePage() { FlipByItself(FlipMode::LeftToRight); }
    void OnMouseDragRightPage() { Drag(FlipMode::RightToLeft); }
    void OnMouseDragRightPageTop() { Drag(FlipMode::RightToLeftTop); }
    void OnMouseDragRightPageMiddle() { Drag(FlipMode::RightToLeftMiddle); }
    void OnMouseDragLeftPageBottom() { Drag(FlipMode::LeftToRight); }
    void OnMouseDragLeftPageTop() { Drag(FlipMode::LeftToRightTop); }
    void OnMouseDragLeftPageMiddle() { Drag(FlipMode::LeftToRightMiddle); }
    void OnMouseRelease(PointerEvent* event);
    Vector3 transformPoint(Vector3 world) const;

    static void Describe(TypeBuilder<FlipBook>& t);

protected:
    void Start() override;
    void Update() override;

private:
    struct Turn;
    static const Turn& TurnOf(FlipMode mode);

    const Paper* PaperAt(int64_t index) const;
    int ClampPaper(int64_t paper) const;
    Vector2 CornerOf(const Turn& turn) const;
    Vector2 PointerInBook() const;
    Vector2 DraggedPoint(FlipMode how) const;
    void UpdatePages();
    void LayShadowOn(Image* shadow, GameObject* page);

    void Drag(FlipMode how);
    void FlipByItself(FlipMode how);
    bool StartTurn(FlipMode how, Vector2 point);
    void LayOut(Vector3 point);
    void Release(Vector2 lastMove);
    void TweenToRest(bool completes);
    void FinishTurn(bool completed);

    Ref<SpriteAnimator> Cover(int index) const;
    void Fade(float alpha, float seconds, Callback<void()> done);
    void OnCoverOpened(int opening, const Callback<void()>& onFinished);
    void OnFadedIn(const Callback<void()>& onFinished);
    void OnFadedOut(int cover, const Callback<void()>& onFinished);

    Ref<Canvas> canvas;
    Vector2 halfSize;
    int currentPaper_ = 0;
    FlipMode mode = FlipMode::None;
    Ref<RectTransform> front, back;  // of the paper that is turned
    Vector2 followPoint, pageCorner;
    Vector2 lastPointer, lastMove;  // pixels
    Held<Tween> fading;
    int lastOpening = 0;
    bool pageDragging = false, tweening = false, pageOpened = false, tapMove = false;
};

}
