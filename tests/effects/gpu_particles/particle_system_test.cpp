/*
 * Tests GPU particles through a recording device: it notes dispatches, draws and buffer bindings,
 * and the tests compare these with what the settings ask for. The fixture supplies a compute
 * shader that is just a list of kernel names, a camera, and an emitter whose mesh and material
 * AddSystem hands to the system under test. Step then plays the scene and returns the draws
 * recorded under the particle buffer's name. Tests of the GPU path raise DeviceCaps to Full before
 * they add a system or make a kernel.
 */
#include "effects/gpu_particles/fps_ui.h"
#include "effects/gpu_particles/mesh_emitter.h"
#include "effects/gpu_particles/mobile_particle_system.h"
#include "effects/gpu_particles/universal_particle_system.h"
#include "effects/gpu_particles/universal_particle_system_manager.h"
#include "host/assets/instantiate.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/ui/debug_gui.h"
#include "support/component_test.h"

#include <array>

using namespace host;
using namespace QXV3::UniversalParticleSystem;

namespace
{

class GpuParticles : public ComponentTest
{
protected:
    GpuParticles()
    {
        // The order fixes the indices by which the tests ask for bindings: Init is 0, SpawnSphere
        // 1, SpawnMeshKill 2, SimulateDefault 3 and Finish 4. There is no kernel for a scan or for
        // a mesh without kill, and one test depends on that.
        for (const char* name : {"Init", "SpawnSphere", "SpawnMeshKill", "SimulateDefault", "Finish"})
            shader->kernels.push_back({name});
        shader->name = "kernels";
        Draxen::UniversalParticleSystemManager::gpuSwitch = true;
        device.level = RecordingDevice::Level::Draws;
    }
    // The switch, the caps and the device outlive the test, so without this reset a test that
    // chose Full would change the next one.
    ~GpuParticles() override
    {
        DeviceCaps::current() = DeviceCaps::Headless();
        Draxen::UniversalParticleSystemManager::gpuSwitch = false;
        device.level = RecordingDevice::Level::Counts;
    }

    Ref<UniversalParticleSystem> AddSystem()
    {
        return Author<UniversalParticleSystem>(*Add("particles"), [&](UniversalParticleSystem& system) {
            system.transform().SetPosition({10, 0, 0});
            system.m_SystemCS = shader;
            system.desc.enableRender = true;
            system.desc.renderMaterial = emitter.material();
            system.desc.emissionMeshRenderer = emitter.gameObject().GetComponent<MeshRenderer>();
            // A width of 2 on x, turned by 90 degrees about y, lies along z, so a corner of a unit
            // mesh ends at 1 or -1 there, not at 0.5.
            system.desc.meshSize = {2, 1, 1};
            system.desc.meshRotation = {0, 90, 0};
            system.desc.sizeOverLife.Curve = AnimationCurve::Linear(0, 0, 1, 1);
        });
    }
    std::vector<DrawRecord> Step()
    {
        device.Forget();
        Play();
        return device.Draws({.buffer = "Render Universal Particle System"});
    }

    RecordingDevice& device = RecordingDevice::Get();
    Ref<ComputeShader> shader = New<ComputeShader>();
    Ref<Camera> camera = Add("camera")->AddComponent<Camera>();
    Renderer& emitter = Glowing();
};

}

TEST_F(GpuParticles, AreInertOnTheDefaultDevice)
{
    const auto system = AddSystem();
    EXPECT_TRUE(Step().empty());
    EXPECT_FALSE(system->particleBuffer() || system->renderMesh());
}

