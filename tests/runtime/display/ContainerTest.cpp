#include "runtime/display/Box.h"
#include "runtime/display/Stage.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

Ref<Box> Named(const std::string& name)
{
    const auto box = Make<Box>(1, 1);
    box->name = name;
    return box;
}

std::string Names(const Ref<Container>& container)
{
    std::string names;
    for (const auto& child : container->Children())
        names += child->name;
    return names;
}

/// Counts how often an object came and went, and can take it away in the middle.
struct Witness : Object
{
    void Added()
    {
        added++;
        if (leaves)
            leaves->RemoveFromParent();
    }
    void Removed() { removed++; }
    void Watch(const Ref<DisplayObject>& object)
    {
        object->on_added.Add(this, &Witness::Added);
        object->on_removed.Add(this, &Witness::Removed);
    }

    int added = 0, removed = 0;
    Ref<DisplayObject> leaves;
};

} // namespace

TEST(Container, OrderOfChildren)
{
    const auto list = Make<Container>(), other = Make<Container>();
    const auto a = Named("a"), b = Named("b"), c = Named("c"), d = Named("d");
    for (const auto& box : {a, b, c})
        list->Add(box);
    list->Add(list->Children()[0]); // the caller's Ref lies in the list itself
    EXPECT_EQ(Names(list), "bca");
    list->AddAt(a, 0);
    EXPECT_EQ(Names(list), "abc");
    list->AddAt(a, 2); // counted without the child that moves
    EXPECT_EQ(Names(list), "bca");
    EXPECT_THROW(list->AddAt(a, 3), Error);
    EXPECT_THROW(list->AddAt(d, -1), Error);
    list->AddAt(d, 3);
    list->Swap(b, a);
    EXPECT_EQ(Names(list), "acbd");

    other->Add(b);
    EXPECT_EQ(Names(list), "acd");
    EXPECT_EQ(b->Parent(), other);
    EXPECT_THROW(list->Remove(b), Error);
    EXPECT_THROW(list->Swap(a, b), Error);
    EXPECT_THROW(list->At(3), Error);
    list->Add(other);
    EXPECT_THROW(other->Add(list), Error);
    EXPECT_THROW(other->Add(other), Error);
    EXPECT_EQ(Names(list), "acd"); // the last one has no name
    EXPECT_TRUE(list->Contains(b.Get()));
    EXPECT_EQ(list->Child("d"), d);
    EXPECT_FALSE(list->Child<Container>("d"));
    EXPECT_FALSE(list->Child("b"));
    list->RemoveAll();
    EXPECT_FALSE(a->Parent());
    EXPECT_EQ(list->Count(), 0);
}

TEST(Container, ComingToTheStageAndLeavingIt)
{
    const auto stage = Make<Stage>();
    const auto left = Make<Container>(), right = Make<Container>();
    const auto a = Named("a"), b = Named("b");
    const auto witness = Make<Witness>();
    witness->Watch(a);
    left->Add(a);
    EXPECT_EQ(witness->added, 0);
    stage->Add(left);
    stage->Add(right);
    EXPECT_EQ(witness->added, 1);
    right->Add(a); // still on the stage
    EXPECT_EQ(witness->added + witness->removed, 1);
    stage->Remove(right);
    EXPECT_EQ(witness->removed, 1);
    EXPECT_FALSE(a->IsOnStage());

    // A listener takes the container off again before its next child has heard of the stage.
    right->Add(b);
    witness->leaves = right;
    stage->Add(right);
    EXPECT_FALSE(right->IsOnStage());
    EXPECT_FALSE(a->IsOnStage());
    EXPECT_FALSE(b->IsOnStage());
}
