#pragma once

#include "engine/core/Component.h"

class Text;

// Tells developers who is logged in and how much that player has drawn.
class PlayfabInfoPanel : public Component {
public:
    Ref<Text> textTemplate;

    void OnStart() override;

private:
    void AddLine(const std::string& title, const std::string& value);
};
