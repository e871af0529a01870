/*
 * Records drawing commands and replays them in order on a CommandExecutor. Each recording method
 * packs its arguments into a small function object, which Commands::Add() appends to one byte
 * array; data of varying length goes into side lists that the command refers to by position. Run()
 * only reads the recording, so it can be run repeatedly until Clear(). Arguments are fixed when
 * recorded, but objects are held by Ref and looked up at the run. Where a command tests for an
 * object and finds it gone, it adds to the executor's `skipped` and does nothing else.
 */
#include "host/render/command_buffer.h"

#include "host/object/describe.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/drawing/kept_blocks.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/readback.h"

namespace host
{

/// Each command is a function without state of its own and the plain data it was given, one behind the other in `bytes`.
/// What has a size of its own stands in the lists; they and `bytes` keep their storage when the buffer is cleared.
struct CommandBuffer::Commands {
    // `run` knows the real type of the command, which the loop in Run() does not. `size` is the
    // room its data takes after rounding, without this header.
    struct Header {
        void (*run)(const void* data, CommandExecutor& executor, const Commands& commands);
        size_t size;
    };
    std::vector<std::byte> bytes;
    // Lets Run() notice that a command has cleared the very buffer it was run from.
    uint32_t clears = 0;
    KeptBlocks blocks;
    std::vector<Matrix4> matrices;
    std::vector<float> numbers;
    std::vector<TargetId> targets;
    // Commands hold only an index into this list, so a Callback need not be trivially copyable as
    // they must be.
    std::vector<Callback<void(const Readback&)>> readbacks;

    // Commands are moved as plain bytes when `bytes` grows, and no destructor runs when it is
    // cleared; hence the demand for trivially copyable types. It follows that a Ref captured in a
    // command cannot count references: recording an object does not keep it alive.
    template <class F>
    void Add(F command)
    {
        static_assert(std::is_trivially_copyable_v<F> && alignof(F) <= alignof(Header));
        // Rounds up to whole headers, so that the next header and its data start aligned. With a
        // header of 16 bytes, a command of 20 takes 32, and one without captures, which still has
        // a size of 1, takes 16.
        constexpr size_t size = (sizeof(F) + sizeof(Header) - 1) / sizeof(Header) * sizeof(Header);
        // This lambda captures nothing and so converts to a plain function pointer. F is built
        // into its code, which is how the type survives being stored as bytes.
        const Header header{[](const void* data, CommandExecutor& e, const Commands& c) { (*static_cast<const F*>(data))(e, c); },
                            size};
        // The place is kept as an index, and addresses are taken only after the resize, which may
        // move the storage.
        const size_t start = bytes.size();
        bytes.resize(start + sizeof header + size);
        std::memcpy(&bytes[start], &header, sizeof header);
        std::memcpy(&bytes[start + sizeof header], static_cast<const void*>(&command), sizeof command);
    }

    /// For numbers of a compute shader: `set(shader, commands)`.
    template <class F>
    void AddFor(ComputeShader* shader, F set)
    {
        // `set` becomes part of the stored command, so its captures must be trivially copyable
        // too. The shader is tested at each run, since it may go away after recording.
        Add([shader = Ref<ComputeShader>(shader), set](CommandExecutor& e, const Commands& c) {
            if (!shader) return void(++e.skipped);
            set(*shader, c);
        });
    }

