#pragma once

#include <memory>

#include "engine/core/Loop.h"

// Something that a phone or a company would provide, one for each frame loop. Until another is put in its
// place it is the local stand-in, which the interface's MakeLocal makes:
//
//   AdNetwork::Get().LoadInterstitial();
//   auto& ads = AdNetwork::Use<LocalAdNetwork>();  // a test then scripts it through its fields
//
// Answers come from the frame loop, never inside the call that asked.
template <class Interface>
class Service {
public:
    virtual ~Service() = default;

    static Interface& Get() {
        if (!Slot()) Slot() = Interface::MakeLocal();
        return *Slot();
    }
    template <class T>
    static T& Use() {  // before anybody has asked for one
        Slot() = std::make_unique<T>();
        return static_cast<T&>(*Slot());
    }

private:
    static std::unique_ptr<Interface>& Slot() { return Loop::Get().Part<std::unique_ptr<Interface>>(); }
};
