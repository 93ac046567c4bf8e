#pragma once

#include <functional>
#include <string>

#include "engine/core/Component.h"

class Text;

// Shows a term in the language of the moment, or the term itself when there is no text for it.
class LocalizedText : public Component {
public:
    std::string defaultLocalizationString;
    Ref<Text> text;  // else that of its object

    void Translate();
    void SetText(const std::string& term);

    void OnCreate() override;
    void OnStart() override { Translate(); }
};

// Keeps the text that it was given until the language changes, and shows its term from then on.
class DynamicLocalizedText : public Component {
public:
    std::string LocalizationKey;

    void Translate();

    void OnStart() override;
};

// Does something whenever the language changes.
class DynamicLocalizationObject : public Component {
public:
    std::function<void()> OnRefresh;

    void Refresh();

    void OnStart() override;
};
