/*
 * Checks how quality settings travel from Lua into the C++ record, and what the manager answers
 * from it. Scripts can hand them over as a flat shared array, where a value's slot decides its
 * field, or as nested tables with named keys. The fixture prepares one of each as the Lua globals
 * flat and named, and the tests change these before they apply them. To compare whole records,
 * AsTable turns a record back into Lua text, which can also be fed to the named format again.
 */
#include "app/app_facade.h"
#include "host/object/member.h"
#include "render/quality/quality_manager.h"
#include "render/quality/shader_quality.h"
#include "support/script_test.h"

using namespace Draxen;
using namespace Draxen::Quality;

namespace
{

/// The Lua text of a record's own fields, as the named format has them.
std::string AsTable(const Type& type, void* record)
{
    std::string text;
    for (const Member* member : type.members()) {
        // Leaves out the plain fields of the weather model, so that its text holds just its nested
        // records.
        const bool isWeatherSwitch = &type == &TypeOf<Weather::QualityModel>() && !member->field->record;
        // Members that another type declares are skipped, so the text covers what this type itself
        // adds.
        if (member->owner != &type || isWeatherSwitch) continue;
        text += std::string(member->name) + " = ";
        const Value value = member->field->record ? Value() : member->Get(record);
        if (member->field->record) {
            // A nested record is written from its own address inside the parent, so nothing is
            // copied on the way down.
            text += AsTable(member->field->record->Built(), member->In(record));
        } else if (value.kind == Kind::Vector3 || value.kind == Kind::Vector4) {
            text += "{";
            for (int i = 0; i < (value.kind == Kind::Vector3 ? 3 : 4); ++i) text += std::to_string(value.floats[i]) + ",";
            text += "}";
        } else if (value.kind == Kind::Bool) {
            text += value.integer ? "true" : "false";
        } else {
            // std::to_string keeps six decimals, so equal texts mean records equal to that
            // precision.
            text += std::to_string(value.As<double>());
        }
        text += ", ";
    }
    return "{" + text + "}";
}

// Takes a copy, because the reflective version wants a pointer to a mutable record. This way a
// temporary such as {} and a const record both work.
std::string AsTable(CustomDetailQuality quality)
{
    return AsTable(TypeOf<CustomDetailQuality>(), &quality);
}

class QualitySettingsTest : public ScriptTest
{
protected:
    QualitySettingsTest()
    {
        // Must come before the script below, which reads the manager from the facade into its
        // global.
        AppFacade::qualityManager = quality;
        // named starts as the text of a default record. In counting, thirteen pairs of
        // neighbouring slots, such as 15 and 16, are set to zero again as tags; 291 and 292 are
        // the last pair. A full array has 296 slots.
        lua->DoString("quality = Draxen.AppFacade.qualityManager  named = " + AsTable({}) + R"(
            -- Slot n holds n, but for the tags.
            function counting(size)
                local slots, access = share(size)
                for i = 1, size do slots[i] = i end
                for _, i in ipairs{15, 68, 82, 116, 123, 158, 173, 177, 214, 230, 250, 263, 291} do
                    slots[i], slots[i + 1] = 0, 0
                end
                return slots, access
            end
            flat, flatAccess = counting(296)
        )");
    }
    // Runs before the members are destroyed, so the facade doesn't keep pointing at a manager that
    // is gone.
    ~QualitySettingsTest() override { AppFacade::qualityManager = nullptr; }

    Held<QualityManager> quality = Make<QualityManager>();
};

}

