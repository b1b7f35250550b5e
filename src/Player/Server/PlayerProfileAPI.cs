using Morvane.Engine;
using Morvane.Base;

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

    public void GetOwnProfile() => InternetRequiredRequest(ProfileRequest, response =>
    {
        DataStores.Profile.UpdateOwnProfile(response);
        onSelfPlayerProfileReceived.Raise();
    }, noInternetCallback: () =>
    {
        DataStores.Profile.ProfileReceived(isSelf: true, internetConnection: false);
        onSelfPlayerProfileTimeOut.Raise();
    }, openNoInternetConnectionPopUp: false);

    public void GetOtherPlayerProfile(string userId) => InternetRequiredRequest(ProfileRequest, response =>
    {
        DataStores.Profile.UpdateOtherPlayersProfile(response);
        onOtherPlayerProfileReceived.Raise();
    }, new() { ["user_id"] = userId });

    private static void OnPlayerDataReceived(JsonData response)
    {
        if (response["settings"] is { Exists: true } settings && !PlayerSettingsAPI.HasUnconfirmedChanges)
        {
            DataStores.Profile.selfPlayerProfileData.isGuess = false;
            DataStores.Profile.UpdateUsernameAndAvatar(settings["avatar"].Int, settings["username"].Text, sendToAPI: false, trackObjective: false);
        }
        DataStores.Profile.LoadCurrentProfilePicture();
        Club.UpdatePlayersClubRole(
            Enum.TryParse<E_ClubPlayerRoleType>(response["club_role"].Text, out var role) ? role : E_ClubPlayerRoleType.none);
    }
}
