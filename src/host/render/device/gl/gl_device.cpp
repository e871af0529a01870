/*
 * Carries out resolved draws, kernels, clears and copies with OpenGL. SetTargets only notes where
 * to draw, and BindTargets makes it so once a draw or clear needs it. Draw then finds the program,
 * sets view, look and model values and draws the mesh, while area draws, colour copies and kernels
 * with a program end in FillArea. Values reach the programs through `stream`, whose round tells
 * whether bytes sent earlier still serve. Members such as `state`, `viewport` and `bound` mirror
 * what OpenGL was last told, so changing OpenGL past them makes later draws skip needed calls.
 * EndFrame shows the display and closes the round.
 */
#include "host/render/device/gl/gl_device.h"

#include "host/device/picture_place.h"
#include "host/render/camera.h"
#include "host/render/device/gl/gl_mesh.h"
#include "host/render/device/pixel_programs.h"
#include "host/render/device_caps.h"
#include "host/render/emitter.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "host/ui/canvas.h"

#include <epoxy/gl.h>
#include <algorithm>
#include <cstring>

namespace host
{

namespace
{

constexpr size_t MaxModels = GlPrograms::MaxModels, MaxBones = GlPrograms::MaxBones;

/// As the block of that name in programs/common.glsl.
struct ViewValues {
    Matrix4 toView, toClip, worldToClip;
    Vector4 cameraPlace, targetSize, fullSize, clock;
    GlLights::Values lights;
    Vector4 sight, sightRight, sightUp, depths;
};

Vector4 SizeAndPixel(const Rect& area)
{
    return {area.width, area.height, 1 / area.width, 1 / area.height};
}

/// How a place in the picture and its depth lead back to the scene.
void AddSight(ViewValues& values, const Matrix4& viewer, const Matrix4& clip)
{
    // Dividing by the projection's scales undoes it. `sight` leads to the lower left corner at
    // distance 1 along the view, and `sightRight` and `sightUp` span the whole picture, so a place
    // (u, v) lies along sight + u * sightRight + v * sightUp.
    const Vector4 right = viewer.Column(0) * (1 / clip(0, 0)), up = viewer.Column(1) * (1 / clip(1, 1));
    values.sight = right * (clip(0, 2) - 1) + up * (clip(1, 2) - 1) - viewer.Column(2);
    values.sightRight = right * 2, values.sightUp = up * 2;
    // One over the distance is depth * x + y. With a near plane at 1 and a far one at 3, clip(2,
    // 2) is -2 and clip(2, 3) is -3, which gives x = -2/3 and y = 1: depth 0 leads to distance 1
    // and depth 1 to distance 3.
    values.depths = {2 / clip(2, 3), (clip(2, 2) - 1) / clip(2, 3), 0, 0};
}

/// Whether each pixel of the area shows one of the draw's picture, which is "_InputTexture" where it names none.
bool ShowsEachPixel(const ResolvedDraw& draw, const Rect& area)
{
    // The whole picture must be shown and the area must equal the copy's size exactly, starting at
    // 0, 0. An area moved by one pixel or scaled doesn't count, nor does a picture without a copy.
    static const PropertyId input = PropertyKey("_InputTexture").id;
    if (draw.source != Rect{0, 0, 1, 1}) return false;
    const Texture* const picture = draw.picture ? draw.picture : draw.values.TextureOf(input).Get();
    const GlTexture* const copy = picture ? GlTexture::Updated(*picture) : nullptr;
    return copy && area == Rect{0, 0, copy->size().x, copy->size().y};
}

// A view of the value's own bytes, not a copy, so the value must live until they are read. Its
// layout must match the block in the program.
template <class T>
std::span<const std::byte> BytesOf(const T& value)
{
    return std::as_bytes(std::span(&value, 1));
}

}

/// The beginning of the block "Object".
struct GlDevice::ObjectValues {
    // The four numbers after this fill one row of 16 bytes, so that both colours start on a row as
    // the block needs. The model matrices follow directly behind, so a field added here must be
    // added in the program too.
    Rect uvPart{0, 0, 1, 1};
    float fade = 1;
    uint32_t lamps = 0, isShaded = 1, isDry = 0;
    Color color = Color::White, glow = Color::Clear;

