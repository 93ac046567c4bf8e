#pragma once

#include <string_view>

// Of each kind of find, the hero says once what it is and what it is for: the term "Finds/KIND". For the next
// ones there may be a short "Finds/KIND_Again".
namespace FirstFind {
void Explain(std::string_view kind);
void Mention(std::string_view kind);   // only while nobody talks: there will be another
void Repeat(std::string_view kind);    // for whoever asks
void Withdraw(std::string_view kind);  // what was said of it has been done
void TellIfAllAreFound();              // that count for the stage's stars
}  // namespace FirstFind
