#pragma once

#include "host/object/callback.h"
#include "host/object/value.h"

#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace host
{

class JavaSubstitute;

/// A missing class or method, or one that threw.
struct JavaException : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// What a handle points to: an object, or a class with its static fields.
class JavaInstance : public Shared
{
public:
    explicit JavaInstance(std::shared_ptr<JavaSubstitute> type) : type(std::move(type)) {}

    const std::shared_ptr<JavaSubstitute> type;
    std::map<std::string, Value, std::less<>> fields;
};

/// A handle on a Java object. Its methods are chosen by name and arguments; everything unknown throws `JavaException`.
///     JavaObject sdk = JavaClass("com.example.Sdk").CallStatic<JavaObject>("getInst");
///     std::string id = sdk.Call<std::string>("getPropStr", "UDID");
class JavaObject
{
public:
    JavaObject() = default;
    explicit JavaObject(Held<JavaInstance> instance) : instance(std::move(instance)) {}
    template <class... A>
    explicit JavaObject(std::string_view className, const A&... args) : instance(Construct(className, {Argument(args)...}))
    {}
    explicit operator bool() const { return static_cast<bool>(instance); }
    void Dispose() { instance = nullptr; }

    template <class R = void, class... A>
    R Call(std::string_view method, const A&... args) const
    {
        const Value result = Invoke(method, {Argument(args)...}, std::is_same_v<R, JavaObject>);
        if constexpr (!std::is_void_v<R>) return Result<R>(result);
    }
    template <class R = void, class... A>
    R CallStatic(std::string_view method, const A&... args) const
    {
        return Call<R>(method, args...);
    }

    template <class T>
    T Get(std::string_view field) const
    {
        return Result<T>(Field(field));
    }
    template <class T>
    void Set(std::string_view field, const T& value)
    {
        Field(field) = Argument(value);
    }
    template <class T>
    T GetStatic(std::string_view field) const
    {
        return Result<T>(StaticField(field));
    }

    Held<JavaInstance> instance;

private:
    template <class T>
    static Value Argument(const T& value)
    {
        if constexpr (std::is_null_pointer_v<T>)
            return {};
        else
            return Value::Of(value);
    }
    template <class R>
    static R Result(const Value& value)
    {
        return value.kind == Kind::None ? R() : value.As<R>();
    }

    static Held<JavaInstance> Construct(std::string_view className, std::vector<Value> args);
    Value Invoke(std::string_view method, std::vector<Value> args, bool wantsObject) const;
    Value& Field(std::string_view name) const;
    Value& StaticField(std::string_view name) const;
};

/// A handle on a class, for its static members.
class JavaClass : public JavaObject
{
public:
    explicit JavaClass(std::string_view name);
};

template <>
struct ValueKind<JavaObject> {
    static constexpr Holds holds{Kind::Shared, &typeOf<JavaInstance>};
    static JavaObject From(const Value& v) { return JavaObject(ValueKind<Held<JavaInstance>>::From(v)); }
    static void To(Value& v, const JavaObject& t) { ValueKind<Held<JavaInstance>>::To(v, t.instance); }
};
template <>
struct ValueKind<JavaClass> : ValueKind<JavaObject> {};

/// What stands for a Java class: functions for its constructors and methods. The one added last is asked first.
class JavaSubstitute : public std::enable_shared_from_this<JavaSubstitute>
{
public:
    explicit JavaSubstitute(std::string_view name) : name(name) {}

    template <class F>
    JavaSubstitute& Constructor(F function)
    {
        return Add("", std::move(function), &F::operator());
    }
    /// Static or not. A function whose first parameter is a `JavaInstance&` gets the object.
    template <class F>
    JavaSubstitute& Method(std::string_view method, F function)
    {
        return Add(method, std::move(function), &F::operator());
    }
    template <class T>
    JavaSubstitute& StaticField(std::string_view field, const T& value)
    {
        ClassObject()->fields[std::string(field)] = Value::Of(value);
        return *this;
    }
    /// Answers every unknown method with 0, false, an empty text or another such object.
    JavaSubstitute& AcceptAll()
    {
        acceptsAll = true;
        return *this;
    }

    /// For classes called hundreds of times a second, or on other threads: their calls stay out of the record.
    JavaSubstitute& Unrecorded()
    {
        isRecorded = false;
        return *this;
    }

    const std::string name;

private:
    friend class JavaClass;
    friend class JavaHost;
    friend class JavaObject;

    struct Function {
        std::string name;  // empty for a constructor
        std::vector<Holds> params;
        Callback<Value(JavaInstance&, const std::vector<Value>&)> run;
    };

    template <class F, class R, class C, class... A>
    JavaSubstitute& Add(std::string_view method, F function, R (C::*)(JavaInstance&, A...) const)
    {
        functions.push_back({std::string(method),
                             {ValueKind<std::remove_cvref_t<A>>::holds...},
                             [function](JavaInstance& self, const std::vector<Value>& args) {
                                 return Run<R, A...>([&](A... a) { return function(self, a...); }, args,
                                                     std::index_sequence_for<A...>());
                             }});
        return *this;
    }
    template <class F, class R, class C, class... A>
    JavaSubstitute& Add(std::string_view method, F function, R (C::*)(A...) const)
    {
        functions.push_back({std::string(method),
                             {ValueKind<std::remove_cvref_t<A>>::holds...},
                             [function](JavaInstance&, const std::vector<Value>& args) {
                                 return Run<R, A...>(function, args, std::index_sequence_for<A...>());
                             }});
        return *this;
    }
    template <class R, class... A, class F, size_t... I>
    static Value Run(const F& function, const std::vector<Value>& args, std::index_sequence<I...>)
    {
        if constexpr (std::is_void_v<R>) {
            function(args[I].template As<std::remove_cvref_t<A>>()...);
            return {};
        } else {
            return Value::Of(function(args[I].template As<std::remove_cvref_t<A>>()...));
        }
    }

    const Held<JavaInstance>& ClassObject();
    Value Invoke(JavaInstance& self, std::string_view method, const std::vector<Value>& args, bool wantsObject);

    bool acceptsAll = false, isRecorded = true;
    std::vector<Function> functions;
    Held<JavaInstance> classObject;  // made at the first use
};

/// An object of the client that Java calls back: a listener, or a runnable with "run". Functions run on the caller's thread.
/// The record has only what the client calls.
class JavaProxy : public JavaObject
{
public:
    explicit JavaProxy(std::string_view interfaceName);

    template <class F>
    JavaProxy& On(std::string_view method, F function)
    {
        instance->type->Method(method, std::move(function));
        return *this;
    }
};
template <>
struct ValueKind<JavaProxy> : ValueKind<JavaObject> {};

/// The Java side of this device: substitutes by class name, and a record of what was called.
class JavaHost
{
public:
    static JavaSubstitute& Define(std::string_view className);
    static void Reset();  // to the standard set, with an empty record

    struct Call {
        std::string className, method;  // no method for a constructor
        std::vector<Value> args;        // none for an object: the record keeps nothing alive
    };
    static const std::vector<Call>& calls();  // the latest ones, at least 1000
    static int Count(std::string_view className, std::string_view method);

private:
    friend class JavaClass;
    friend class JavaObject;
    friend class JavaSubstitute;

    static std::shared_ptr<JavaSubstitute> Find(std::string_view className);  // throws
    static void Record(std::string_view className, std::string_view method, const std::vector<Value>& args);
    static void NeedStandard();
    static void DefineStandard();
};

}