// As each slot holds its own number, a field that reads 70 was filled from slot 70, and a shifted
// layout shows up as the wrong number.
TEST_F(QualitySettingsTest, RecordsBeginAtTheirSlots)
{
    // The four slots are the switches expected to be off below. The other switches checked keep
    // nonzero numbers, which read as true.
    lua->DoString("flat[125], flat[179], flat[232], flat[294] = false, false, false, false quality:ApplyQualityNew(flatAccess)");
    const CustomDetailQuality& q = *quality->current;
    // Many of these are the first field behind a pair of tags: 68 and 69 are tags, so
    // characterLimit comes from 70. The numbers are small enough for a float to hold exactly, so
    // plain equality will do.
    const std::pair<float, int> slots[] = {
        {int(q.resolutionScreen.resolution), 1},
        {q.resolutionShadow.shadowMapDecalMaxSoftness, 18},
        {q.resolutionShadow.staticShadowBiasVector4.w, 46},
        {q.resolutionShadow.kestalNativeShadowSet.shadowCascade4Split.z, 67},
        {q.charCount.characterLimit, 70},
        {q.charMeshTex.mainPlayerLod1Distance, 84},
        {int(q.charMat.characterMatQuality), 118},
        {int(q.charAnim.quadIKLevel), 126},
        {q.sceneCount.sceneViewScale, 160},
        {int(q.sceneTex.anisotropicTextures), 175},
        {q.sceneMat.weatherQuality.settings.snowDropReduce, 199},
        {q.effect.particleSystemLimit, 216},
        {int(q.postProcess.bloomQuality), 239},
        {int(q.other.audioQuality), 252},
        {q.cache.onlineTexCache, 265},
        {q.cache.textureStreamingSet.layer4Budget, 286},
    };
    for (const auto& [value, slot] : slots) EXPECT_EQ(value, slot);
    EXPECT_FALSE(q.charAnim.isOpenFootIK || q.sceneMat.waterRuntimeReflection || q.postProcess.radialBlurOn);
    EXPECT_TRUE(q.classicPostProcess.dofOpen && !q.classicPostProcess.bloomOpen && q.classicPostProcess.rayTracingOpen);
    EXPECT_TRUE(q.sceneMat.weatherQuality.enabled);
    EXPECT_EQ(q.cache.detailType + q.cache.childDetailType, "");
    // The summary's numbers are slots as well and tell which field each part is taken from: char
    // 118 is characterMatQuality.
    EXPECT_EQ(ShaderQuality(q).ToString(), "ShaderQuality effect 220 grass 192 scene 193 char 118 fx 245");
}

TEST_F(QualitySettingsTest, BothFormatsGiveEqualRecords)
{
    lua->DoString("quality:ApplyQualityNew(flatAccess)");
    const std::string fromArray = AsTable(*quality->current);
    // Dropping the record makes sure that the comparison below sees what the named format built,
    // not what the array left behind.
    quality->current = nullptr;
    lua->DoString("named = " + fromArray + " named.bloomOpen = true quality:ApplyQuality(named)");
    EXPECT_EQ(AsTable(*quality->current), fromArray);
    // The text does not carry classicPostProcess. In the named format its switches come from the
    // top of the table: bloomOpen was set there and arrives, dofOpen is absent and becomes false,
    // though the array had made it true.
    EXPECT_TRUE(quality->current->classicPostProcess.bloomOpen && !quality->current->classicPostProcess.dofOpen);
}

TEST_F(QualitySettingsTest, MissingKeysGiveZeroAndMissingEngineSettingsTheirDefaults)
{
    // Two kinds of gaps: the new cache table lacks textureStreamingSet as a whole, which then gets
    // its defaults, such as 1024 for memoryBudget, while a single missing number, such as
    // shadowDistance, becomes 0.
    lua->DoString(
        "named.cache = {detailType = 'mine'} named.resolutionShadow.kestalNativeShadowSet.shadowDistance = nil "
        "quality:ApplyQuality(named) quality:SetUserCharCount{npcLimit = 7}");
    const CustomDetailQuality& q = *quality->current;
    EXPECT_EQ(q.cache.cacheSize, 0);
    EXPECT_EQ(q.cache.detailType, "mine");
    EXPECT_EQ(q.cache.textureStreamingSet.memoryBudget, 1024);
    EXPECT_EQ(q.resolutionShadow.kestalNativeShadowSet.shadowDistance, 0);
    EXPECT_EQ(q.charCount.npcLimit, 7);
    EXPECT_EQ(q.charCount.characterLimit, 0);
}

