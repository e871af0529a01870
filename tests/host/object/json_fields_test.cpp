/*
 * Checks how JsonFields reads JSON into described types and writes them back. Wave and Sea
 * describe their saved fields, Registered makes them known, and the tests compare text, values and
 * error messages.
 */
#include "host/object/json_fields.h"
#include "host/object/describe.h"

using namespace host;

namespace
{

struct Wave {
    float height = 0.1f;
    std::vector<int> steps;
};
// A free function serves as well as the static member that Sea has.
void Describe(TypeBuilder<Wave>& t)
{
    t.Name("Test.Wave");
    t.Saved("height", &Wave::height);
    t.Saved("steps", &Wave::steps);
}

struct Sea : Shared {
    std::string name = "sea";
    std::vector<Wave> waves;
    std::vector<bool> calm;
    Color color;
    int64_t id = 0;
    int cached = 0;
    // Not a saved field, so a value of 2 after reading two waves proves that this hook ran, and
    // ran after the list was filled.
    void OnAfterDeserialize() { cached = static_cast<int>(waves.size()); }
    static void Describe(TypeBuilder<Sea>& t)
    {
        t.Name("Test.Sea").Base<Shared>();
        t.Saved("name", &Sea::name);
        t.Saved("waves", &Sea::waves);
        t.Saved("calm", &Sea::calm);
        t.Saved("color", &Sea::color);
        t.Saved("id", &Sea::id);
        t.Method<Access::None>("OnAfterDeserialize", &Sea::OnAfterDeserialize);
    }
};

const Registered<Wave, Sea> registered;

}

TEST(JsonFields, RoundTripInTheOrderOfDescription)
{
    // The id is 2^53 + 1, which a double can't hold, so it survives only as a 64 bit integer. The
    // height 0.1 must come back as written and not with the extra digits of a float.
    const std::string text =
        R"({"name":"north","waves":[{"height":0.1,"steps":[1,2]},{"height":2.5,"steps":[]}],"calm":[true,false],"color":[1.0,0.5,0.0,1.0],"id":9007199254740993})";
    Sea sea;
    JsonFields::Read(Json::Parse(text), TypeOf<Sea>(), &sea);
    EXPECT_EQ(sea.cached, 2);
    EXPECT_EQ(sea.waves[0].steps, (std::vector{1, 2}));
    EXPECT_EQ(sea.id, 9007199254740993);
    EXPECT_EQ(JsonFields::Write(sea).Write(), text);
}

TEST(JsonFields, KeepsDefaultsAndNamesWhatIsWrong)
{
    Sea sea;
    // A null leaves the default, an unknown key is passed over, and a colour of three numbers
    // keeps alpha 1.
    JsonFields::Read(Json::Parse(R"({"color":[1,1,1],"strange":1,"name":null})"), TypeOf<Sea>(), &sea);
    EXPECT_EQ(sea.name, "sea");
    EXPECT_FLOAT_EQ(sea.color.a, 1);
    try {
        JsonFields::Read(Json::Parse(R"({"waves":[{"height":"high"}]})"), TypeOf<Sea>(), &sea);
        FAIL();
    } catch (const JsonError& error) {
        // The message must name type and field, so that a fault deep inside a list can be found.
        EXPECT_NE(std::string(error.what()).find("Wave.height"), std::string::npos) << error.what();
    }
}
