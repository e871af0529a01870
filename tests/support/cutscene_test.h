/*
 * Lets a test write a cutscene in memory and watch what it tells the scripts. Tracks, clips and
 * table entries go into the loaded `timeline` and `data`; `Load` then makes a playback of them,
 * which Lua and C++ both hold as `cut`. `Begin` or `Prepare` takes it further, and `PlayTo` steps
 * the frames. The commands that the playback calls pile up in the Lua list `heard`, which `Heard`
 * reads and empties. Helpers that use `cut`, such as `director`, `Bound` and `Created`, need a
 * `Load` first.
 */
#pragma once

#include "core/text.h"
#include "cutscene/cutscene_initializer.h"
#include "cutscene/cutscene_lua_stub.h"
#include "cutscene/cutscene_manager.h"
#include "cutscene/cutscene_player.h"
#include "host/animation/timeline/timeline_asset.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/object/json_fields.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"

#include <set>

/// The sample game with a cutscene that the test writes: it fills the empty "DefaultSplash", which stays loaded. Classes go by
/// their names and fields are JSON, as in an asset. The scripts have the cutscene as `cut` and its commands as `commands`; each
/// command is written down, and answered by the function of its name in `answers`.
class CutsceneTest : public SampleGame
{
protected:
    using Data = Draxen::Timeline::Data;

