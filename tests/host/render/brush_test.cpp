/*
 * Paints with two brush shaders on a canvas of 10 by 10 pixels and counts the red ones. One test
 * stamps a textured square straight onto the canvas, the other draws a mesh into its own texture
 * space, so that a brush box in the world decides which texels are hit. Both need the canvas to be
 * the active target before they draw. Paint stays on the canvas between stamps, so the counts
 * follow from what was there before.
 */
#include "host/render/graphics.h"
#include "host/render/immediate.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"

using namespace host;

namespace
{

class Brushes : public testing::Test
{
protected:
    ~Brushes() override
    {
        // The canvas must no longer be the active target when it is destroyed.
        RenderTexture::SetActive(nullptr);
        DestroyNow(canvas.Get());
        FreeEnded();
    }
    Ref<Material> Brush(const char* shader, const Color& color)
    {
        const Ref<Material> brush = New<Material>(Shader::Find(shader).Get());
        brush->SetColor("_Color", color);
        return brush;
    }
    Color At(int x, int y) const { return canvas->Pixels()->Get(x, y); }
    int Painted() const  // how many pixels are red
    {
        int count = 0;
        // The comparison is exact, so half-transparent red does not count.
        for (int i = 0; i < 100; ++i) count += At(i % 10, i / 10) == Color::Red;
        return count;
    }

    const Ref<RenderTexture> canvas = New<RenderTexture>(10, 10, 0, RenderTextureFormat::ARGB32);
};

}

TEST_F(Brushes, StampsOnACanvasTurnAndErase)
{
    const Ref<Texture2D> picture = New<Texture2D>(4, 4, TextureFormat::RGBA32, false);
    std::vector<Color> pixels(16, Color::White);
    // One hole in the picture shows which way round a stamp lies, and leaves 15 of its 16 pixels
    // to paint.
    pixels[0] = Color::Clear;
    picture->SetPixels(pixels);
    const Ref<Material> brush = Brush("Hidden/UI/UIPainter", Color::Red);
    brush->SetTexture("_MainTex", picture.Get());

    RenderTexture::SetActive(canvas.Get());
    const auto stamp = [&](float left, float top, float degrees) {
        const Vector3 middle{left + 2, top + 2, 0};
        Immediate::PushMatrix();
        // Puts the origin at the upper left with y downwards, while At counts rows from below. A
        // stamp at top 2 thus fills rows 7 down to 4.
        Immediate::LoadPixelMatrix(0, 10, 10, 0);
        // Read from the right: the middle of the stamp goes to the origin, is turned there and
        // goes back. Without the two moves the stamp would swing around the corner of the canvas.
        Immediate::MultModel(Matrix4::Translate(middle) * Matrix4::Rotate(Quaternion::Euler(0, 0, degrees)) *
                             Matrix4::Translate(-middle));
        brush->SetPass(0);
        Immediate::Begin(Immediate::Quads);
        for (const Vector2 corner : {Vector2{0, 0}, Vector2{1, 0}, Vector2{1, 1}, Vector2{0, 1}}) {
            Immediate::TexCoord(corner.WithZ());
            Immediate::Vertex({left + corner.x * 4, top + corner.y * 4, 0});
        }
        Immediate::End();
        Immediate::PopMatrix();
    };
    stamp(1, 2, 0);
    EXPECT_EQ(Painted(), 15);
    EXPECT_EQ(At(1, 7), Color::Clear);  // the first pixel comes to the upper left
    EXPECT_EQ(At(4, 4), Color::Red);
    stamp(5, 2, 180);
    EXPECT_EQ(Painted(), 30);
    // The half turn has brought the hole from 5, 7 to the opposite corner.
    EXPECT_EQ(At(8, 4), Color::Clear);

    brush->SetFloat("_Alpha", 0.5f);
    stamp(-2, 7, 0);  // half beyond the edge
    EXPECT_NEAR(At(0, 0).a, 0.5f, 0.01f);
    EXPECT_FLOAT_EQ(At(0, 0).r, 1);

    brush->SetFloat("_Alpha", 1);
    brush->SetColor("_Color", Color::Clear);
    brush->SetInt("_BlendAlphaSrc", 0);
    stamp(1, 2, 0);
    // The first stamp is wiped out and the 15 pixels of the second remain.
    EXPECT_EQ(Painted(), 15);
    EXPECT_EQ(At(4, 4), Color::Clear);
}

TEST_F(Brushes, StampsOnAModelReachWhatFacesThem)
{
    const Ref<Material> brush = Brush("Hidden/UI/ModelPainter", Color::Red);
    // A copy, because its texture coordinates are changed below and the primitive is shared.
    const Ref<Mesh> square = New<Mesh>(*Mesh::Primitive(Primitive::Quad));
    Matrix4 placement = Matrix4::Placement({0, 0, 5}, {}, {2, 2, 2});
    // The box reaches from 0.2 to 0.8 in x and y. The square runs from -1 to 1 over 10 texels, so
    // texel 6 has its centre at 0.3 and texel 8 at 0.7: three by three are hit.
    brush->SetMatrix("_Matrix", Matrix4::Placement({0.5f, 0.5f, 5}, {}, {0.6f, 0.6f, 0.15f}).Inverse());
    brush->SetFloat("_NormalOffset", 0.8f);

    RenderTexture::SetActive(canvas.Get());
    const auto stamp = [&](int pass, Vector3 direction) {
        brush->SetVector("_Direction", {direction.x, direction.y, direction.z, 0});
        brush->SetPass(pass);
        Graphics::DrawMeshNow(square.Get(), placement);
        return Painted();
    };
    EXPECT_EQ(stamp(0, Vector3::Forward), 0);
    EXPECT_EQ(stamp(0, Vector3::Back), 9);
    EXPECT_EQ(At(6, 6), Color::Red);
    EXPECT_EQ(At(8, 8), Color::Red);

    std::vector<Vector4> uvs(square->uvs(0).begin(), square->uvs(0).end());
    // Whole numbers leave the fraction alone: 0.65 becomes 3.65 and still means texel 6.
    for (Vector4& uv : uvs) uv = uv + Vector4{3, -1, 0, 0};  // the texture repeats
    square->SetUvs(0, std::span<const Vector4>(uvs));
    // Pass 1 takes the nine painted texels away again.
    EXPECT_EQ(stamp(1, Vector3::Back), 0);
    EXPECT_EQ(stamp(0, Vector3::Back), 9);

    // The lambda holds placement by reference and draws with the new one. The whole square now
    // fits into the brush box, hence all 100 texels.
    placement = Matrix4::Placement({0.5f, 0.5f, 5}, {}, Vector3::One * 0.002f);  // like the finest parts of a face
    EXPECT_EQ(stamp(0, Vector3::Back), 100);
    DestroyNow(square.Get(), true);
}