    /// Scripts pack linear colours and strengths into the renderer's numbers. Dyed furniture has the dye's strength in place of
    /// the glow's colour, and gets wet or snowy only where scripts say so.
    void Take(const Vector4& told, bool isDyed)
    {
        // Takes one of the whole number's bytes as 0 to 1. 65280 is 255 * 256, so place 1 gives 1
        // and places 0 and 2 give 0. A float holds three such bytes exactly.
        const auto byte = [](float packed, int place) {
            return static_cast<float>(Mathx::ToInt(packed) >> place * 8 & 255) / 255;
        };
        const auto unpacked = [&](float packed) { return Color(byte(packed, 0), byte(packed, 1), byte(packed, 2)).Gamma(); };
        // Without a packed colour the renderer stays white, unless it is dyed: then `told.z`
        // blends from white to the dye, even where the dye is black.
        if (told.y > 0 || isDyed) color = Color::Lerp(Color::White, unpacked(told.y), isDyed ? told.z : 1);
        isDry = isDyed && byte(told.w, 1) == 0;
        // The lowest byte is the strength, from 0 to 5: 51 gives 51 / 255 * 5 = 1. Where no glow
        // colour is told, or `told.z` is a dye's strength, the glow is white.
        glow = (told.z > 0 && !isDyed ? unpacked(told.z) : Color::White) * (byte(told.w, 0) * 5);
    }
};

GlDevice::GlDevice(std::unique_ptr<GlContext> given) : context(std::move(given))
{
    stream.Begin();
    glEnable(GL_DEPTH_TEST);
    glFrontFace(GL_CW);
    // There is no earlier state to compare with yet, so this one starts the record that UseState
    // keeps up.
    state.Apply(nullptr);
    emitted = New<Mesh>();
    emitted->name = "Emitted";
    quad = New<Mesh>();
    quad->name = "Picture";
    // From 0 to 1 on both axes, so the same numbers serve as places and as picture coordinates.
    // FillArea stretches them over the viewport.
    const Vector3 corners[] = {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}};
    const int triangles[] = {0, 1, 2, 0, 2, 3};
    quad->SetVertices(corners);
    quad->SetUvs(0, std::span<const Vector3>(corners));
    quad->SetTriangles(triangles);
}

GlDevice::~GlDevice()
{
    // Another device may already be in use, and that one must stay. The stream ends here in the
    // body because `context` is a member and is still alive until the body is done.
    if (&RenderDevice::current() == this) RenderDevice::Use(nullptr);
    stream.End();
}

void GlDevice::FillCaps() const
{
    const auto text = [](GLenum what) { return reinterpret_cast<const char*>(glGetString(what)); };
    const auto number = [](GLenum what) {
        GLint value = 0;
        glGetIntegerv(what, &value);
        return static_cast<int>(value);
    };
    DeviceCaps& caps = DeviceCaps::current();
    caps.deviceName = text(GL_RENDERER);
    caps.vendor = text(GL_VENDOR);
    caps.maxTextureSize = number(GL_MAX_TEXTURE_SIZE);
    caps.maxRenderTargets = std::min(number(GL_MAX_DRAW_BUFFERS), TargetBinding::MaxColors);
    caps.maxSamples = number(GL_MAX_SAMPLES);
    caps.textureOriginAtTop = caps.reversedDepth = false;
}

// ---- targets

void GlDevice::SetTargets(const TargetBinding& wanted)
{
    // Nothing is bound here. A caller may set targets, draw nothing and set the former ones again
    // without any OpenGL call for binding.
    if (targets == wanted) return;
    targets = wanted;
    isViewSet = false;  // the same view may be drawn with other values of all shaders
    areTargetsBound = false;
}

