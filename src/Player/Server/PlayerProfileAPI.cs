using Morvane.Engine;
using Morvane.Base;

namespace Morvane.Player;

/// <summary>Requests the profiles of this player and of others.</summary>
public sealed class PlayerProfileAPI : APIModule
{
    private const string Profile = "player_profile";

    public PlayerProfileAPI() => Receive("user_reload", OnUserReload);

    public static Signal onSelfPlayerProfileReceived { get; } = new();

    /// <summary>Raised if there is no response. The player's own profile then contains local data.</summary>
    public static Signal onSelfPlayerProfileTimeOut { get; } = new();
    public static Signal onOtherPlayerProfileReceived { get; } = new();

    public void GetOwnProfile() => InternetRequiredRequest(Profile, answer =>
    {
        Stores.Profile.TakeOwnProfile(answer);
        onSelfPlayerProfileReceived.Raise();
    }, noInternetCallback: () =>
    {
        Stores.Profile.ProfileReceived(isSelf: true, internetConnection: false);
        onSelfPlayerProfileTimeOut.Raise();
    }, openNoInternetConnectionPopUp: false);

    public void GetOtherPlayerProfile(string userId) => InternetRequiredRequest(Profile, answer =>
    {
        Stores.Profile.TakeOtherProfile(answer);
        onOtherPlayerProfileReceived.Raise();
    }, new() { ["user_id"] = userId });

    private static void OnUserReload(JsonData answer)
    {
        if (answer["settings"] is { Exists: true } settings && !PlayerSettingsAPI.ServerIsBehind)
        {
            Stores.Profile.selfPlayerProfileData.isGuess = false;
            Stores.Profile.UpdateUsernameAndAvatar(settings["avatar"].Int, settings["username"].Text, sendToAPI: false, trackObjective: false);
        }
        Stores.Profile.LoadCurrentProfilePicture();
        Club.UpdatePlayersClubRole(
            Enum.TryParse<E_ClubPlayerRoleType>(answer["club_role"].Text, out var role) ? role : E_ClubPlayerRoleType.none);
    }
}
