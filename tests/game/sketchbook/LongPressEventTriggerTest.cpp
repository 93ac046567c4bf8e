/*
 * Checks that a press on an entry in a scrolling list ends as a click, a long press or a drag, and
 * not as two of them. The screen is driven by hand, with presses held for a real length of time
 * and the callbacks noted in a string.
 */
#include "game/sketchbook/grid/LongPressEventTrigger.h"

#include "engine/ui/ScrollView.h"
#include "tests/support/Screen.h"

using LongPressTest = Screen;

TEST_F(LongPressTest, APressIsAClickALongPressOrADrag) {
    auto list = Make<ScrollView>("List", {0, 0, 400, 400});
    list->viewport = list->GetComponent<Rectangle>();
    list->content = Make<Image>("Content", {0, -600, 400, 1000}, &list->object)->GetComponent<Rectangle>();
    auto trigger = Make<Image>("Entry", {0, 0, 400, 1000}, &list->content->object)
                       ->object.AddComponent<LongPressEventTrigger>();
    std::string heard;
    trigger->onClick.Subscribe([&] { heard += "click "; });
    trigger->onLongPress.Subscribe([&] { heard += "long "; });
    // Game time stands still, so holding is measured in real seconds and the trigger has to do the
    // same.
    Time::SetScale(0);
    Step();
    auto hold = [&](float seconds) {
        heard.clear();
        Press({100, 100});
        for (float start = Time::RealNow(); Time::RealNow() < start + seconds;) Step();
        Release({100, 100});
        return heard;
    };
    EXPECT_EQ(hold(0.5f), "click ");
    EXPECT_EQ(hold(1.3f), "long ");
    trigger->longPressEnabled = false;
    // With long presses off, the same 1.3 seconds are an ordinary click.
    EXPECT_EQ(hold(1.3f), "click ");

    heard.clear();
    Press({100, 100});
    Move({100, 200});
    Move({100, 300});
    Release({100, 300});
    EXPECT_EQ(heard, "");
    // The content is 1000 high in a window of 400, so the drag went to the list.
    EXPECT_LT(list->Position().y, 0.9f);

    Press({100, 100});
    Move({100, 200});
    // The list goes away in mid-drag and the release finds it gone. The trigger must not believe
    // afterwards that it is still being dragged.
    list->object.SetActive(false);
    Release({100, 200});
    list->object.SetActive(true);
    EXPECT_EQ(hold(0.1f), "click ") << "after a drag during which the list went";
}
