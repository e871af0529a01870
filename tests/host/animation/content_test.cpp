/*
 * Loads a prefab with its clips and timeline from a bundle on disk and checks that two copies of
 * it play by themselves. The JSON is written to a run folder, loaded as an AssetBundle and
 * instantiated twice; a single frame then moves the parts. Objects go first at the end, then the
 * bundle, then whatever has ended is freed.
 */
#include "host/animation/clip_player.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/assets/asset_bundle.h"
#include "host/assets/instantiate.h"
#include "host/device/whole_file.h"
#include "support/animated_scene.h"
#include "support/run_folder.h"

using namespace host;

namespace
{

// Ids tie the pieces together. The ClipPlayer on door moves leaf by clip 9, whose path starts at
// door. The timeline's track 11 is bound to object 5, so the path in clip 14 starts at leaf and
// finds knob.
constexpr const char* Content = R"({"name": "props/door.prefab", "assets": [
    {"id": 1, "type": "Template", "names": ["door"], "objects": [
        {"id": 2, "name": "door", "components": [
            {"id": 3, "type": "ClipPlayer", "fields": {"defaultClip": 9, "clips": [{"clip": 9}]}},
            {"id": 4, "type": "TimelineDirector", "fields": {"asset": 10, "bindings": [{"track": 11, "object": 5}]}}]},
        {"id": 5, "name": "leaf", "parent": 2, "components": [{"id": 6, "type": "Animator", "fields": {"speed": 2}}]},
        {"id": 7, "name": "knob", "parent": 5, "components": []}]},
    {"id": 9, "type": "AnimationClip", "names": ["open"], "isLooping": true, "events": [{"time": 1, "function": "OnOpen"}],
        "curves": [{"path": "leaf", "member": "localPosition.x",
            "curve": {"keys": [{"time": 0, "value": 0, "outTangent": 4}, {"time": 1, "value": 4, "inTangent": 4}]}}]},
    {"id": 10, "type": "TimelineAsset", "names": ["show"], "rootTracks": [11]},
    {"id": 11, "type": "AnimationTrack", "names": ["track"], "clips": [12]},
    {"id": 12, "type": "TimelineClip", "names": ["clip"], "start": 0, "duration": 8, "asset": 13},
    {"id": 13, "type": "AnimationClipAsset", "names": ["turn"], "clip": 14},
    {"id": 14, "type": "AnimationClip", "names": ["turn.anim"],
        "curves": [{"path": "knob", "member": "localPosition.y", "curve": {"keys": [{"time": 0, "value": 3}]}}]}]})";

TEST(AnimationContent, PlaysAsTheTemplateSays)
{
    const RunFolder folder;
    ReplaceFile(folder.path + "/door", Content);
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder.path + "/door");
    const Ref<GameObject> source = bundle->LoadAsset("door", TypeOf<GameObject>()).As<GameObject>();
    const Ref<GameObject> doors[] = {Instantiate(source.Get()), Instantiate(source.Get())};
    EXPECT_EQ(doors[0]->GetComponent<ClipPlayer>()->State("open")->clip->events()[0].function, "OnOpen");
    // Stopped before the first frame, so this door's leaf stays at 0 while the other's moves: the
    // copies share clips but not their playing state.
    doors[1]->GetComponent<ClipPlayer>()->Stop();
    FrameLoop::Step(0.5f);
    // Both tangents are 4, which makes the curve a straight line from 0 to 4, so half a second
    // gives 2.
    EXPECT_FLOAT_EQ(doors[0]->transform().Find("leaf")->localPosition().x, 2);
    EXPECT_FLOAT_EQ(doors[0]->transform().Find("leaf/knob")->localPosition().y, 3);
    EXPECT_FLOAT_EQ(doors[1]->transform().Find("leaf")->localPosition().x, 0);
    for (const Ref<GameObject>& door : doors) DestroyNow(door.Get());
    bundle->Unload(true);
    FreeEnded();
}

}
