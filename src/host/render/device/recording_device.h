#pragma once

#include "host/render/device/render_device.h"

#include <memory>

namespace host
{

class Camera;
class Renderer;

/// What a draw showed its shader, as it was at that time. Empty below the level `Values`.
class RecordedValues
{
public:
    float Float(PropertyKey key) const { return Has() ? values().Float(key) : 0; }
    Vector4 Vector(PropertyKey key) const { return Has() ? values().Vector(key) : Vector4(); }
    Ref<host::Texture> Texture(PropertyKey key) const { return Has() ? values().TextureOf(key) : nullptr; }
    bool Keyword(std::string_view name) const;
    bool Has() const { return places[ShaderValues::OfMaterial] != nullptr; }

private:
    friend class RecordingDevice;
    ShaderValues values() const;

    std::shared_ptr<const PropertyValues> places[ShaderValues::PlaceCount];  // shared by the draws between two changes
    Keywords keywords;
    const Shader* shader = nullptr;
};

/// One draw. The texts stay valid for the whole run.
struct DrawRecord {
    uint32_t order = 0;                                        // in the log
    int32_t camera = 0, renderer = 0, mesh = 0, material = 0;  // ids, 0 for none
    std::string_view cameraName, rendererName, meshName, materialName, shader, buffer, target;
    std::string_view passName;
    CameraEvent stage = CameraEvent::None;
    int slot = -1, subMesh = 0, pass = 0, instances = 1;
    Matrix4 model;
    RecordedValues values;
    bool approximate = false;  // the pixels are not what the shader would make
};

/// Draws nothing and remembers everything, so that tests can ask what was drawn, where and with which values. Pixels are
/// real where the result is data: clears, copies, plain blits, and the shaders that `PixelPrograms` knows.
class RecordingDevice : public RenderDevice
{
public:
    enum class Level : uint8_t { Off, Counts, Draws, Values };
    Level level = Level::Counts;
    int keptFrames = 1;  // finished ones, beside what has been recorded since

    struct Counts {
        int draws = 0, instances = 0, dispatches = 0, copies = 0, clears = 0, targets = 0, signals = 0;
    };
    Counts counts, lastFrame;

    /// Only what is given must fit. Names must be equal, but for the shader's, whose end is enough.
    struct Filter {
        const Camera* camera = nullptr;
        const Renderer* renderer = nullptr;
        std::string_view target, shader, buffer, material, mesh, pass;
        CameraEvent stage = CameraEvent::None;
    };
    std::vector<DrawRecord> Draws(const Filter& filter) const;
    std::vector<DrawRecord> Draws() const { return Draws({}); }
    /// The whole log as text: equal runs give equal texts.
    std::string Dump() const;
    void Forget();

    RecordingDevice();
    ~RecordingDevice() override;
    static RecordingDevice& Get();  // the one that is in use from the start

    void SetTargets(const TargetBinding& targets) override;
    void Clear(const ClearDesc& clear) override;
    void Draw(const ResolvedDraw& draw, const DrawOrigin& origin) override;
    void Dispatch(const ResolvedDispatch& dispatch) override;
    void Copy(const CopyDesc& copy) override;
    void Signal(const DeviceEvent& event) override;
    void EndFrame() override;

private:
    struct Log;

    bool DrawPixels(const ResolvedDraw& draw, const DrawOrigin& origin);  // false when they are not what the shader would make
    void WriteValues(std::string& line, const ResolvedDraw& draw, RecordedValues& values);
    std::string& Line();  // a new one of the log; only above `Counts`
    std::shared_ptr<const PropertyValues> Snapshot(const PropertyValues* values);

    TargetBinding targets;
    bool targetsNoted = false;  // in this frame
    std::unique_ptr<Log> log;
};

}
