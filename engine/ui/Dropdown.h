#pragma once

#include <string>
#include <vector>

#include "engine/ui/Control.h"

class Text;

// One of several options, from a list that opens on a click.
class Dropdown : public Control, public PointerClick {
public:
    Event<int> changed;
    Ref<Text> caption;  // names the chosen one

    int Value() const { return value; }  // -1: none chosen
    void SetValue(int value);            // tells when it is another one
    void SetValueSilently(int value);
    std::string Chosen() const;  // the option itself; empty when there is none

    const std::vector<std::string>& Options() const { return options; }
    void SetOptions(std::vector<std::string> options);

    void Open();
    void Close();
    bool IsOpen() const { return bool(list); }

    void OnStart() override;
    void OnDisable() override;
    void OnPointerClick(const PointerEvent&) override { OpenOrClose(); }
    void OnConfirm() override;

protected:
    void MakeParts() override;

private:
    template <class>
    friend class TypeBuilder;

    void OpenOrClose();
    void AddLine(SceneObject& content, int index, float height);
    int Allowed(int value) const;
    void ShowValue();

    std::vector<std::string> options;
    int value = 0;
    Ref<SceneObject> list;
};
