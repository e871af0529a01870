/*
 * Checks that appearance records take their fields from the right slots of the arrays shared with
 * Lua, and what copying, writing back, clearing and bad input do to them. The fixture fills the
 * arrays with values that tell their slots apart, so a field printed as text shows where it was
 * read. Tests that need a full view first call Dress, then change arrays or records and compare
 * the text. Scripts and C++ work on the same view, and static pointers set by the fixture lead to
 * the arrays.
 */
#include "app/app_facade.h"
#include "core/putil.h"
#include "entities/managers/entity_manager.h"
#include "entities/records/effect_item_info.h"
#include "entities/records/view_info_entity.h"
#include "support/script_test.h"

#include <sstream>

using namespace Draxen;
using namespace Draxen::Entites;

namespace
{

/// Lists the values of fields. Slot n of an array holds n or "sn", so the fields of a record in slot order count upwards.
struct Listing {
    std::ostringstream out;

    // The stream's position is 0 until something is written, so the first value gets no space
    // before it. For vectors and colours the plain overloads below win over this template.
    void Add(const auto& value) { out << (out.tellp() ? " " : "") << value; }
    void Add(const Vector2& v) { AddAll(v.x, v.y); }
    void Add(const Vector3& v) { AddAll(v.x, v.y, v.z); }
    void Add(const Vector4& v) { AddAll(v.x, v.y, v.z, v.w); }
    void Add(const Color& c) { AddAll(c.r, c.g, c.b, c.a); }
    void AddAll(const auto&... values) { (Add(values), ...); }
};

std::string List(const auto&... values)
{
    Listing listing;
    listing.AddAll(values...);
    return listing.out.str();
}

// Joins the numbers by recursion: Count(1, 3) is List(1, Count(2, 3)), or "1 2 3". It stops when
// both ends are equal, so first must not exceed last.
std::string Count(int first, int last)
{
    return first == last ? List(first) : List(first, Count(first + 1, last));
}

class RecordsTest : public ScriptTest
{
protected:
    RecordsTest()
    {
        // The script below stores its accessors in this manager by way of AppFacade, so the
        // pointer has to be set before it runs.
        AppFacade::entityManager = manager;
        // Numbers are written first, then texts, then values, so a later group replaces an earlier
        // one. Some values are counts: slot 1 of effectParticleNames asks for 12 names where 9
        // slots remain, and slot 1 of the common array for 2 stacked rides, which fill it exactly,
        // as 1 + 10 + 2 * 8 = 27. Others hold flags from the lowest bit up: 5 in slot 8 of weapon
        // gives 1 0 1.
        lua->DoString(R"(
            -- Makes an array whose slots all differ. Those in `texts` hold text, those in `values` what is given.
            function counting(size, texts, values)
                local slots, access = share(size)
                for i = 1, size do slots[i] = i end
                for _, i in ipairs(texts or {}) do slots[i] = "s" .. i end
                for i, value in pairs(values or {}) do slots[i] = value end
                return slots, access
            end
            function fill(name, ...) _G[name], Draxen.AppFacade.entityManager[name .. "Acc"] = counting(...) end
            function common(...)
                local access
                commonSlots, access = counting(...)
                Draxen.Utility.PUtil.SetCommonArrAccess(access)
            end

            fill("viewInfo", 6, {5})  fill("modelInfo", 9, {7, 9})
            fill("hairColor", 43, {43}, {[32] = false})  fill("hairBalayageColor", 17, {17})
            fill("bodyColor", 29)  fill("bodyParam", 7, {7})  fill("bodyDecal", 16, {9, 10}, {[14] = 2, [15] = 4})
            fill("skinInfo", 7, {}, {[6] = false})  fill("npcMakeup", 6)
            fill("colorfulColor", 7, {}, {[2] = false, [7] = false})  fill("oneAreaColorfulColor", 20)
            fill("effectColor", 12)  fill("effectParticleNames", 10, {2, 3, 10}, {12})
            fill("hang", 24, {1, 2, 14, 15, 16, 17, 18})  fill("weapon", 8, {7}, {[8] = 5})
            fill("rideFly", 6, {4}, {[5] = 0x55})  fill("vehicle", 5, {4})
            fill("instrument", 9, {7})  fill("instrumentAddon", 5, {4})
            fill("addon", 8, {7}, {[8] = 6})  fill("decoration", 10, {3}, {[10] = 5})
            fill("decorationColor", 22, {}, {[21] = 2})  fill("foxPart", 14, {3})
            common(27, {15, 19, 23, 27}, {2})
        )");
        view = lua->DoString("view = Draxen.Entites.ViewInfoEntity.New() return view").As<Held<ViewInfoEntity>>();
    }
    ~RecordsTest() override
    {
        // Both pointers are static and would outlive the test, so they are reset before the
        // manager and the Lua state are gone.
        AppFacade::entityManager = nullptr;
        Utility::PUtil::luaArrAccess = nullptr;
    }

