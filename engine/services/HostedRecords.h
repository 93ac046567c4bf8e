#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/core/Enumeration.h"
#include "engine/data/Json.h"

// What the hosted service keeps of the game and its players. Fields have the service's own names, which
// are also their names in the player's files.

using TextMap = std::map<std::string, std::string>;

// One item that a player owns. Shared: the inventory, a drawing and a wrapper point to the same one.
struct ItemInstance {
    std::string ItemId;
    std::string ItemInstanceId;  // empty while the grant has no answer yet
    std::string ItemClass;
    std::string CatalogVersion;
    std::string DisplayName;
    std::string Annotation;
    std::optional<TextMap> CustomData;
    std::optional<DateTime> Expiration, PurchaseDate;
    std::optional<int> RemainingUses, UsesIncrementedBy;
    std::string UnitCurrency;
    uint32_t UnitPrice = 0;
    std::vector<std::string> BundleContents;
    std::string BundleParent;
};
using ItemInstances = std::vector<std::shared_ptr<ItemInstance>>;

// What can be owned.
struct CatalogItem {
    struct BundleInfo {
        std::vector<std::string> BundledItems, BundledResultTables;
        std::map<std::string, uint32_t> BundledVirtualCurrencies;
    };
    struct ConsumableInfo {
        uint32_t UsageCount = 0, UsagePeriod = 0;
        std::string UsagePeriodGroup;
    };
    struct ContainerInfo {
        std::vector<std::string> ItemContents, ResultTableContents;
        std::string KeyItemId;
        std::map<std::string, uint32_t> VirtualCurrencyContents;
    };

    std::string ItemId;
    std::string ItemClass;
    std::string CatalogVersion;
    std::string DisplayName;
    std::string Description;
    std::string CustomData;  // a JSON text
    std::string ItemImageUrl;
    std::vector<std::string> Tags;
    std::map<std::string, uint32_t> VirtualCurrencyPrices, RealCurrencyPrices;
    BundleInfo Bundle;
    ConsumableInfo Consumable;
    ContainerInfo Container;
    bool CanBecomeCharacter = false, IsLimitedEdition = false, IsStackable = false, IsTradable = false;
    int InitialLimitedEditionCount = 0;
};
using CatalogItems = std::vector<std::shared_ptr<CatalogItem>>;

// Where an account comes from, and with what it can be logged in to. The names are kept on the device.
ENUM(LoginIdentityProvider, Organic = 0, Steam = 1, Google = 2, Facebook = 4, Kongregate = 5, IOS = 8,
     Android = 10, GameCenter = 12, CustomId = 13, Twitch = 16)

ENUM(EmailVerificationStatus, Unverified, Pending, Confirmed)
ENUM(PushNotificationPlatform, Apple, Google)
ENUM(Continent, AF, AN, AS, EU, NA, OC, SA)
// The service has more of these; the game tells none of them apart.
ENUM(Country, Unknown)
ENUM(RealCurrency, Unknown)
ENUM(SubscriptionProviderStatus, NoError)
ENUM(TitleActivationStatus, None)

struct PlayerProfile {
    struct ContactEmail {
        std::string Name, EmailAddress;
        std::optional<EmailVerificationStatus> VerificationStatus = {};
    };
    struct Campaign {
        DateTime AttributedAt;
        std::string CampaignId, Platform;
    };
    struct LinkedAccount {
        std::string Email, PlatformUserId, Username;
        std::optional<LoginIdentityProvider> Platform;
    };
    struct Location {
        std::string City;
        std::optional<Continent> ContinentCode;
        std::optional<Country> CountryCode;
        double Latitude = 0, Longitude = 0;
    };
    struct Subscription {
        std::string SubscriptionId, SubscriptionItemId, SubscriptionProvider;
        DateTime InitialSubscriptionTime, Expiration;
        bool IsActive = false;
        std::optional<SubscriptionProviderStatus> Status;
    };
    struct Membership {
        std::string MembershipId;
        DateTime MembershipExpiration, OverrideExpiration;
        bool IsActive = false;
        std::vector<Subscription> Subscriptions;
    };
    struct PushRegistration {
        std::string NotificationEndpointARN;
        std::optional<PushNotificationPlatform> Platform;
    };
    struct Statistic {
        std::string Name;
        int Value = 0, Version = 0;
    };
    struct ValueToDate {
        std::string Currency, TotalValueAsDecimal;
        uint32_t TotalValue = 0;
    };

    std::string PlayerId, DisplayName, AvatarUrl, PublisherId, TitleId;
    std::optional<DateTime> Created, LastLogin, BannedUntil;
    std::optional<LoginIdentityProvider> Origination;
    std::vector<ContactEmail> ContactEmailAddresses;
    std::vector<Campaign> AdCampaignAttributions;
    std::vector<LinkedAccount> LinkedAccounts;
    std::vector<Location> Locations;
    std::vector<Membership> Memberships;
    std::vector<PushRegistration> PushNotificationRegistrations;
    std::vector<Statistic> Statistics;
    std::vector<std::string> Tags;
    std::vector<ValueToDate> ValuesToDate;
    uint32_t TotalValueToDateInUSD = 0;
};

