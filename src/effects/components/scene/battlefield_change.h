#pragma once

#include "core/names.h"
#include "host/maths/color.h"
#include "host/scene/routine.h"

#include <vector>

namespace Draxen
{

/// Changes a battlefield's ground, objects and weather behind a colour that fills the screen for a moment.
class BattlefieldChange : public Shared
{
public:
    static constexpr std::string_view MainFieldTag = "MainField";

    /// In place of a change that is under way. Empty texts change nothing.
    static void ChangeBattlefield(std::string matPath, std::string hideTag, std::string displayTag, std::string weatherProfile,
                                  Color specularColor, bool isHideUI);
    static void StopChangeBattlefield();  // also unloads the materials; the filter and the interface stay as they are

    static void Describe(TypeBuilder<BattlefieldChange>& t);

private:
    struct Field {
        std::string matPath, hideTag, displayTag, weatherProfile;
    };

    static Routine ColorChangeFunc(Field field, Color specularColor);
    static void ChangeField(const Field& field);
    static void EndRoutine();

    inline static std::vector<Ref<Material>> matList;
    inline static RoutineRef changCoroutine;
};

}