    void Dress()
    {
        // Order matters where one record holds another: the model comes before its colours, the
        // instrument before its addon, the decoration before its colour. The mask -1 has all bits
        // set, so no slot of hairColor is held back. The colour finds its decoration by type: slot
        // 21 of decorationColor holds 2, as does slot 2 of decoration.
        lua->DoString(R"(
            view:Inflate()  view:InflateModelInfo(true, true)
            model = view.modelInfo
            model:InflateHairColor(-1)  model:InflateSkinInfo(true)
            for record in ("HairBalayageColor BodyDecal BodyColor BodyParam NpcMakeup BodyColorfulColor HairColorfulColor " ..
                "BodyEffectColor HairEffectColor BodyEffectParticleNames HairEffectParticleNames"):gmatch("%a+") do
                model["Inflate" .. record](model)
            end
            model:AddOneAreaBodyColorfulColor()
            view:InflateRideFlyInfo(true, true)  view:InflateVehicleInfo(true, false)
            view:InflateInstrumentInfo(true, true)  view:AddInstrumentAddon(true)
            view:InflateFoxEarInfo(true, true)  view:InflateFoxTailInfo(true, false)
            view:AddToWeaponsInfo(true)  view:AddToAddonInfo(true)
            view:AddToDecorationInfo(true)  view:AddDecorationColorByType()
        )");
    }

    /// The message of the error that a script raises.
    std::string ErrorOf(const std::string& script)
    {
        return lua->DoString("return tostring(select(2, pcall(function() " + script + " end)))").As<std::string>();
    }

    Held<Manager::EntityManager> manager = Make<Manager::EntityManager>();
    Held<ViewInfoEntity> view;
};

// A record to check, labelled with the source text of its expression. Where copied is false,
// DeepCopy leaves the record out, so value() on the copy's empty optional throws.
struct SlotCase {
    const char* record;
    std::string (*fields)(const ViewInfoEntity&);
    std::string expected;
    bool copied = true;
};

// Yields the first two members of a SlotCase. The lambda captures nothing, so it converts to a
// function pointer and can run on the original and on the copy. The record must have no comma
// outside parentheses, or its rest would count as a field.
#define FIELDS(record, ...)                \
    #record, [](const ViewInfoEntity& v) { \
        const auto& r = record;            \
        return List(__VA_ARGS__);          \
    }

