#pragma once

#include "ui/hud/plates/top_logo_const.h"
#include "ui/hud/shader_vector_array.h"

#include <array>
#include <deque>
#include <unordered_map>
#include <utility>

namespace Draxen::TopLogos
{

/// The alphas of all that fades on name plates, by index, and the four shader arrays that hold them. A plate's own index is
/// a group: its alpha multiplies that of its members. Index 0 is none, and always opaque.
///
/// Index i is digit i % 4, to base 32, of float i / 4 of the arrays A to D; the digit 30 stands for alpha 1.
class AlphaTable
{
public:
    static AlphaTable& Instance();

    void InitAlpha();  // all become opaque; indices in use stay in use
    void UpdateAlpha(int alphaIndex, float value);
    float GetSrcAlpha(int alphaIndex) const { return entries.at(static_cast<size_t>(alphaIndex)).source; }
    void CheckAlphaDirty();  // uploads what has changed
    int usedCount() const { return curMaxIndex - 1 - static_cast<int>(alphaIndexQueue.size()); }

    static int PackAlpha(float a1, float a2, float a3, float a4);

private:
    friend class AlphaIndex;

    struct Entry {
        float source = 1, effective = 1;
        int group = TopLogoConst::ALPHA_GROUP_UNCHANGE;
    };

    AlphaTable();
    int AllocateAlphaIndex(int totalIndex);
    void RecoveryAlphaIndex(int index);
    int GetNextAlphaIndex();
    void InnerSetAlpha(int alphaIndex, float alpha);
    Entry& At(int index) { return entries.at(static_cast<size_t>(index)); }

    std::array<Entry, TopLogoConst::ALPHA_MAX_COUNT> entries;
    std::array<Hud::ShaderVectorArray, TopLogoConst::ALPHA_ARRAY_NUMBER> alphaArray;
    std::unordered_map<int, std::vector<int>> totalAlphaIndexDic;  // the members of each group
    std::deque<int> alphaIndexQueue;                               // given back, the oldest first
    int curMaxIndex = 1;                                           // the first that was never handed out
    bool maxCountErrorFlag = false;
};

/// Holds an index of the `AlphaTable` and gives it back exactly once. It reads as 0 while empty, and when none was left.
class AlphaIndex
{
public:
    AlphaIndex() = default;
    AlphaIndex(AlphaIndex&& other) noexcept : index(std::exchange(other.index, 0)) {}
    AlphaIndex& operator=(AlphaIndex&& other) noexcept
    {
        std::swap(index, other.index);
        return *this;
    }
    ~AlphaIndex() { Release(); }

    static AlphaIndex NewGroup() { return NewMember(TopLogoConst::ALPHA_GROUP_UNCHANGE); }
    static AlphaIndex NewMember(int group) { return AlphaIndex(AlphaTable::Instance().AllocateAlphaIndex(group)); }
    void Release()
    {
        if (index != 0) AlphaTable::Instance().RecoveryAlphaIndex(std::exchange(index, 0));
    }

    operator int() const { return index; }

private:
    explicit AlphaIndex(int index) : index(index) {}

    int index = 0;
};

}