bool GlDevice::BindTargets()
{
    // The notes are made on each call, even while the targets are still bound, since every draw or
    // clear changes the pictures again.
    for (int i = 0; i < targets.colorCount; ++i) {
        RenderTexture* const texture = targets.colors[i].texture.Get();
        GlTexture* const copy = texture ? GlTexture::Updated(*texture) : nullptr;
        if (!copy) continue;
        copy->NoteDrawn();
        texture->NoteDrawn();
    }
    if (RenderTexture* const depth = targets.depth.texture.Get(); depth && IsDepth(depth->format())) {
        if (GlTexture* const copy = GlTexture::Updated(*depth)) copy->NoteDrawn();
        depth->NoteDrawn();
    }
    // A failed bind leaves `areTargetsBound` false, so the next draw tries again. Callers give up
    // their draw on false.
    if (!areTargetsBound && !frameBuffers.Bind(targets)) return false;
    areTargetsBound = true;
    SetViewport(targets.viewport);
    return true;
}

void GlDevice::SetViewport(const Rect& wanted)
{
    // The wanted area counts the texture's pixels, but its copy may have another size: at a scale
    // of 0.5, 1920 by 1080 becomes 960 by 540. The view's block holds this size, so a new viewport
    // makes UseView send it again.
    const GlTexture* const main = targets.main() ? GlTexture::Updated(*targets.main()) : nullptr;
    const Vector2 scale = main ? main->scale() : Vector2::One;
    const Rect area{wanted.x * scale.x, wanted.y * scale.y, wanted.width * scale.x, wanted.height * scale.y};
    if (viewport == area) return;
    viewport = area;
    glViewport(Mathx::RoundToInt(area.x), Mathx::RoundToInt(area.y), std::max(Mathx::RoundToInt(area.width), 0),
               std::max(Mathx::RoundToInt(area.height), 0));
    isViewSet = false;
}

void GlDevice::UseState(const GlState& wanted)
{
    // The new state is applied against the last one, so every change of these settings must come
    // through here or `state` no longer tells the truth.
    wanted.Apply(&state);
    state = wanted;
}

/// A mirrored model's triangles are turned round, as all are by a mirroring view.
void GlDevice::UseFrontOf(const Matrix4& model)
{
    // A mirrored model under an inverting view is turned twice and needs nothing, and neither does
    // a look that culls no side. Otherwise sides 1 and 2 change places. The look's own state must
    // be in use before this.
    if (!state.cull || (model.Determinant() < 0) == Graphics::invertCulling) return;
    GlState turned = state;
    turned.cull = state.cull == 1 ? 2 : 1;
    UseState(turned);
}

/// Clearing heeds the masks of what was drawn last.
void GlDevice::ResetMasks()
{
    // 15 opens all four colour channels and 255 all stencil bits. Without this, a clear after a
    // draw that writes no depth would leave the old depth.
    GlState open = state;
    open.colorMask = 15, open.writesDepth = 1, open.stencilWriteMask = 255;
    UseState(open);
}

void GlDevice::Clear(const ClearDesc& clear)
{
    if (!BindTargets()) return;
    ResetMasks();
    const Rect& area = targets.viewport;
    const RenderTexture& main = *targets.main();
    const bool isWhole = area.x <= 0 && area.y <= 0 && area.xMax() >= static_cast<float>(main.width()) &&
                         area.yMax() >= static_cast<float>(main.height());
    // glClear doesn't heed the viewport, so a part needs the scissor. It takes the scaled
    // `viewport`, while the test above compares the unscaled area with the texture's own size.
    if (!isWhole) {
        glEnable(GL_SCISSOR_TEST);
        glScissor(Mathx::RoundToInt(viewport.x), Mathx::RoundToInt(viewport.y), Mathx::RoundToInt(viewport.width),
                  Mathx::RoundToInt(viewport.height));
    }
    glClearColor(clear.background.r, clear.background.g, clear.background.b, clear.background.a);
    glClear((clear.color ? GL_COLOR_BUFFER_BIT : 0u) | (clear.depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0u));
    if (!isWhole) glDisable(GL_SCISSOR_TEST);
}

// ---- what a program sees