// Texts follow the order of the fields named, not that of the slots. In hairColor, slot 39 occurs
// twice, as the last part of lightDye and as flColorStrength. The decal's scale is the reciprocal
// of slots 14 and 15, so 2 and 4 give 0.5 and 0.25. The second stacked ride starts at slot 1 + 10
// + 8 + 1 = 20 of the common array.
const SlotCase slotCases[] = {
    {FIELDS(v, r.modelId, r.modelSubId, r.folderId, r.animFolder, r.animatorName, r.playableMode), "1 2 3 4 s5 6"},
    {FIELDS(*v.modelInfo, r.physique, r.modelSubId, r.body, r.face, r.hair, r.eyeball, r.bodyEffect, r.forceHideFoxEar,
            r.hairEffect),
     "1 2 3 4 5 6 s7 1 s9"},
    {FIELDS(v.modelInfo->hairColor.value(), r.dye0Color.XYZ(), r.dye1Color, r.hairSpecColor, r.dyeMaskColor, r.ornateDye0.XYZ(),
            r.ornateDye1.XYZ(), r.ornateMask.XYZ(), r.ornateHue.XYZ(), r.tanFaFrequen, r.tanFaBochang, r.tanFaLong,
            r.isOpenGradual, r.isOpenTiaoRan, r.isOpenTanfa, r.tiaoRanAreaIndex, r.forceHideHairDress, r.lightDye,
            r.flColorStrength, r.flLightStrength, r.flVague, r.flLightChangeSpeed, r.flTexPath),
     Count(1, 30) + " 1 0 1 34 1 36 37 38 39 39 40 41 42 s43"},
    {FIELDS(v.modelInfo->hairBalayageColor.value(), r.hue, r.saturation, r.lightness, r.range, r.balayageColor1, r.balayageColor2,
            r.speed1, r.speed2, r.colorWeight1, r.colorWeight2, r.tilepos1, r.tilepos2, r.balayageTexPath),
     "1 2 3 4 5 6 7 1 8 9 10 1 11 12 13 14 15 16 s17", false},
    {FIELDS(v.modelInfo->bodyColor.value(), r.dye0Vec4, r.dye1Vec4, r.dyeMaskColor, r.dye2Vec4, r.dye3Vec4, r.hueDyeVec4,
            r.alphaIntensity, r.lightDye),
     Count(1, 29)},
    {FIELDS(v.modelInfo->bodyParams.value(), r.silkHighLightIntensity, r.silkSmoothness, r.flColorStrength, r.flLightStrength,
            r.flVague, r.flLightChangeSpeed, r.flTexPath),
     "1 2 3 4 5 6 s7"},
    {FIELDS(v.modelInfo->bodyDecal.value(), r.spacing, r.smoothness, r.metal, r.paramStrength, r.arrangePara), Count(1, 8)},
    {FIELDS(v.modelInfo->bodyDecal.value().bodyDecalInfo, r.path, r.normalPath, r.offset, r.rotate, r.scale, r.alpha,
            r.preOffset),
     "s9 s10 11 12 13 0.5 0.25 16 11 12 0"},
    {FIELDS(v.modelInfo->skinInfo.value(), r.skinColor, r.skinSpecIntensity), Count(1, 5)},
    {FIELDS(v.modelInfo->npcMakeUp.value(), r.albedoTexId, r.eyebrowId, r.eyebrowColor), Count(1, 6), false},
    {FIELDS(v.modelInfo->hairColorfulColor.value().isEnable, r[0], r[1], r[2], r[5], r[6]), "1 0 1 1 0", false},
    {FIELDS(v.modelInfo->bodyColorfulColor.value().allAreaColorfulColor.at(0), r.dyeArea, r.speed, r.lerpType, r.colorCount(),
            r.colorList[0], r.colorList[1], r.colorList[2], r.colorList[3]),
     Count(1, 20)},
    {FIELDS(v.modelInfo->bodyEffectColor.value(), r.mainColor, r.addColor, r.fresnelColor), Count(1, 12), false},
    {FIELDS(v.modelInfo->hairEffectParticleNames.value(), r.nameCount(), r.names[0], r.names[1], r.names[8]), "9 s2 s3 s10",
     false},
    {FIELDS(v.weaponsInfo.at(0).hangData.value(), r.attachHp, r.hangHp, r.hangOnRoot, r.uiModelScale, r.offset, r.uiModelOffset,
            r.eulerAngle, r.attachHp1, r.hangHp1, r.animator, r.anim, r.reverseHangBone, r.reverseHangOffset,
            r.reverseHangEulerAngle),
     "s1 s2 " + Count(3, 13) + " s14 s15 s16 s17 s18 " + Count(19, 24)},
    {FIELDS(v.weaponsInfo.at(0), r.modelId, r.modelId2, r.modelSubId, r.folder, r.modelScale, r.baseEffectId, r.secondAnim,
            r.showInUI, r.forceOffsetAndRot, r.fullAnim),
     "1 2 3 4 5 6 s7 1 0 1"},
    {FIELDS(v.rideFlyInfo.value(), r.modelId, r.modelSubId, r.modelScale, r.animator, r.reverse, r.noStartAnim, r.isWing,
            r.showInUI, r.specialStartAnim, r.forbidAnim, r.hideOwnerModel),
     "1 2 3 s4 1 0 1 0 1 0 1"},
    {FIELDS(v.rideFlyInfo.value().stackRideInfo.value().infoList.at(1), r.modelId, r.modelSubId, r.modelScale, r.animator,
            r.offset, r.mountBone),
     "20 21 22 s23 24 25 26 s27"},
    {FIELDS(v.vehicleInfo.value(), r.modelId, r.modelSubId, r.modelScale, r.animator, r.reverse, r.hangData.has_value()),
     "1 2 3 s4 1 0"},
    {FIELDS(v.instrumentInfo.value(), r.modelId, r.modelSubId, r.chairModelId, r.chairModelSubId, r.supportModelId,
            r.supportModelSubId, r.modelAnimatorName, r.modelScale, r.transParent, r.isRed, r.moveWithPlayer),
     "1 2 3 4 5 6 s7 8 1 0 0"},
    {FIELDS(v.instrumentInfo.value().addonModelList.at(0), r.modelId, r.modelSubId, r.hangId, r.animatorName, r.modelScale,
            r.hangData.value().hangHp),
     "1 2 3 s4 5 s2"},
    {FIELDS(v.addonInfo.at(0), r.modelId, r.modelSubId, r.folder, r.accessoryFolderId, r.aniFolder, r.modelScale, r.aniPath,
            r.showInUI, r.hasAni, r.ignoreCull),
     "1 2 3 4 5 6 s7 0 1 1"},
    {FIELDS(v.decorationInfo.at(0), r.aniPath, r.appearanceId, r.type, r.baseEffect, r.affectHair, r.hairHeightCut,
            r.hairBraidCutType, r.hairRotateDir, r.hasDynamicBone, r.hideFoxEar, r.hideHairDress, r.ignoreCull),
     "s7 1 2 s3 4 5 6 7 8 9 1 0 1 0"},
    {FIELDS(v.decorationInfo.at(0).decorationColor.value(), r.color1, r.color2, r.color3, r.color4, r.hueDye, r.furFade),
     Count(1, 20) + " 22"},
    {FIELDS(v.foxTailInfo.value(), r.aniPath, r.appearanceId, r.type, r.baseEffect, r.blendShapeParam, r.hasDynamicBone,
            r.color.value().mainColor, r.color.value().specColor),
     "s7 1 2 s3 4 1 " + Count(7, 14)},
};

}

