/*
 * Checks that a restart brings the game back to the state of a fresh start. It takes a picture of
 * all readable static members and of the members of all managers, has the scripts play through
 * nearly every chapter of their tour, changes some settings on top, restarts and takes the picture
 * again. Differences are gathered into one text, so a failure names each leftover at once. Members
 * that move on by nature are listed as exceptions.
 */
#include "core/text.h"
#include "host/object/member.h"
#include "host/physics/physics_settings.h"
#include "host/scene/time.h"
#include "support/sample_game.h"

#include <map>
#include <set>

using namespace Draxen;

namespace
{

using Values = std::map<std::string, std::string>;

// Makes a value comparable as text. Objects and functions are only told apart from none, since a
// restart makes new ones and their identity would always differ. Lists are shown item by item, so
// 1 and 2 become "1, 2, ".
std::string Show(const Value& value)
{
    switch (value.kind) {
        case Kind::None: return "none";
        case Kind::Bool:
        case Kind::Integer: return ToText(value.integer);
        case Kind::Number: return ToText(value.number);
        case Kind::View:
        case Kind::Text: return std::string(value.AsText());
        case Kind::Object: return value.object ? "an object" : "none";
        case Kind::Shared: return value.shared ? "an object" : "none";
        case Kind::Script: return "a function";
        // Lists and the kinds made of floats are left for the code below the switch.
        default: break;
    }
    std::string text;
    if (value.kind == Kind::List) {
        for (const Value& item : *value.list) text += Show(item) + ", ";
    }
    for (int i = 0; i < FloatCount(value.kind); ++i) text += ToText(value.floats[i]) + " ";
    return text;
}

// Without an object it reads the static members, with one the others. An error is kept as the
// value, so a property that throws has to throw the same after the restart.
void Add(Values& values, const Type& type, void* object)
{
    for (const Member* member : type.members()) {
        const bool isRead = member->role == Member::Role::Field || (member->role == Member::Role::Property && member->call);
        // The middle test drops static members when there is an object and the others when there
        // is none. The last one drops inherited static members, which are read with the class that
        // owns them.
        if (!isRead || member->isStatic != !object || (member->isStatic && member->owner != &type)) continue;
        try {
            values[Format("{0}.{1}", type.name, member->name)] = Show(member->Get(object));
        } catch (const std::exception& error) {
            values[Format("{0}.{1}", type.name, member->name)] = error.what();
        }
    }
}

/// What all classes and all managers say of themselves.
Values Everything()
{
    Values values;
    for (const Type* type : Type::All()) Add(values, *type, nullptr);
    for (const DZ::Core::ManagerInfo& info : AppFacade::instance().managers()) {
        auto* manager = dynamic_cast<Referable*>(info.manager());
        Add(values, *manager->Class(), manager);
    }
    return values;
}

}

TEST_ALONE(SampleGame, ARestartEndsWhatTheScriptsHaveSwitchedOn)
{
    Play(2);
    // The picture is taken two seconds into the game, and the second one two seconds after the
    // restart, so that both show the same stage.
    const Values before = Everything();
    std::vector<std::string> chapters = Split(Lua<std::string>("tour.contents()"), ' ');
    std::erase(chapters, "application");  // it restarts the game itself
    for (const std::string& chapter : chapters) {
        Run(Format("tour.play('{0}', 0)", chapter));
        ASSERT_TRUE(PlayUntil("tour.state() == 'over'")) << chapter;
        // The loop walks a copy, so that what Take does to the captured lines can't upset it. Only
        // faults that the chapter itself excuses are taken out.
        for (const CapturedLog::Line& line : std::vector(CapturedLog::lines)) {
            if (IsFault(line.type, line.text) && AppFacade::luaManager->InvokeFunction<bool>("tour.excuses", line.text))
                log.Take(line.text);
        }
        ASSERT_NE(Lua<std::string>("tour.finish()"), "") << chapter;
    }
    // These settings live outside the scripts and wouldn't go away with them. isOld is a global of
    // the old scripts, and the wait below ends only when new ones without it have their player.
    Run(R"(Draxen.AppFacade.resManager:SpeedUpAsyncLoad(true)
        Draxen.Load.AssetBundles.AssetBundleManager.UnloadCountPerFrame = 3
        Draxen.Utility.PUtil.EnablePhysicsSimulation(false)
        DZ.Utils.Utils.SetTimeScale(0.5)
        isOld = true
        Draxen.CommonInterface.ChangeToGameClean())");
    ASSERT_TRUE(PlayUntil("not isOld and dz and dz.me"));
    Play(2);

    // Compared with fixed values, so these two hold whatever the first picture contained.
    EXPECT_EQ(Time::timeScale, 1);
    EXPECT_TRUE(PhysicsSettings::autoSimulation);

    const Values after = Everything();
    const std::set<std::string> goesOn{"Draxen.Core.CoreManager.logicFrame",
                                       "Draxen.Core.CoreManager.logicTickTime",
                                       "Draxen.Core.CoreManager.worldLogicFrame",
                                       "Draxen.Manager.TickManager.now",
                                       "Host.Time.frameCount",
                                       "Host.Input.mousePosition",
                                       "Live.Engine.Broadcast.BroadcastManager.currentPlatform"};
    std::string changes;
    for (const auto& [name, value] : before) {
        // A name that is missing from the second picture makes at throw, which fails the test as
        // well.
        if (after.at(name) != value && !goesOn.contains(name))
            changes += Format("{0}: {1}, before {2}\n", name, after.at(name), value);
    }
    EXPECT_EQ(changes, "");
}
