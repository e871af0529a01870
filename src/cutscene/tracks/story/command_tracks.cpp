// The clips that do nothing but call the scripts: by a name that the author gives, or for an event or a screen shot.

#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

// Has the scripts execute one event when the clip starts to play; nothing is sent when it ends.
struct CallLuaEventClipBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    int64_t entID = 0;
    int eventID = 0;

    void OnPlay(Playable, const FrameData&) override
    {
        // An entity of 0 is accepted but an event of 0 isn't, so a clip with its default values
        // sends nothing.
        if (eventID >= 1 && entID >= 0) cmdLua("event_execEvent", entID, eventID);
    }

    static void Describe(TypeBuilder<CallLuaEventClipBehaviour>& t)
    {
        t.Name("Draxen.Timeline.CallLuaEventClipBehaviour").Base<PlayableBehaviour>();
        t.Saved("entID", &CallLuaEventClipBehaviour::entID);
        t.Saved("eventID", &CallLuaEventClipBehaviour::eventID);
    }
};

// Calls one script function when the clip starts and another when it stops, each with its own list
// of strings. Either name may be empty, which leaves out that call.
struct CallLuaFuncClipBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    std::string beginFunc, endFunc;
    std::vector<std::string> beginArgStrs, endArgStrs;

    void OnPlay(Playable, const FrameData&) override
    {
        // The strings go over as one list followed by its length, not as an argument each. With
        // "a" and "b" the function gets the list and 2.
        if (!beginFunc.empty()) cmdLua(beginFunc, beginArgStrs, beginArgStrs.size());
    }
    void OnPause(Playable, const FrameData&) override
    {
        // OnPause comes with a pause of the cutscene as well as at the clip's end, so the function
        // has to bear more than one call.
        if (!endFunc.empty()) cmdLua(endFunc, endArgStrs, endArgStrs.size());
    }

    static void Describe(TypeBuilder<CallLuaFuncClipBehaviour>& t)
    {
        t.Name("Draxen.Timeline.CallLuaFuncClipBehaviour").Base<PlayableBehaviour>();
        t.Saved("beginFunc", &CallLuaFuncClipBehaviour::beginFunc);
        t.Saved("endFunc", &CallLuaFuncClipBehaviour::endFunc);
        t.Saved("beginArgStrs", &CallLuaFuncClipBehaviour::beginArgStrs);
        t.Saved("endArgStrs", &CallLuaFuncClipBehaviour::endArgStrs);
    }
};

using CallLuaEventClip = SimpleClip<"Draxen.Timeline.CallLuaEventClip", CallLuaEventClipBehaviour, Can::Nothing>;
using CallLuaEventTrack = SimpleTrack<"Draxen.Timeline.CallLuaEventTrack">;
using CallLuaFuncClip = SimpleClip<"Draxen.Timeline.CallLuaFuncClip", CallLuaFuncClipBehaviour, Can::Nothing>;
using CallLuaFuncTrack = SimpleTrack<"Draxen.Timeline.CallLuaFuncTrack">;

// The other `registered` below stands in a namespace of its own, so the two names don't clash.
static const Registered<CallLuaEventClipBehaviour, CallLuaEventClip, CallLuaEventTrack, CallLuaFuncClipBehaviour, CallLuaFuncClip,
                        CallLuaFuncTrack>
    registered;

}

namespace Draxen::StoryTelling
{

// The message is itself the name of the script function, called without arguments. As above, an
// empty one is left out, and a pause sends the end message too.
struct LuaMessageBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    std::string beginMessage, endMessage;

    void OnPlay(Playable, const FrameData&) override
    {
        if (!beginMessage.empty()) cmdLua(beginMessage);
    }
    void OnPause(Playable, const FrameData&) override
    {
        if (!endMessage.empty()) cmdLua(endMessage);
    }

    static void Describe(TypeBuilder<LuaMessageBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.LuaMessageBehaviour").Base<PlayableBehaviour>();
        t.Saved("beginMessage", &LuaMessageBehaviour::beginMessage);
        t.Saved("endMessage", &LuaMessageBehaviour::endMessage);
    }
};

// Has no values to save and therefore no Describe, which is why only its clip and track are
// registered below.
struct ScreenShotBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    void OnPlay(Playable, const FrameData&) override { cmdLua("screenShotEvent"); }
};

using LuaMessageClip = SimpleClip<"Draxen.StoryTelling.LuaMessageClip", LuaMessageBehaviour, Can::Nothing>;
using LuaMessageTrack = SimpleTrack<"Draxen.StoryTelling.LuaMessageTrack">;
using ScreenShotClip = SimpleClip<"Draxen.StoryTelling.ScreenShotClip", ScreenShotBehaviour>;
using ScreenShotTrack = SimpleTrack<"Draxen.StoryTelling.ScreenShotTrack">;

// LuaMessageBehaviour is listed beside its clip because it describes its own saved fields.
static const Registered<LuaMessageBehaviour, LuaMessageClip, LuaMessageTrack, ScreenShotClip, ScreenShotTrack> registered;

}
