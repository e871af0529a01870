/*
 * Gives the drawing tests a real GL device, a small target and helpers to record flat squares and
 * read pixels. A test calls Begin, records its draws, executes the commands itself and then looks
 * with At. The helpers share one command buffer and one target, so Begin has to come first.
 */
#pragma once

#include "host/render/command_buffer.h"
#include "host/render/device/gl/gl_device.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"
#include "support/clean_log.h"

namespace host
{

/// Draws into a small picture, seen from the front: x and y run from -1 to 1.
struct Drawing : testing::Test {
    // A pixel is 0.25 units wide. Squares with edges on multiples of that cover whole pixels.
    static constexpr int Side = 8;

    CleanLog log;
    GlDevice device;
    Ref<RenderTexture> target = New<RenderTexture>(Side, Side, 24);
    Held<CommandBuffer> commands = Make<CommandBuffer>("Test");

    void SetUp() override { RenderDevice::Use(&device); }
    // Lets go of the device before it is destroyed with the fixture.
    void TearDown() override { RenderDevice::Use(nullptr); }

    void Begin(const Color& background)
    {
        commands->Clear();
        commands->SetRenderTarget(target);
        commands->ClearRenderTarget(true, true, background);
        commands->SetViewProjection(Matrix4::Identity, Matrix4::Orthographic(-1, 1, -1, 1, -1, 1));
    }
    /// As content brings one: a name and a pass, for which the device has a program.
    static Ref<Shader> ContentShader(std::string_view name)
    {
        const Ref<Shader> shader = New<Shader>();
        shader->name = name;
        shader->passes.emplace_back();
        // Comes last, when the name and the pass are in place.
        ObjectTable::Created(*shader);
        return shader;
    }
    Ref<Material> Flat(const Color& color, std::initializer_list<std::pair<const char*, float>> state = {})
    {
        const Ref<Material> material = New<Material>(Shader::Find("Velmara Shaders/Util/SimpleColor").Get());
        material->SetColor("_Color", color);
        for (const auto& [property, value] : state) material->SetFloat(property, value);
        return material;
    }
    void DrawSquare(const Ref<Material>& material, Vector3 center, float side)
    {
        // A side of 1 around the origin reaches from -0.5 to 0.5 and covers pixels 2 to 5 each
        // way.
        const Matrix4 model = Matrix4::Placement(center, {}, Vector3::One * side);
        commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), model, material.Get());
    }
    Color32 At(int x, int y) { return Color32(target->Pixels()->Get(x, y)); }
};

inline constexpr Color32 Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, White{255, 255, 255}, Black{0, 0, 0};

}
