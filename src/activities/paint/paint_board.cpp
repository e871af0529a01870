/*
 * Lets one pointer draw on a board and turns the result into a picture to show or save. The pixels
 * vector is the master copy: strokes change only it, and Update uploads it to paintText once a
 * frame if something changed. A pointer position becomes a pixel through a ray against a mesh
 * collider whose uvs span the board. Awake builds textures, pixels and collider, in an order that
 * the later steps rely on. SetShowPic and GetPaintPicToPNG both take the middle part of the board
 * through CopyShownPart.
 */
#include "activities/paint/paint_board.h"

#include "core/file_util.h"
#include "core/putil.h"
#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/physics/mesh_collider.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/image.h"
#include "host/ui/rect_math.h"
#include "net/pictures/pictures.h"
#include "render/owned_resources.h"

namespace Draxen::GUIs
{

namespace
{

Vector2Int SizeOf(const GameObject& object)
{
    const Rect rect = object.rectTransform() ? object.rectTransform()->rect() : Rect();
    return {Mathx::ToInt(rect.width), Mathx::ToInt(rect.height)};
}

Ref<Texture2D> NewPicture(Vector2Int size)
{
    return New<Texture2D>(size.x, size.y, TextureFormat::ARGB32, false);
}

/// By a copy of the image's material, as others may share that one.
void ShowOn(Image& image, Texture2D& picture, Ref<Material>& copy)
{
    // The copy is made once and then reused; the caller keeps it and has to destroy it.
    if (!copy) copy = New<Material>(*image.material());
    copy->SetMainTexture(&picture);
    image.SetMaterial(copy.Get());
}

}

PaintBoard::Pixel::Pixel(const Color& color)
{
    const Color32 bytes(color);
    // The members lie in the order a, r, g, b because Upload passes them as raw bytes to an ARGB32
    // texture.
    a = bytes.a, r = bytes.r, g = bytes.g, b = bytes.b;
}

void PaintBoard::Awake()
{
    GameObject& board = transform().Find("PaintBoard")->gameObject();
    const Vector2Int size = SizeOf(board);
    showSize = SizeOf(transform().Find("Background")->gameObject());
    // The shown part is never larger than the board, which keeps the offsets in CopyShownPart from
    // going negative.
    showSize = {std::min(showSize.x, size.x), std::min(showSize.y, size.y)};
    paintText = NewPicture(size);
    showText = NewPicture(showSize);
    // ClearBoard and CreatePaintCollider read paintSize, and ClearBoard also needs paintPic, so
    // both are set before those calls.
    paintSize = size;
    paintPic = board.GetComponent<Image>();
    ClearBoard();
    CreatePaintCollider(board);
}

void PaintBoard::OnDestroy()
{
    DestroyOwned(paintText);
    DestroyOwned(showText);
    DestroyOwned(paintMaterial);
    DestroyOwned(showMaterial);
    DZBehaviour::OnDestroy();
}

void PaintBoard::CreatePaintCollider(GameObject& board)
{
    const auto width = static_cast<float>(paintSize.x), height = static_cast<float>(paintSize.y);
    // The pivot is the top right corner, so the surface reaches from there to negative x and y. On
    // a board of 400 by 300, (-400, -300) has the uv (0, 0) and the pivot has (1, 1).
    const Vector3 corners[] = {{-width, -height, 0}, {-width, 0, 0}, {0, 0, 0}, {0, -height, 0}};
    const Vector2 uvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    const int triangles[] = {0, 1, 2, 0, 2, 3};
    const Ref<Mesh> quad = board.GetComponent<MeshFilter>()->mesh();
    quad->Clear();
    quad->SetVertices(corners);
    quad->SetUvs(0, uvs);
    quad->SetTriangles(triangles);
    quad->RecalculateNormals();
    quad->SetTangents(std::vector<Vector4>(4, {1, 0, 0, -1}));
    // Added once the mesh is complete, as PixelUnder depends on its shape and uvs.
    board.AddComponent<MeshCollider>();
    paintCollider = board.GetComponent<MeshCollider>();
}

// ---- The finger

std::optional<Vector2Int> PaintBoard::PixelUnder(const PointerEvent& event) const
{
    RayHit hit;
    if (!CollisionScene::CastRay(RectMath::RayThrough(event.position, event.pressCamera().Get()), hit) ||
        hit.collider != paintCollider)
        return std::nullopt;
    // The uv (0.5, 0.25) on a board of 400 by 300 gives the pixel (200, 75). A uv of 1 gives a
    // position just past the last pixel, which DrawCircle clips.
    return Vector2Int{Mathx::ToInt(hit.uv.x * static_cast<float>(paintSize.x)),
                      Mathx::ToInt(hit.uv.y * static_cast<float>(paintSize.y))};
}

void PaintBoard::OnPointerDown(PointerEvent& event)
{
    // A second finger is ignored until the first is lifted or leaves.
    if (currentPointer) return;
    currentPointer = &event;
    lastPos = PixelUnder(event);
    if (lastPos) DrawCircle(*lastPos);
}

void PaintBoard::OnDrag(PointerEvent& event)
{
    if (currentPointer != &event) return;
    // A stroke that began off the board has no last position and starts here with a dot. While the
    // ray misses, lastPos stays, so the next hit is joined to it.
    if (const auto pixel = PixelUnder(event)) DrawLine(std::exchange(lastPos, pixel).value_or(*pixel), *pixel);
}

void PaintBoard::OnPointerUp(PointerEvent& event)
{
    if (currentPointer != &event) return;
    if (const auto pixel = PixelUnder(event)) DrawLine(lastPos.value_or(*pixel), *pixel);
    // This ends the stroke. An exit event that follows for the same pointer finds currentPointer
    // empty, so actionRelease runs once per stroke.
    OnPointerExit(event);
}

void PaintBoard::OnPointerExit(PointerEvent& event)
{
    if (currentPointer != &event) return;
    currentPointer = nullptr;
    actionRelease();
}

// ---- Pixels

void PaintBoard::DrawCircle(Vector2Int centre)
{
    const int64_t radius = brushSize;
    const Pixel paint(paintColor);
    // The bounds are clipped to the board, so a centre near or beyond the edge is fine. The 64-bit
    // arithmetic keeps large radii from overflowing when squared.
    for (int64_t y = std::max<int64_t>(0, centre.y - radius); y < std::min<int64_t>(paintSize.y, centre.y + radius); ++y) {
        for (int64_t x = std::max<int64_t>(0, centre.x - radius); x < std::min<int64_t>(paintSize.x, centre.x + radius); ++x) {
            const int64_t dx = x - centre.x, dy = y - centre.y;
            // The comparison is strict: radius 0 paints nothing, 1 only the centre, and 2 a square
            // of 3 by 3 pixels.
            if (dx * dx + dy * dy < radius * radius) pixels[static_cast<size_t>(x + y * paintSize.x)] = paint;
        }
    }
    isUploaded = false;
}

/// Walks Bresenham's line, with a dot at every quarter of the radius.
void PaintBoard::DrawLine(Vector2Int from, Vector2Int to)
{
    const int dx = std::abs(to.x - from.x), dy = std::abs(to.y - from.y);
    const Vector2Int step{from.x < to.x ? 1 : -1, from.y < to.y ? 1 : -1};
    int error = dx - dy, sinceDot = 0;
    for (Vector2Int at = from; at != to;) {
        // With a brushSize of 20 the dots are 6 steps apart, as the count must exceed 5. Below 4
        // each step gets a dot.
        if (++sinceDot > brushSize / 4) {
            DrawCircle(at);
            sinceDot = 0;
        }
        // Both tests use the value from before either step. From (0, 0) to (4, 2) the walk goes
        // through (1, 0), (2, 1) and (3, 1).
        const int twice = 2 * error;
        if (twice > -dy) error -= dy, at.x += step.x;
        if (twice < dx) error += dx, at.y += step.y;
    }
    // The end gets its dot whatever the spacing, so even a short move leaves a mark.
    DrawCircle(to);
}

void PaintBoard::Update()
{
    if (paintText && !isUploaded) Upload();
}

void PaintBoard::Upload()
{
    paintText->LoadRawData(std::as_bytes(std::span(pixels)));
    paintText->Apply();
    isUploaded = true;
}

void PaintBoard::ClearBoard()
{
    // Also gives the vector its size, which must match paintText for the raw upload.
    pixels.assign(static_cast<size_t>(paintSize.x) * static_cast<size_t>(paintSize.y), Pixel(clearColor));
    Upload();
    ShowOn(*paintPic, *paintText, paintMaterial);
}

void PaintBoard::CopyShownPart(Texture2D& into)
{
    // GetPixels reads the texture, which may lag behind the strokes of this frame.
    Upload();
    // A shown part of 200 by 100 on a board of 400 by 300 starts at (100, 100).
    into.SetPixels(paintText->GetPixels((paintSize.x - showSize.x) / 2, (paintSize.y - showSize.y) / 2, showSize.x, showSize.y));
    into.Apply();
}

void PaintBoard::SetShowPic()
{
    // Whatever is not fully transparent counts as drawn, so this relies on a clearColor with alpha
    // 0.
    std::ranges::replace_if(pixels, [](const Pixel& pixel) { return pixel.a != 0; }, Pixel(showColor));
    CopyShownPart(*showText);
    ShowOn(*showPic, *showText, showMaterial);
}

void PaintBoard::GetPaintPicToPNG()
{
    Ref<Texture2D> picture = NewPicture(showSize);
    CopyShownPart(*picture);
    Utility::FileUtil::WriteFile(Utility::PUtil::persistentDataPath() + "/MakeWish/MakeWishPic.png",
                                 Pictures::AsText(picture->EncodeToPng()));
    DestroyOwned(picture);
}

void PaintBoard::Describe(TypeBuilder<PaintBoard>& t)
{
    t.Name("Draxen.GUIs.PaintBoard").Base<DZ::Core::DZBehaviour>();
    t.Saved<Access::None>("clearColor", &PaintBoard::clearColor);
    t.Saved<Access::None>("paintColor", &PaintBoard::paintColor);
    t.Saved<Access::None>("showColor", &PaintBoard::showColor);
    t.Saved<Access::None>("brushSize", &PaintBoard::brushSize);
    t.Saved<Access::None>("showPic", &PaintBoard::showPic);
    t.Field<Access::Write>("actionRelease", &PaintBoard::actionRelease);
    t.Method("ClearBoard", &PaintBoard::ClearBoard);
    t.Method("SetShowPic", &PaintBoard::SetShowPic);
    t.Method<Access::None>("GetPaintPicToPNG", &PaintBoard::GetPaintPicToPNG);
}

static const Registered<PaintBoard> registered;

}
