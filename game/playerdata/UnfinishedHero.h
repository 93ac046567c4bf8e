#pragma once

#include <memory>
#include <optional>
#include <string>

class Texture;

// The player's first hero, whom the game was closed on. His page and his name wait among the player's
// drawings until there is a hero.
struct UnfinishedHero {
    std::string name;
    std::shared_ptr<Texture> page;

    static std::optional<UnfinishedHero> Load();
    void Save() const;
    static void Forget();
};
