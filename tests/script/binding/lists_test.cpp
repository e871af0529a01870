/*
 * Checks that lists of the client reach Lua counting from 0, can be assigned to a matching field
 * of another object and are refused by a field with other elements.
 */
#include "host/scene/frame_loop.h"
#include "support/script_test.h"

using ListsTest = ScriptTest;

TEST_F(ListsTest, CountFromZeroAndMayBeGivenBack)
{
    lua->DoString(R"(
        local way = Host.GameObject.Create("way"):AddComponent("Host.UI.LineGraphic")
        way.Points = {Vector2(1, 2), Vector2(3, 4)}
        assert(way.Points.Count == 2 and way.Points.Length == 2 and way.Points[1].y == 4)
        local found, problem = pcall(function() return way.Points[2] end)
        assert(not found and problem:find("there is no element 2 in a list of 2"))

        local copy = Host.GameObject.Create("copy"):AddComponent("Host.UI.LineGraphic")
        copy.Points = way.Points
        assert(copy.Points[0].x == 1)

        skin = Host.GameObject.Create("skin"):AddComponent("Host.SkinnedMeshRenderer")
        assert(not pcall(function() skin.bones = way.Points end))
        skin.bones = {way.transform, copy.transform}
        bones = skin.bones
        way.gameObject:Destroy())");
    // A frame passes between Destroy and the check. The first bone then reads as nil, yet the list
    // keeps its slot and still counts 2.
    host::FrameLoop::Step(0.1f);
    lua->DoString("assert(bones[0] == nil and bones[1] == skin.bones[1] and bones.Count == 2)");
}
