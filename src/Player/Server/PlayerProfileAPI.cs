using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Requests the profiles of this player and of others.</summary>
public sealed class PlayerProfileAPI : APIModule
{
    private const string ProfileRequest = "player_profile";

    public PlayerProfileAPI() => RegisterReceiver("user_reload", OnPlayerDataReceived);

    public static Signal onSelfPlayerProfileReceived { get; } = new();

    /// <summary>Raised if there is no response. The player's own profile then contains local data.</summary>
    public static Signal onSelfPlayerProfileTimeOut { get; } = new();
    public static Signal onOtherPlayerProfileReceived { get; } = new();

    public void GetOwnProfile()
    {
        InternetRequiredRequest(ProfileRequest, OnReceived, noInternetCallback: OnNoResponse, openNoInternetConnectionPopUp: false);

        static void OnReceived(JsonData response)
        {
            DataStores.Profile.UpdateOwnProfile(response);
            onSelfPlayerProfileReceived.Raise();
        }

        static void OnNoResponse()
        {
            DataStores.Profile.ProfileReceived(isSelf: true, internetConnection: false);
            onSelfPlayerProfileTimeOut.Raise();
        }
    }

    public void GetOtherPlayerProfile(string userId)
    {
        InternetRequiredRequest(ProfileRequest, OnReceived, new() { ["user_id"] = userId });

        static void OnReceived(JsonData response)
        {
            DataStores.Profile.UpdateOtherPlayersProfile(response);
            onOtherPlayerProfileReceived.Raise();
        }
    }

    private static void OnPlayerDataReceived(JsonData response)
    {
        var profile = DataStores.Profile;
        var settings = response["settings"];
        if (settings.Exists && !PlayerSettingsAPI.HasUnconfirmedChanges)
        {
            profile.selfPlayerProfileData.isGuess = false;
            profile.UpdateUsernameAndAvatar(settings["avatar"].Int, settings["username"].Text, sendToAPI: false, trackObjective: false);
        }
        profile.LoadCurrentProfilePicture();
        // If the player isn't in a club, the role is missing, and becomes "none".
        Enum.TryParse<E_ClubPlayerRoleType>(response["club_role"].Text, out var role);
        Club.UpdatePlayersClubRole(role);
    }
}
