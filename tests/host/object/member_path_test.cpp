/*
 * Checks paths such as "waves[2].height", which a Type resolves by name and which then read or
 * write that place in any object of the type. Resolving and using are separate steps: a path that
 * can't fit the type tests false, while a list index is checked against the object at hand when
 * the path is used. The tests also cover conversion of values and references.
 */
#include "host/object/member_path.h"

#include "host/object/data_asset.h"
#include "host/object/describe.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

struct Wave {
    float height = 0;
    Vector3 center;
    static void Describe(TypeBuilder<Wave>& t)
    {
        t.Name("Test.OceanWave");
        t.Saved("height", &Wave::height);
        t.Saved("center", &Wave::center);
    }
};

struct Sea : Named {
    std::vector<Wave> waves{{}, {}, {}};
    Wave tide;
    std::vector<float> depths{1, 2};
    int ships = 0;
    bool isCalm = false;
    Ref<TextAsset> chart;
    Color foam;
    static void Describe(TypeBuilder<Sea>& t)
    {
        t.Name("Test.Ocean").Base<Named>();
        t.Saved("waves", &Sea::waves);
        t.Saved("tide", &Sea::tide);
        t.Saved("depths", &Sea::depths);
        t.Saved("ships", &Sea::ships);
        t.Saved("isCalm", &Sea::isCalm);
        t.Saved("chart", &Sea::chart);
        // The getter hands out a copy, so writing foam.a means reading the whole colour, changing
        // alpha and giving it back to the setter.
        t.Property("foam", [](const Sea& sea) { return sea.foam; }, [](Sea& sea, const Color& c) { sea.foam = c; });
    }
};
const Registered<Wave, Sea> registered;

TEST(MemberPath, LeadsThroughRecordsListsAndProperties)
{
    const Type& type = TypeOf<Sea>();
    const Ref<Sea> sea = New<Sea>();

    // The integer 3 is converted to the float that the field holds.
    EXPECT_TRUE(type.Path("waves[2].height").Set(sea.Get(), Value::Of(3)));
    EXPECT_FLOAT_EQ(sea->waves[2].height, 3);
    EXPECT_TRUE(type.Path("tide.center.y").Set(sea.Get(), Value::Of(4)));
    EXPECT_FLOAT_EQ(sea->tide.center.y, 4);
    EXPECT_FLOAT_EQ(type.Path("depths[1]").Get(sea.Get()).As<float>(), 2);

    const MemberPath alpha = type.Path("foam.a");
    const float half = 0.5f;
    sea->foam = Color::Red;
    // Red, green and blue must come through unchanged, which the comparison with the whole colour
    // shows.
    alpha.SetFloats(sea.Get(), &half);
    EXPECT_EQ(sea->foam, Color::Red.WithAlpha(0.5f));
    EXPECT_FLOAT_EQ(alpha.Get(sea.Get()).As<float>(), 0.5f);

    EXPECT_FALSE(type.Path("waves[9].height").Set(sea.Get(), Value::Of(3)));  // lists may grow later
    // Empty, unknown, unclosed or trailing parts, a list without an index, and a step into a plain
    // number all fail when the path is resolved.
    for (const char* nowhere :
         {"", "wave", "waves.height", "waves[x].height", "waves[1", "tide.", "tide.center.q", "ships.x", "depths[1]x"})
        EXPECT_FALSE(type.Path(nowhere)) << nowhere;
    DestroyNow(sea.Get());
    FreeEnded();
}

TEST(MemberPath, TakesOnlyWhatFits)
{
    const Ref<Sea> sea = New<Sea>();
    const Ref<Sea> other = New<Sea>();
    const Ref<TextAsset> chart = New<TextAsset>();
    const MemberPath path = TypeOf<Sea>().Path("chart");
    EXPECT_TRUE(path.Set(sea.Get(), Value::Of(chart)));
    EXPECT_EQ(sea->chart, chart);
    // A Sea is no TextAsset, and a reference of the wrong type throws instead of just returning
    // false.
    EXPECT_THROW(path.Set(sea.Get(), Value::Of(other)), std::invalid_argument);
    // A reference has no floats, so SetFloats has nothing to write here.
    EXPECT_EQ(path.floatCount(), 0);

    // steps, as animations write them
    const MemberPath ships = TypeOf<Sea>().Path("ships"), isCalm = TypeOf<Sea>().Path("isCalm");
    // Floats are rounded to whole numbers and not cut off: 2.9999 gives 3 where a cast would give
    // 2. For a bool, 0.4 still counts as false.
    const float almostThree = 2.9999f, some = 0.4f;
    ships.SetFloats(sea.Get(), &almostThree);
    isCalm.SetFloats(sea.Get(), &some);
    EXPECT_EQ(sea->ships, 3);
    EXPECT_FALSE(sea->isCalm);
    for (Object* object : {static_cast<Object*>(sea.Get()), static_cast<Object*>(other.Get()), static_cast<Object*>(chart.Get())})
        DestroyNow(object);
    FreeEnded();
}

}