TEST_F(GpuParticles, AStepRecordsFourDispatchesAndADraw)
{
    DeviceCaps::current() = DeviceCaps::Full();
    // A second camera, of the Preview kind, must not raise the number of draws above one.
    Add("preview")->AddComponent<Camera>()->kind = CameraKind::Preview;
    const auto system = AddSystem();
    EXPECT_EQ(Step().size(), 1u);
    EXPECT_EQ(device.lastFrame.dispatches, 4);
    const std::string dump = device.Dump();
    EXPECT_LT(dump.find("kernels Init"), dump.find("kernels SpawnSphere"));
    EXPECT_LT(dump.find("kernels SimulateDefault"), dump.find("kernels Finish"));
    // The system stands at x = 10, and 500 is 50 times that, the speed of such a move from the
    // origin in 0.02 seconds.
    EXPECT_NEAR(shader->numbers.GetVector("_InheritedVelocity").x, 500, 0.01f);
    EXPECT_EQ(shader->Bound(1).GetBuffer("_DeadBuffer")->GetData<int>().back(), 99999);
    EXPECT_NEAR(std::abs(system->renderMesh()->vertices()[0].z), 1, 0.001f);
    const Ref<Texture2D> ramp = system->desc.sizeOverLife.Texture();
    // Pixel i holds the curve at i / 1024, not at i / 1023, so a line from 0 to 1 stops just short
    // of 1 in the last pixel.
    EXPECT_FLOAT_EQ(ramp->GetPixel(1023, 0).r, 1023 / 1024.0f);

    system->desc.shape = UniversalParticleDescriptor::Scan;
    EXPECT_TRUE(system->desc.enableScanEffect() && system->desc.ValidateChanges());
    EXPECT_EQ(Step().size(), 1u) << "a scan keeps the kernel that spawned last";
    // The simulation's output of the last drawn step has to be the input of the next drawn one.
    // The step between them finds no kernel, so it must not swap the two buffers, or the
    // comparison below would meet the wrong one.
    const Ref<ComputeBuffer> filled = shader->Bound(3).GetBuffer("_AliveBuffer_NEW");
    system->desc.shape = UniversalParticleDescriptor::StaticMesh;
    EXPECT_TRUE(Step().empty()) << "the shader lacks that kernel";
    system->desc.enableKill = true;
    EXPECT_EQ(Step().size(), 1u);
    EXPECT_EQ(shader->Bound(2).GetBuffer("_AliveBuffer_CURRENT"), filled);
    EXPECT_EQ(shader->Bound(2).GetBuffer("_MeshIndexBuffer")->count, 36);

    const Ref<ComputeBuffer> counters = shader->Bound(0).GetBuffer("_CounterBuffer");
    // Junk in the five counters shows that UpdateKernelBuffers writes them afresh: 100000 dead
    // particles in the second and 0 in the others.
    counters->SetData(std::array{1, 2, 3, 4, 5});
    system->UpdateKernelBuffers();
    EXPECT_EQ(counters->GetData<int>(), (std::vector{0, 100000, 0, 0, 0}));

    system->SetEnabled(false);
    system->SetEnabled(true);
    EXPECT_EQ(Step().size(), 1u);
    EXPECT_EQ(shader->Bound(2).GetBuffer("_MeshIndexBuffer")->count, 36) << "it goes on emitting from its mesh";

    // These Refs test false once their objects are destroyed, so holding them past DestroyNow
    // shows whether the system gave back its mesh, ramp and buffer.
    const Ref<Mesh> mesh = system->renderMesh();
    DestroyNow(&system->gameObject());
    Play();
    EXPECT_TRUE(camera->CommandBuffers(CameraEvent::AfterForwardAlpha).empty());
    EXPECT_FALSE(mesh || ramp || filled);
}

TEST_F(GpuParticles, EmittersUploadTheirMeshes)
{
    const auto skin = Add("skin")->AddComponent<SkinnedMeshRenderer>();
    skin->sharedMesh = Mesh::Primitive(Primitive::Cube);
    skin->transform().SetLocalScale({1, 2, 1});
    SkinnedMeshBuffer buffer;
    buffer.Update(skin.Get());
    EXPECT_EQ(buffer.posBuffer->count, 24);
    EXPECT_EQ(buffer.localScale(), 0.5f);
    // Without a skin the index buffer shrinks to one element but still exists; DisposeBuffers is
    // what takes it away.
    buffer.Update(nullptr);
    EXPECT_EQ(buffer.idxBuffer->count, 1);
    buffer.DisposeBuffers();
    EXPECT_FALSE(buffer.idxBuffer);

    Draxen::GpuParticleSystem::SkinnedMeshEmitter baked(*skin);
    baked.Update();
    EXPECT_EQ(baked.LocalScale(), 0.5f);
    Draxen::GpuParticleSystem::MeshEmitter fixed(*emitter.gameObject().GetComponent<MeshRenderer>());
    fixed.Update();
    EXPECT_EQ(fixed.MeshPosBuffer()->GetData<Vector3>()[5], fixed.Mesh()->vertices()[5]);
    EXPECT_TRUE(fixed.HasNormal());
    EXPECT_EQ(fixed.VertexCount(), fixed.MeshNrmBuffer()->count);
    EXPECT_EQ(fixed.VertexCount(), fixed.MeshTexBuffer()->count);
    EXPECT_EQ(fixed.TriangleCount(), fixed.MeshIdxBuffer()->count);
    fixed.MeshRenderer()->transform().SetPosition({1, 2, 3});
    EXPECT_EQ(fixed.Transform().position(), (Vector3{1, 2, 3}));
    fixed.ReleaseBuffers();
    EXPECT_FALSE(fixed.MeshIdxBuffer());
}

