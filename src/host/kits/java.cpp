/*
 * Runs calls on Java objects against C++ functions. A JavaObject handle passes the method name and
 * arguments to the JavaSubstitute behind its instance, which records the call, picks a matching
 * function and turns its failures into JavaException. JavaHost keeps the substitutes by class name
 * together with the record, and fills in the standard set at the first Define or Find.
 */
#include "host/kits/java.h"

namespace host
{

namespace
{

/// Kept until the very end: objects may call when statics go.
struct State {
    std::map<std::string, std::shared_ptr<JavaSubstitute>, std::less<>> classes;
    std::vector<JavaHost::Call> calls;
    bool hasStandard = false;
};
State& state = *new State;

// Lists are walked to any depth, so an object inside a list is dropped too, while numbers and
// texts stay.
void LetGoOfObjects(Value& value)
{
    if (value.kind == Kind::List)
        std::ranges::for_each(*value.list, &LetGoOfObjects);
    else if (value.kind >= Kind::Object && value.kind != Kind::Text)
        value.Clear();
}

bool Fits(const std::vector<Holds>& params, const std::vector<Value>& args)
{
    if (params.size() != args.size()) return false;
    Value converted;
    for (size_t i = 0; i < args.size(); ++i) {
        if (!args[i].Convert(params[i], converted)) return false;
    }
    return true;
}

}

Held<JavaInstance> JavaObject::Construct(std::string_view className, std::vector<Value> args)
{
    const std::shared_ptr<JavaSubstitute> type = JavaHost::Find(className);
    auto object = Make<JavaInstance>(type);
    type->Invoke(*object, "", args, false);
    return object;
}

Value JavaObject::Invoke(std::string_view method, std::vector<Value> args, bool wantsObject) const
{
    if (!instance) throw JavaException("java.lang.NullPointerException: " + std::string(method));
    const Held<JavaInstance> kept = instance;  // the method may dispose this handle
    return kept->type->Invoke(*kept, method, args, wantsObject);
}

Value& JavaObject::Field(std::string_view name) const
{
    if (!instance) throw JavaException("java.lang.NullPointerException: " + std::string(name));
    // A name that was not set yet gets an empty Value here, which Get turns into a default such as
    // 0.
    return instance->fields[std::string(name)];
}

Value& JavaObject::StaticField(std::string_view name) const
{
    if (!instance) throw JavaException("java.lang.NullPointerException: " + std::string(name));
    return instance->type->ClassObject()->fields[std::string(name)];
}

JavaClass::JavaClass(std::string_view name) : JavaObject(JavaHost::Find(name)->ClassObject()) {}

// The substitute is made here and not entered in JavaHost, so each proxy has functions of its own
// and can't be found by its interface name.
JavaProxy::JavaProxy(std::string_view interfaceName)
    : JavaObject(Make<JavaInstance>(std::make_shared<JavaSubstitute>(interfaceName)))
{
    instance->type->Unrecorded();
}

const Held<JavaInstance>& JavaSubstitute::ClassObject()
{
    if (!classObject) classObject = Make<JavaInstance>(shared_from_this());
    return classObject;
}

Value JavaSubstitute::Invoke(JavaInstance& self, std::string_view method, const std::vector<Value>& args, bool wantsObject)
{
    // Recorded before the search, so a call that then fails is in the record as well.
    if (isRecorded) JavaHost::Record(name, method, args);
    for (size_t i = functions.size(); i-- > 0;) {
        if (functions[i].name != method || !Fits(functions[i].params, args)) continue;
        // A copy, since the function may add others to this substitute and so move the vector's
        // elements.
        const auto run = functions[i].run;
        try {
            return run(self, args);
        } catch (const JavaException&) {
            throw;
        } catch (const std::exception& error) {
            throw JavaException(name + "." + std::string(method) + ": " + error.what());
        }
    }
    const auto isConstructor = [](const Function& function) { return function.name.empty(); };
    // A class without a constructor can still be made with no arguments. Once one is defined, the
    // arguments must fit it unless the class accepts all.
    if (method.empty() && args.empty() && std::none_of(functions.begin(), functions.end(), isConstructor)) return {};
    if (!acceptsAll) throw JavaException("java.lang.NoSuchMethodError: " + name + "." + std::string(method));
    return wantsObject ? Value::Of(JavaObject(Make<JavaInstance>(shared_from_this()))) : Value();
}

void JavaHost::NeedStandard()
{
    // The flag is set before DefineStandard, whose own Define calls come back here and would
    // otherwise recurse without end. Defining also constructs an Activity, and clearing the calls
    // takes that out of the record.
    if (std::exchange(state.hasStandard, true)) return;
    DefineStandard();
    state.calls.clear();
}

JavaSubstitute& JavaHost::Define(std::string_view className)
{
    NeedStandard();
    std::shared_ptr<JavaSubstitute>& substitute = state.classes[std::string(className)];
    if (!substitute) substitute = std::make_shared<JavaSubstitute>(className);
    return *substitute;
}

void JavaHost::Reset()
{
    for (const auto& [name, substitute] : state.classes) substitute->classObject = nullptr;  // they hold each other
    // This also clears hasStandard, so the next Define or Find builds the standard set anew.
    state = {};
}

const std::vector<JavaHost::Call>& JavaHost::calls()
{
    return state.calls;
}

int JavaHost::Count(std::string_view className, std::string_view method)
{
    return static_cast<int>(std::count_if(
        calls().begin(), calls().end(), [&](const Call& call) { return call.className == className && call.method == method; }));
}

std::shared_ptr<JavaSubstitute> JavaHost::Find(std::string_view className)
{
    NeedStandard();
    const auto found = state.classes.find(className);
    if (found == state.classes.end()) throw JavaException("java.lang.ClassNotFoundException: " + std::string(className));
    return found->second;
}

void JavaHost::Record(std::string_view className, std::string_view method, const std::vector<Value>& args)
{
    std::vector<Call>& calls = state.calls;
    // At 2000 calls the older half goes: call 2001 leaves 1001 entries, and the erase is paid once
    // per 1000 calls.
    if (calls.size() == 2000) calls.erase(calls.begin(), calls.begin() + 1000);
    calls.push_back({std::string(className), std::string(method), args});
    for (Value& arg : calls.back().args) LetGoOfObjects(arg);
}

}
