#pragma once

#include "host/object/callback.h"

#include <cstddef>
#include <vector>

namespace host
{

/// Several listeners, called in the order of adding. They may add and remove while it is raised, and even destroy the
/// object that has the event: added ones wait for the next time, removed and ended ones are skipped.
template <class... A>
class Event
{
public:
    using Listener = Callback<void(A...)>;

    Event() = default;
    Event(const Event&) {}  // listeners stay with the object that they listen to
    Event& operator=(const Event&) { return *this; }
    ~Event()
    {
        if (!list) return;
        list->listeners.clear();
        Drop(list);
    }

    /// The answer withdraws it by `Remove`.
    int Add(Listener listener) { return Insert(0, std::move(listener)); }
    template <class T, class C, class F, class... B>
    int Add(T* owner, F C::* method, B&&... first)
    {
        return Insert(Ref<C>(owner).Id(), Call(owner, method, std::forward<B>(first)...));
    }
    void Remove(int id)
    {
        if (list) RemoveIf([id](const Entry& entry) { return entry.id == id; });
    }
    void Remove(const Listener& listener)  // the last of equal ones
    {
        for (size_t i = list ? list->listeners.size() : 0; i-- > 0;) {
            const int id = list->listeners[i].id;
            if (id && list->listeners[i].listener == listener) return Remove(id);
        }
    }
    template <class T>
        requires std::is_class_v<T>
    void Remove(const T* owner)
    {
        const int32_t id = Ref<const T>(owner).Id();  // 0: it has ended, and its listeners with it
        if (list && id) RemoveIf([id](const Entry& entry) { return entry.owner == id; });
    }
    void Clear()
    {
        if (list) RemoveIf([](const Entry&) { return true; });
    }
    bool empty() const
    {
        if (list) {
            for (const Entry& entry : list->listeners) {
                if (entry.id && entry.listener) return false;
            }
        }
        return true;
    }

    void Raise(A... args)
    {
        RaiseWith([&](const Listener& listener) { listener(args...); });
    }
    /// Lets the caller make each call, to guard it.
    template <class F>
    void RaiseWith(F&& call)
    {
        if (!list) return;
        struct Raising {  // keeps the list while listeners run, whatever happens to the event
            List* list;
            explicit Raising(List* list) : list(list) { ++list->users, ++list->raising; }
            ~Raising()
            {
                if (--list->raising == 0) std::erase_if(list->listeners, [](const Entry& e) { return !e.id || !e.listener; });
                Drop(list);
            }
        } raising(list);
        List& now = *list;
        const size_t count = now.listeners.size();
        for (size_t i = 0; i < count && i < now.listeners.size(); ++i) {
            if (!now.listeners[i].id) continue;
            const Listener listener = now.listeners[i].listener;
            if (listener) call(listener);
        }
    }

private:
    struct Entry {
        int id;  // 0: removed while the event was raised
        int32_t owner;
        Listener listener;
    };
    struct List {
        int users = 1, raising = 0, lastId = 0;
        std::vector<Entry> listeners;
    };

    static void Drop(List* list)
    {
        if (--list->users == 0) delete list;
    }
    int Insert(int32_t owner, Listener listener)
    {
        if (!list) list = new List;
        std::vector<Entry>& listeners = list->listeners;
        if (listeners.size() == listeners.capacity() && !list->raising) {  // those whose object has ended make room first
            std::erase_if(listeners, [](const Entry& entry) { return !entry.listener; });
            listeners.reserve(listeners.size() * 2 + 1);
        }
        listeners.push_back({++list->lastId, owner, std::move(listener)});
        return list->lastId;
    }
    template <class Test>
    void RemoveIf(Test test)
    {
        if (!list->raising) {
            std::erase_if(list->listeners, test);
            return;
        }
        for (Entry& entry : list->listeners) {
            if (test(entry)) entry.id = 0;
        }
    }

    List* list = nullptr;
};

}
