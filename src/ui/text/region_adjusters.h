/*
 * Lets a component adjust its object to the region that the build is made for. An adjuster holds a
 * list of records, each with a region key and optional values; on waking it takes the first record
 * whose key equals BuildBranch and has it write its values. The template does the choosing, the
 * record types do the writing, and the concrete classes at the end merely join the two and
 * describe themselves.
 */
#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"
#include "host/ui/text/text_options.h"

#include <vector>

namespace Draxen
{

// Numbered from 0 in this order, so HMT is 0 and EURO is 4. Reordering changes what a stored
// number means.
enum class MultBrancheKey : int { HMT, KOREAN, JAPAN, SEA, EURO };
// The region is fixed at compile time. It equals the default key, so a record whose key was left
// alone applies in this build.
inline constexpr MultBrancheKey BuildBranch = MultBrancheKey::HMT;

/// What one region changes. In derived records a value counts only with its flag.
struct BaseMultBranchesData {
    MultBrancheKey key = MultBrancheKey::HMT;

    bool IsRightBranch() const { return key == BuildBranch; }
};

/// Applies the first record of the build's region to its object, when it wakes.
template <class Data>
class RegionAdjuster : public Component
{
public:
    std::vector<Data> SerializeDatas;

protected:
    // With the keys KOREAN, HMT, HMT the second record is applied and the third is not looked at.
    // An empty list, or one without a fitting key, leaves the object as it is.
    void Awake() override
    {
        for (const Data& data : SerializeDatas) {
            if (data.IsRightBranch()) return data.ApplyTo(gameObject());
        }
    }
};

// The vectors need no defaults of their own, since they aren't read until their flag is set.
struct MBARectTransData : BaseMultBranchesData {
    bool bAnchoredPosition = false, bSizeDelta = false, bAnchorMin = false, bAnchorMax = false, bScale = false, bPivot = false;
    Vector2 AnchoredPosition, SizeDelta, AnchorMin, AnchorMax, Pivot;
    Vector3 Scale;

    void ApplyTo(GameObject& object) const;
    static void Describe(TypeBuilder<MBARectTransData>& t);
};

struct MBATextData : BaseMultBranchesData {
    bool bFontSize = false, bHorizontalOverflow = false, bVerticalOverflow = false, bLineSpacing = false, bAlignment = false;
    bool bAutoRoll = false, bRollSpeed = false, bRollFrameUpdate = false;  // the last two need the first
    int FontSize = 0;
    HorizontalWrap HorizontalOverflow = HorizontalWrap::Wrap;
    VerticalWrap VerticalOverflow = VerticalWrap::Truncate;
    TextAnchor Alignment = TextAnchor::UpperLeft;
    float LineSpacing = 0, RollSpeed = 0;
    bool AutoRoll = false, RollFrameUpdate = false;

    void ApplyTo(GameObject& object) const;
    static void Describe(TypeBuilder<MBATextData>& t);
};

struct MBAMeshTextData : BaseMultBranchesData {
    bool bFontSize = false, bEnableWordWrapping = false, bOverflowMode = false, bFontSizeMin = false, bFontSizeMax = false,
         bLineSpacing = false;
    int FontSize = 0, OverflowMode = 0, FontSizeMin = 0, FontSizeMax = 0;
    bool EnableWordWrapping = false;
    float LineSpacing = 0;

    void ApplyTo(GameObject& object) const;
    static void Describe(TypeBuilder<MBAMeshTextData>& t);
};

class MultBranchesAdjustRectTrans : public RegionAdjuster<MBARectTransData>
{
public:
    static void Describe(TypeBuilder<MultBranchesAdjustRectTrans>& t);
};

class MultBranchesAdjustText : public RegionAdjuster<MBATextData>
{
public:
    static void Describe(TypeBuilder<MultBranchesAdjustText>& t);
};

class MultBranchesAdjustMeshText : public RegionAdjuster<MBAMeshTextData>
{
public:
    static void Describe(TypeBuilder<MultBranchesAdjustMeshText>& t);
};

}