struct FriendInfo {
    struct FacebookAccount {
        std::string FacebookId, FullName;
    };
    struct GameCenterAccount {
        std::string GameCenterId;
    };
    struct SteamAccount {
        std::string SteamId, SteamCountry;
        std::optional<TitleActivationStatus> SteamActivationStatus;
        std::optional<RealCurrency> SteamCurrency;
    };
    std::string FriendPlayFabId, Username, TitleDisplayName, CurrentMatchmakerLobbyId;
    std::vector<std::string> Tags;
    std::optional<FacebookAccount> FacebookInfo;
    std::optional<GameCenterAccount> GameCenterInfo;
    std::optional<SteamAccount> SteamInfo;
    std::optional<PlayerProfile> Profile;
};
using FriendInfos = std::vector<std::shared_ptr<FriendInfo>>;

// One value of the player's own data.
ENUM(UserDataPermission, Private, Public)
struct UserDataRecord {
    std::optional<std::string> Value;
    DateTime LastUpdated;
    std::optional<UserDataPermission> Permission;
};
using UserDataRecords = std::map<std::string, UserDataRecord>;

struct NewsItem {
    std::string NewsId, Title, Body;
    DateTime Timestamp;
};

// The ways into an account; an empty text means that there is none of the kind.
struct AccountInfo {
    std::string PlayFabId, Username, Email;
    std::string CustomId, AndroidDeviceId, IosDeviceId;
    std::string FacebookId, FacebookName;
    std::string GoogleId, GoogleEmail, GoogleLocale, GoogleGender;
    std::string KongregateId, KongregateName;
    std::string SteamId, SteamCountry, SteamCurrency;
    std::string TwitchId, TwitchUserName;
    std::string GameCenterId;
    DateTime Created;
    std::string DisplayName;
    std::optional<DateTime> FirstLogin;
};

struct LoginResult {
    std::string PlayFabId;
    std::string CustomData;  // the tag that was sent along
    std::optional<DateTime> LastLoginTime;
    bool NewlyCreated = false;

    struct Payload {
        std::optional<AccountInfo> Account;
        PlayerProfile Profile;
        std::optional<ItemInstances> UserInventory;
        std::map<std::string, int> UserVirtualCurrency;
    };
    std::optional<Payload> InfoResultPayload;
};

// How an account is proved. Id is the device id, user name, e-mail address or account id; Secret the
// password, ticket or token, and never logged.
ENUM(LoginMethod, None, CustomId, AndroidDevice, IosDevice, Username, Email, Steam, Google, Facebook,
     GameCenter, Kongregate, Twitch)
struct LoginRequest {
    LoginMethod Method = LoginMethod::None;
    std::string Id, Secret;
    std::string DeviceModel, OS;
    std::string TitleId;         // of the game
    bool CreateAccount = false;  // when nobody has this id yet
    std::string CustomData;      // comes back with the result
};

// A function that runs on the service for the player who is logged in.
struct CloudScriptRequest {
    std::string FunctionName;
    Json FunctionParameter;
    bool GeneratePlayStreamEvent = true;
};
struct CloudScriptResult {
    struct LogStatement {
        std::string Level, Message;
    };
    Json FunctionResult;
    std::optional<std::string> Error;  // the function ran into one
    std::vector<LogStatement> Logs;
};

struct CurrencyResult {
    std::string PlayFabId, VirtualCurrency;  // its code
    int Balance = 0, BalanceChange = 0;
};

struct ConsumeResult {
    std::string ItemInstanceId;
    int RemainingUses = 0;
};

struct InventoryResult {
    struct RechargeTime {
        int RechargeMax = 0, SecondsToRecharge = 0;
        DateTime NextRecharge;
    };
    ItemInstances Inventory;
    std::map<std::string, int> VirtualCurrency;
    std::map<std::string, RechargeTime> VirtualCurrencyRechargeTimes;
};

// The codes that the game knows; the service has more.
ENUM(ServiceErrorCode, Success = 0, ConnectionError = 2, InvalidParams = 1000, AccountNotFound = 1001,
     AccountBanned = 1002, InvalidUsernameOrPassword = 1003, EmailAddressNotAvailable = 1006,
     UsernameNotAvailable = 1009, LinkedAccountAlreadyClaimed = 1012, UnknownError = 1039,
     FileNotFound = 1045, NoRemainingUses = 1062, InvalidRequest = 1071, NotAuthenticated = 1074,
     InvalidItemProperties = 1091, LinkedDeviceAlreadyClaimed = 1118, ServiceUnavailable = 1123,
     DownstreamServiceUnavailable = 1127, InvalidApiEndpoint = 1131, ConcurrentEditError = 1133,
     FacebookApiError = 1143, ClientRequestRateLimitExceeded = 1199, OverLimit = 1214,
     DataUpdateRateExceeded = 1287, AccountDeleted = 1322, ConcurrentRequestLimitExceeded = 1342)

struct ServiceError {
    ServiceErrorCode Error = ServiceErrorCode::Success;
    std::string ErrorMessage;
    std::map<std::string, std::vector<std::string>> ErrorDetails;
    int HttpCode = 0;  // 0 when the service was not reached
    std::string ApiEndpoint;

    std::string Report() const;  // everything on a few lines, for the log
};