    void SetUp() override
    {
        SampleGame::SetUp();
        timeline = Draxen::AppFacade::resManager->LoadAsset<host::TimelineAsset>(Bundle, "DefaultSplash", -1);
        data = Draxen::AppFacade::resManager->LoadAsset<Data>(Bundle, "DefaultSplash_data", -1);
        // Numbers are rounded to hundredths, so 1.234 is heard as 1.23; filled lists become
        // "{a,b}" and other tables "?". The names in `asked` are questions, answered but not
        // written down. `extraInfo` has to read as nil, since any other name yields a function.
        // Answers get the arguments without the command table itself.
        Run(R"lua(
            manager, heard, answers = Draxen.AppFacade.cutsceneManager, {}, {}
            local function text(value)
                if type(value) == "number" then return tostring(math.floor(value * 100 + 0.5) / 100) end
                if tostring(value):find("Draxen.List", 1, true) == 1 and value.Count > 0 then
                    local items = {}
                    for i = 1, value.Count do items[i] = value[i - 1] end
                    value = items
                end
                if type(value) == "table" and value[1] then return "{" .. table.concat(value, ",") .. "}" end
                return (type(value) == "table" or type(value) == "userdata") and "?" or tostring(value)
            end
            local asked = {getSubtitleRuntimeScale = true, getCanvasTransform = true, dialogueTextParse = true}
            commands = setmetatable({}, {__index = function(_, name)
                if name == "extraInfo" then return end
                return function(self, ...)
                    local values = {}
                    for i = 1, select("#", ...) do values[i] = text((select(i, ...))) end
                    if not asked[name] then heard[#heard + 1] = name .. "(" .. table.concat(values, " ") .. ")" end
                    if answers[name] then return answers[name](...) end
                end
            end})
            answers.getCanvasTransform = require("game.cutscene_commands").getCanvasTransform
            function answers.dialogueTextParse(line) return line end)lua");
    }

    // Makes an object by its class name and reads the JSON into its fields; an unknown class
    // throws at once, so a misspelt name can't pass as an empty object.
    template <class T = host::Object>
    static host::Ref<T> Create(std::string_view className, std::string_view fields = "{}")
    {
        const host::Type* type = host::Type::Find(className);
        if (!type) throw std::invalid_argument("no class " + std::string(className));
        const host::Ref<host::Object> object = type->Create();
        host::JsonFields::Read(host::Json::Parse(fields), *type, object.Get());
        return object.As<T>();
    }
    host::Ref<host::TimelineTrack> AddTrack(std::string_view className, std::string_view fields = "{}")
    {
        return timeline->rootTracks.emplace_back(Create<host::TimelineTrack>(className, fields));
    }
    // Takes the end rather than the length: from 1 to 3.5 the duration is 2.5.
    static host::Ref<host::TimelineClip> AddClip(const host::Ref<host::TimelineTrack>& track, std::string_view className,
                                                 double start, double end, std::string_view fields = "{}")
    {
        const host::Ref<host::TimelineClip> clip = track->AddClip(Create<host::ClipAsset>(className, fields).Get());
        clip->start = start;
        clip->duration = end - start;
        return clip;
    }
    /// A track with one clip: "NpcDialog" stands for `NpcDialogTrack` and `NpcDialogClip`.
    host::Ref<host::TimelineTrack> AddFamily(const std::string& family, double start, double end, std::string_view fields = "{}")
    {
        const host::Ref<host::TimelineTrack> track = AddTrack(family + "Track");
        AddClip(track, family + "Clip", start, end, fields);
        return track;
    }
    /// An entry of the table that binds the record's object, or a component of it, to the track.
    void Bind(const host::Ref<host::TimelineTrack>& track, const host::Ref<Draxen::Timeline::RefAsset>& record,
              const std::string& component = {})
    {
        const auto key = host::New<Draxen::Timeline::TrackRef>();
        key->output = track;
        // The place in this list is the number that `Created` takes, so the order of the `Bind`
        // calls matters.
        data->reference.push_back({true, {}, component, key, record});
    }
    /// A track to which that kind of record is bound.
    host::Ref<host::TimelineTrack> AddBound(std::string_view kind, std::string_view fields = "{}")
    {
        // The track's own kind is of no interest here; it only gives the record something to be
        // bound to.
        const auto track = AddFamily("LuaMessage", 0, 5);
        Bind(track, Create<Draxen::Timeline::RefAsset>(kind, fields));
        return track;
    }
    // Asks the director of the current playback, so the result is empty when the binding is
    // missing or isn't a game object.
    host::Ref<host::GameObject> Bound(const host::Ref<host::TimelineTrack>& track) const
    {
        return director().Binding(track.Get()).As<host::GameObject>();
    }

    // Loads through Lua, so that the scripts' `cut` and the member are the same playback. A second
    // call replaces both.
    void Load(const std::string& name = "DefaultSplash")
    {
        Run("cut = manager:LoadCutscene('" + name + "', commands)");
        cut = Draxen::AppFacade::cutsceneManager->currentCutscene();
    }
    void Prepare(bool async)
    {
        Load();
        if (!async) return cut->Preload();
        // `isReady` is cleared before the call, as the callback may come at any time after it, and
        // an earlier test step may have left it true.
        Run("isReady = false cut:AsyncPreload(function() isReady = true end)");
        ASSERT_TRUE(PlayUntil("isReady"));
    }
    /// Loads it twice. The first one plays and is returned, the second is ready.
    host::Held<Draxen::Timeline::CutsceneLuaStub> BeginFirstOfTwo()
    {
        Load();
        cut->Preload();
        // Keeps hold of the first playback, because the next `Load` overwrites `cut`.
        const auto first = cut;
        Load();
        cut->Preload();
        first->Play();
        return first;
    }
    void Begin()
    {
        Load();
        Run("cut:Preload() cut:Play()");
    }
    // Ends at the time, at the cutscene's end or after 1000 frames, so a playback that stands
    // still can't hang the test. `IsEnd` is asked before the player's time in each round.
    void PlayTo(double time)
    {
        for (int frame = 0; frame < 1000 && !cut->IsEnd() && cut->player->time() < time; ++frame) host::FrameLoop::Step(FRAME);
    }
    // The frame after it gives work that is put off to a later frame its turn.
    void Destroy()
    {
        Run("manager:DestroyCutscene(cut)");
        host::FrameLoop::Step(FRAME);
    }
    host::TimelineDirector& director() const { return *cut->player->director; }
    /// What this playback has created for an entry of the table.
    host::Ref<host::Object> Created(size_t entry) const { return cut->initializer->references.at(entry).refAsset->asset(); }

    // The sample functions expect the command table as their first argument, which the recorder
    // has dropped, so it is put back here.
    static void UseSampleActors()
    {
        Run("for _, name in ipairs {'cloneMainPlayer', 'createNpc', 'createDynamicNpc', 'createTargetOnSlot'} do "
            "answers[name] = function(...) return require('game.cutscene_commands')[name](commands, ...) end end");
    }

    /// The commands since the last call: "openUIPanel(3 1) closeUIPanel(3)".
    static std::string Heard()
    {
        const auto commands = Lua<std::string>("table.concat(heard, ' ')");
        Run("heard = {}");
        return commands;
    }
    static std::multiset<std::string> SceneObjects()
    {
        // A multiset, so two objects of one name count twice and a leftover copy shows when the
        // names before and after are compared.
        std::multiset<std::string> names;
        // The comma makes the visitor insert the name and then return false.
        host::Scenes::Visit(true, [&](host::GameObject& object) { return names.insert(object.name), false; });
        return names;
    }

    static constexpr char Figure[] =
        R"({"isMain": true, "modelID": "assets", "templateID": "Assets/Res/Cutscene/Actors/Keeper.prefab"})";
    static constexpr char Bundle[] = "Cutscene/Timeline/DefaultSplash";
    host::Ref<host::TimelineAsset> timeline;
    host::Ref<Data> data;
    // Held, so the playback stays alive here whatever the scripts do with their own `cut`.
    host::Held<Draxen::Timeline::CutsceneLuaStub> cut;
};
