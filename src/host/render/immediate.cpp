/*
 * Builds a mesh from corners given one at a time and draws it at once. `Begin` empties the lists,
 * `Vertex` adds a corner with the current color and texture coordinate, and `End` turns the lists
 * into a mesh and hands it to the command executor. All of it works on one shared state, which
 * also holds the matrices, their stack and the material and pass from `Use`. `ToPixels` applies
 * the same matrices to a rectangle, and `PixelSpace` swaps them for the length of a scope.
 */
#include "host/render/immediate.h"

#include "host/render/drawing/command_executor.h"
#include "host/render/materials/shader.h"

namespace host
{

namespace
{

struct Matrices {
    Matrix4 model = Matrix4::Identity, projection;
    // While false, drawing uses the executor's own view and projection. It is saved with the
    // matrices, so `PopMatrix` can bring that back.
    bool hasProjection = false;
};

struct State {
    Matrices now;
    std::vector<Matrices> stack;
    Ref<Material> material, plain;
    int pass = 0;
    Ref<Mesh> mesh;
    Immediate::Shape shape = Immediate::Triangles;
    std::vector<Vector3> vertices, uvs;
    std::vector<Color> colors;
    std::vector<int> indices;
    Vector3 uv;
    host::Color color = host::Color::White;

    static State& Get()
    {
        static State& state = *new State;
        return state;
    }
};

Vector2 TargetSize()
{
    const RenderTexture* target = CommandExecutor::Get().state.targets.main();
    if (!target) target = &RenderTexture::display();
    return {static_cast<float>(target->width()), static_cast<float>(target->height())};
}

}

void Immediate::PushMatrix()
{
    State::Get().stack.push_back(State::Get().now);
}

void Immediate::PopMatrix()
{
    State& state = State::Get();
    // A pop without a push leaves the matrices as they are.
    if (state.stack.empty()) return;
    state.now = state.stack.back();
    state.stack.pop_back();
}

void Immediate::LoadPixelMatrix(float left, float right, float bottom, float top)
{
    LoadProjection(Matrix4::Orthographic(left, right, bottom, top, -1, 100));
    LoadIdentity();
}

void Immediate::LoadProjection(const Matrix4& projection)
{
    State::Get().now.projection = projection;
    State::Get().now.hasProjection = true;
}

void Immediate::SetModel(const Matrix4& model)
{
    State::Get().now.model = model;
}

void Immediate::MultModel(const Matrix4& model)
{
    // The new matrix goes on the right, so it acts on the corners before the model set earlier.
    State::Get().now.model = State::Get().now.model * model;
}

void Immediate::Begin(Shape shape)
{
    State& state = State::Get();
    state.shape = shape;
    // The current color and texture coordinate survive, so they may be set before `Begin` and
    // carry over to the next shape.
    state.vertices.clear(), state.uvs.clear(), state.colors.clear(), state.indices.clear();
}

void Immediate::Color(const host::Color& color)
{
    State::Get().color = color;
}

void Immediate::TexCoord(Vector3 uv)
{
    State::Get().uv = uv;
}

void Immediate::Vertex(Vector3 position)
{
    State& state = State::Get();
    state.vertices.push_back(position);
    state.uvs.push_back(state.uv);
    state.colors.push_back(state.color);
}

void Immediate::End()
{
    // Indexed by `Shape`, so the order must match that enum.
    static constexpr MeshTopology topologies[] = {MeshTopology::Lines, MeshTopology::LineStrip, MeshTopology::Triangles,
                                                  MeshTopology::Quads};
    State& state = State::Get();
    if (state.vertices.empty()) return;
    if (!state.mesh) {
        state.mesh = New<Mesh>();
        state.mesh->name = "Immediate";
    }
    // Corners are not shared: each gets its own index, in the order given.
    for (int i = 0; i < static_cast<int>(state.vertices.size()); ++i) state.indices.push_back(i);
    state.mesh->Clear();
    state.mesh->SetVertices(state.vertices);
    state.mesh->SetUvs(0, std::span<const Vector3>(state.uvs));
    state.mesh->SetColors(std::span<const host::Color>(state.colors));
    state.mesh->SetIndices(state.indices, topologies[state.shape]);

    CommandExecutor& executor = CommandExecutor::Get();
    const Matrix4 view = executor.state.view, projection = executor.state.projection;
    // A loaded projection replaces the camera's view as well, so the model matrix then leads
    // straight into its space. Both are put back after the draw, for what the executor draws next.
    if (state.now.hasProjection) executor.state.view = Matrix4::Identity, executor.state.projection = state.now.projection;
    executor.DrawMesh(
        {.mesh = state.mesh.Get(), .material = state.material.Get(), .pass = state.pass, .models = {&state.now.model, 1}});
    executor.state.view = view, executor.state.projection = projection;
}

Material* Immediate::material()
{
    return State::Get().material.Get();
}

int Immediate::pass()
{
    return State::Get().pass;
}

void Immediate::Use(host::Material& material, int pass)
{
    State::Get().material = &material;
    State::Get().pass = pass;
}

Material& Immediate::plainMaterial()
{
    Ref<host::Material>& plain = State::Get().plain;
    if (!plain) plain = New<host::Material>(Shader::Find("Unlit/Texture").Get());
    return *plain;
}

Rect Immediate::ToPixels(const Rect& area)
{
    const Vector2 size = TargetSize();
    const Matrices& now = State::Get().now;
    // Without a loaded projection, units are pixels from the top left of the target.
    const Matrix4 matrix =
        (now.hasProjection ? now.projection : Matrix4::Orthographic(0, size.x, size.y, 0, -1, 100)) * now.model;
    const Vector3 a = matrix.ProjectPoint({area.x, area.y, 0}), b = matrix.ProjectPoint({area.xMax(), area.yMax(), 0});
    const auto pixel = [](float clip, float side) { return (clip * 0.5f + 0.5f) * side; };
    // A projection may flip an axis, so the corners are sorted again. On a target 100 high with
    // the default matrix, y from 0 to 20 becomes clip 1 to 0.6, then 100 to 80, and comes out as
    // 80 to 100, counted from the bottom.
    return Rect::MinMax(pixel(std::fmin(a.x, b.x), size.x), pixel(std::fmin(a.y, b.y), size.y),
                        pixel(std::fmax(a.x, b.x), size.x), pixel(std::fmax(a.y, b.y), size.y));
}

PixelSpace::PixelSpace(RenderTexture& target) : target(&target)
{
    // The push has to precede the load, which overwrites both projection and model; the
    // destructor's pop restores them. Passing the height as bottom and 0 as top makes y grow
    // downwards.
    Immediate::PushMatrix();
    Immediate::LoadPixelMatrix(0, static_cast<float>(target.width()), static_cast<float>(target.height()), 0);
}

}
