/*
 * Times the user interface: laying out changed texts, a frame of an unchanged canvas, and finding
 * what lies under a pointer. Only the texts have a baseline, which writes the same lines as bare
 * quads with the same font. The benchmarks build their canvas through Add, let frames pass so that
 * first-time work stays out of the measurement, and destroy the canvas afterwards so that it
 * doesn't weigh on the next one.
 */
#include "host/object/utf16.h"
#include "host/render/camera.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/events/raycaster.h"
#include "host/ui/graphic.h"
#include "host/ui/text/font.h"
#include "host/ui/text/text.h"
#include "ratio.h"

#include <benchmark/benchmark.h>

using namespace host;

namespace
{

// Size is the font size, and in the baseline also the distance between lines.
constexpr int Texts = 500, Size = 20;
constexpr float Width = 200;

/// On an object of its own, at a distance from the centre of the canvas.
template <class T>
Ref<T> Add(GameObject& canvas, Vector2 size, Vector2 centre = {})
{
    const Ref<GameObject> object = GameObject::Create("graphic");
    // Must come before the lines below, which set the size and position on it.
    object->AddComponent<RectTransform>();
    object->transform().SetParent(&canvas.transform(), false);
    object->rectTransform()->SetSizeDelta(size);
    object->rectTransform()->SetAnchoredPosition(centre);
    return object->AddComponent<T>();
}

std::string Line(int number)
{
    // Mixes Latin and Chinese characters. The string is UTF-8, so the baseline converts it to
    // UTF-16 to look up one glyph for each character.
    return "Player " + std::to_string(number) + " has found a 魔法石 today";
}

/// Each gets another text, is measured for its layout, wrapped and made a mesh.
void LayOutTexts(benchmark::State& state)
{
    const Ref<GameObject> root = GameObject::Create("Canvas");
    root->AddComponent<Canvas>();
    std::vector<Ref<Text>> texts;
    for (int i = 0; i < Texts; ++i) {
        texts.push_back(Add<Text>(*root, {Width, 60}));
        texts.back()->SetFontSize(Size);
    }
    FrameLoop::Step(0.02f);
    int round = 0;
    std::vector<std::string> lines[2];
    // The second set is shifted by one, so every text changes in every round: text 4 switches
    // between players 4 and 5. Both sets are built ahead to keep string building out of the
    // measured time.
    for (int i = 0; i < Texts; ++i) lines[0].push_back(Line(i)), lines[1].push_back(Line(i + 1));
    for (auto _ : state) {
        ++round;
        for (size_t i = 0; i < texts.size(); ++i) texts[i]->SetText(lines[round & 1][i]);
        // Runs only the canvas updates and not a whole frame, so the time is that of the texts.
        CanvasUpdates::Run();
    }
    DestroyNow(root.Get());
    FreeEnded();
}
BENCHMARK(LayOutTexts)->Unit(benchmark::kMicrosecond);

/// The least that must happen: find the glyphs, wrap at blanks, and write the corners and triangles.
void PlainQuads(benchmark::State& state)
{
    struct Corner {
        Vector3 position;
        Color color;
        Vector4 uv;
    };
    const Ref<Font> font = Font::builtIn();
    std::vector<std::u16string> lines[2];
    for (int i = 0; i < Texts; ++i) {
        for (const int other : {0, 1}) {
            const std::string line = Line(i + other);
            lines[other].push_back(ToUtf16(line));
            // The measured loop uses the result of FindGlyph without a check, so each character
            // must be requested beforehand, at the same size. Requests for both sets are finished
            // before the first lookup.
            font->Request(lines[other].back(), Size);
        }
    }
    std::vector<std::vector<Corner>> corners(Texts);
    std::vector<std::vector<int>> triangles(Texts);
    int round = 0;
    for (auto _ : state) {
        ++round;
        for (size_t t = 0; t < Texts; ++t) {
            const std::u16string& text = lines[round & 1][t];
            corners[t].clear(), triangles[t].clear();
            float x = 0, y = 0;
            // Index of the character that begins the current word. Each character, blanks
            // included, adds exactly four corners, so character n starts at corner 4 * n.
            size_t word = 0;
            for (size_t i = 0; i < text.size(); ++i) {
                const GlyphInfo& glyph = *font->FindGlyph(text[i], Size, FontStyle::Normal);
                if (x + glyph.advance > Width) {
                    const float back = corners[t][word * 4].position.x;
                    y -= Size;
                    for (size_t c = word * 4; c < corners[t].size(); ++c)
                        corners[t][c].position = corners[t][c].position - Vector3{back, Size, 0};
                    x -= back;
                }
                const float left = x + glyph.minX, right = x + glyph.maxX, low = y + glyph.minY, high = y + glyph.maxY;
                const int first = static_cast<int>(corners[t].size());
                // The corners go clockwise from the upper left. In glyph.uv, x and y are the lower
                // left of the glyph's picture, z and w the upper right.
                corners[t].push_back({{left, high, 0}, Color::White, {glyph.uv.x, glyph.uv.w, 0, 0}});
                corners[t].push_back({{right, high, 0}, Color::White, {glyph.uv.z, glyph.uv.w, 0, 0}});
                corners[t].push_back({{right, low, 0}, Color::White, {glyph.uv.z, glyph.uv.y, 0, 0}});
                corners[t].push_back({{left, low, 0}, Color::White, {glyph.uv.x, glyph.uv.y, 0, 0}});
                // Two triangles share the diagonal. For the second character first is 4, which
                // gives 4, 5, 6 and 6, 7, 4.
                triangles[t].insert(triangles[t].end(), {first, first + 1, first + 2, first + 2, first + 3, first});
                x += glyph.advance;
                // The blank itself stays with the word before it.
                if (text[i] == u' ') word = i + 1;
            }
        }
        benchmark::DoNotOptimize(corners.data());
    }
}
BENCHMARK(PlainQuads)->Unit(benchmark::kMicrosecond);

Ref<GameObject> CanvasOf1000()
{
    const Ref<GameObject> root = GameObject::Create("Canvas");
    root->AddComponent<Canvas>();
    // x runs from 0 to 9,900 in steps of 100 and then starts again, so ten graphics lie on top of
    // each other at each of 100 places.
    for (int i = 0; i < 1000; ++i) Add<Graphic>(*root, {100, 100}, {static_cast<float>(i % 100 * 100), 0});
    return root;
}

void AStillCanvasOf1000(benchmark::State& state)
{
    const Ref<GameObject> root = CanvasOf1000();
    // Lets the new canvas settle, so that the measured frames find nothing changed.
    for (int i = 0; i < 3; ++i) FrameLoop::Step(0.02f);
    for (auto _ : state) FrameLoop::Step(0.02f);
    DestroyNow(root.Get());
    FreeEnded();
}
BENCHMARK(AStillCanvasOf1000)->Unit(benchmark::kMicrosecond);

void APointerOver1000(benchmark::State& state)
{
    const Ref<GameObject> root = CanvasOf1000();
    root->AddComponent<Raycaster>();
    const Ref<GameObject> view = GameObject::Create("Camera");
    root->GetComponent<Canvas>()->worldCamera = view->AddComponent<Camera>();
    root->GetComponent<Canvas>()->SetRenderMode(CanvasMode::Camera);
    // One frame after the switch to camera mode, so the canvas is placed for that camera before
    // rays are cast.
    FrameLoop::Step(0.02f);
    PointerEvent event;
    event.position = {960, 540};
    std::vector<PointerHit> hits;
    for (auto _ : state) Raycaster::RaycastAll(event, hits);
    // Shows in the table how many graphics the last cast found; 0 would mean that the pointer
    // missed them.
    state.counters["hits"] = static_cast<double>(hits.size());
    // The canvas goes before the camera that it refers to.
    DestroyNow(root.Get());
    DestroyNow(view.Get());
    FreeEnded();
}
BENCHMARK(APointerOver1000)->Unit(benchmark::kMicrosecond);

}

// Without an aim, the reporter prints a dash and can't call the ratio missed.
static const Ratio textsRatio("LayOutTexts", "PlainQuads");
