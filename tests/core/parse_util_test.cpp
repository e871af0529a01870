/*
 * Writes a described record as JSON and XML and reads the XML back. The fields and their order
 * come from the Describe functions, so both types must be registered before a test runs, which the
 * static object below does. Chest holds a list of numbers and a list of records to cover nesting.
 */
#include "core/parse_util.h"

#include "host/object/describe.h"

#include <gtest/gtest.h>

using namespace host;
using Draxen::Utility::ParseUtil;

namespace
{

struct Gem {
    int level = 0;
    std::string name;
    static void Describe(TypeBuilder<Gem>& t)
    {
        t.Name("Test.Gem");
        t.Saved("level", &Gem::level);
        t.Saved("name", &Gem::name);
    }
};

struct Chest {
    bool open = false;
    float weight = 0;
    std::vector<int> numbers;
    std::vector<Gem> gems;
    static void Describe(TypeBuilder<Chest>& t)
    {
        t.Name("Test.Chest");
        t.Saved("open", &Chest::open);
        t.Saved("weight", &Chest::weight);
        t.Saved("numbers", &Chest::numbers);
        t.Saved("gems", &Chest::gems);
    }
};

const Registered<Gem, Chest> registered;

}

TEST(ParseUtil, RecordsGoThroughTextAndBack)
{
    // The name holds & and <, which XML must escape and JSON leaves alone. The weight must come
    // out as 0.1, not as the longer digits of the float widened to a double.
    Chest chest{true, 0.1f, {1, 2}, {{7, "ruby & <é>"}}};
    EXPECT_EQ(ParseUtil::ToJson(chest), R"({"open":true,"weight":0.1,"numbers":[1,2],"gems":[{"level":7,"name":"ruby & <é>"}]})");
    const std::string xml = ParseUtil::ToXML(chest);
    EXPECT_EQ(xml, R"(<?xml version="1.0" encoding="utf-8"?><Chest><open>true</open><weight>0.1</weight>)"
                   R"(<numbers><int>1</int><int>2</int></numbers>)"
                   R"(<gems><Gem><level>7</level><name>ruby &amp; &lt;é&gt;</name></Gem></gems></Chest>)");
    Chest again = ParseUtil::LoadFromXML<Chest>(xml);
    // The records have no comparison of their own, so their texts are compared.
    EXPECT_EQ(ParseUtil::ToXML(again), xml);

    // Refused are no document at all, an element left open, another root and text where a number
    // belongs.
    for (const char* broken : {"", "<Chest>", "<Other/>", "<Chest><weight>heavy</weight></Chest>"}) {
        EXPECT_THROW(ParseUtil::LoadFromXML<Chest>(broken), std::invalid_argument) << broken;
    }
}
