#include "tools/console/state_conflict_model.h"

#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "host/object/no_case.h"
#include "host/scene/time.h"
#include "tools/general_date.h"

namespace Draxen::Tools::StateConflict
{

namespace
{

constexpr size_t MostRecords = 100;
constexpr std::string_view Rule = "------------------------------------------------------------\n";

template <class Entry>
std::optional<Entry> FindIn(const std::vector<Entry>& table, const std::string& nameEng)
{
    const auto found = std::ranges::find(table, nameEng, &Entry::nameEng);
    return found == table.end() ? std::nullopt : std::optional(*found);
}

template <class Entry>
std::string NamesOf(const std::optional<Entry>& entry)
{
    return entry ? Format("{0} ({1})", entry->nameZhs, entry->nameEng) : " ()";
}

}

ConflictEntry::ConflictEntry(std::string nameEng, std::string nameZhs, bool feedBack)
    : nameEng(std::move(nameEng)), nameZhs(std::move(nameZhs)), feedBack(feedBack)
{}

int ConflictEntry::CompareTo(const ConflictEntry& other) const
{
    const int byLetters = NoCase::Lower(nameEng).compare(NoCase::Lower(other.nameEng));
    return byLetters != 0 ? byLetters : other.nameEng.compare(nameEng);  // lower case comes first
}

bool ConflictEntry::Matches(std::string_view searchString, bool showSelected) const
{
    std::string upper(searchString);
    for (char& c : upper) c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
    const bool isFound = nameEng.find(upper) != nameEng.npos || nameZhs.find(searchString) != nameZhs.npos;
    return isFound && (!showSelected || isSelected);
}

void State::CheckVisible(std::string_view searchString, bool showActive, bool showSelected)
{
    isVisible = Matches(searchString, showSelected) && (!showActive || isActive);
}

void Command::CheckVisible(std::string_view searchString, bool showExecutable, bool showSelected)
{
    isVisible = Matches(searchString, showSelected) && (!showExecutable || isExecutable);
}

void Command::CheckExecutable(const std::vector<State>& stateTable)
{
    isExecutable = true;
    relationTable.clear();
    for (const State& state : stateTable) {
        const bool blocks = blockSet.contains(state.nameEng);
        if (blocks && state.isActive) isExecutable = false;
        if (!state.isVisible) continue;
        relationTable.emplace_back(blocks                              ? "0\t(指令无效)"
                                   : cancelSet.contains(state.nameEng) ? "1\t(打断状态)"
                                                                       : "\t(两者共存)");
    }
}

StateChangeRecord::StateChangeRecord(std::optional<State> preState, std::optional<Command> changeCommand,
                                     std::optional<State> curState, std::string frameCount, std::string_view traceback)
    : preState(std::move(preState)), changeCommand(std::move(changeCommand)), curState(std::move(curState)),
      changeTime(Clock::Now()), changeFrame(std::move(frameCount)), traceback(Format("{0}\n{1}", traceback, Rule))
{}

std::string StateChangeRecord::WriteRecord(int cnt) const
{
    std::string text =
        Format("变化时间: {0}\n变化帧数: {1}\n原始状态: {2}\n变化指令: {3}\n当前状态: {4}\n{5}", GeneralDate(changeTime),
               changeFrame, NamesOf(preState), NamesOf(changeCommand), NamesOf(curState), Rule);
    if (preState && curState && preState->nameEng == curState->nameEng) text = Replace(text, "变化", "阻止");
    return Format("记录{0:000}\n{1}", cnt, text);
}

void StateConflictModel::InitData()
{
    preFrame = Time::frameCount;
    scrollRecord = {1, 0};
    stateTable.clear();
    commandTable.clear();
    changeTable.clear();
    GetData();
}

void StateConflictModel::AddBlockRecord(std::string_view strBlockRecord)
{
    AddRecord(strBlockRecord, true);
    SaveLocalRecord();
}

void StateConflictModel::AddCancelRecord(std::string_view strCancelRecord)
{
    AddRecord(strCancelRecord, false);
}

void StateConflictModel::AddRecord(std::string_view text, bool isBlock)
{
    const Json message = Json::Parse(text);
    const auto state = FindIn(stateTable, message["state"].AsText());
    changeTable.emplace_back(state, FindIn(commandTable, message["command"].AsText()), isBlock ? state : std::nullopt,
                             message["frameCount"].AsText(), message["traceback"].AsText());
    if (changeTable.size() > MostRecords) changeTable.pop_front();
}

void StateConflictModel::SaveLocalRecord() const
{
    std::string text;
    for (size_t number = changeTable.size(); number > 0; --number) {
        const StateChangeRecord& record = changeTable[number - 1];
        text += record.WriteRecord(static_cast<int>(number)) + record.traceback;
    }
    ReplaceFile(HostPaths::desktopPath() + "/StateChangeRecordLog.txt", text);
}

void StateConflictModel::Describe(TypeBuilder<StateConflictModel>& t)
{
    t.Name("Draxen.Tools.StateConflict.StateConflictModel").Base<Component>();
}

static const Registered<StateConflictModel> registered;

}