TEST_F(GpuParticles, NoiseFollowsTheReferenceAndKernelsFollowKeywords)
{
    EXPECT_NEAR(Perlin::Noise(3.14f, 42, 7), 0.13692f, 0.0001f);
    EXPECT_EQ(Perlin::Noise(-3, 200), 0);
    EXPECT_FLOAT_EQ(Perlin::Noise(0.5f), -1);
    EXPECT_FLOAT_EQ(Perlin::Noise(-0.25f, 0.5f), Perlin::Noise(255.75f, 0.5f));
    // From one octave to the next the coordinate doubles and the weight halves, starting at 1/2,
    // so two octaves of 0.25 are Noise(0.25) / 2 + Noise(0.5) / 4.
    EXPECT_FLOAT_EQ(Perlin::Fbm(0.25f, 2), Perlin::Noise(0.25f) / 2 + Perlin::Noise(0.5f) / 4);
    EXPECT_FLOAT_EQ(Perlin::Fbm(Vector2{0.25f, 3.5f}, 1), Perlin::Noise(0.25f, 3.5f) / 2);
    EXPECT_FLOAT_EQ(Perlin::Fbm(Vector3{0.25f, 3.5f, 7.1f}, 1), Perlin::Noise(0.25f, 3.5f, 7.1f) / 2);
    NoiseTexture noise;
    noise.NoiseScale = {2, 4, 1};
    noise.Setup();
    EXPECT_FLOAT_EQ(noise.Texture()->GetPixel(128, 256).g, Perlin::Noise(0.5f, 0.5f));
    noise.Release();
    EXPECT_FALSE(noise.Texture());

    DeviceCaps::current() = DeviceCaps::Full();
    Kernel kernel(*shader, Kernel::KernelsByKeywords{{{}, "Init"}, {{"LAST"}, "Finish"}});
    kernel.EnableKeyword("LAST");
    CommandBuffer commands;
    kernel.Dispatch(commands, 1, 0, 1);
    EXPECT_TRUE(commands.IsEmpty());
    // This leads back to Init, index 0, which is where Bound(0) looks for the picture at the end.
    kernel.DisableKeyword("LAST");
    kernel.Set(commands, "_Planes", std::array{Vector4{1, 2, 3, 4}});
    kernel.Set(commands, "_Bones", std::array{Matrix4::Identity});
    kernel.Seti(commands, "_Cells", std::array{5, 6});
    kernel.Setf(commands, "_Weights", std::array{0.5f});
    // The Set calls above only record; the shader's numbers change when the buffer is executed.
    // The ints given to Seti arrive as floats.
    Graphics::Execute(commands);
    EXPECT_EQ(shader->numbers.GetVectorArray("_Planes"), (std::vector{Vector4{1, 2, 3, 4}}));
    EXPECT_EQ(shader->numbers.GetMatrixArray("_Bones").size(), 1u);
    EXPECT_EQ(shader->numbers.GetFloatArray("_Cells"), (std::vector{5.0f, 6.0f}));
    EXPECT_EQ(shader->numbers.GetFloatArray("_Weights"), (std::vector{0.5f}));
    kernel.BindOnce("_Picture", Texture2D::white().Get());
    EXPECT_TRUE(shader->Bound(0).GetTexture("_Picture"));
}

TEST_F(GpuParticles, CopiesKeepTheSettingsAndTheOverlayCountsFrames)
{
    using QXV3::MobileParticleSystem::MobileParticleManager;
    // This has to precede instance(), which creates the manager on its first call.
    EXPECT_FALSE(MobileParticleManager::hasInstance());
    EXPECT_EQ(&MobileParticleManager::instance(), &MobileParticleManager::instance());
    EXPECT_TRUE(MobileParticleManager::hasInstance());
    DeviceCaps::current() = DeviceCaps::Full();
    const auto original = AddSystem();
    original->gameObject().AddComponent<QXV3::MobileParticleSystem::MobileParticleSystem>()->main.lengthInSec = 3;
    const auto copy = objects.emplace_back(Instantiate(&original->gameObject()));
    const CurveRamp& copied = copy->GetComponent<UniversalParticleSystem>()->desc.sizeOverLife;
    EXPECT_EQ(copied.Curve, original->desc.sizeOverLife.Curve);
    Play();
    EXPECT_TRUE(copied.Texture() && original->desc.sizeOverLife.Texture()) << "each has its own";
    EXPECT_EQ(copy->GetComponent<QXV3::MobileParticleSystem::MobileParticleSystem>()->main.lengthInSec, 3);

    copy->AddComponent<Draxen::GpuParticleSystem::FPSUI>();
    // Ten frames of 0.125 seconds last 1.25 seconds, and 1 / 0.125 is 8 frames a second.
    for (int i = 0; i < 10; ++i) FrameLoop::Step(0.125f);
    EXPECT_EQ(DebugGui::shown().at(0).text, "FPS: 8");
}