void GlDevice::BindValues(uint32_t block, const GlStream::Place& place, size_t size)
{
    glBindBufferRange(GL_UNIFORM_BUFFER, block, place.buffer, static_cast<GLintptr>(place.offset), static_cast<GLsizeiptr>(size));
}

/// What a program would read there is undefined: it sees black.
bool GlDevice::IsDrawnInto(const Texture& texture) const
{
    // Only level 0 counts, so a pass may fill a smaller level of a texture while it reads from the
    // same texture.
    const auto colors = std::span(targets.colors).first(static_cast<size_t>(targets.colorCount));
    return std::ranges::any_of(colors, [&](const TargetPart& part) { return part.texture.Get() == &texture && !part.mip; });
}

void GlDevice::UseLook(GlLook& look, const Object* camera)
{
    const uint32_t round = stream.round();
    look.usedIn = round;
    if (std::exchange(program, look.program) != program) glUseProgram(program->name);
    if (!look.values.empty()) {
        // The look's values are sent once a round. Later draws with the same look bind the same
        // place again.
        if (std::exchange(look.round, round) != round) look.place = stream.Add(look.values);
        BindValues(GlProgram::ValuesBlock, look.place, look.values.size());
    }
    int unit = 0;
    for (const Ref<Texture>& picture : look.pictures) {
        // A picture that was never set reads as white. One that is being drawn into, or has no
        // copy, reads as black.
        const Texture* texture = picture.Get();
        if (!texture) texture = Texture2D::white().Get();
        GlTexture* copy = IsDrawnInto(*texture) ? nullptr : GlTexture::Updated(*texture);
        if (!copy) copy = GlTexture::Updated(*(texture = Texture2D::black().Get()));
        // Binding is skipped only if the unit already has this copy and the copy is ready for the
        // texture as it is now. `bound` is updated in either case, so it stays true to the unit.
        if (std::exchange(bound[unit], copy->number()) != copy->number() || !copy->IsReadyFor(*texture))
            copy->Bind(unit, *texture);
        // The unit numbered `WorkUnit` and those after it get no pictures here, so a look with
        // more pictures loses the rest.
        if (++unit == GlTexture::WorkUnit) break;
    }
    UseState(look.state);
    UseScene();
    if (program->readsMotion && camera) motionCamera = camera->Id(), motionRound = round;
}

void GlDevice::UseView(const Matrix4& view, const Matrix4& clip, const Object* camera, bool isOverArea)
{
    // Comparing bytes is enough: a zero with another sign at worst sends the same view once more.
    // SetTargets, a new viewport and the frame's end clear `isViewSet`, because the block also
    // holds sizes, time and lights.
    if (isViewSet && isOverArea == isViewOverArea && std::memcmp(&view, &viewMatrix, sizeof view) == 0 &&
        std::memcmp(&clip, &projection, sizeof clip) == 0) {
        return;
    }
    isViewSet = true;
    isViewOverArea = isOverArea;
    viewMatrix = view, projection = clip;
    const Matrix4 viewer = view.Inverse();
    const Vector3 place = viewer.position();
    // Below this, a float's steps are at most 1/128 of a second.
    constexpr double Day = 86400;  // a float tells no longer times apart from frame to frame
    // An area's draw gets the identity for world to clip, because FillArea's model matrix already
    // leads to clip space.
    ViewValues values{view,
                      clip,
                      isOverArea ? Matrix4::Identity : clip * view,
                      {place.x, place.y, place.z, 1},
                      SizeAndPixel(viewport),
                      SizeAndPixel(targets.viewport),
                      {static_cast<float>(std::fmod(Time::time, Day)), Time::deltaTime, 0, 0},
                      lights.Choose(dynamic_cast<const Camera*>(camera), place)};
    AddSight(values, viewer, clip);
    BindValues(GlProgram::ViewBlock, stream.Add(BytesOf(values)), sizeof values);
}

