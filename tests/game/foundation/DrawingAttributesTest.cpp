/*
 * Checks which tags become attributes and which attributes belong to tools.
 */
#include <gtest/gtest.h>

#include "game/foundation/DrawingAttributes.h"

using Kind = DrawingAttributes::AttributeType;

TEST(DrawingAttributesTest, EachKindTakesItsFirstTag) {
    // A tag counts by how it begins, in small or capital letters. IceCold comes before ice and
    // takes the place, while icy and the empty tag match nothing.
    auto attributes = DrawingAttributes::GetAttributes({"weapon", "", "Damage 12", "icy", "IceCold", "ice"});
    EXPECT_EQ(attributes,
              (DrawingAttributes::Map{
                  {Kind::Weapon, "weapon"}, {Kind::Damage, "Damage 12"}, {Kind::Ice, "IceCold"}}));
    EXPECT_TRUE(DrawingAttributes::GetAttributes({}).empty());
}

TEST(DrawingAttributesTest, ToolsAreKnownByTheirKinds) {
    EXPECT_TRUE(DrawingAttributes::GetToolAttributes({Kind::Unique, Kind::Duration}).empty());
    // Unique is left out and the others keep their order.
    EXPECT_EQ(DrawingAttributes::GetToolAttributes({Kind::Unique, Kind::Sword, Kind::Tool}),
              (std::vector{Kind::Sword, Kind::Tool}));
}
