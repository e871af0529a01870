/*
 * A device that needs no graphics hardware: it counts what is asked of it, paints on the processor
 * what it can, and keeps a log. SetTargets comes first, as Clear and Draw work on the targets it
 * stored. Counting and painting happen at every level; from Level::Draws on there are lines of
 * text and a DrawRecord for each draw, and Level::Values adds copies of the shader values.
 * EndFrame closes a frame and drops the oldest ones, while Dump and Draws read those that are
 * left.
 */
#include "host/render/device/recording_device.h"

#include "host/render/camera.h"
#include "host/render/device/pixel_programs.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/materials/property_values_each.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"

#include <algorithm>
#include <cstdio>
#include <deque>
#include <unordered_map>
#include <unordered_set>

namespace host
{

// ---- text of the log

namespace
{

/// Names that stay valid when their objects have ended.
std::string_view Kept(std::string_view text)
{
    // The strings of an unordered_set stay where they are when it grows, so views of them hold for
    // good. It grows with the number of different names, not of draws.
    static auto& texts = *new std::unordered_set<std::string>;
    return text.empty() ? std::string_view() : std::string_view(*texts.emplace(text).first);
}

std::string_view NameOf(const Object* object)
{
    return object ? std::string_view(object->GetName()) : std::string_view();
}

// Numbers bring the space before them.
std::string& operator<<(std::string& line, std::string_view text)
{
    return line += text;
}

std::string& operator<<(std::string& line, float number)
{
    char text[32];
    // Six digits hide the noise of a float: 0.1f becomes 0.1 and not 0.100000001. Adding 0.0 turns
    // -0.0 into 0.0, so equal values give equal text.
    std::snprintf(text, sizeof text, " %.6g", static_cast<double>(number) + 0.0);  // no negative zero
    return line += text;
}

std::string& operator<<(std::string& line, int number)
{
    return line += ' ' + std::to_string(number);
}

std::string& operator<<(std::string& line, const Rect& r)
{
    return line << r.x << r.y << r.width << r.height;
}

// Indexed by the number of a CameraEvent, so the order here must follow that of the enum.
constexpr const char* stages[] = {"BeforeForwardOpaque",     "AfterForwardOpaque", "AfterSkybox",
                                  "AfterImageEffectsOpaque", "BeforeForwardAlpha", "AfterForwardAlpha",
                                  "BeforeImageEffects",      "AfterImageEffects",  ""};
// Indexed by the kind of a DeviceEvent, in the same way.
constexpr const char* signals[] = {"begin ", "end ", "plugin", "query ", "writes "};

/// In order of name: ids depend on what else the process has asked for.
void AddValues(std::string& line, const PropertyValues& values)
{
    std::vector<std::string> texts;
    // The reference holds only until the next text is added, which is why each value is finished
    // before the next one starts.
    const auto name = [&](PropertyId id) -> std::string& { return texts.emplace_back(PropertyName(id)); };
    values.ForEach([&](PropertyId id, const auto& value) {
        using V = std::remove_cvref_t<decltype(value)>;
        std::string& text = name(id);
        if constexpr (std::is_same_v<V, float>) {
            text << value;
        } else if constexpr (std::is_same_v<V, Vector4>) {
            text << value.x << value.y << value.z << value.w;
        } else if constexpr (std::is_same_v<V, std::span<const float>>) {
            for (const float number : value) text << number;
        } else if constexpr (std::is_same_v<V, Ref<Texture>>) {
            text << " '" << NameOf(value.Get()) << "'";
        } else {
            // Contents of buffers are not written, only that there is one.
            text << " buffer";
        }
    });
    // The name stands first in each text, so sorting the texts sorts by name.
    std::sort(texts.begin(), texts.end());
    for (const std::string& text : texts) line << "\n        " << text;
}

}

struct RecordingDevice::Log {
    struct Frame {
        std::vector<DrawRecord> draws;
        std::vector<std::string> lines;
    };
    // One frame is there from the start and EndFrame always leaves one, so back() never meets an
    // empty list.
    std::deque<Frame> frames{1};  // the last one is still running
    uint32_t order = 0;
    // Lets draws with unchanged values share one copy within a frame.
    std::unordered_map<uint64_t, std::shared_ptr<const PropertyValues>> snapshots;  // by version
};

RecordingDevice::RecordingDevice() : log(new Log) {}

RecordingDevice::~RecordingDevice() = default;

RecordingDevice& RecordingDevice::Get()
{
    static RecordingDevice& device = *new RecordingDevice;
    return device;
}

std::string& RecordingDevice::Line()
{
    // Counts every line, across frames, until Forget. Draw takes its record's order from here, so
    // records can be placed among the other lines.
    ++log->order;
    // The reference holds until the next call, which may move the lines.
    return log->frames.back().lines.emplace_back();
}

void RecordingDevice::Forget()
{
    *log = Log();
    // Makes the next SetTargets write its line even if the targets are the same, as the line from
    // before is gone.
    targetsNoted = false;
    counts = lastFrame = {};
}

void RecordingDevice::EndFrame()
{
    lastFrame = std::exchange(counts, {});
    // Each frame names its targets anew, so its text can be read without the frame before.
    targetsNoted = false;
    if (level <= Level::Counts) return;
    // Records that still refer to a snapshot share in owning it, so only the ones without a record
    // end here.
    log->snapshots.clear();
    // The new frame is the running one and doesn't count among those kept: with keptFrames at 2,
    // three are in the list.
    log->frames.emplace_back();
    while (static_cast<int>(log->frames.size()) > keptFrames + 1) log->frames.pop_front();
}

std::string RecordingDevice::Dump() const
{
    std::string text;
    for (const Log::Frame& frame : log->frames) {
        // Stands between frames, so there is none before the first.
        if (&frame != &log->frames.front()) text += "frame\n";
        for (const std::string& line : frame.lines) text += line + '\n';
    }
    return text;
}

std::vector<DrawRecord> RecordingDevice::Draws(const Filter& filter) const
{
    std::vector<DrawRecord> found;
    // An empty wish fits everything, so a filter without entries finds all draws.
    const auto fits = [](std::string_view wanted, std::string_view is) { return wanted.empty() || wanted == is; };
    for (const Log::Frame& frame : log->frames) {
        for (const DrawRecord& draw : frame.draws) {
            if (filter.camera && filter.camera->Id() != draw.camera) continue;
            if (filter.renderer && filter.renderer->Id() != draw.renderer) continue;
            if (filter.stage != CameraEvent::None && filter.stage != draw.stage) continue;
            // The end of a shader's name is enough: Texture finds Unlit/Texture. The other names
            // must be equal.
            if (fits(filter.target, draw.target) && draw.shader.ends_with(filter.shader) && fits(filter.buffer, draw.buffer) &&
                fits(filter.material, draw.materialName) && fits(filter.mesh, draw.meshName) &&
                fits(filter.pass, draw.passName)) {
                found.push_back(draw);
            }
        }
    }
    return found;
}

// ---- values

std::shared_ptr<const PropertyValues> RecordingDevice::Snapshot(const PropertyValues* values)
{
    // Version 0 is treated like no values at all.
    if (!values || !values->version()) return nullptr;
    // Relies on the version changing with the values: a hundred draws with the same version cost
    // one copy, but a change under an old version would not be seen.
    auto& kept = log->snapshots[values->version()];
    if (!kept) kept = std::make_shared<PropertyValues>(*values);
    return kept;
}

ShaderValues RecordedValues::values() const
{
    ShaderValues all;
    // Plain pointers to what this record owns, so the result must not outlive the record.
    for (size_t i = 0; i < ShaderValues::PlaceCount; ++i) all.places[i] = places[i].get();
    all.shader = shader;
    return all;
}

bool RecordedValues::Keyword(std::string_view name) const
{
    return keywords.Has(name);
}

// ---- what is recorded

static std::string TargetText(const TargetPart& part)
{
    if (!part.texture) return " none";
    const RenderTexture& texture = *part.texture;
    // Gives the name, the size and the format, then samples, mip and slice only where they differ
    // from the usual. Four samples at mip 1 end in x4 mip 1.
    std::string text =
        " '" + texture.name + "' " + std::to_string(texture.width()) + 'x' + std::to_string(texture.height()) + ' ';
    text += FormatName(texture.format());
    if (texture.samples() > 1) text += " x" + std::to_string(texture.samples());
    if (part.mip) text << " mip" << part.mip;
    if (part.slice) text << " slice" << part.slice;
    return text;
}

void RecordingDevice::SetTargets(const TargetBinding& wanted)
{
    // Binding the same targets again is neither counted nor written.
    if (targetsNoted && targets == wanted) return;
    targets = wanted;
    targetsNoted = true;
    ++counts.targets;
    if (level < Level::Draws) return;
    std::string& line = Line() << "target";
    for (int i = 0; i < wanted.colorCount; ++i) line << TargetText(wanted.colors[i]);
    // A depth that is the same part as the first colour was named already.
    if (wanted.depth.texture && !(wanted.colorCount && wanted.depth == wanted.colors[0]))
        line << " depth" << TargetText(wanted.depth);
    line << " viewport" << wanted.viewport;
    // Indexed by what happens on loading and storing; the first of each is the usual case and adds
    // no text.
    static constexpr const char* loads[] = {"", " clear", " dont-load"};
    static constexpr const char* stores[] = {"", " resolve", " dont-store"};
    line << loads[static_cast<size_t>(wanted.load)] << stores[static_cast<size_t>(wanted.store)];
}

/// `part` runs from 0 to 1 across the picture. Nothing happens while its pixels are unknown.
static void DrawPicture(RenderTexture& target, const Rect& area, const Texture& picture, const Rect& part)
{
    const PixelImage* pixels = picture.Pixels();
    if (pixels) target.pixels().Draw(area, *pixels, part, picture.filterMode, picture.wrapMode);
}

void RecordingDevice::Clear(const ClearDesc& clear)
{
    ++counts.clears;
    if (clear.color) {
        for (int i = 0; i < targets.colorCount; ++i) {
            // Only colour has pixels here, and only the viewport is filled. Clearing depth leaves
            // nothing but its word in the log.
            if (targets.colors[i].texture) targets.colors[i].texture->pixels().Fill(targets.viewport, clear.background);
        }
    }
    if (level < Level::Draws) return;
    std::string& line = Line() << "clear";
    if (clear.depth) line << " depth";
    if (clear.color) line << " color" << clear.background.r << clear.background.g << clear.background.b << clear.background.a;
}

void RecordingDevice::Copy(const CopyDesc& copy)
{
    ++counts.copies;
    const float width = static_cast<float>(copy.from->width()), height = static_cast<float>(copy.from->height());
    // From pixels to shares of the picture: x = 64 in a width of 256 becomes 0.25.
    const Rect source{copy.source.x / width, copy.source.y / height, copy.source.width / width, copy.source.height / height};
    DrawPicture(*copy.to.texture, copy.target, *copy.from, source);
    if (level >= Level::Draws)
        Line() << "copy '" << copy.from->name << "'" << copy.source << " to" << TargetText(copy.to) << copy.target;
}

bool RecordingDevice::DrawPixels(const ResolvedDraw& draw, const DrawOrigin& origin)
{
    RenderTexture* const target = targets.main();
    // The program runs as part of this condition, and if there is one the pixels are done. True is
    // also the answer where no picture is painted, as for a mesh without a program, so such draws
    // aren't marked as approximate.
    if (PixelPrograms::Draw(draw, origin, targets) || !draw.isFull || !targets.colorCount || !target) return true;
    // Without a program the source is simply copied in, whatever the shader would have done with
    // it.
    if (draw.picture) DrawPicture(*target, draw.area, *draw.picture, draw.source);
    // Copying is all that this shader does, so only its result counts as exact.
    return draw.values.shader->name == "Unlit/Texture";
}

void RecordingDevice::Draw(const ResolvedDraw& draw, const DrawOrigin& origin)
{
    ++counts.draws;
    // A negative number of instances must not lower the count.
    counts.instances += std::max(draw.instances, 0);
    // Comes before the level is looked at, so that the pixels don't depend on how much is logged.
    const bool isExact = DrawPixels(draw, origin);
    if (level < Level::Draws) return;

    const Shader& shader = *draw.values.shader;
    // Has to come before the order is read below, as Line raises it. The line and the record lie
    // in different lists, so both references hold together.
    std::string& line = Line();
    DrawRecord& record = log->frames.back().draws.emplace_back();
    record.order = log->order;
    // Ids and kept names, not pointers: the objects may end long before the record is read. An id
    // of 0 means there was none.
    record.camera = origin.camera ? origin.camera->Id() : 0, record.cameraName = Kept(NameOf(origin.camera));
    record.renderer = origin.renderer ? origin.renderer->Id() : 0, record.rendererName = Kept(NameOf(origin.renderer));
    record.mesh = draw.mesh ? draw.mesh->Id() : 0, record.meshName = Kept(NameOf(draw.mesh));
    record.material = draw.material->Id(), record.materialName = Kept(draw.material->name);
    record.shader = Kept(shader.name);
    record.buffer = Kept(origin.buffer);
    record.stage = origin.stage;
    record.target = targets.main() ? Kept(targets.main()->name) : std::string_view();
    record.slot = origin.slot, record.subMesh = draw.subMesh, record.pass = draw.pass, record.instances = draw.instances;
    // The name stays empty for a pass the shader doesn't have.
    if (draw.pass < shader.passCount()) record.passName = Kept(shader.passes[static_cast<size_t>(draw.pass)].name);
    // With many instances only the first one's place is recorded.
    record.model = draw.models.empty() ? Matrix4::Identity : draw.models[0];
    record.approximate = !isExact;

    line << "draw" << (draw.isFull ? " full" : "");
    if (draw.mesh) line << " '" << record.meshName << "'" << draw.subMesh;
    if (draw.vertexCount) line << (draw.topology == MeshTopology::Points ? " points" : " vertices") << draw.vertexCount;
    if (draw.isIndirect) line << " indirect";
    if (draw.instances != 1) line << " instances" << draw.instances;
    line << " with '" << record.materialName << "' " << record.shader << " pass" << draw.pass << " queue"
         << draw.material->renderQueue();
    if (origin.renderer) line << " for '" << record.rendererName << "'";
    if (draw.isFull)
        line << " area" << draw.area;
    else
        line << " at" << record.model.position().x << record.model.position().y << record.model.position().z;
    if (origin.camera) line << " camera '" << record.cameraName << "'";
    if (!origin.buffer.empty()) line << " buffer '" << record.buffer << "' " << stages[static_cast<size_t>(origin.stage)];
    if (level >= Level::Values) WriteValues(line, draw, record.values);
}

void RecordingDevice::WriteValues(std::string& line, const ResolvedDraw& draw, RecordedValues& values)
{
    for (size_t i = 0; i < ShaderValues::PlaceCount; ++i) values.places[i] = Snapshot(draw.values.places[i]);
    auto& material = values.places[ShaderValues::OfMaterial];
    // A material without values still gets an empty list, so a record at this level always has one
    // to look into.
    if (!material) material = std::make_shared<PropertyValues>();
    values.shader = draw.values.shader;
    // Starts from the keywords set for all shaders, to which those of the draw and of its renderer
    // are added.
    values.keywords = ShaderGlobals::keywords();
    for (const Keywords* more : {draw.values.keywords, draw.values.rendererKeywords}) {
        if (more) values.keywords.Merge(*more);
    }
    for (const std::string_view keyword : values.keywords.names()) line << "\n        " << keyword;
    // Stops before OfAll: those values are in the record but would repeat themselves under every
    // draw in the text.
    for (size_t i = 0; i < ShaderValues::OfAll; ++i) {
        if (values.places[i]) AddValues(line, *values.places[i]);
    }
}

void RecordingDevice::Dispatch(const ResolvedDispatch& dispatch)
{
    ++counts.dispatches;
    // The answer isn't needed: a kernel without a program is counted and logged all the same, and
    // its buffers stay as they were.
    PixelPrograms::Dispatch(dispatch);
    if (level >= Level::Draws) {
        Line() << "dispatch " << dispatch.shader->name << " "
               << dispatch.shader->kernels[static_cast<size_t>(dispatch.kernel)].name << dispatch.groups[0] << dispatch.groups[1]
               << dispatch.groups[2];
    }
}

void RecordingDevice::Signal(const DeviceEvent& event)
{
    ++counts.signals;
    // `kind` is used as an index without a check, so a new kind needs its word in `signals`.
    if (level >= Level::Draws) Line() << signals[event.kind] << event.name << event.number;
}

}
