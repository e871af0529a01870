/*
 * Renders frames of a small scene and describes them as text that a test can compare. `Frame`
 * clears the notes and steps the frame loop; the device then receives targets, clears, draws and
 * dispatches, adds a line for each draw or dispatch and remembers which textures were written. A
 * render texture that is read before that is listed separately. The fixture supplies the shaders,
 * settings and camera that such a frame needs.
 */
#pragma once

#include "core/text.h"
#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device/recording_device.h"
#include "host/render/device_caps.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "render/quality/quality_manager.h"
#include "render/quality/shader_quality.h"
#include "resources/pack/bundle_builder.h"
#include "support/clean_log.h"
#include "support/loaded_content.h"
#include "support/own_process.h"
#include "support/scoped_manager.h"

#include <set>

/// Notes each draw and dispatch of a frame in a line, and which targets were read before anything had written them.
class TracingDevice : public host::RecordingDevice
{
public:
    std::vector<std::string> lines;  // "Bloom 0: source > target 32x16" and "kernel 4x2"
    std::vector<std::string> unwrittenInputs;

    // Forgets the written textures too, so a render texture that carries its picture over from the
    // frame before counts as unwritten.
    void Begin()
    {
        lines.clear(), unwrittenInputs.clear(), written.clear();
        Forget();
    }
    void SetTargets(const host::TargetBinding& wanted) override
    {
        // Kept because `Clear` and `Draw` aren't told the targets, but need them for the lines and
        // the written set.
        bound = wanted;
        RecordingDevice::SetTargets(wanted);
    }
    void Clear(const host::ClearDesc& clear) override
    {
        // A clear counts as writing, so a target that was cleared and then read isn't reported.
        NoteWritten();
        RecordingDevice::Clear(clear);
    }
    void Copy(const host::CopyDesc& copy) override { written.insert(copy.to.texture.Id()); }
    void Draw(const host::ResolvedDraw& draw, const host::DrawOrigin& origin) override
    {
        // A draw with a mesh but no renderer gets its source from the shader value
        // `_InputTexture`. Any other draw is noted with its own picture, which may be null and
        // then leaves the source empty in the line.
        const host::Texture* input = draw.mesh && !origin.renderer ? draw.values.TextureOf("_InputTexture").Get() : draw.picture;
        // The read is checked before the targets are marked. The other way round, a draw that
        // reads its own unwritten target would go unnoticed.
        NoteRead(input);
        NoteWritten();
        const std::string& shader = draw.values.shader->name;
        // Only the part after the last slash is kept: "A/B/Bloom" becomes "Bloom". Without a slash
        // `rfind` gives `npos`, and adding 1 wraps to 0, so the whole name stays.
        lines.push_back(Draxen::Format("{0} {1}: {2} > {3} {4}x{5}", shader.substr(shader.rfind('/') + 1), draw.pass,
                                       input ? input->name : "", bound.main()->name, bound.main()->width(),
                                       bound.main()->height()));
        RecordingDevice::Draw(draw, origin);
    }
    void Dispatch(const host::ResolvedDispatch& dispatch) override
    {
        NoteRead(dispatch.values.places[0]->GetTexture("_InputTexture").Get());
        // Outputs are known by these names alone. A kernel that writes under another name needs it
        // added here, or a later read of that texture is reported as unwritten.
        for (const char* output :
             {"_OutputTexture", "_OutputNearTexture", "_OutputFarTexture", "_OutputCoCTexture", "_OutputFarCoCTexture"})
            written.insert(dispatch.values.TextureOf(output).Id());
        lines.push_back(Draxen::Format("{0} {1}x{2}", dispatch.shader->kernels[dispatch.kernel].name, dispatch.groups[0],
                                       dispatch.groups[1]));
    }

private:
    void NoteRead(const host::Texture* input)
    {
        // Only render textures can be unwritten. The cast gives null for other textures and for a
        // missing input, so both are passed over.
        if (dynamic_cast<const host::RenderTexture*>(input) && !written.contains(input->Id()))
            unwrittenInputs.push_back(input->name);
    }
    void NoteWritten()
    {
        for (int i = 0; i < bound.colorCount; ++i) written.insert(bound.colors[i].texture.Id());
        written.insert(bound.depth.texture.Id());
    }

