using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The one way to the game server.</summary>
public static class APIManager
{
    public static PlayerInventoryAPI InventoryAPI { get; } = new();
    public static PlayerSettingsAPI SettingsAPI { get; } = new();
    public static PlayerProgressAPI GameplayAPI { get; } = new();
    public static ShopAPIModule ShopApiModule { get; } = new();
    public static InviteFriendsAPI FriendsAPI { get; } = new();
    public static FirebaseEventsAPI FirebaseEventsAPI { get; } = new();
    public static ABTestsAPI ABTestsAPI { get; } = new();
    public static AccountConnectAPI AccountConnectAPI { get; } = new();
    public static AdsAPIModule AdsAPIModule { get; } = new();
    public static PlayerProfileAPI PlayerProfileAPI { get; } = new();
    public static LeaderboardsAPI LeaderboardsAPI { get; } = new();
    public static ClubsAPI ClubsAPI { get; } = new();
    public static ClubChatAPI ClubChatAPI { get; } = new();
    public static AdIdsAPI AdIdsAPI { get; } = new();
    public static TournamentsAPI TournamentAPI { get; } = new();
    public static ZenEventAPI ZenEventAPI { get; } = new();
    public static ObjectivesAPI ObjectivesAPI { get; } = new();
    public static LevelReviveAPI LevelReviveAPI { get; } = new();
    public static AnnouncementsAPI AnnouncementsAPI { get; } = new();
    public static RandomRewardAPI RandomRewardAPI { get; } = new();

    public static bool IsConnected => false;

    /// <summary>The server has accepted the player's credentials on this connection.</summary>
    public static bool IsPlayerAuthed => false;

    /// <summary>Forgets all requests that wait for the server, as when another account takes over.</summary>
    public static void DeleteQueue() { }
    public static void SetRegisteredCredentialsFlag(string userId, string accessToken) { }
    public static IEnumerator<Wait> LoadQueue() { yield break; }

    /// <summary>Asks the server whether it answers; one of the two is called.</summary>
    public static void InternetChecker(APIResponseReceiver? connected, Action? notConnected, bool showNoInternetPopup, bool disableInput, float seconds) =>
        notConnected?.Invoke();
}
