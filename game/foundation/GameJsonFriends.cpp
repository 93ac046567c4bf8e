/*
 * Writes the list of friends as a JSON object and reads such an object back, one small reader for
 * each kind of record. Reading runs from the list to each friend, from there to the profile, and
 * from the profile through ReadEach to its inner lists. Writing is much narrower: of accounts and
 * profile it keeps only a type name or null, so their contents do not survive a round trip. Most
 * readers fill their record by position, so the order of the values must follow the order of the
 * fields in the type.
 */
#include "game/foundation/GameJson.h"
#include "game/foundation/GameJsonValues.h"

// The player's friends, with their accounts and profiles.
namespace GameJson {

// The accounts and the profile of a friend come from the service alone: here stands only that there are any.
static Json WriteFriend(const FriendInfo& person) {
    // Gives the type name as a text when the part is there and null when it is not. ReadFriend
    // finds no members in either and fills in defaults.
    auto named = [](bool known, const char* name) { return known ? Json(name) : Json(); };
    Json tags = Json::Array();
    for (auto& tag : person.Tags) tags.Add(tag);
    return Json::Object({
        {"CurrentMatchmakerLobbyId", TextOrNull(person.CurrentMatchmakerLobbyId)},
        {"FacebookInfo", named(person.FacebookInfo.has_value(), "FacebookAccount")},
        {"FriendPlayFabId", TextOrNull(person.FriendPlayFabId)},
        {"GameCenterInfo", named(person.GameCenterInfo.has_value(), "GameCenterAccount")},
        {"Profile", named(person.Profile.has_value(), "PlayerProfile")},
        {"SteamInfo", named(person.SteamInfo.has_value(), "SteamAccount")},
        {"Tags", tags},
        {"TitleDisplayName", TextOrNull(person.TitleDisplayName)},
        {"Username", TextOrNull(person.Username)},
    });
}

// A list inside a profile is an object whose members are called by their place.
template <class T>
static std::vector<T> ReadEach(const Json& list, T (*read)(const Json&)) {
    // Walks the members of an object, not the items of an array, and ignores their names. An entry
    // that is no object becomes a default record instead of being dropped, so {"0": {...}, "1":
    // null} gives two records.
    std::vector<T> records;
    for (auto& member : list.AsMembers())
        records.push_back(member.value.IsObject() ? read(member.value) : T());
    return records;
}

// Without a readable "AttributedAt" the date is a random moment of January 1970, as with the other
// dates read here.
static PlayerProfile::Campaign ReadCampaign(const Json& json) {
    return {SafeGetDate(json, "AttributedAt"), SafeGetString(json, "CampaignId"),
            SafeGetString(json, "Platform")};
}

// VerificationStatus is the first value of its type when the member is missing and nothing when it
// is there, whatever it holds.
static PlayerProfile::ContactEmail ReadContact(const Json& json) {
    return {SafeGetString(json, "Name"), SafeGetString(json, "EmailAddress"),
            SafeGetEnum<EmailVerificationStatus>(json, "VerificationStatus")};
}

static PlayerProfile::LinkedAccount ReadLinkedAccount(const Json& json) {
    return {SafeGetString(json, "Email"), SafeGetString(json, "PlatformUserId"),
            SafeGetString(json, "Username"), SafeGetEnum<LoginIdentityProvider>(json, "Platform")};
}

static PlayerProfile::Location ReadLocation(const Json& json) {
    return {SafeGetString(json, "City"), SafeGetEnum<Continent>(json, "ContinentCode"),
            SafeGetEnum<Country>(json, "CountryCode"), SafeGetDouble(json, "Latitude"),
            SafeGetDouble(json, "Longitude")};
}

static PlayerProfile::Subscription ReadSubscription(const Json& json) {
    return {SafeGetString(json, "SubscriptionId"),
            SafeGetString(json, "SubscriptionItemId"),
            SafeGetString(json, "SubscriptionProvider"),
            SafeGetDate(json, "InitialSubscriptionTime"),
            SafeGetDate(json, "Expiration"),
            SafeGetBool(json, "IsActive"),
            SafeGetEnum<SubscriptionProviderStatus>(json, "Status")};
}

// The subscriptions are a list inside a list entry, so ReadEach runs again for each membership.
static PlayerProfile::Membership ReadMembership(const Json& json) {
    return {SafeGetString(json, "MembershipId"), SafeGetDate(json, "MembershipExpiration"),
            SafeGetDate(json, "OverrideExpiration"), SafeGetBool(json, "IsActive"),
            ReadEach(json["Subscriptions"], ReadSubscription)};
}

static PlayerProfile::PushRegistration ReadRegistration(const Json& json) {
    return {SafeGetString(json, "NotificationEndpointARN"),
            SafeGetEnum<PushNotificationPlatform>(json, "Platform")};
}

// SafeGetInt gives 0 for a missing member but nothing for null; value_or(0) makes both 0.
static PlayerProfile::Statistic ReadStatistic(const Json& json) {
    return {SafeGetString(json, "Name"), SafeGetInt(json, "Value").value_or(0),
            SafeGetInt(json, "Version").value_or(0)};
}

// Each tag is wrapped in an object, {"TagValue": "x"}; ReadEach turns an entry that is no object
// into an empty tag.
static std::string ReadTag(const Json& json) { return SafeGetString(json, "TagValue"); }

static PlayerProfile::ValueToDate ReadValueToDate(const Json& json) {
    return {SafeGetString(json, "Currency"), SafeGetString(json, "TotalValueAsDecimal"),
            SafeGetUInt(json, "TotalValue")};
}

// Anything but an object, such as the bare type name WriteFriend leaves, gives an untouched
// profile. An empty object does go through the readers, so its dates become random moments of
// January 1970.
static PlayerProfile ReadProfile(const Json& json) {
    PlayerProfile profile;
    if (!json.IsObject()) return profile;
    profile.AdCampaignAttributions = ReadEach(json["AdCampaignAttributions"], ReadCampaign);
    profile.AvatarUrl = SafeGetString(json, "AvatarUrl");
    profile.BannedUntil = SafeGetDate(json, "BannedUntil");
    profile.ContactEmailAddresses = ReadEach(json["ContactEmailAddresses"], ReadContact);
    profile.Created = SafeGetDate(json, "Created");
    profile.DisplayName = SafeGetString(json, "DisplayName");
    profile.LastLogin = SafeGetDate(json, "LastLogin");
    profile.LinkedAccounts = ReadEach(json["LinkedAccounts"], ReadLinkedAccount);
    profile.Locations = ReadEach(json["Locations"], ReadLocation);
    profile.Memberships = ReadEach(json["Memberships"], ReadMembership);
    profile.Origination = SafeGetEnum<LoginIdentityProvider>(json, "Origination");
    profile.PlayerId = SafeGetString(json, "PlayerId");
    profile.PublisherId = SafeGetString(json, "PublisherId");
    profile.PushNotificationRegistrations = ReadEach(json["PushNotificationRegistrations"], ReadRegistration);
    profile.Statistics = ReadEach(json["Statistics"], ReadStatistic);
    profile.Tags = ReadEach(json["Tags"], ReadTag);
    profile.TitleId = SafeGetString(json, "TitleId");
    profile.TotalValueToDateInUSD = SafeGetUInt(json, "TotalValueToDateInUSD");
    profile.ValuesToDate = ReadEach(json["ValuesToDate"], ReadValueToDate);
    return profile;
}

// The early return gives an empty account, and ReadFriend stores it all the same, so SteamInfo
// holds a value after reading even where the JSON has null.
static FriendInfo::SteamAccount ReadSteamAccount(const Json& json) {
    if (!json.IsObject()) return {};
    return {SafeGetString(json, "SteamId"), SafeGetString(json, "SteamCountry"),
            SafeGetEnum<TitleActivationStatus>(json, "SteamActivationStatus"),
            SafeGetEnum<RealCurrency>(json, "SteamCurrency")};
}

static FriendInfo ReadFriend(const Json& json) {
    FriendInfo person;
    if (!json.IsObject()) return person;
    // May be null or a bare type name instead of an object; the ids taken from it are then empty.
    const Json& facebook = json["FacebookInfo"];
    person.CurrentMatchmakerLobbyId = SafeGetString(json, "CurrentMatchmakerLobbyId");
    person.FacebookInfo = {SafeGetString(facebook, "FacebookId"), SafeGetString(facebook, "FullName")};
    person.FriendPlayFabId = SafeGetString(json, "FriendPlayFabId");
    person.GameCenterInfo = {SafeGetString(json["GameCenterInfo"], "GameCenterId")};
    person.Profile = ReadProfile(json["Profile"]);
    person.SteamInfo = ReadSteamAccount(json["SteamInfo"]);
    person.Tags = SafeGetListOfString(json, "Tags");
    person.TitleDisplayName = SafeGetString(json, "TitleDisplayName");
    person.Username = SafeGetString(json, "Username");
    return person;
}

// Names follow the index in the list: a friend, a null pointer and a friend become members "0" and
// "2".
std::string SerializeObject(const FriendInfos& friends) { return WriteByPosition(friends, WriteFriend); }
// Names are ignored on the way back, so a gap closes up and later friends move forward. Null
// members are skipped, while another value that is no object becomes a blank friend.
FriendInfos DeserializeFriends(std::string_view text) { return ReadMembers(text, ReadFriend); }

}  // namespace GameJson