    host::TargetBinding bound;
    std::set<int32_t> written;
};

/// A main camera on a screen of 64 x 32, the built-in shaders behind a resources manager, and default quality settings.
/// Use it through `TEST_ALONE`: rendering keeps much in statics.
class RenderTest : public testing::Test
{
protected:
    using Lines = std::vector<std::string>;
    static constexpr float FRAME = 0.1f;

    // The members already exist here, so the camera is in place for the first frame. The bundle is
    // built before the shader map is read, and `Resize` comes last because it renders a frame,
    // which needs the device, the settings and the tag.
    RenderTest()
    {
        const std::string noSources = content.run.folder.path + "/sources";
        std::filesystem::create_directories(noSources);
        Draxen::Pack::BundleBuilder::Build(noSources, Draxen::Load::LoadUtils::FileBundleRootPath);
        content.res->InitShaderMap();
        content.res->SetShaderQuality(host::Make<Draxen::Quality::ShaderQuality>(3, 3, 3, 3, 3).Get());
        quality->current = host::Make<Draxen::Quality::CustomDetailQuality>();
        camera->gameObject().tag = "MainCamera";
        device.level = host::RecordingDevice::Level::Values;
        host::RenderDevice::Use(&device);
        Resize(64, 32);
    }
    // This body runs before the members are destroyed, so the device is no longer in use when it
    // goes.
    ~RenderTest() override { host::RenderDevice::Use(nullptr); }

    void Resize(int width, int height)
    {
        host::ScreenInfo::SetResolution(width, height, true);
        Frame();
    }
    // The result refers to the device's own list, which the next `Frame` or `Resize` overwrites.
    // Copy it to compare two frames.
    const Lines& Frame()
    {
        device.Begin();
        host::FrameLoop::Step(FRAME);
        return device.lines;
    }
    Lines LinesWith(std::string_view part) const
    {
        Lines found;
        std::ranges::copy_if(device.lines, std::back_inserter(found),
                             [&](const std::string& line) { return line.find(part) != line.npos; });
        return found;
    }
    // Takes the first matching draw of the last frame. `at` throws when there is none, which fails
    // the test.
    host::RecordedValues ValuesOf(std::string_view shader) const { return device.Draws({.shader = shader}).at(0).values; }
    Lines BuffersAt(host::CameraEvent event) const
    {
        Lines names;
        for (const auto& buffer : camera->CommandBuffers(event)) names.push_back(buffer->name);
        return names;
    }

    // Each cube gets a new material, so a test can change one without touching the others.
    static host::Ref<host::Renderer> Cube(host::Vector3 position, std::string_view name = "cube")
    {
        const auto cube = host::GameObject::CreatePrimitive(host::Primitive::Cube);
        cube->name = name;
        cube->transform().SetPosition(position);
        const auto renderer = cube->GetComponent<host::Renderer>();
        renderer->SetSharedMaterial(host::New<host::Material>(host::Shader::Find("Standard").Get()).Get());
        return renderer;
    }
    /// An asset by its path, as the client asks for it.
    static void Write(std::string path, const std::string& asset)
    {
        for (char& c : path) c = static_cast<char>(std::tolower(c));
        LoadedContent::Write(path, asset);
    }
    static void WriteTexture(std::string_view path) { Write(std::string(path), R"("type": "Host.Texture2D")"); }

    // Declared first, so it outlives the other members and is still there while they are torn
    // down.
    CleanLog log;
    LoadedContent content;
    ScopedManager<Draxen::Quality::QualityManager> quality{Draxen::AppFacade::qualityManager};
    TracingDevice device;
    host::Ref<host::Camera> camera = host::GameObject::Create("camera")->AddComponent<host::Camera>();
};
