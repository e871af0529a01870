/*
 * Checks that assigning a property from a script runs the control's setter and does not write the
 * stored value directly.
 */
#include "host/scene/game_object.h"
#include "host/ui/controls/slider.h"
#include "host/ui/text/text.h"
#include "support/script_test.h"

using namespace host;

using SavedProperties = ScriptTest;

TEST_F(SavedProperties, AreReachedByScriptsThroughTheirFunctions)
{
    const Ref<GameObject> object = GameObject::Create("Volume");
    const Ref<Text> label = object->AddComponent<Text>();
    const Ref<Slider> slider = object->AddComponent<Slider>();
    // The slider is given 7 but clamps it to 1, and the script reads it back before building the
    // text, so the label shows "at 1".
    lua->DoString("function change(label, slider) slider.value = 7 label.text = 'at ' .. slider.value end");
    const Value args[] = {Value::Of(label), Value::Of(slider)};
    lua->Call("change", args);

    EXPECT_EQ(slider->value(), 1);  // the setter clamps
    EXPECT_EQ(label->text(), "at 1");
    DestroyNow(object.Get());
}