/// What all shaders see. It is told anew when it has changed.
void GlDevice::UseScene()
{
    const PropertyValues& globals = ShaderGlobals::values();
    const uint32_t round = stream.round();
    // The version is the cheap test. If it has changed, the bytes are written and compared, since
    // a changed global may be one that no program reads. A new round always sends them again.
    if (sceneVersion == globals.version() && sceneRound == round) return;
    sceneVersion = globals.version();
    // Kept for good, so its memory serves the next call and nothing is destroyed at exit.
    static auto& now = *new std::vector<std::byte>;
    now.assign(static_cast<size_t>(programs.sceneSize()), {});
    ShaderValues places;
    places.places[ShaderValues::OfAll] = &globals;
    for (const GlProgram::Value& value : programs.sceneValues()) value.Write(now, places);
    if (sceneRound == round && std::memcmp(now.data(), scene.data(), now.size()) == 0) return;  // == takes each byte by itself
    scene.swap(now);
    sceneRound = round;
    BindValues(GlProgram::SceneBlock, stream.Add(scene), scene.size());
}

void GlDevice::UseModels(std::span<const Matrix4> models, const ObjectValues& values)
{
    const GlStream::Place place = stream.Add(BytesOf(values), std::as_bytes(models));
    // The range covers the block's full size even when fewer models were sent, because OpenGL
    // wants a range at least as large as the block. The program reads only as many as are drawn.
    BindValues(GlProgram::ObjectBlock, place, sizeof values + MaxModels * sizeof(Matrix4));
}

/// What each of the models has of its own, from the draw's model `first` on.
void GlDevice::UseInstances(const ShaderValues& values, size_t first)
{
    if (program->instanceValues.empty()) return;
    static auto& now = *new std::vector<std::byte>;
    now.assign(static_cast<size_t>(program->instancesSize), {});
    // `first` keeps the values in step with the batch: the second batch starts at model MaxModels,
    // not at 0 again.
    for (const GlProgram::Value& value : program->instanceValues) value.Write(now, values, first);
    BindValues(GlProgram::InstancesBlock, stream.Add(now), now.size());
}

/// Each skin is posed once a frame.
void GlDevice::UseBones(const SkinnedMeshRenderer& skin)
{
    Pose& pose = poses[skin.Id()];
    const uint32_t before = std::exchange(pose.round, stream.round());
    if (before != stream.round()) {
        const Mesh& mesh = *skin.sharedMesh;
        static auto& rows = *new std::vector<Vector4>;
        rows.clear();
        // Bones without a bind pose and those past MaxBones are left out.
        const size_t count = std::min({skin.bones.size(), mesh.bindPoses.size(), MaxBones});
        for (size_t i = 0; i < count; ++i) {
            const Transform* bone = skin.bones[i].Get();
            // A missing bone follows the renderer itself, which keeps its vertices with the model.
            Matrix4 matrix = (bone ? bone : &skin.transform())->localToWorld();
            if (skin.useSelfScale) matrix = matrix * Matrix4::Scale(skin.selfScale(static_cast<int>(i)));
            // Read from the right: the bind pose leads a vertex to the bone's space, then the
            // bone's own scale applies, then the bone's place in the world.
            matrix = matrix * mesh.bindPoses[i];
            // The fourth row of such a matrix is 0, 0, 0, 1, so three rows are enough.
            rows.insert(rows.end(), {matrix.Row(0), matrix.Row(1), matrix.Row(2)});
        }
        const GlStream::Place last = std::exchange(pose.place, stream.Add(std::as_bytes(std::span(rows))));
        // The former pose counts only if it is from the round just before. A skin posed in rounds
        // 7 and 8 moves between them; one posed in 5 and 8 gets its new pose for both and shows no
        // motion.
        pose.last = before && before + 1 == stream.round() ? last : pose.place;
    }
    constexpr size_t size = 3 * MaxBones * sizeof(Vector4);
    BindValues(GlProgram::BonesBlock, pose.place, size);
    if (program->hasLastBones) BindValues(GlProgram::LastBonesBlock, pose.last, size);
}

bool GlDevice::ShowsMotion(const Object& camera) const
{
    // The frame before still counts, so the answer holds before this frame's first draw that reads
    // motion.
    return camera.Id() == motionCamera && motionRound + 1 >= stream.round();
}

// ---- draws

