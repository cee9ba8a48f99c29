#include "runtime/base/Signal.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

struct Node : Object
{
    explicit Node(int* freed = nullptr)
        : freed(freed)
        , self(this)
    {
        Ref<Node> passing = this; // a Ref that comes and goes in a constructor leaves the object alone
    }
    ~Node() override
    {
        Ref<Node> passing = this; // and so does one in a destructor
        if (freed)
            ++*freed;
    }
    void Created() override { created = true; }
    void Hear(int value) { heard += value; }
    void Fail(int) { throw Error("no good"); }
    void Leave(int) { source->Remove(this, &Node::Hear); }
    void StopIt(Event& event) { event.Stop(); }
    void Count(Event&) { heard++; }

    int* freed;
    Weak<Node> self;
    Signal<int>* source = nullptr;
    bool created = false;
    int heard = 0;
};

} // namespace

TEST(Ref, CountsAndLetsGo)
{
    int freed = 0;
    Weak<Node> weak;
    {
        Ref<Node> node = Make<Node>(&freed);
        EXPECT_TRUE(node->created);
        EXPECT_EQ(node->self.Lock(), node);
        weak = node;
        Ref<Object> base = node;
        node = nullptr;
        EXPECT_EQ(freed, 0);
        EXPECT_TRUE(weak);
    }
    EXPECT_EQ(freed, 1);
    EXPECT_FALSE(weak.Lock());

    Make<Node>(&freed); // the only weak link to it is its own
    EXPECT_EQ(freed, 2);
}

TEST(Ref, NoneThrowsInsteadOfCrashing)
{
    Ref<Node> none;
    EXPECT_THROW(none->heard++, Error);
    EXPECT_FALSE(Guarded([&] { none->heard++; }));
}

TEST(Signal, ListenersAreWeakUniqueAndGuarded)
{
    SetErrorHook([](const Error&) {});
    Signal<int> signal;
    Ref<Node> first = Make<Node>(), second = Make<Node>();
    signal.Add(first.Get(), &Node::Fail);
    signal.Add(first.Get(), &Node::Hear);
    signal.Add(first.Get(), &Node::Hear);
    signal.Add(second.Get(), &Node::Hear);
    signal(2);
    EXPECT_EQ(first->heard, 2); // once, and the failing listener before it did no harm
    second = nullptr;
    signal(3);
    EXPECT_EQ(first->heard, 5);

    // A listener taken off while the event is under way still hears it.
    Signal<int> leaving;
    first->source = &leaving;
    leaving.Add(first.Get(), &Node::Leave);
    leaving.Add(first.Get(), &Node::Hear);
    leaving(1);
    leaving(1);
    EXPECT_EQ(first->heard, 6);
    SetErrorHook(nullptr);
}

TEST(Signal, AStoppedEventReachesNobodyElse)
{
    Signal<Event&> signal;
    Ref<Node> node = Make<Node>();
    signal.Add(node.Get(), &Node::Count);
    signal.Add(node.Get(), &Node::StopIt);
    Ref<Node> later = Make<Node>();
    signal.Add(later.Get(), &Node::Count);
    Event event;
    signal(event);
    EXPECT_EQ(node->heard, 1);
    EXPECT_EQ(later->heard, 0);
}
