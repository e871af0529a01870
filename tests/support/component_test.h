#pragma once

#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "support/clean_log.h"
#include "support/ui_test.h"

/// Objects that end with the test, and frames of a fiftieth of a second.
class ComponentTest : public UiTest
{
protected:
    static void Play(float seconds = 0.02f)
    {
        for (int frames = host::Mathx::RoundToInt(seconds / 0.02f); frames > 0; --frames) host::FrameLoop::Step(0.02f);
    }

    /// Adds a component whose fields are filled before it wakes.
    template <class T, class F>
    static host::Ref<T> Author(host::GameObject& object, F&& fill)
    {
        object.SetActive(false);
        const host::Ref<T> component = object.AddComponent<T>();
        fill(*component);
        object.SetActive(true);
        return component;
    }

    /// A cube with an effect's material of its own.
    host::Renderer& Glowing(host::GameObject* parent = nullptr)
    {
        const auto cube = objects.emplace_back(host::GameObject::CreatePrimitive(host::Primitive::Cube));
        if (parent) cube->transform().SetParent(&parent->transform());
        host::Renderer& renderer = *cube->GetComponent<host::Renderer>();
        renderer.SetSharedMaterial(host::New<host::Material>(host::Shader::Find("Effect/ParticleBlendHDR").Get()).Get());
        return renderer;
    }

    CleanLog log;
};