/// `Fade` of common.glsl. The game fades scenery by a keyword and a number of fifteenths; people have these in their materials.
static float FadeOf(const ResolvedDraw& draw, const Renderer* renderer)
{
    constexpr std::string_view Fades = "_ALPHATEST_FADE_ON";
    const Keywords* const keywords = draw.values.rendererKeywords;
    if (keywords && !keywords->ids().empty() && keywords->Has(Fades)) {
        const Vector4& params = renderer->worldTransformParams;
        // 12 gives 0.8, or -0.8 if z is above 0. Both are below 1, so Draw takes the fading form;
        // 15 gives 1 and the plain form, but -1 still fades.
        return params.z > 0 ? -params.x / 15 : params.x / 15;
    }
    static const PropertyId level = PropertyKey("_LODFade").id;
    const Vector4* const own = draw.material->FindVector(level);
    return own && draw.material->IsKeywordEnabled(Fades) ? own->x / 15 : 1;
}

void GlDevice::Draw(const ResolvedDraw& draw, const DrawOrigin& origin)
{
    if (PixelPrograms::Draw(draw, origin, targets)) return;
    if (!draw.mesh && !draw.isFull) return DrawEmitted(draw, origin);
    if (!BindTargets()) return;

    const GlFamily* family = programs.Find(*draw.values.shader, draw.pass, draw.isFull);
    if (!family) return;
    const auto* const renderer = dynamic_cast<const Renderer*>(origin.renderer);
    const auto* skin =
        draw.mesh && !draw.mesh->boneWeights.empty() ? dynamic_cast<const SkinnedMeshRenderer*>(renderer) : nullptr;
    if (skin && (skin->bones.empty() || draw.mesh->bindPoses.empty())) skin = nullptr;  // it can't be posed
    const float fade = FadeOf(draw, renderer);
    // This must come before UseView, which sends the viewport's size, and before ShowsEachPixel,
    // which compares it.
    if (draw.isFull) SetViewport(draw.area);
    UseView(draw.view, draw.projection, origin.camera, draw.isFull);
    const uint32_t lamps = family->takesLamps ? lights.LampsOn(renderer) : 0;
    const auto where = [](bool isSo, GlForm form) { return isSo ? form : GlForm::Mesh; };
    const GlForm form = where(skin, GlForm::Skin) | where(fade < 1, GlForm::Fading) | where(lamps, GlForm::Lamplit) |
                        where(draw.isFull && ShowsEachPixel(draw, viewport), GlForm::EachPixel);
    // UseLook sets `program` and the look's state. UseFrontOf, the mesh and the values below build
    // on both, so they come after it.
    UseLook(looks.Find(*family, form, draw.values, draw.material->renderQueue()), origin.camera);
    if (draw.isFull) return FillArea(draw.source);
    // One cull state serves all models of the draw, and the first decides it.
    if (!draw.models.empty()) UseFrontOf(draw.models.front());
    ObjectValues values{.fade = fade, .lamps = lamps, .isShaded = draw.receivesShadows};
    if (renderer && renderer->lightmapIndex >= 0) {
        const Vector4& place = renderer->lightmapScaleOffset;
        // The renderer keeps scale before offset, while the block wants the offset first.
        values.uvPart = {place.z, place.w, place.x, place.y};
    }
    const bool isFurniture = renderer && draw.values.Keyword("_HOME_DYE");
    if (isFurniture || (renderer && !(renderer->perDrawReserved == Vector4())))
        values.Take(renderer->perDrawReserved, isFurniture);
    const GlMesh& mesh = skin ? GlMesh::Updated(*skin, stream) : GlMesh::Updated(*draw.mesh, stream, program->readsOutwards);
    mesh.Bind();
    if (skin) UseBones(*skin);
    // The block holds MaxModels matrices, so more models take several draws: MaxModels + 1 make
    // two, the second with one model. A skin is drawn once, as its bones already lead to the
    // world.
    for (size_t i = 0, count = skin ? 1 : draw.models.size(); i < count; i += MaxModels) {
        const auto models = draw.models.subspan(i, std::min(MaxModels, count - i));
        UseModels(models, values);
        UseInstances(draw.values, i);
        mesh.Draw(draw.subMesh, static_cast<int>(models.size()));
    }
}

