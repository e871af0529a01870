/*
 * Checks the Json value: how text is parsed into kinds and numbers, how members are read strictly
 * or with a default, and how values are built and written.
 */
#include "host/object/json.h"

#include <gtest/gtest.h>

using namespace host;

TEST(Json, KeepsOrderAndNumberTypes)
{
    const std::string text = R"({"b":1,"a":[4294967296,5.0,null,true,"\u00e9\n"],"c":{"b":-0.1}})";
    const Json json = Json::Parse(text);
    EXPECT_EQ(json["b"].kind(), Json::Kind::Int);
    // 4294967296 is 2^32, one step beyond what 32 bits can hold, while 5.0 below stays a Double
    // because of its point.
    EXPECT_EQ(json["a"][0].kind(), Json::Kind::Long);
    EXPECT_EQ(json["a"][1].kind(), Json::Kind::Double);
    EXPECT_EQ(json["a"][4].AsText(), "é\n");
    // The escaped letter comes back as plain UTF-8, but the newline has to stay escaped.
    EXPECT_EQ(json.Write(), R"({"b":1,"a":[4294967296,5.0,null,true,"é\n"],"c":{"b":-0.1}})");
    EXPECT_EQ(Json::Parse(json.Write(true)).Write(), json.Write());
}

TEST(Json, ReadsRealNumbersExactly)
{
    // Covers the largest double, the smallest above zero, and an integer too long for 64 bits,
    // which becomes a double.
    const Json json = Json::Parse("[0.30000000000000004, -8.41e21,1.7976931348623157e308,5e-324,123456789012345678901]");
    const double numbers[] = {0.30000000000000004, -8.41e21, 1.7976931348623157e308, 5e-324, 123456789012345678901.0};
    for (size_t i = 0; i < std::size(numbers); ++i) EXPECT_EQ(json[i].AsDouble(), numbers[i]);
    EXPECT_THROW(Json::Parse("1e999"), JsonSyntaxError);
}

TEST(Json, ReadsStrictlyOrWithADefault)
{
    const Json json = Json::Parse(R"({"code":7,"size":9000000000,"url":"x","code":8})");
    // Of two equal keys the last one counts.
    EXPECT_EQ(json["code"].AsInt(), 8);
    EXPECT_EQ(json["code"].AsDouble(), 8.0);
    EXPECT_THROW(json["size"].AsInt(), JsonError);
    EXPECT_THROW(json["url"].AsBool(), JsonError);
    EXPECT_THROW(json["none"], JsonError);
    EXPECT_EQ(json.Text("url", "none"), "x");
    // A default also stands in for a value of the wrong kind or, as with size below, one out of
    // range.
    EXPECT_EQ(json.Text("code", "none"), "none");
    EXPECT_EQ(json.Int("size", -1), -1);
    EXPECT_EQ(json.Long("size"), 9000000000);
}

TEST(Json, RefusesBrokenText)
{
    for (const char* text : {"", "{", "{\"a\":}", "[1,]", "1 2", "{'a':1}"}) {
        EXPECT_THROW(Json::Parse(text), JsonSyntaxError) << text;
    }
    // A million open brackets must end in an error and not use up the stack.
    EXPECT_THROW(Json::Parse(std::string(1'000'000, '[')), JsonSyntaxError);
}

TEST(Json, BuildsValues)
{
    Json json = Json::Object({{"name", "lamp"}, {"on", true}});
    // Setting a name again keeps its place in the order. Infinity is written as null, as JSON has
    // no word for it.
    json.Set("name", "torch").Set("levels", Json::List().Add(1).Add(2.5).Add(INFINITY));
    EXPECT_EQ(json.Write(), R"({"name":"torch","on":true,"levels":[1,2.5,null]})");
    EXPECT_THROW(json.Add(1), JsonError);
}