TEST_F(QualitySettingsTest, MalformedSettingsChangeNothing)
{
    lua->DoString("quality:ApplyQuality(named)");
    const std::string before = AsTable(*quality->current);
    // The order matters, because changes to named and flat stay for the later cases.
    // weatherQuality is still broken when charAnim is removed, and both are when
    // staticShadowCascadeMeter goes, yet the error must name the newest fault. In the npcLimit
    // case a good value stands beside the bad one and must not be applied alone.
    const std::pair<const char*, const char*> cases[] = {
        {"local slots, access = counting(295) quality:ApplyQualityNew(access)", "index error 296 295"},
        {"flat[292] = 1 quality:ApplyQualityNew(flatAccess)", "slot 292"},
        {"quality:SetUserCharCount{characterLimit = 1, npcLimit = {}}", "npcLimit"},
        {"named.sceneMat.weatherQuality = {} quality:ApplyQuality(named)", "_settings"},
        {"named.charAnim = nil quality:ApplyQuality(named)", "charAnim"},
        {"named.resolutionShadow.staticShadowCascadeMeter = nil quality:ApplyQuality(named)", "staticShadowCascadeMeter"},
    };
    for (const auto& [script, expected] : cases) {
        // pcall's second result is the error. Where a script raises none, tostring gives "nil", so
        // the search for the expected part fails.
        const auto error =
            lua->DoString("return tostring(select(2, pcall(function() " + std::string(script) + " end)))").As<std::string>();
        EXPECT_NE(error.find(expected), std::string::npos) << error;
        EXPECT_EQ(AsTable(*quality->current), before);
    }
}

TEST_F(QualitySettingsTest, QueriesAnswerTheirFallbacksUntilTheFirstApply)
{
    // before is the answer with no record applied, after the one that follows from it. 499 and 500
    // lie on either side of a limit. The 90 for 2000 in the UI is the minimum frequency set below,
    // so a large input doesn't push the answer under it.
    const struct {
        const char *query, *before, *after;
    } cases[] = {
        {"GetMaxSoundEffectCount()", "30", "50"},
        {"GetClotheEntityCount()", "5", "1"},
        {"GetLowShadowQuality()", "1", "0"},
        {"GetAnimatorSkipFrameEnableLerp()", "true", "false"},
        {"GetEnableCharacterExtraShadow()", "false", "true"},
        {"HideSmallGameObjectDistance()", "0", "18"},
        {"GetSkinQualityByLodLevel(-1)", "4", "4"},
        {"GetSkinQualityByLodLevel(3)", "0", "0"},
        {"GetClothEnableVirtualParticle(499)", "false", "true"},
        {"GetClothEnableVirtualParticle(500)", "false", "false"},
        {"GetClothSolverFrequency(400)", "200", "240"},
        {"GetClothSolverFrequency(750)", "200", "180"},
        {"GetClothSolverFrequencyInUI(2000)", "200", "90"},
    };
    // Compares answers as text, so numbers and booleans fit into the same table.
    const auto ask = [&](const std::string& query) {
        return lua->DoString("return tostring(quality:" + query + ")").As<std::string>();
    };
    for (const auto& c : cases) EXPECT_EQ(ask(c.query), c.before) << c.query;
    lua->DoString(
        "named.resolutionShadow.characterShadowQuality = 0 named.sceneCount.runHideSmall = true "
        "named.charAnim.clothSolverMinFrequencyInUI = 90 quality:ApplyQuality(named)");
    for (const auto& c : cases) EXPECT_EQ(ask(c.query), c.after) << c.query;
}