/// Draws that part of a picture over the whole viewport.
void GlDevice::FillArea(const Rect& source)
{
    // Corner (0, 0) goes to (-1, -1) and (1, 1) to (1, 1), the whole of clip space.
    const Matrix4 toClip = Matrix4::Translate({-1, -1, 0}) * Matrix4::Scale({2, 2, 1});
    UseModels({&toClip, 1}, {.uvPart = source});
    GlState over = state;
    over.depthTest = GlState::Always;
    // The picture covers everything, so the look's own test is dropped. Depth is written only if
    // the look had no real test, or it would overwrite depths that the test was meant to keep.
    over.writesDepth = state.writesDepth && state.depthTest == GlState::Always;
    UseState(over);
    const GlMesh& mesh = GlMesh::Updated(*quad, stream);
    mesh.Bind();
    mesh.Draw(0, 1);
}

/// A renderer without a mesh makes one for this view.
void GlDevice::DrawEmitted(const ResolvedDraw& draw, const DrawOrigin& origin)
{
    const auto* emitter = dynamic_cast<const Emitter*>(origin.renderer);
    if (!emitter) return;
    emittedShape.Clear();
    emitter->Emit(draw.view, draw.projection, emittedShape);
    if (emittedShape.count() == 0) return;
    emittedShape.FillMesh(*emitted, TexCoord1 | Normal);
    ResolvedDraw shown = draw;
    // With a mesh set, Draw goes past the branch that led here, so it can't come back a second
    // time. The model is the identity, so the emitted places are used as they are.
    shown.mesh = emitted.Get();
    shown.subMesh = 0;
    shown.models = {&Matrix4::Identity, 1};
    Draw(shown, origin);
}

/// OpenGL 3.3 has no kernels. Programs stand for some. Any other that would change a picture hands it on as it is.
void GlDevice::Dispatch(const ResolvedDispatch& dispatch)
{
    if (PixelPrograms::Dispatch(dispatch) || DrawKernel(dispatch)) return;
    static const PropertyKey input("_InputTexture"), output("_OutputTexture");
    const Ref<Texture> from = dispatch.values.TextureOf(input);
    const Ref<RenderTexture> to = dispatch.values.TextureOf(output).As<RenderTexture>();
    // A picture can't be read and filled at once, so handing it to itself does nothing.
    if (!from || !to || from == to || !to->Create()) return;
    const auto whole = [](const Texture& texture) {
        return Rect{0, 0, static_cast<float>(texture.width()), static_cast<float>(texture.height())};
    };
    Copy({from.Get(), {to}, whole(*from), whole(*to)});
}

bool GlDevice::DrawKernel(const ResolvedDispatch& dispatch)
{
    const GlFamily* const family = programs.Find(*dispatch.shader, dispatch.kernel);
    if (!family) return false;
    const Ref<RenderTexture> picture = dispatch.values.TextureOf(family->fills).As<RenderTexture>();
    // True although nothing is drawn: the kernel has a program, so Dispatch must not fall back to
    // copying the input.
    if (!picture || !picture->Create()) return true;
    const TargetBinding before = targets;
    TargetBinding wanted;
    wanted.colors[0] = {picture};
    wanted.colorCount = 1;
    wanted.viewport = {0, 0, static_cast<float>(picture->width()), static_cast<float>(picture->height())};
    SetTargets(wanted);
    if (BindTargets()) {
        UseLook(looks.Find(*family, GlForm::Mesh, dispatch.values, 0), dispatch.camera);
        // BindTargets has set the viewport by now, and this sends its size. The targets noted
        // before are set again below even if binding failed.
        UseView(dispatch.view, dispatch.projection, dispatch.camera, true);
        FillArea({0, 0, 1, 1});
    }
    SetTargets(before);
    return true;
}