TEST_F(RecordsTest, EveryFieldComesFromItsSlotAndIsCopiedWhereItShouldBe)
{
    Dress();
    ViewInfoEntity copy;
    copy.DeepCopy(view.Get());
    EXPECT_NE(copy.modelInfo, view->modelInfo);
    for (const SlotCase& c : slotCases) {
        SCOPED_TRACE(c.record);
        EXPECT_EQ(c.fields(*view), c.expected);
        if (c.copied)
            EXPECT_EQ(c.fields(copy), c.expected);
        else
            EXPECT_THROW(c.fields(copy), std::bad_optional_access);
    }

    const auto sway = [](const StackRideListInfo& s) {
        return List(s.inertia, s.reboundVelocity, s.reboundAcc, s.dampingTime, s.fps, s.direct, s.heightInertia,
                    s.heigthDumpingTime);
    };
    EXPECT_EQ(sway(*view->rideFlyInfo->stackRideInfo), Count(2, 11));
    // The stacked rides are copied, but these values are not, so a fresh copy shows the defaults.
    EXPECT_EQ(sway(*copy.rideFlyInfo->stackRideInfo), "2 1 80 5 60 0 -1 0 0.4 1");
    // Copying onto a filled record leaves alone what DeepCopy does not carry: these values stay 2
    // to 11, and the balayage colour stays although the copy has none.
    view->DeepCopy(&copy);
    EXPECT_EQ(sway(*view->rideFlyInfo->stackRideInfo), Count(2, 11));
    EXPECT_TRUE(view->modelInfo->hairBalayageColor);
}

TEST_F(RecordsTest, DeflateWritesBackItsOwnSlots)
{
    Dress();
    // The arrays are zeroed after the records were read, so a value found later was written by
    // Deflate, and a 0 marks a slot it passes over.
    lua->DoString(
        "for _, t in ipairs{modelInfo, hairColor, hairBalayageColor, decorationColor} do "
        "for i = 1, #t do t[i] = 0 end end model:Deflate()");
    view->modelInfo->hairColor->Deflate();
    view->modelInfo->hairBalayageColor->Deflate();
    view->decorationInfo[0].decorationColor->Deflate();

    const auto slots = [&](const std::string& array, int last) {
        return lua->DoString(List("return table.concat(", array, ", ' ', 1,", last, ")")).As<std::string>();
    };
    // Slot 7 of modelInfo and slot 16 of hairColor are left out of the writing. In decorationColor
    // it is slot 21, the type, while slot 22 behind it is written.
    EXPECT_EQ(slots("modelInfo", 7), Count(1, 6) + " 0");
    EXPECT_EQ(slots("hairColor", 16), Count(1, 15) + " 0");
    EXPECT_EQ(slots("hairBalayageColor", 17), Count(1, 16) + " s17");
    EXPECT_EQ(slots("decorationColor", 22), Count(1, 20) + " 0 22");
}

