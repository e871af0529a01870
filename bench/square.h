/*
 * Brings the scripted square of the sample game into a known state for benchmarks, and offers a
 * render device that swallows its calls. Control goes through Lua: a script starts something, then
 * frames are stepped until a Lua condition holds. Enter has to come before Gather and Clear, since
 * it sets the global table they call into. The walk clip gets its dense curves on the way in,
 * before the scene is entered.
 */
#pragma once

#include "booted_game.h"
#include "core/text.h"
#include "host/animation/animation_clip.h"
#include "host/render/device/render_device.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

#include <numbers>

/// The square of the sample game (game/sample/lua/game/square.lua), full of people who walk.
struct Square {
    static constexpr char Skeleton[] = "character/10004/prefabs/10004_skeleton.prefab";
    static constexpr char Walk[] = "character/10004/ani/10004_walk.fbx";

    static void Enter()
    {
        BootedGame::Ensure();
        // The Lua global serves as the mark of an earlier call, so the curves are refined and the
        // square entered only the first time.
        if (Draxen::AppFacade::luaManager->DoString<bool>("return square ~= nil")) return;
        RefineWalk();
        Run("square = require 'game.square'; square.enter()");
        StepUntil("square.isEntered()");
    }
    static void Gather(int64_t people)
    {
        // The request only starts the gathering; the wait after it makes sure that callers measure
        // with square.isReady() true.
        Run(Draxen::Format("square.gather({0})", people));
        StepUntil("square.isReady()");
    }
    static void Clear()
    {
        Run("square.clear()");
        // A fixed 30 frames, with no condition to wait for.
        Step(30);
    }
    static void Step(int frames)
    {
        for (int i = 0; i < frames; ++i) host::FrameLoop::Step(BootedGame::Frame);
    }

private:
    static void Run(const std::string& script) { Draxen::AppFacade::luaManager->DoString(script); }

    // Tests before it steps, so a condition that already holds costs no frame. After 3000 frames
    // without success it throws, so a broken script ends the run instead of hanging it.
    static void StepUntil(const std::string& condition)
    {
        // In Lua, "not not" turns any value into a boolean, nil into false, which suits the bool
        // asked for here.
        for (int frame = 0; !Draxen::AppFacade::luaManager->DoString<bool>("return not not (" + condition + ")"); ++frame) {
            if (frame == 3000) throw std::runtime_error("waited in vain for " + condition);
            Step(1);
        }
    }

    /// The walk of the sample's character has few curves. Here each bone gets a key in every frame, as exporters write them.
    static void RefineWalk()
    {
        using namespace host;
        using Draxen::Manager::LoadSessionKey;
        // Keys 0 to 30, so the last one lies at 30 times the frame length.
        constexpr int Keys = 31;
        const auto resources = Draxen::AppFacade::resManager;
        const auto skeleton = resources->LoadAsset<GameObject>(Skeleton, LoadSessionKey::InvalidKey);
        const auto walk = resources->LoadAsset<AnimationClip>(Walk, LoadSessionKey::InvalidKey);
        std::vector<std::pair<std::string, Transform*>> bones;
        // A lambda can't name itself, so it receives itself as self; the written return type is
        // needed because the recursive call comes before one could be deduced. Paths are relative
        // to the skeleton and leave its root out: a child "a" with a child "b" gives "a" and
        // "a/b".
        const auto collect = [&](auto& self, Transform& at, const std::string& path) -> void {
            for (Transform* const child : at.children()) {
                const std::string childPath = path + child->name();
                bones.emplace_back(childPath, child);
                self(self, *child, childPath + "/");
            }
        };
        collect(collect, skeleton->transform(), "");
        for (const auto& [path, bone] : bones) {
            // Slots 0 to 2 hold the position's x, y and z, slots 3 to 6 the rotation's x, y, z and
            // w. The two loops that set the curves rely on this order.
            AnimationCurve curves[7];
            for (int key = 0; key < Keys; ++key) {
                const float time = static_cast<float>(key) * BootedGame::Frame;
                // The same in every key: the bone stays where the skeleton has it, and only its
                // rotation changes.
                const Vector3 place = bone->localPosition();
                // One full swing per unit of time: the angle is 0 at time 0, 10 at 0.25, 0 again
                // at 0.5 and -10 at 0.75.
                const Quaternion turn = Quaternion::Euler(10 * std::sin(2 * std::numbers::pi_v<float> * time), 0, 0);
                const float values[] = {place.x, place.y, place.z, turn.x, turn.y, turn.z, turn.w};
                for (int i = 0; i < 7; ++i) curves[i].AddKey(CurvePoint{time, values[i]});
            }
            // Indexing the literal picks the letter, so i = 1 gives "localPosition.y". The
            // rotation's curves start three slots later: its w, i = 3, comes from curves[6].
            for (int i = 0; i < 3; ++i) walk->SetCurve(path, "Transform", std::string("localPosition.") + "xyz"[i], curves[i]);
            for (int i = 0; i < 4; ++i)
                walk->SetCurve(path, "Transform", std::string("localRotation.") + "xyzw"[i], curves[i + 3]);
        }
    }
};

/// Takes what is drawn and does nothing.
struct NoDevice : host::RenderDevice {
    void SetTargets(const host::TargetBinding&) override {}
    void Clear(const host::ClearDesc&) override {}
    void Draw(const host::ResolvedDraw&, const host::DrawOrigin&) override {}
    void Dispatch(const host::ResolvedDispatch&) override {}
    void Copy(const host::CopyDesc&) override {}
    // False and an untouched image: a caller gets no pixels from this device.
    bool Read(const host::Texture&, const host::Rect&, host::PixelImage&) override { return false; }
    void Signal(const host::DeviceEvent&) override {}
    void EndFrame() override {}

    // In use from construction to destruction. The destructor leaves no device set rather than the
    // one before, so two of these shouldn't be nested.
    NoDevice() { Use(this); }
    ~NoDevice() override { Use(nullptr); }
};
