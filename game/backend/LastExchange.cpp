#include "game/backend/LastExchange.h"

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "game/backend/PlayFabWrapper.h"

std::optional<std::string> LastExchange::Find(const std::string& key) const {
    auto found = entries.find(key);
    if (found == entries.end()) return {};
    return found->second;
}

bool LastExchange::Open() {
    const std::string& present = PlayFabWrapper::Instance().PlayFabId.Get();
    if (account == present) return met;
    account = present;
    entries.clear();
    const Json saved = Json::Parse(Files::ReadOrSetAside(file).value_or("")).value_or(Json());
    met = saved["Account"].AsText() == account;
    if (!met) return false;
    for (auto& [key, text] : saved["Entries"].AsMembers()) entries[key] = text.AsText();
    return true;
}

// Without a spare copy: an older one would send the same ink twice, while meeting anew loses nothing.
void LastExchange::Save() {
    met = true;
    Json texts = Json::Object();
    for (auto& [key, text] : entries) texts.Append(key, text);
    Json saved = Json::Object({{"Account", account}});
    saved.Append("Entries", std::move(texts));
    if (!Files::WriteQuickly(file, saved.Write())) Files::Delete(file);
}

void LastExchange::Forget() {
    account.clear();
    entries.clear();
    if (Files::Exists(file)) Files::Delete(file);
}

bool LastExchange::SetAside(const std::string& name, std::string_view content) {
    return Files::Write(Format("Replaced/{0}-{1}", DateTime::Now().Write("yyyyMMdd-HHmmss.fff"), name),
                        content);
}
