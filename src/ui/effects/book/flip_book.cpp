/*
 * Turns the pages of a book, by dragging or by itself, and opens and closes its cover. A turn
 * begins in StartTurn, which picks the paper and its two sides, is drawn by LayOut for each new
 * position of the corner, and ends with TweenToRest and FinishTurn. The pointer in Update and the
 * tweens both feed LayOut, and pageDragging and tweening decide whose move it is. currentPaper_ is
 * the paper whose front lies on the right; a forward turn raises it at the start, so UpdatePages
 * looks one paper further back while a turn is under way.
 */
#include "ui/effects/book/flip_book.h"

#include "app/app_facade.h"
#include "audio/audio_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/tweens/tween.h"
#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_group.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/image.h"
#include "host/ui/rect_math.h"
#include "ui/effects/book/book_helpers.h"
#include "ui/effects/book/page_fold.h"
#include "ui/effects/book/sprite_animator.h"

namespace Draxen
{

/// What tells the six ways of turning apart.
struct FlipBook::Turn {
    bool forward;
    Vector2 corner;  // where the dragged corner rests, in halves of the book
    // The middle of the edge is grabbed, and DraggedPoint lowers the pointer by half the book's
    // height, so the bottom corner follows. In a book 600 high, a pointer at 0 counts as -300.
    bool heldAtMiddle;
    Vector2 clipPivot, frontPivot;
};

const FlipBook::Turn& FlipBook::TurnOf(FlipMode mode)
{
    static constexpr Turn turns[] = {
        {true, {1, -1}, false, {1, 0.35f}, {0, 0}},    // RightToLeft
        {false, {-1, -1}, false, {0, 0.35f}, {1, 0}},  // LeftToRight
        {true, {1, 1}, false, {1, 0.65f}, {0, 0}},     // RightToLeftTop
        {false, {-1, 1}, false, {0, 0.65f}, {1, 1}},   // LeftToRightTop
        {true, {1, -1}, true, {1, 0.35f}, {0, 0}},     // RightToLeftMiddle
        {false, {-1, -1}, true, {0, 0.35f}, {1, 0}},   // LeftToRightMiddle
    };
    // Modes count from 1, and the rows must stay in the order of the enum.
    return turns[static_cast<int>(mode) - 1];
}

static constexpr float FlickPixels = 20;  // in the last frame

static void PlayAudio(std::string_view event)
{
    if (const auto player = AppFacade::me(); player && AppFacade::audioManager)
        AppFacade::audioManager->PlayAudioBind(event, player->positionAgent.Get(), 0, {}, 2);
}

static void SetActive(const Ref<Image>& image, bool active)
{
    if (image) image->gameObject().SetActive(active);
}

static void Attach(Image& shadow, Transform& page)
{
    shadow.transform().SetParent(&page, false);  // it would keep the size that it has in a folding panel
    shadow.rectTransform().SetAnchoredPosition({});
    shadow.transform().SetLocalRotation({});
    shadow.gameObject().SetActive(true);
}

static void Place(Transform& part, Vector3 position, float degrees)
{
    part.SetPosition(position);
    part.SetLocalEulerAngles({0, 0, degrees});
}

void FlipBook::Start()
{
    if (const Ref<Canvas> nearest = gameObject().InParents<Canvas>()) canvas = nearest->rootCanvas();
    UpdatePages();

    const Vector2 size = bookPanel->rect().size();
    halfSize = size / 2;
    // For a book of 800 x 600 the plane is 1400 x 1800 and each shadow about 67 x 1642: half the
    // page width plus twice the page's diagonal of 721. The spare length covers a tilted fold.
    clippingPlane->rectTransform().SetSizeDelta({size.x + size.y, 3 * size.y});
    const Vector2 shadowSize{halfSize.x / 6, halfSize.x / 2 + 2 * std::hypot(halfSize.x, size.y)};
    // A pivot of 1 puts the fold edge on the shadow's right side, a pivot of 0 on its left.
    for (const auto& [shadow, pivot] :
         {std::pair{Shadow, 1.0f}, {ShadowLTR, 0.0f}, {RightPageShadow, 0.0f}, {LeftPageShadow, 1.0f}}) {
        if (!shadow) continue;
        shadow->rectTransform().SetSizeDelta(shadowSize);
        shadow->rectTransform().SetPivot({pivot, 0.5f});
    }
}

void FlipBook::Update()
{
    const Vector2 pointer = DeviceInput::mousePosition();
    if (DeviceInput::mouseDown(0)) {
        // A press while the cover is closed or a page is still moving starts no drag, even if the
        // pointer is held until that is over.
        tapMove = pageOpened && !tweening;
        lastPointer = pointer;
    }
    // before takes the previous frame's move and lastMove this frame's. If the pointer went from x
    // 100 to 70, lastMove.x is -30.
    const Vector2 before = std::exchange(lastMove, pointer - std::exchange(lastPointer, pointer));
    if (DeviceInput::mouseUp(0))
        Release(lastMove == Vector2() ? before : lastMove);  // a finger lifts one frame after its last move
    else if (pageDragging && !DeviceInput::mouse(0))
        Release({});  // the book was hidden when the finger left
    // The page trails the pointer: a frame of 0.02 seconds covers a fifth of the remaining way.
    // During a tween, BookTween calls LayOut instead.
    if (pageDragging && interactable && !tweening)
        LayOut(Vector2::Lerp(followPoint, DraggedPoint(mode), 10 * Time::deltaTime).WithZ());
    if (leftPageButton) leftPageButton->SetActive(interactable && currentPaper_ != startPaper);
    if (rightPageButton) rightPageButton->SetActive(interactable && currentPaper_ != GetLastPaper());
}

// ---- The pages at rest

const Paper* FlipBook::PaperAt(int64_t index) const
{
    return index >= 0 && index < std::ssize(papers) ? &papers[static_cast<size_t>(index)] : nullptr;
}

int FlipBook::ClampPaper(int64_t paper) const
{
    return static_cast<int>(std::max<int64_t>(startPaper, std::min<int64_t>(paper, GetLastPaper())));
}

void FlipBook::SetCurrentPaper(int paper)
{
    if (paper == currentPaper_) return;
    currentPaper_ = ClampPaper(paper);
    UpdatePages();
}

void FlipBook::UpdatePages()
{
    for (const Paper& paper : papers) {
        BookUtility::HidePage(paper.Front.Get());
        BookUtility::HidePage(paper.Back.Get());
    }
    // With 3 as the current paper, the book shows the back of 2 and the front of 3. A forward turn
    // makes it 4, and the back of 2 still lies on the left while 3 turns. In a backward turn from
    // 3, paper 2 turns and the back of 1 shows.
    const int behind = pageDragging ? 2 : 1;
    const Paper *leftPaper = PaperAt(int64_t{currentPaper_} - behind), *rightPaper = PaperAt(currentPaper_);
    GameObject* left = leftPaper ? leftPaper->Back.Get() : nullptr;
    GameObject* right = rightPaper ? rightPaper->Front.Get() : nullptr;
    if (left) {
        BookUtility::ShowPage(left);
        BookUtility::CopyTransform(*LeftPageTransform, left->transform());
    }
    if (right) {
        BookUtility::ShowPage(right);
        right->transform().SetSiblingIndex(std::max(static_cast<int>(papers.size()) - behind, 0));
        BookUtility::CopyTransform(*RightPageTransform, right->transform());
    }
    LayShadowOn(LeftPageShadow.Get(), left);
    LayShadowOn(RightPageShadow.Get(), right);
}

void FlipBook::LayShadowOn(Image* shadow, GameObject* page)
{
    if (!shadow) return;
    if (enableShadowEffect && page) return Attach(*shadow, page->transform());
    shadow->gameObject().SetActive(false);
    shadow->transform().SetParent(bookPanel.Get());
}

// ---- The pointer

Vector3 FlipBook::transformPoint(Vector3 world) const
{
    return bookPanel->InverseTransformPoint(world).XY().WithZ();
}

Vector2 FlipBook::PointerInBook() const
{
    Vector2 point;
    RectMath::ScreenToLocal(*bookPanel, DeviceInput::mousePosition(), canvas ? canvas->eventCamera() : nullptr, point);
    return point;
}

Vector2 FlipBook::DraggedPoint(FlipMode how) const
{
    return PointerInBook() - Vector2{0, TurnOf(how).heldAtMiddle ? halfSize.y : 0};
}

void FlipBook::Drag(FlipMode how)
{
    if (tapMove && interactable) StartTurn(how, DraggedPoint(how));
}

void FlipBook::OnMouseRelease(PointerEvent* event)
{
    // Update reports the same release too; once one of the two has started the tween, the other
    // finds pageDragging false and leaves the turn alone.
    Release(event ? event->delta : Vector2::Zero);
}

void FlipBook::Release(Vector2 lastMove)
{
    tapMove = false;
    if (!interactable || !pageDragging || tweening) return;
    pageDragging = false;
    const float side = TurnOf(mode).corner.x;
    // side is 1 for a page that starts on the right. There a last move of -25 completes the turn
    // wherever the corner is; a slower one completes it if the corner has reached the spine.
    const bool flicked = lastMove.x * side < 0 && lastMove.Length() > FlickPixels;
    TweenToRest(flicked || pageCorner.x * side <= 0);
}

// ---- A turn

Vector2 FlipBook::CornerOf(const Turn& turn) const
{
    return Vector2::Scale(turn.corner, halfSize);
}

void FlipBook::FlipByItself(FlipMode how)
{
    if (!StartTurn(how, CornerOf(TurnOf(how)))) return;
    // Stops Update from pulling the page to the pointer, as pageDragging is already true.
    tweening = true;
    // First the corner rises to the spine: with half a height of 350 it goes to (0, -250). The
    // second tween then starts from followPoint there.
    const Vector3 lifted{0, -halfSize.y + 2 * halfSize.y / 7, 0};
    BookTween::ValueTo(gameObject(), followPoint.WithZ(), lifted, 0.1f, Call(this, &FlipBook::LayOut),
                       Call(this, &FlipBook::TweenToRest, true));
}

bool FlipBook::StartTurn(FlipMode how, Vector2 point)
{
    const Turn& turn = TurnOf(how);
    // Nothing has been changed yet when a turn is refused, here or for a missing page below.
    if (pageDragging || tweening || (turn.forward ? currentPaper_ > endPaper : currentPaper_ <= startPaper)) return false;
    const int during = turn.forward ? ClampPaper(int64_t{currentPaper_} + 1) : currentPaper_;
    const Paper* paper = PaperAt(int64_t{during} - 1);
    if (!paper || !paper->Front || !paper->Back) return false;

    PlayAudio(BOOK_DRAG_SHOT);
    // UpdatePages depends on both pageDragging and the new currentPaper_, and it hides the paper's
    // two sides, which are shown again below.
    pageDragging = true;
    mode = how;
    currentPaper_ = during;
    UpdatePages();

    front = paper->Front->rectTransform();
    back = paper->Back->rectTransform();
    front->SetPivot(turn.frontPivot);
    const Transform& rest = *(turn.forward ? RightPageTransform : LeftPageTransform);
    for (const Ref<RectTransform>& page : {front, back}) {
        BookUtility::ShowPage(&page->gameObject());
        Place(*page, rest.position(), 0);
        page->SetLocalScale(rest.localScale());  // it lost its size when it was turned in a folding window
    }
    if (!turn.forward) {
        back->SetAsFirstSibling();
        front->gameObject().SetActive(true);
    }
    if (enableShadowEffect) SetActive(turn.forward ? Shadow : ShadowLTR, true);
    clippingPlane->rectTransform().SetPivot(turn.clipPivot);
    SetActive(clippingPlane, true);
    LayOut(point.WithZ());
    return true;
}

/// Both sides end up inside the clipping plane; the one that lies flat leaves it while it moves.
void FlipBook::LayOut(Vector3 point)
{
    const Turn& turn = TurnOf(mode);
    Transform& clip = clippingPlane->transform();
    RectTransform &lifted = *(turn.forward ? back : front), &flat = *(turn.forward ? front : back);
    const Ref<Image> foldShadow = turn.forward ? Shadow : ShadowLTR, flatShadow = turn.forward ? ShadowLTR : Shadow;
    if (enableShadowEffect && foldShadow && flatShadow) Attach(*flatShadow, flat);
    lifted.SetParent(&clip);
    // StartTurn sets the pivot of the front side, but here the back is lifted, and its pivot is
    // the point that Place puts on the corner.
    if (mode == FlipMode::RightToLeftTop) lifted.SetPivot({0, 1});
    // A child would be shifted and turned along with the plane, so the flat side waits under the
    // panel and joins again after the plane is placed.
    flat.SetParent(bookPanel.Get());

    // Kept as it was passed in, because Update and the tweens go on from here; pageCorner is where
    // the paper's corner really ends up.
    followPoint = point.XY();
    pageCorner = PageFold::CornerFor(followPoint, CornerOf(turn));
    const PageFold::Fold fold = PageFold::FoldFor(pageCorner, CornerOf(turn));
    const Vector3 crossing = bookPanel->TransformPoint(fold.crossing.WithZ());
    Place(clip, crossing, fold.angle);
    if (const Ref<Image> shadow = turn.forward ? RightPageShadow : LeftPageShadow)
        Place(shadow->transform(), crossing, fold.angle);
    // The angle is local to the plane, so the plane's own angle is taken off: a direction of 150
    // degrees with a fold of 30 leaves 120. The front side in a backward turn extends the other
    // way, hence the 180.
    Place(lifted, bookPanel->TransformPoint(pageCorner.WithZ()),
          PageFold::DirectionOf(fold.crossing - pageCorner) - (turn.forward ? 0 : 180) - fold.angle);

    flat.SetParent(&clip);
    // Drawn first, so that the lifted side covers it.
    flat.SetAsFirstSibling();
    if (!foldShadow) return;
    foldShadow->transform().SetParent(&lifted, false);
    foldShadow->transform().SetPositionAndRotation(clip.position(), clip.rotation());
}

void FlipBook::TweenToRest(bool completes)
{
    Vector2 corner = CornerOf(TurnOf(mode));
    // With half sizes of 400 and 300, a completed turn from (400, -300) goes to (-392, -294), just
    // short of the mirrored corner.
    if (completes) corner.x = -corner.x;
    tweening = true;
    BookTween::ValueTo(gameObject(), followPoint.WithZ(), (corner * 0.98f).WithZ(), 0.3f, Call(this, &FlipBook::LayOut),
                       Call(this, &FlipBook::FinishTurn, completes));
}

void FlipBook::FinishTurn(bool completed)
{
    // Cleared before UpdatePages, which then lays out a book at rest. From paper 3, a forward turn
    // has counted 4 and drops back to 3 if it is not completed; a backward one goes to 2 if it is.
    pageDragging = tweening = false;
    // A forward turn has counted since its start.
    if (completed != TurnOf(mode).forward) currentPaper_ = ClampPaper(int64_t{currentPaper_} - 1);
    for (const Ref<RectTransform>& page : {front, back}) {
        page->SetParent(bookPanel.Get());
        page->SetPivot({});
    }
    UpdatePages();
    SetActive(Shadow, false);
    SetActive(ShadowLTR, false);
    if (!completed) return;
    SetActive(clippingPlane, false);
    onFlip();
}

// ---- The cover

Ref<SpriteAnimator> FlipBook::Cover(int index) const
{
    return index >= 0 && index < std::ssize(bookCover) ? bookCover[static_cast<size_t>(index)] : nullptr;
}

void FlipBook::Fade(float alpha, float seconds, Callback<void()> done)
{
    // Two fades would pull the same alpha in different directions.
    if (fading) fading->Kill();
    const Ref<CanvasGroup> group = gameObject().GetComponent<CanvasGroup>();
    if (!group) return done();
    fading = TweenEngine::To<float>(
        group.Get(), [group] { return group->alpha; }, [group](float value) { group->alpha = value; }, alpha, seconds);
    fading->onComplete = std::move(done);
    fading->Play();
}

void FlipBook::OpenBook(int index, Callback<void()> onFinished)
{
    const Ref<SpriteAnimator> cover = Cover(index);
    pageOpened = !cover;
    if (fading) fading->Kill();
    if (const Ref<CanvasGroup> group = gameObject().GetComponent<CanvasGroup>()) group->alpha = cover ? 0 : 1;
    if (!cover) return;
    cover->gameObject().SetActive(true);
    // The number marks this opening. If it is 5 and the book is closed before the animation ends,
    // lastOpening is 6 and OnCoverOpened drops the late call.
    cover->Play(BOOK_OPEN_ANIM, Call(this, &FlipBook::OnCoverOpened, ++lastOpening, onFinished));
    PlayAudio(BOOK_OPEN_SHOT);
}

void FlipBook::OnCoverOpened(int opening, const Callback<void()>& onFinished)
{
    if (opening == lastOpening) Fade(1, 1, Call(this, &FlipBook::OnFadedIn, onFinished));
}

void FlipBook::OnFadedIn(const Callback<void()>& onFinished)
{
    // Pages can be dragged from here on, as Update checks pageOpened on each press.
    pageOpened = true;
    onFinished();
}

void FlipBook::CloseBook(int index, Callback<void()> onFinished)
{
    pageOpened = false;
    ++lastOpening;
    Fade(0, 0.45f, Call(this, &FlipBook::OnFadedOut, index, onFinished));
}

void FlipBook::OnFadedOut(int index, const Callback<void()>& onFinished)
{
    const Ref<SpriteAnimator> cover = Cover(index);
    if (!cover) return;
    cover->Play(BOOK_CLOSE_ANIM, onFinished);
    PlayAudio(BOOK_CLOSE_SHOT);
}

void Paper::Describe(TypeBuilder<Paper>& t)
{
    t.Saved("Front", &Paper::Front);
    t.Saved("Back", &Paper::Back);
}

void FlipBook::Describe(TypeBuilder<FlipBook>& t)
{
    t.Name("FlipBook").Base<Component>();
    t.Saved<Access::None>("bookPanel", &FlipBook::bookPanel);
    t.Saved<Access::None>("bookCover", &FlipBook::bookCover);
    t.Saved<Access::None>("clippingPlane", &FlipBook::clippingPlane);
    t.Saved<Access::None>("Shadow", &FlipBook::Shadow);
    t.Saved<Access::None>("ShadowLTR", &FlipBook::ShadowLTR);
    t.Saved<Access::None>("LeftPageShadow", &FlipBook::LeftPageShadow);
    t.Saved<Access::None>("RightPageShadow", &FlipBook::RightPageShadow);
    t.Saved<Access::None>("LeftPageTransform", &FlipBook::LeftPageTransform);
    t.Saved<Access::None>("RightPageTransform", &FlipBook::RightPageTransform);
    t.Saved<Access::None>("interactable", &FlipBook::interactable);
    t.Saved<Access::None>("enableShadowEffect", &FlipBook::enableShadowEffect);
    t.Saved<Access::None>("leftPageButton", &FlipBook::leftPageButton);
    t.Saved<Access::None>("rightPageButton", &FlipBook::rightPageButton);
    t.Saved<Access::None>("papers", &FlipBook::papers);
    // Registered under a name that differs from the member's, so renaming the member must leave
    // the string alone.
    t.Saved<Access::None>("_currentPaper", &FlipBook::currentPaper_);
    t.Saved<Access::None>("startPaper", &FlipBook::startPaper);
    t.Saved<Access::None>("endPaper", &FlipBook::endPaper);
    t.Field<Access::Write>("onFlip", &FlipBook::onFlip);
    t.Method("OpenBook", &FlipBook::OpenBook, {Value()});
    t.Method("CloseBook", &FlipBook::CloseBook, {Value()});
    t.Method("GetCurrentPaper", &FlipBook::currentPaper);
    t.Method("GetLastPaper", &FlipBook::GetLastPaper);
    t.Method("SetLastPaper", &FlipBook::SetLastPaper);
    t.Method("OnMouseDragRightPageMiddle", &FlipBook::OnMouseDragRightPageMiddle);
    t.Method<Access::None>("OnMouseDragRightPage", &FlipBook::OnMouseDragRightPage);
    t.Method<Access::None>("OnMouseDragRightPageTop", &FlipBook::OnMouseDragRightPageTop);
    t.Method<Access::None>("OnMouseDragLeftPageBottom", &FlipBook::OnMouseDragLeftPageBottom);
    t.Method<Access::None>("OnMouseDragLeftPageTop", &FlipBook::OnMouseDragLeftPageTop);
    t.Method<Access::None>("OnMouseDragLeftPageMiddle", &FlipBook::OnMouseDragLeftPageMiddle);
    t.Method<Access::None>("OnMouseRelease", &FlipBook::OnMouseRelease);
    t.Method<Access::None>("FlipToNextPage", &FlipBook::FlipToNextPage);
    t.Method<Access::None>("FlipToPrePage", &FlipBook::FlipToPrePage);
}

static const Registered<Paper, FlipBook> registered;

}
