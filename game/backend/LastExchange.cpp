/*
 * Keeps the id of an account and the entries last exchanged with it, in memory and in one JSON
 * file. Open comes first, as it ties the object to the account that is logged in; Save then writes
 * the entries under that id.
 */
#include "game/backend/LastExchange.h"

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "game/backend/PlayFabWrapper.h"

std::optional<std::string> LastExchange::Find(const std::string& key) const {
    auto found = entries.find(key);
    if (found == entries.end()) return {};
    return found->second;
}

// Not from its spare copy: an older one would send the same ink twice, while meeting anew loses nothing.
static Json Read(const char* file) {
    return Json::Parse(Files::ReadOrSetAside(file).value_or("")).value_or(Json());
}

bool LastExchange::Open() {
    const std::string& present = PlayFabWrapper::Instance().PlayFabId.Get();
    // Opened before for this account: the entries in memory stay, with changes not yet saved, and
    // the file is not read again.
    if (account == present) return met;
    Close();
    account = present;
    const Json last = Read(file);
    met = last["Account"].AsText() == account;
    if (!met) return false;
    for (auto& [key, text] : last["Entries"].AsMembers()) entries[key] = text.AsText();
    return true;
}

void LastExchange::Close() {
    account.clear();
    entries.clear();
    saved.clear();
}

void LastExchange::Save() {
    met = true;
    Json texts = Json::Object();
    for (auto& [key, text] : entries) texts.Append(key, text);
    Json last = Json::Object({{"Account", account}});
    last.Append("Entries", std::move(texts));
    std::string text = last.Write();
    // Close empties the saved text, so the first Save after it writes even when nothing has
    // changed; later ones write only a different text.
    if (text != saved) Files::SaveInBackground(file, text);
    saved = std::move(text);
}

void LastExchange::Forget() {
    Close();
    if (Files::Exists(file)) Files::DeleteInBackground(file);
}

bool LastExchange::WasWith(const std::string& account) {
    return Read(VALUES_FILE)["Account"].AsText() == account;
}

void LastExchange::SetAside(const std::string& name, std::string_view content) {
    auto moment = DateTime::Now().Write("yyyyMMdd-HHmmss.fff");
    Files::SaveInBackground(Format("Replaced/{0}-{1}", moment, name), content);
}