TEST_F(RecordsTest, HairMaskChoosesSlots)
{
    lua->DoString("view:InflateModelInfo(true, false) view.modelInfo:InflateHairColor(0)");
    const HairColor& hair = *view->modelInfo->hairColor;
    EXPECT_EQ(List(view->modelInfo->physique, hair.dye0Color, hair.flVague), "0 0 0 1 1 -1");

    // Bit n of the mask stands for slot n, and the mask reaches beyond 32 bits. Bit 1 changes just
    // the red of dye0Color, from 0 0 1 1 to 1 0 1 1, and bit 34 brings tiaoRanAreaIndex. Bit 31 is
    // unset, so isOpenGradual stays 0, yet flVague comes from slot 41 without bit 41 being set.
    lua->DoString("view.modelInfo:InflateHairColor(2^1 + 2^34)");
    EXPECT_EQ(List(hair.dye0Color, hair.tiaoRanAreaIndex, hair.isOpenGradual, hair.flVague), "1 0 1 1 34 0 41");
}

TEST_F(RecordsTest, BadArraysAndCountsRaiseErrors)
{
    Dress();
    // The cases run in order on the same arrays, so one finds what the last has changed. An index
    // error names the slot asked for and the array's size. A count of 2e9 fails where the array
    // ends: after two rides in 27 slots, a third would start at 28.
    const std::pair<const char*, const char*> cases[] = {
        {"fill('weapon', 7) view:AddToWeaponsInfo(false)", "index error 8 7"},
        {"oneAreaColorfulColor[4] = 2e9 model:AddOneAreaHairColorfulColor()", "index error 24 20"},
        {"commonSlots[1] = 2e9 view:InflateRideFlyInfo(true, false)", "index error 28 27"},
        {"commonSlots[1] = 2e9 view:SetAnimClipInfo()", "index error 28 27"},
        {"commonSlots[1] = -1 view:SetAnimClipInfo()", "count of clips is -1"},
        {"view:DeepCloneCutsceneWeapon(view, 1)", "no weapon 1"},
    };
    // The second ErrorOf runs the script again, but just when the check fails, as a passing check
    // does not evaluate what is streamed into it.
    for (const auto& [script, error] : cases) EXPECT_NE(ErrorOf(script).find(error), std::string::npos) << ErrorOf(script);
    EXPECT_EQ(view->weaponsInfo.size(), 1u);

    // A negative count of names is taken as 0, where one of clips raises an error. Dropping the
    // arrays comes last, since Inflate needs them.
    lua->DoString("effectParticleNames[1] = -3 model:InflateBodyEffectParticleNames()");
    EXPECT_EQ(view->modelInfo->bodyEffectParticleNames->nameCount(), 0);
    manager->DropAppearanceArrays();
    EXPECT_THROW(view->Inflate(), MissingObject);
}

TEST_F(RecordsTest, ChangesKeepWhatTheyDoNotName)
{
    Dress();
    // rideFly[6] must be false before the ride is read again: the common array now has 4 slots,
    // too few for a stack. The second decoration has type 5 and the colour type 2, so it stays
    // without one. A weapon may be cloned from the view itself, and an unarmed source changes
    // nothing.
    lua->DoString(R"(
        common(4, {2, 3, 4}, {3})  view:SetAnimClipInfo()
        rideFly[6] = false  view:InflateRideFlyInfo(true, false)
        foxPart[6] = false  view:InflateFoxEarInfo(true, false)
        decoration[1], decoration[2] = 77, 5  view:AddToDecorationInfo(false)  view:AddDecorationColorByType()
        assert(view:ContainsDecoration(77) and not view:ContainsDecoration(78))

        other = Draxen.Entites.ViewInfoEntity.New()
        assert(other.decorationInfo.Count == 0)
        other.decorationInfo = view.decorationInfo
        assert(other.decorationInfo.Count == 2)
        view:DeepCloneCutsceneWeapon(view, 0)
        view:DeepCloneCutsceneWeapon(other, 0)  -- who is unarmed
    )");
    EXPECT_TRUE(view->rideFlyInfo->hangData);
    EXPECT_FALSE(view->rideFlyInfo->isStackRide());
    EXPECT_FALSE(view->foxEarInfo->color);
    EXPECT_FALSE(view->decorationInfo[1].decorationColor);
    EXPECT_EQ(view->weaponsInfo[0].hangData->hangOnRoot, 1);
    EXPECT_EQ(view->weaponsInfo.size(), 2u) << "the second place is empty";

    // The source has neither model nor clips. The missing model is taken over, but clips are no
    // part of a copy and stay.
    lua->DoString("view.hasNpcModelPart = true view:DeepCopy(other)");
    EXPECT_EQ(view->animClipInfo, (std::vector<std::string>{"s2", "s3", "s4"}));
    EXPECT_FALSE(view->modelInfo);
    view->Clear();
    EXPECT_EQ(List(view->hasNpcModelPart, view->folderId, view->animClipInfo.size(), view->decorationInfo.size()), "1 1 0 0");
}

