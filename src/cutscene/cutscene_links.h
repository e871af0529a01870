#pragma once

#include "cutscene/names.h"
#include "host/object/value.h"

#include <span>

namespace Draxen::Timeline
{

/// Calls a command of the scripts that run the cutscene, such as `cmdLua("openUIPanel", id, 3)`. Returns the command's first
/// result and throws its errors. Without scripts, and after the cutscene has ended, it does nothing and returns an empty value.
class CmdLua
{
public:
    using Dispatch = Callback<Value(std::string_view funcName, std::span<const Value> args)>;

    CmdLua() = default;
    explicit CmdLua(Dispatch dispatch) : dispatch(std::move(dispatch)) {}

    explicit operator bool() const { return static_cast<bool>(dispatch); }

    template <class... A>
    Value operator()(std::string_view funcName, const A&... args) const
    {
        const Value list[sizeof...(A) + 1] = {Value::Of(args)...};
        return dispatch(funcName, {list, sizeof...(A)});
    }

private:
    Dispatch dispatch;
};

// What a cutscene gives to its tracks and clips. These pass it on to each behaviour that derives from the same structs. Tracks
// and clips stay loaded after the cutscene has ended, so none of this keeps anything alive.

struct ILuaCutsceneCmd {
    CmdLua cmdLua;
};

struct ITrackBranchID {
    static constexpr int NoBranch = -1;

    int trackBranchID = NoBranch;
};

struct ICutsceneInitializer {
    Ref<CutsceneInitializer> cutsceneInitializer;
};

}

namespace Draxen::StoryTelling
{

struct IRequireEnv {
    Ref<EnvironmentHandle> env;
};

}

namespace Draxen::Timeline
{

using StoryTelling::IRequireEnv;

/// All four, as tracks and clips have them.
struct CutsceneLinks : ILuaCutsceneCmd, ITrackBranchID, ICutsceneInitializer, IRequireEnv {
    template <class Behaviour>
    void HandOn(Behaviour& behaviour) const
    {
        if constexpr (std::is_base_of_v<ILuaCutsceneCmd, Behaviour>) behaviour.cmdLua = cmdLua;
        if constexpr (std::is_base_of_v<ITrackBranchID, Behaviour>) behaviour.trackBranchID = trackBranchID;
        if constexpr (std::is_base_of_v<ICutsceneInitializer, Behaviour>) behaviour.cutsceneInitializer = cutsceneInitializer;
        if constexpr (std::is_base_of_v<IRequireEnv, Behaviour>) behaviour.env = env;
    }
};

}
