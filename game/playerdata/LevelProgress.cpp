/*
 * Gives a progress record its icon and adds two records of one kind; a pair that cannot be added
 * is logged as an error and gives null.
 */
#include "game/playerdata/LevelProgress.h"

#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"

void LevelProgress::SetType(ProgressType kind) {
    type = kind;
    if (type != ProgressType::None) sprite = Constants::GetSprite(type);
}

std::shared_ptr<LevelProgress> operator+(const std::shared_ptr<LevelProgress>& a,
                                         const std::shared_ptr<LevelProgress>& b) {
    auto refuse = [](const char* why) {
        ChannelLogger::LogChannel("progress", LogSeverity::Error, why);
        return nullptr;
    };
    if (!a) return refuse("LevelProgress lp1 is null");
    if (!b) return refuse("LevelProgress lp2 is null");
    if (a->type != b->type) return refuse("LevelProgress type does not match");
    // Level and stage come from a; with 3 to find in a and 2 in b, the sum has 5.
    auto sum = std::make_shared<LevelProgress>(*a);
    sum->SetType(a->type);
    sum->numberToFind += b->numberToFind;
    return sum;
}
