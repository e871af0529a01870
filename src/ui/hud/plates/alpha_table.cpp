/*
 * Hands out alpha indices, works out the effective alpha of each and packs four of them into one
 * shader float. An AlphaIndex takes its index through AllocateAlphaIndex and gives it back through
 * RecoveryAlphaIndex. In between, UpdateAlpha stores the alpha asked for and InnerSetAlpha its
 * product with that of the group. Changes wait in the arrays until CheckAlphaDirty uploads them.
 */
#include "ui/hud/plates/alpha_table.h"

#include "core/game_log.h"
#include "ui/hud/plates/top_logo_manager.h"

namespace Draxen::TopLogos
{

using namespace TopLogoConst;

AlphaTable::AlphaTable()
    : alphaArray{{{"TopLogoAlphaArrayA", ALPHA_ARRAY_LENGTH},
                  {"TopLogoAlphaArrayB", ALPHA_ARRAY_LENGTH},
                  {"TopLogoAlphaArrayC", ALPHA_ARRAY_LENGTH},
                  {"TopLogoAlphaArrayD", ALPHA_ARRAY_LENGTH}}}
{}

AlphaTable& AlphaTable::Instance()
{
    static AlphaTable& table = *new AlphaTable;  // never freed: other statics give indices back when the process ends
    return table;
}

void AlphaTable::InitAlpha()
{
    for (Entry& entry : entries) entry.source = entry.effective = 1;
    for (Hud::ShaderVectorArray& array : alphaArray) array.Fill(static_cast<float>(PackAlpha(1, 1, 1, 1)));
    CheckAlphaDirty();
}

int AlphaTable::GetNextAlphaIndex()
{
    if (alphaIndexQueue.empty()) {
        if (curMaxIndex < ALPHA_MAX_COUNT) return curMaxIndex++;
        TopLogoManager::ClearTopLogoCache(true);
    }
    // Looked at again because an AlphaIndex released during the clearing puts its index here. If
    // none was, the caller gets 0.
    if (!alphaIndexQueue.empty()) {
        const int index = alphaIndexQueue.front();
        alphaIndexQueue.pop_front();
        return index;
    }
    if (GameLog::ErrorEnabled() && !std::exchange(maxCountErrorFlag, true))
        GameLog::Error("TopLogo下标达到最大数量{0}", curMaxIndex);
    return 0;
}

int AlphaTable::AllocateAlphaIndex(int totalIndex)
{
    const int index = GetNextAlphaIndex();
    if (index == 0) return 0;
    // An index without a group becomes a group itself. Its list may remain from an earlier use,
    // emptied by RecoveryAlphaIndex.
    if (totalIndex == ALPHA_GROUP_UNCHANGE)
        totalAlphaIndexDic.try_emplace(index);
    else if (const auto group = totalAlphaIndexDic.find(totalIndex); group != totalAlphaIndexDic.end())
        group->second.push_back(index);
    At(index).group = totalIndex;
    return index;
}

void AlphaTable::RecoveryAlphaIndex(int index)
{
    const int totalIndex = std::exchange(At(index).group, ALPHA_GROUP_UNCHANGE);
    if (const auto group = totalAlphaIndexDic.find(totalIndex); group != totalAlphaIndexDic.end())
        std::erase(group->second, index);
    // Without this, the next group to get this index would fade the old members too.
    if (const auto own = totalAlphaIndexDic.find(index); own != totalAlphaIndexDic.end()) own->second.clear();
    alphaIndexQueue.push_back(index);
}

void AlphaTable::UpdateAlpha(int alphaIndex, float value)
{
    if (alphaIndex == 0) return;
    Entry& entry = At(alphaIndex);
    entry.source = value;
    if (entry.group != ALPHA_GROUP_UNCHANGE) return InnerSetAlpha(alphaIndex, GetSrcAlpha(entry.group) * value);

    InnerSetAlpha(alphaIndex, value);
    // Members keep their own source alpha, so a group at 0.5 brings a member of 0.8 to 0.4, and at
    // 1 back to 0.8.
    if (const auto group = totalAlphaIndexDic.find(alphaIndex); group != totalAlphaIndexDic.end()) {
        for (const int member : group->second) InnerSetAlpha(member, GetSrcAlpha(member) * value);
    }
}

void AlphaTable::InnerSetAlpha(int alphaIndex, float alpha)
{
    if (Utility::MathUtil::Approximately(At(alphaIndex).effective, alpha)) return;
    At(alphaIndex).effective = alpha;

    constexpr int FLOATS_PER_ARRAY = 4 * ALPHA_ARRAY_LENGTH;
    // Index 10 lies in float 2 with the indices 8 to 11, and all four are packed again because
    // they share it.
    const int place = alphaIndex / ALPHA_VALUE_DATA_COUNT;
    const Entry* const four = &At(place * ALPHA_VALUE_DATA_COUNT);
    const int packed = PackAlpha(four[0].effective, four[1].effective, four[2].effective, four[3].effective);
    alphaArray[static_cast<size_t>(place / FLOATS_PER_ARRAY)].Set(place % FLOATS_PER_ARRAY, static_cast<float>(packed));
}

int AlphaTable::PackAlpha(float a1, float a2, float a3, float a4)
{
    int packed = 0;
    // Runs from the last to the first, so that a1 becomes the lowest digit: 1, 0.5, 0, 1 gives 30
    // + 15 * 32 + 0 + 30 * 32768 = 983550. The clamp keeps a digit from spilling into its
    // neighbour.
    for (const float alpha : {a4, a3, a2, a1})
        packed = packed * ALPHA_VALUE_STEP + Mathx::FloorToInt(Mathx::Clamp01(alpha) * ALPHA_VALUE_SINGLE_MAX);
    return packed;
}

void AlphaTable::CheckAlphaDirty()
{
    for (Hud::ShaderVectorArray& array : alphaArray) array.UploadIfDirty();
}

}