    // A range in one of the lists, as positions: these stay right when later recording makes the
    // list grow and move, while pointers would not.
    struct Part {
        size_t first, count;
    };
    template <class T>
    static Part Keep(std::vector<T>& list, std::span<const T> values)
    {
        list.insert(list.end(), values.begin(), values.end());
        return {list.size() - values.size(), values.size()};
    }
    // Stores vectors and matrices as their plain floats. The part counts floats and not values:
    // three Vector4 give a count of 12, which Numbers<Vector4>() turns back into 12 * 4 / 16 = 3.
    template <class T>
    Part KeepNumbers(std::span<const T> values)
    {
        return Keep(numbers,
                    std::span<const float>(reinterpret_cast<const float*>(values.data()), values.size_bytes() / sizeof(float)));
    }
    // T must have the layout the part was kept with, as nothing records it. The span points into
    // `numbers` and ends its use when that list grows or is cleared.
    template <class T>
    std::span<const T> Numbers(Part part) const
    {
        return {reinterpret_cast<const T*>(numbers.data() + part.first), part.count * sizeof(float) / sizeof(T)};
    }
    std::span<const Matrix4> Models(Part part) const { return std::span(matrices).subspan(part.first, part.count); }
};

CommandBuffer::CommandBuffer() : commands(new Commands) {}

CommandBuffer::CommandBuffer(std::string_view name) : name(name), commands(new Commands) {}

// Stands here because Commands is complete only in this file.
CommandBuffer::~CommandBuffer() = default;

void CommandBuffer::Clear()
{
    Commands& c = *commands;
    c.bytes.clear();
    ++c.clears;
    c.blocks.Clear();
    c.matrices.clear(), c.numbers.clear(), c.targets.clear(), c.readbacks.clear();
}

bool CommandBuffer::IsEmpty() const
{
    // Every command puts at least a header into `bytes`, so the side lists need not be asked.
    return commands->bytes.empty();
}

void CommandBuffer::Run(CommandExecutor& executor) const
{
    const auto& bytes = commands->bytes;
    const uint32_t recording = commands->clears;  // a command may call back into code that records this buffer again
    // Once the count of clears differs, `at` belongs to a recording that is gone and could point
    // into the middle of a new command, so the rest is given up.
    for (size_t at = 0; at < bytes.size() && commands->clears == recording;) {
        Commands::Header header;
        // A copy, so that the size can still be read below after the command has cleared the
        // buffer.
        std::memcpy(&header, &bytes[at], sizeof header);
        at += sizeof header;
        header.run(&bytes[at], executor, *commands);
        at += header.size;
    }
}

void CommandBuffer::DrawRenderer(Renderer* renderer, Material* material, int subMesh, int pass)
{
    // Nothing is tested or counted here: a renderer or material that has gone reaches the executor
    // as null.
    commands->Add([renderer = Ref<Renderer>(renderer), material = Ref<Material>(material), subMesh, pass](
                      CommandExecutor& e, const Commands&) { e.DrawRenderer(renderer.Get(), material.Get(), subMesh, pass); });
}

void CommandBuffer::DrawMesh(Mesh* mesh, const Matrix4& model, Material* material, int subMesh, int pass,
                             const PropertyValues* block)
{
    // The address of `model` may be passed on, since the matrices are copied into the list before
    // this returns.
    DrawMeshInstanced(mesh, subMesh, material, pass, {&model, 1}, block);
}

void CommandBuffer::DrawMeshInstanced(Mesh* mesh, int subMesh, Material* material, int pass, std::span<const Matrix4> models,
                                      const PropertyValues* block)
{
    const Commands::Part part = Commands::Keep(commands->matrices, models);
    commands->Add([mesh = Ref<Mesh>(mesh), material = Ref<Material>(material), subMesh, pass, part,
                   kept = commands->blocks.Keep(block)](CommandExecutor& e, const Commands& c) {
        if (!mesh) return void(++e.skipped);
        e.DrawMesh({.mesh = mesh.Get(),
                    .subMesh = subMesh,
                    .material = material.Get(),
                    .pass = pass,
                    .models = c.Models(part),
                    .instances = static_cast<int>(part.count),
                    .block = c.blocks.Find(kept)});
    });
}

void CommandBuffer::DrawMeshInstancedIndirect(Mesh* mesh, int subMesh, Material* material, int pass, ComputeBuffer* arguments,
                                              int offset, const PropertyValues* block)
{
    commands->Add([mesh = Ref<Mesh>(mesh), material = Ref<Material>(material), arguments = Ref<ComputeBuffer>(arguments), offset,
                   subMesh, pass, kept = commands->blocks.Keep(block)](CommandExecutor& e, const Commands& c) {
        // The arguments buffer takes the place of an instance count, so the command cannot draw
        // without it. The only model given is the identity.
        if (!mesh || !arguments) return void(++e.skipped);
        e.DrawMesh({.mesh = mesh.Get(),
                    .subMesh = subMesh,
                    .material = material.Get(),
                    .pass = pass,
                    .models = {&Matrix4::Identity, 1},
                    .block = c.blocks.Find(kept),
                    .arguments = arguments.Get(),
                    .argumentsOffset = offset});
    });
}

void CommandBuffer::DrawProceduralIndirect(const Matrix4& model, Material* material, int pass, MeshTopology topology,
                                           ComputeBuffer* arguments, int offset, const PropertyValues* block)
{
    const Commands::Part part = Commands::Keep(commands->matrices, {&model, 1});
    commands->Add([material = Ref<Material>(material), arguments = Ref<ComputeBuffer>(arguments), offset, pass, topology, part,
                   kept = commands->blocks.Keep(block)](CommandExecutor& e, const Commands& c) {
        // No mesh takes part, so only a missing arguments buffer makes this command skip.
        if (!arguments) return void(++e.skipped);
        e.DrawMesh({.material = material.Get(),
                    .pass = pass,
                    .models = c.Models(part),
                    .block = c.blocks.Find(kept),
                    .topology = topology,
                    .arguments = arguments.Get(),
                    .argumentsOffset = offset});
    });
}

void CommandBuffer::DrawFull(Mesh* mesh, Material* material, int pass, const PropertyValues* block)
{
    commands->Add([mesh = Ref<Mesh>(mesh), material = Ref<Material>(material), pass, kept = commands->blocks.Keep(block)](
                      CommandExecutor& e, const Commands& c) {
        if (!mesh) return void(++e.skipped);
        e.DrawMesh({.mesh = mesh.Get(),
                    .material = material.Get(),
                    .pass = pass,
                    .models = {&Matrix4::Identity, 1},
                    .isFull = true,
                    .block = c.blocks.Find(kept)});
    });
}

void CommandBuffer::DrawOcclusionQuery(Mesh* mesh, const Matrix4& model, Material* material, int query)
{
    // The query is a command of its own behind the draw. It is therefore signalled and listed even
    // when the draw was skipped because its mesh had gone.
    DrawMesh(mesh, model, material);
    commands->Add([query](CommandExecutor& e, const Commands&) {
        e.device().Signal({DeviceEvent::OcclusionQuery, {}, query});
        e.occlusionQueries.push_back(query);
    });
}

void CommandBuffer::SetRenderTarget(const TargetId& color, LoadAction load, StoreAction store)
{
    // The empty TargetId stands in the place of the depth target. This form and the next both end
    // in the one with separate actions for depth.
    SetRenderTarget(color, load, store, {}, load, store);
}

void CommandBuffer::SetRenderTarget(const TargetId& color, const TargetId& depth, LoadAction load, StoreAction store)
{
    SetRenderTarget(color, load, store, depth, load, store);
}

void CommandBuffer::SetRenderTarget(const TargetId& color, LoadAction load, StoreAction store, const TargetId& depth,
                                    LoadAction depthLoad, StoreAction depthStore)
{
    commands->Add([color, load, store, depth, depthLoad, depthStore](CommandExecutor& e, const Commands&) {
        e.SetRenderTarget({&color, 1}, depth, load, store, depthLoad, depthStore);
    });
}

void CommandBuffer::SetRenderTarget(std::span<const TargetId> colors, const TargetId& depth, LoadAction load, StoreAction store)
{
    // The number of colors varies, so they go into the list, whereas a single color travels inside
    // its command. Depth shares the actions of the colors here.
    const Commands::Part part = Commands::Keep(commands->targets, colors);
    commands->Add([part, depth, load, store](CommandExecutor& e, const Commands& c) {
        e.SetRenderTarget(std::span(c.targets).subspan(part.first, part.count), depth, load, store, load, store);
    });
}

void CommandBuffer::ClearRenderTarget(bool depth, bool color, const Color& background)
{
    commands->Add([clear = ClearDesc{color, depth, background}](CommandExecutor& e, const Commands&) { e.Clear(clear); });
}

void CommandBuffer::SetViewport(const Rect& pixels)
{
    commands->Add([pixels](CommandExecutor& e, const Commands&) { e.SetViewport(pixels); });
}

void CommandBuffer::SetViewProjection(const Matrix4& view, const Matrix4& projection)
{
    // Kept as one part in this order, so that index 0 is the view and index 1 the projection when
    // the command runs.
    const Matrix4 both[] = {view, projection};
    const Commands::Part part = Commands::Keep(commands->matrices, std::span<const Matrix4>(both));
    commands->Add([part](CommandExecutor& e, const Commands& c) {
        e.state.view = c.Models(part)[0], e.state.projection = c.Models(part)[1];
    });
}

void CommandBuffer::GetTemporary(PropertyKey id, const RenderTextureDesc& description, FilterMode filter)
{
    commands->Add(
        [id = id.id, description, filter](CommandExecutor& e, const Commands&) { e.GetTemporary(id, description, filter); });
}

void CommandBuffer::Blit(const TargetId& source, const TargetId& destination, Material* material, int pass)
{
    // `isPlain` remembers that no material was asked for. At the run a null material could
    // otherwise also mean one that has gone since, and that case must be skipped instead of
    // becoming a plain copy.
    commands->Add([source, destination, isPlain = !material, material = Ref<Material>(material), pass](CommandExecutor& e,
                                                                                                       const Commands&) {
        if (!isPlain && !material) return void(++e.skipped);
        e.Blit(source, destination, material.Get(), pass);
    });
}

void CommandBuffer::CopyTexture(const TargetId& source, const TargetId& destination)
{
    commands->Add([source, destination](CommandExecutor& e, const Commands&) { e.CopyTexture(source, destination); });
}

void CommandBuffer::SetGlobalFloat(PropertyKey key, float value)
{
    // The value is written when the command runs, so draws recorded earlier in this buffer do not
    // see it. Nothing here puts the old value back afterwards; the same holds for the other
    // globals and the keywords.
    commands->Add([id = key.id, value](CommandExecutor&, const Commands&) { ShaderGlobals::SetFloat(id, value); });
}

void CommandBuffer::SetGlobalVector(PropertyKey key, const Vector4& value)
{
    commands->Add([id = key.id, value](CommandExecutor&, const Commands&) { ShaderGlobals::SetVector(id, value); });
}

void CommandBuffer::SetGlobalMatrix(PropertyKey key, const Matrix4& value)
{
    commands->Add([id = key.id, value](CommandExecutor&, const Commands&) { ShaderGlobals::SetMatrix(id, value); });
}

void CommandBuffer::SetGlobalTexture(PropertyKey key, const TargetId& texture)
{
    // The target is resolved at the run and not while recording, so what it stands for then is
    // what counts.
    commands->Add(
        [id = key.id, texture](CommandExecutor& e, const Commands&) { ShaderGlobals::SetTexture(id, e.Find(texture)); });
}

void CommandBuffer::SetKeyword(std::string_view keyword, bool on)
{
    // The text may not outlive this call and a string could not be stored in a command, so the
    // keyword travels as an id and is turned back into its name at the run.
    commands->Add([id = PropertyKey(keyword).id, on](CommandExecutor&, const Commands&) {
        ShaderGlobals::keywords().Set(PropertyName(id), on);
    });
}

void CommandBuffer::SetComputeFloat(ComputeShader* shader, PropertyKey key, float value)
{
    commands->AddFor(shader, [id = key.id, value](ComputeShader& s, const Commands& c) { s.SetFloat(id, value); });
}

void CommandBuffer::SetComputeVector(ComputeShader* shader, PropertyKey key, const Vector4& value)
{
    commands->AddFor(shader, [id = key.id, value](ComputeShader& s, const Commands& c) { s.SetVector(id, value); });
}

void CommandBuffer::SetComputeMatrix(ComputeShader* shader, PropertyKey key, const Matrix4& value)
{
    commands->AddFor(shader, [id = key.id, value](ComputeShader& s, const Commands& c) { s.SetMatrix(id, value); });
}

void CommandBuffer::SetComputeFloats(ComputeShader* shader, PropertyKey key, std::span<const float> values)
{
    // The capture is evaluated while recording, so the values are copied at once and the caller's
    // array may go away before the run.
    commands->AddFor(shader, [id = key.id, part = commands->KeepNumbers(values)](ComputeShader& s, const Commands& c) {
        s.SetFloats(id, c.Numbers<float>(part));
    });
}

void CommandBuffer::SetComputeInts(ComputeShader* shader, PropertyKey key, std::span<const int> values)
{
    const Commands::Part part{commands->numbers.size(), values.size()};
    // Converts each int to a float by value, 3 becoming 3.0f, where KeepNumbers() would keep the
    // bits as they are. Beyond 2^24 not every int has an exact float. The part is taken before the
    // insert, while the list's size is still the first position.
    commands->numbers.insert(commands->numbers.end(), values.begin(), values.end());
    commands->AddFor(shader,
                     [id = key.id, part](ComputeShader& s, const Commands& c) { s.SetFloats(id, c.Numbers<float>(part)); });
}

void CommandBuffer::SetComputeVectorArray(ComputeShader* shader, PropertyKey key, std::span<const Vector4> values)
{
    commands->AddFor(shader, [id = key.id, part = commands->KeepNumbers(values)](ComputeShader& s, const Commands& c) {
        s.SetVectorArray(id, c.Numbers<Vector4>(part));
    });
}

void CommandBuffer::SetComputeMatrixArray(ComputeShader* shader, PropertyKey key, std::span<const Matrix4> values)
{
    commands->AddFor(shader, [id = key.id, part = commands->KeepNumbers(values)](ComputeShader& s, const Commands& c) {
        s.SetMatrixArray(id, c.Numbers<Matrix4>(part));
    });
}

void CommandBuffer::SetComputeTexture(ComputeShader* shader, int kernel, PropertyKey key, const TargetId& texture)
{
    commands->Add([shader = Ref<ComputeShader>(shader), kernel, id = key.id, texture](CommandExecutor& e, const Commands&) {
        // Textures and buffers are set for one kernel, unlike the numbers above, so a kernel the
        // shader does not have is skipped as well.
        if (!shader || !shader->HasKernel(kernel)) return void(++e.skipped);
        shader->SetTexture(kernel, id, e.Find(texture));
    });
}

void CommandBuffer::SetComputeBuffer(ComputeShader* shader, int kernel, PropertyKey key, ComputeBuffer* buffer)
{
    commands->Add([shader = Ref<ComputeShader>(shader), kernel, id = key.id, buffer = Ref<ComputeBuffer>(buffer)](
                      CommandExecutor& e, const Commands&) {
        if (!shader || !shader->HasKernel(kernel)) return void(++e.skipped);
        shader->SetBuffer(kernel, id, buffer.Get());
    });
}

void CommandBuffer::Dispatch(ComputeShader* shader, int kernel, int x, int y, int z)
{
    commands->Add([shader = Ref<ComputeShader>(shader), kernel, x, y, z](CommandExecutor& e, const Commands&) {
        // A shader that has gone is passed on as null and not counted here.
        e.Dispatch(shader.Get(), kernel, x, y, z);
    });
}

void CommandBuffer::DispatchIndirect(ComputeShader* shader, int kernel, ComputeBuffer* arguments, int offset)
{
    commands->Add([shader = Ref<ComputeShader>(shader), kernel, arguments = Ref<ComputeBuffer>(arguments), offset](
                      CommandExecutor& e, const Commands&) {
        if (!arguments) return void(++e.skipped);
        uint32_t groups[3];
        // `offset` is in bytes and GetData() is given a place in uint32_t: 12 becomes 3. The three
        // group counts are read at the run, so they can come from commands that ran earlier.
        arguments->GetData(std::span<uint32_t>(groups), static_cast<size_t>(offset) / sizeof(uint32_t));
        e.Dispatch(shader.Get(), kernel, static_cast<int>(groups[0]), static_cast<int>(groups[1]), static_cast<int>(groups[2]));
    });
}

void CommandBuffer::SetCounter(ComputeBuffer* buffer, uint32_t value)
{
    commands->Add([buffer = Ref<ComputeBuffer>(buffer), value](CommandExecutor& e, const Commands&) {
        if (!buffer) return void(++e.skipped);
        // Sets the counter when the command's turn comes, so a CopyCounter() recorded before it
        // still copies the old value.
        buffer->counter = value;
    });
}

void CommandBuffer::CopyCounter(ComputeBuffer* source, ComputeBuffer* destination, int offset)
{
    commands->Add([source = Ref<ComputeBuffer>(source), destination = Ref<ComputeBuffer>(destination), offset](CommandExecutor& e,
                                                                                                               const Commands&) {
        if (!source || !destination) return void(++e.skipped);
        // Writes the counter as a single uint32_t. `offset` is in bytes here too, so 8 means the
        // third number of the destination.
        destination->SetData(std::span(&source->counter, 1), 0, static_cast<size_t>(offset) / sizeof(uint32_t));
    });
}

void CommandBuffer::SetRandomWriteTarget(int slot, ComputeBuffer* buffer, bool keepCounter)
{
    commands->Add([slot, buffer = Ref<ComputeBuffer>(buffer), keepCounter](CommandExecutor& e, const Commands&) {
        // A missing buffer is not skipped but handed on as null, together with its slot.
        e.SetRandomWriteTarget(slot, buffer.Get(), keepCounter);
    });
}

void CommandBuffer::ClearRandomWriteTargets()
{
    commands->Add([](CommandExecutor& e, const Commands&) { e.ClearRandomWriteTargets(); });
}

void CommandBuffer::RequestReadback(ComputeBuffer* source, int tag, Callback<void(const Readback&)> done)
{
    // The index is taken after the push, so it is the size less one. The callback stays in the
    // list after the request, since the same recording may run again and ask once more.
    commands->readbacks.push_back(std::move(done));
    commands->Add([source = Ref<ComputeBuffer>(source), tag, which = commands->readbacks.size() - 1](
                      CommandExecutor&, const Commands& c) { Readback::Request(source.Get(), tag, c.readbacks[which]); });
}

void CommandBuffer::PluginEvent(void (*function)(int), int id)
{
    commands->Add([function, id](CommandExecutor& e, const Commands&) {
        // The device is told first, then the function is called directly from within Run().
        // Without a function only the signal is sent; both are given the same id.
        e.device().Signal({DeviceEvent::Plugin, {}, id});
        if (function) function(id);
    });
}

void CommandBuffer::BeginSample(std::string_view sample)
{
    // The name is kept as an id for the same reason as in SetKeyword(), and EndSample() does
    // likewise.
    commands->Add([id = PropertyKey(sample).id](CommandExecutor& e, const Commands&) {
        e.device().Signal({DeviceEvent::BeginSample, PropertyName(id)});
    });
}

void CommandBuffer::EndSample(std::string_view sample)
{
    commands->Add([id = PropertyKey(sample).id](CommandExecutor& e, const Commands&) {
        e.device().Signal({DeviceEvent::EndSample, PropertyName(id)});
    });
}

void CommandBuffer::Describe(TypeBuilder<CommandBuffer>& t)
{
    t.Name("Host.CommandBuffer").Base<Shared>();
    t.Field("name", &CommandBuffer::name);
}

static const Registered<CommandBuffer> registered;

}
