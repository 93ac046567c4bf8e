#pragma once

#include <string>
#include <string_view>

#include "engine/services/Service.h"

// Hands one of the player's files to other people, by message or mail, as the device does it.
class Sharing : public Service<Sharing> {
public:
    virtual void Offer(std::string_view file, std::string_view subject, std::string_view text) = 0;

    static std::unique_ptr<Sharing> MakeLocal();
};

// Keeps a copy in the folder "Shared" of the data folder, and the dialog "Interface/SharedCard" says where.
class LocalSharing : public Sharing {
public:
    void Offer(std::string_view file, std::string_view subject, std::string_view text) override;
};