TEST_F(RecordsTest, WhatIsWornCanBeLentAndTakenOff)
{
    Dress();
    // Clearing the lender must not reach the borrower, which still gives model 1. The model is
    // cloned before it is stripped, so the clone can show below that it kept its parts.
    lua->DoString(R"(
        borrower = Draxen.Entites.ViewInfoEntity.New()
        borrower:ReuseRideFlyInfo(view)  borrower:ReuseVehicleInfo(view)
        view:ClearRideFlyInfo()
        assert(borrower:GetRideFlyModelId() == 1 and view:GetRideFlyModelId() == 0)
        view:ClearFoxInfo()  view:ClearInstrumentAddon()  view:ClearWeaponsInfo()  view:ClearAddonInfo()
        view:clearDecorationColorByType()
        face = model:DeepClone()
        model:ClearHairColor()  model:ClearBodyDecal()  model:ClearAllAreaBodyColorfulColor()
    )");
    EXPECT_FALSE(view->foxEarInfo || view->foxTailInfo || view->decorationInfo.at(0).decorationColor);
    EXPECT_TRUE(view->instrumentInfo->addonModelList.empty() && view->weaponsInfo.empty() && view->addonInfo.empty());
    EXPECT_FALSE(view->modelInfo->hairColor || view->modelInfo->bodyDecal);
    EXPECT_TRUE(view->modelInfo->bodyColorfulColor->allAreaColorfulColor.empty());
    const auto face = lua->DoString("return face").As<Held<ModelInfo>>();
    EXPECT_TRUE(face->hairColor && face->bodyDecal && !face->bodyColorfulColor->allAreaColorfulColor.empty());

    lua->DoString("borrower:ReuseRideFlyInfo(nil)  borrower:ReuseVehicleInfo(nil)");
    const auto borrower = lua->DoString("return borrower").As<Held<ViewInfoEntity>>();
    EXPECT_FALSE(borrower->rideFlyInfo || borrower->vehicleInfo);
}

TEST_F(RecordsTest, SkinIsBrightenedInBytes)
{
    // The brightest part, 2, is scaled to 191, so 1 becomes 95.5, rounded to 96, and the negative
    // part is cut off at 0. The exposure undoes this as a power of two: log2(2 * 255 / 191) is
    // about 1.417.
    const auto [bytes, exposure] = SkinInfo::DecoposeColor({2, 1, -0.5f});
    EXPECT_EQ(bytes, Color32(191, 96, 0));
    EXPECT_NEAR(exposure, 1.417f, 0.001f);

    // Green 0.5 is 127.5 of 255, rounded to 128, and slot 7 adds 60 / 100. The alpha of 0.2 gives
    // way to 1. Inflating twice must not add the 0.6 twice.
    lua->DoString("fill('skinInfo', 7, {}, {0.5, 0.5, 0.5, 0.2, 3, true, 60})");
    SkinInfo skin;
    skin.Inflate();
    skin.Inflate();
    EXPECT_NEAR(skin.skinColor.g, 128 / 255.0f + 0.6f, 1e-5f);
    EXPECT_EQ(skin.skinColor.a, 1);
}

TEST_F(RecordsTest, EffectCachesItsPlacement)
{
    const auto effect = lua->DoString(R"(
        local effect = Draxen.Entites.EffectItemInfo.New()
        effectSlots, effect.shareMem = counting(71, {21})
        return effect
    )")
                            .As<Held<EffectItemInfo>>();
    // This copies values out of the shared array. The placement, twelve numbers from slots 24 to
    // 35, therefore outlasts Destroy, which empties bone and lets go of the array.
    effect->BuildQuickRef();
    EXPECT_EQ(List(effect->bone, effect->entId, effect->skillYDirVersionId), "s21 67 70");
    EXPECT_TRUE(effect->Flag(EffectMemId::freezeWithAnimator));
    EXPECT_FALSE(effect->Flag(EffectMemId::createNewInstance));

    effect->Destroy();
    EXPECT_EQ(List(effect->position, effect->rotation, effect->scale, effect->sourcePosition), Count(24, 35));
    EXPECT_TRUE(effect->bone.empty() && !effect->shareMem);
}
