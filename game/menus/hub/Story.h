#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/foundation/DrawingTypes.h"

// Tells the village's state machines how far the player has come in the book.
class Story : public Component {
public:
    static bool HeroHasArrived();    // and no cutscene or menu holds it
    static bool IsVisit();           // to a friend, whose village looks like the player's own
    static bool HasBegun();          // the hero has set out for the first stage before
    static bool VillageIsBlotted();  // from the ruins until the heart of the wood is healed
    static bool BookIsMended();      // the last stage is passed
    static std::string NextStage();  // the first that is not passed; empty where the pages are still blank
    static bool OwnsPencil(PencilType pencil);

    static std::vector<std::string> Welcome();  // what Mimi says before the first stage; the whole of it once

    // Mimi thanks the hero once for each chapter, between its end and the next stage.
    static bool AreThanksDue();
    static std::vector<std::string> GiveThanks();  // the terms that she says
    static void NoteThanks();                      // they are heard: whoever left before hears them again
};
