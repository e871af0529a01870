// Keeps sounds in step with their clips. The scripts play them.

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "audio/runtime_manager.h"
#include "cutscene/tracks/script_answers.h"
#include "cutscene/tracks/track_frame.h"
#include "script/lua_table.h"

namespace Draxen::StoryTelling
{

// One clip's sound. A script command starts it, the mixer's calls to Follow keep it in step, and
// OnPause stops it. OnPlay starts it from the beginning unless isCanMiddlePlay is set; then it
// only marks the start as due, and PrepareFrame starts it at the clip's own time.
class FmodBehaviour : public PlayableBehaviour, public ILuaCutsceneCmd
{
public:
    struct EventParam {
        std::string name;
        float value = 0;

        static void Describe(TypeBuilder<EventParam>& t);
    };

    std::string Event;
    int stopMode = 0;  // stored only
    std::vector<EventParam> paramArray;
    float maxInterval = 0.4f;      // seconds; a longer step of the clip's time moves the sound along
    bool isCanMiddlePlay = false;  // it begins wherever the clip is entered
    float middlePlayTime = 0;      // seconds added to that place
    bool isWarmupAudio = false;

    ExposedRef bindingTarget;  // where it sounds

    void OnGraphStart(Playable node) override;
    void OnPlay(Playable node, const FrameData& frame) override;
    void PrepareFrame(Playable node, const FrameData& frame) override;
    void OnPause(Playable node, const FrameData& frame) override;
    void Follow(double time, float volume);

    static void Describe(TypeBuilder<FmodBehaviour>& t);

private:
    Held<LuaTable> Parameters() const;

    // Names the sound in the later commands; when a new answer holds no usable key, the old one
    // stays.
    int audioKey = 0;
    double preTime = 0;
    float preVolume = 0;
    bool isDue = false;  // it begins with the next frame
};

class FmodClip : public ClipOf<FmodBehaviour>
{
public:
    ExposedRef bindingTarget;

    static void Describe(TypeBuilder<FmodClip>& t);

protected:
    void Fill(FmodBehaviour& behaviour, PlayableGraph) override { behaviour.bindingTarget = bindingTarget; }
};

struct FmodMixBehaviour : PlayableBehaviour {
    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        for (const auto& input : Inputs<FmodBehaviour>(node)) {
            // An input of weight 0 is passed over, so no volume of 0 goes out from here; the sound
            // ends with OnPause.
            if (input.weight > 0) input.behaviour.Follow(input.time(), input.weight);
        }
    }

    static void Describe(TypeBuilder<FmodMixBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.FmodMixBehaviour").Base<PlayableBehaviour>();
    }
};

using FmodTrack = SimpleTrack<"Draxen.StoryTelling.FmodTrack", FmodMixBehaviour>;

void FmodBehaviour::OnGraphStart(Playable)
{
    if (isWarmupAudio) Audio::RuntimeManager::WarmUpEvent(Event);
}

void FmodBehaviour::OnPlay(Playable node, const FrameData&)
{
    isDue = isCanMiddlePlay;
    preVolume = 0;  // the new sound has its full one
    if (isCanMiddlePlay || !AppFacade::luaManager) return;
    // A clip entered at 3 s starts its sound at 0; the first Follow then sees a step of 3, above
    // the default of 0.4, and moves it.
    preTime = 0;  // after a pause it is moved to where the picture is
    const auto target = bindingTarget.Resolve<Transform>(node.graph());
    audioKey = AudioKeyOf(cmdLua("playFmod", Event, target, Parameters()), audioKey);
}

void FmodBehaviour::PrepareFrame(Playable node, const FrameData&)
{
    // The exchange comes first, so the mark is used up even without a luaManager, and one OnPlay
    // starts at most one sound here.
    if (!std::exchange(isDue, false) || !AppFacade::luaManager) return;
    // Follow measures its next step from this time. Entered at 5 s with a middlePlayTime of 0.2,
    // the sound starts at 5.2, and a Follow at 5 sees a step of 0 and leaves the lead alone.
    preTime = node.time();  // a sound that begins is in step, with its lead
    const auto target = bindingTarget.Resolve<Transform>(node.graph());
    audioKey = AudioKeyOf(cmdLua("playFmodByTime", Event, preTime + middlePlayTime, target, Parameters()), audioKey);
}

void FmodBehaviour::OnPause(Playable, const FrameData&)
{
    // A clip left before its sound began must not begin it in a later frame.
    isDue = false;
    cmdLua("stopFmod", audioKey, Event);
}

void FmodBehaviour::Follow(double time, float volume)
{
    const auto step = static_cast<float>(time - std::exchange(preTime, time));
    // preTime moves on with each call, so a single long step counts, forward or back, and short
    // ones don't add up. At the default, 2.0 to 2.5 is moved and 2.0 to 2.3 is not.
    if (std::abs(step) > maxInterval) cmdLua("setAudioTimeline", audioKey, time);
    // OnPlay sets preVolume to 0 and the mixer passes weights above 0, so the first call after
    // OnPlay sends the volume; later ones do so on a change.
    if (std::exchange(preVolume, volume) != volume) cmdLua("setAudioVolume", audioKey, volume);
}

// Null when there are no parameters. Both callers check luaManager first, which making the table
// relies on. Of two parameters with the same name, the later one stays.
Held<LuaTable> FmodBehaviour::Parameters() const
{
    if (paramArray.empty()) return nullptr;
    const auto table = AppFacade::luaManager->DoString<Held<LuaTable>>("return {}");
    for (const EventParam& parameter : paramArray) table->RawSet(parameter.name, Value::Of(parameter.value));
    return table;
}

void FmodBehaviour::EventParam::Describe(TypeBuilder<EventParam>& t)
{
    t.Name("Draxen.StoryTelling.FmodBehaviour.EventParam");
    t.Saved("name", &EventParam::name);
    t.Saved("value", &EventParam::value);
}

void FmodBehaviour::Describe(TypeBuilder<FmodBehaviour>& t)
{
    t.Name("Draxen.StoryTelling.FmodBehaviour").Base<PlayableBehaviour>();
    t.Saved("Event", &FmodBehaviour::Event);
    t.Saved("stopMode", &FmodBehaviour::stopMode);
    t.Saved("paramArray", &FmodBehaviour::paramArray);
    t.Saved("maxInterval", &FmodBehaviour::maxInterval);
    t.Saved("isCanMiddlePlay", &FmodBehaviour::isCanMiddlePlay);
    t.Saved("middlePlayTime", &FmodBehaviour::middlePlayTime);
    t.Saved("isWarmupAudio", &FmodBehaviour::isWarmupAudio);
}

void FmodClip::Describe(TypeBuilder<FmodClip>& t)
{
    t.Name("Draxen.StoryTelling.FmodClip").Base<TimelineClipAsset>();
    // "template" is a reserved word in C++, so the member can't share the name of its saved key.
    t.Saved("template", &FmodClip::prototype);
    t.Saved("bindingTarget", &FmodClip::bindingTarget);
}

static const Registered<FmodBehaviour::EventParam, FmodBehaviour, FmodClip, FmodMixBehaviour, FmodTrack> registered;

}
