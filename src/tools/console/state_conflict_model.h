#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <deque>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Draxen::Tools::StateConflict
{

/// A state or a command, as the viewer lists it.
struct ConflictEntry {
    std::string nameEng;    // its key in the conflict table
    std::string nameZhs;    // as it is shown
    bool feedBack = false;  // the player is told of its conflicts
    bool isSelected = false, isVisible = false;

    ConflictEntry(std::string nameEng, std::string nameZhs, bool feedBack);
    int CompareTo(const ConflictEntry& other) const;  // by `nameEng`, as in a dictionary

protected:
    bool Matches(std::string_view searchString, bool showSelected) const;
};

/// A state of the player: flying, riding.
struct State : ConflictEntry {
    bool isActive = false;

    using ConflictEntry::ConflictEntry;
    void CheckVisible(std::string_view searchString, bool showActive, bool showSelected);
};

/// Something that the player may do.
struct Command : ConflictEntry {
    bool isExecutable = false;
    std::set<std::string> blockSet, cancelSet;  // the states that block it, and those that it ends
    std::vector<std::string> relationTable;     // one text for each visible state

    using ConflictEntry::ConflictEntry;
    void CheckVisible(std::string_view searchString, bool showExecutable, bool showSelected);
    void CheckExecutable(const std::vector<State>& stateTable);
};

/// One conflict that the game has reported. States and commands that the viewer doesn't know are missing.
struct StateChangeRecord {
    std::optional<State> preState;
    std::optional<Command> changeCommand;
    std::optional<State> curState;  // the same as before for a block, none for a cancel
    int64_t changeTime;             // local ticks
    std::string changeFrame, traceback;

    StateChangeRecord(std::optional<State> preState, std::optional<Command> changeCommand, std::optional<State> curState,
                      std::string frameCount, std::string_view traceback);
    std::string WriteRecord(int cnt) const;
};

/// What a desktop viewer knows of the conflicts in a running game. The viewer fills the tables and hands the messages over.
class StateConflictModel : public Component
{
public:
    std::string searchStateString, searchCommandString;
    bool showActiveState = true, showExecutableCommand = true;
    bool showSelectedState = false, showSelectedCommand = false;
    int recordRange = 10, refreshFrame = 10, preFrame = 0;
    Vector2 scrollRecord, scrollChart;

    std::vector<StateConflict::State> stateTable;
    std::vector<Command> commandTable;
    std::deque<StateChangeRecord> changeTable;  // the oldest first

    void InitData();
    virtual void GetData() {}                                    // a viewer fills the tables here
    virtual void UpdateData(std::string_view strChangeTable) {}  // and marks the active states

    // They take the JSON object of a message, and throw `JsonError` for one that isn't complete.
    void AddBlockRecord(std::string_view strBlockRecord);  // also saves
    void AddCancelRecord(std::string_view strCancelRecord);
    void SaveLocalRecord() const;  // on the desktop, the newest first

    static void Describe(TypeBuilder<StateConflictModel>& t);

private:
    void AddRecord(std::string_view text, bool isBlock);
};

}
