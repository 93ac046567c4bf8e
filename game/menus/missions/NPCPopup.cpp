/*
 * Gives the village dialogs their voices and their way to close. A table maps each villager to a
 * sound for explaining and one for cheering, and both are played at the hero. Closing goes through
 * the dialog that holds the popup, whether a button or a pause asks for it.
 */
#include "game/menus/missions/NPCPopup.h"

#include <cctype>
#include <map>

#include "engine/core/Reflection.h"
#include "engine/ui/Dialogs.h"
#include "game/appflow/PauseManager.h"
#include "game/audio/FMODController.h"
#include "game/hero/Player.h"

REFLECT(NPCPopup) {
    FIELD(npcType);
    OPERATION(OnClose);
}

namespace {
struct Voice {
    AudioReference explain, cheer;
};

Voice VoiceOf(NPCType type) {
    using enum AudioReference;
    static const std::map<NPCType, Voice> VOICES = {
        {NPCType::None, {Rararadi_Greeting_Generic, Rararadi_Celebrate_Generic}},
        {NPCType::Fishman, {Fishman_Explain, Fishman_Cheer}},
        {NPCType::Scientist, {Scientist_Explain, Scientist_Cheer}},
        {NPCType::Farmer, {Farmboy_Explain, Farmboy_Cheer}},
        {NPCType::OldFarmer, {Gaffer_Explain, Gaffer_Cheer}},
        {NPCType::Mayor, {Mayor_Explain, Mayor_Cheer}},
        {NPCType::Hunter, {Hunter_Explain, Hunter_Cheer}},
        {NPCType::OldMiner, {OldMiner_Explain, OldMiner_Cheer}},
        {NPCType::Clown, {Clown_Explain, Clown_Cheer}},
        {NPCType::Guard, {Guard_Explain, Guard_Cheer}}};
    // A villager without an entry gets the generic greeting for both sounds, so it greets where
    // others cheer. None has an entry of its own and does cheer.
    return VOICES.contains(type) ? VOICES.at(type)
                                 : Voice{Rararadi_Greeting_Generic, Rararadi_Greeting_Generic};
}

// Without a hero in the scene there is nothing to play the sound at, so it stays silent.
void SpeakToHero(AudioReference sound) {
    if (Player::instance) PlaySoundAt(sound, &Player::instance->object);
}
}  // namespace

void NPCPopup::OnStart() {
    if (auto pause = PauseManager::Instance())
        pause->gamePaused.Is(true).Subscribe(this, [this] { OnClose(); });
}

void NPCPopup::OnClose() {
    // The popup may sit anywhere below its dialog. Outside of one, closing does nothing.
    if (auto dialog = object.GetComponentInParent<Dialog>()) dialog->Hide();
}

void NPCPopup::PlayAudioExplain() const { SpeakToHero(VoiceOf(npcType).explain); }
void NPCPopup::PlayAudioCheer() const { SpeakToHero(VoiceOf(npcType).cheer); }

std::string NPCPopup::NameInCapitals() const {
    std::string name = ToText(npcType);
    for (char& letter : name) letter = char(std::toupper(letter));
    return name;
}