void GlDevice::Copy(const CopyDesc& copy)
{
    // Depth goes straight from copy to copy, without a program. A source without depth leaves the
    // target as it is.
    if (IsDepth(copy.to.texture->format())) {
        const GlTexture* const from = GlTexture::Updated(*copy.from);
        if (from && from->depth()) GlTexture::Updated(*copy.to.texture)->CopyDepth(*from, copy.source);
        return;
    }
    static const Ref<Material> plain = New<Material>(Shader::Find("Hidden/PostProcessing/Copy").Get());
    const TargetBinding before = targets;
    TargetBinding wanted;
    wanted.colors[0] = copy.to;
    wanted.colorCount = 1;
    wanted.viewport = copy.target;
    SetTargets(wanted);
    // The source is told in pixels but drawn by fractions: 256 of a width of 1024 becomes 0.25.
    const float width = static_cast<float>(copy.from->width()), height = static_cast<float>(copy.from->height());
    PropertyValues picture;
    picture.SetTexture("_InputTexture", const_cast<Texture*>(copy.from));
    // Standing in for the values of all shaders, it keeps them from changing a plain copy.
    static const PropertyValues none;
    ResolvedDraw draw{
        .material = plain.Get(),
        .isFull = true,
        .area = copy.target,
        .picture = copy.from,
        .source = {copy.source.x / width, copy.source.y / height, copy.source.width / width, copy.source.height / height}};
    // The draw only points to these local values, so it must be done before this method returns.
    draw.values.places[ShaderValues::OfSlot] = &picture;
    draw.values.places[ShaderValues::OfMaterial] = plain.Get();
    draw.values.places[ShaderValues::OfAll] = &none;
    draw.values.shader = plain->shader().Get();
    Draw(draw, {});
    SetTargets(before);
}

void GlDevice::Fetch(const RenderTexture& target, PixelImage& pixels)
{
    // Takes only a copy that is already there and leaves `pixels` alone otherwise, whereas
    // FetchLater asks for an updated one.
    if (auto* const copy = static_cast<GlTexture*>(target.onDevice.copy.get())) copy->Fetch(pixels);
}

std::function<PixelImage()> GlDevice::FetchLater(const RenderTexture& target)
{
    GlTexture* const copy = GlTexture::Updated(target);
    return copy ? copy->FetchLater() : RenderDevice::FetchLater(target);
}

// ---- the frame's end

void GlDevice::EndFrame()
{
    // The display is shown before the round ends. The looks are then told the stream's round as it
    // stands after its EndFrame.
    if (context->hasWindow()) Present();
    stream.EndFrame();
    looks.EndRound(stream.round());
    frameBuffers.EndFrame();
    // Ended skins leave their poses behind, so the map is emptied when large. The living ones are
    // posed anew and show no motion for one frame.
    if (poses.size() > 1000) poses.clear();
    // Present binds other frame buffers and the view's bytes belong to the ended round, so the
    // next draw must set both again.
    areTargetsBound = isViewSet = false;
}

void GlDevice::Present()
{
    TargetBinding display;
    display.colors[0] = {&RenderTexture::display()};
    display.colorCount = 1;
    if (!frameBuffers.Bind(display)) return;
    int width = 0, height = 0;
    context->GetSize(width, height);
    const RenderTexture& picture = RenderTexture::display();
    const Rect place = PictureOnWindow({static_cast<float>(picture.width()), static_cast<float>(picture.height())},
                                       {static_cast<float>(width), static_cast<float>(height)});
    const int left = Mathx::RoundToInt(place.x), bottom = Mathx::RoundToInt(place.y);
    // Only the drawing side moves to the window. The display stays bound for reading, as the blit
    // needs.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // The blit doesn't touch the borders, so they are blackened first, with open masks. With
    // `bottom` at 60 in a window 1200 high, the picture fills rows 60 to 1140.
    if (left > 0 || bottom > 0) {
        ResetMasks();
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    glBlitFramebuffer(0, 0, picture.width(), picture.height(), left, bottom, width - left, height - bottom, GL_COLOR_BUFFER_BIT,
                      GL_LINEAR);
    context->SwapBuffers();
}

}
