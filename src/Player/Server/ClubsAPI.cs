using Morvane.Engine;
using Morvane.Base;

namespace Morvane.Player;

/// <summary>Founding, finding, joining, leading and leaving clubs.</summary>
public sealed class ClubsAPI : APIModule
{
    private const string Leaving = "club_leave";

    public ClubsAPI()
    {
        Receive("user_reload", OnUserReload);
        Receive("club_changed", OnClubChanged);
    }

    /// <summary>The server has removed the player whose profile is looked at.</summary>
    public Signal onPlayerWasKicked { get; } = new();
    public static Signal onPlayerLeftClub { get; } = new();

    /// <summary>What a club screen waited for has come, or won't come.</summary>
    public static Signal onProfileResponseReceived { get; } = new();

    /// <summary>The club is no longer as the player has seen it: he can't join.</summary>
    public static Signal JoinWasRefused { get; } = new();

    private void Ask(string request, APIResponseReceiver receiver, OrderedDictionary<string, string?>? parameters = null,
        bool tellOffline = true, Action? refused = null, bool once = false) =>
        InternetRequiredRequest(request, receiver, parameters, noInternetCallback: NoInternetCallback,
            openNoInternetConnectionPopUp: tellOffline, refused: refused, disableCanvasInteraction: once);

    private static void NoInternetCallback()
    {
        Log.Debug("NO INTERNET!");
        onProfileResponseReceived.Raise();
    }

    public void GetClubsList() => Ask("club_list", Club.ProcessClubsOnJoinTabList, tellOffline: false);

    public void ClubSearch(string name) => Ask("club_search", Club.ProcessSearchClubData, new() { ["club_name"] = name });

    /// <summary>Asks for the club that the store names.</summary>
    public void GetClubProfile(bool showNoInternetPopUp)
    {
        var club = Club.lastClubProfileRequestedId;
        Ask("club_profile", answer =>
        {
            Club.ProcessClubProfile(club, answer);
            onProfileResponseReceived.Raise();
        }, new() { ["club_id"] = $"{club}" }, showNoInternetPopUp);
    }

    /// <summary>Joins the club whose profile is shown, or asks its leader.</summary>
    /// <param name="leftAnother">The player has just left his own for it.</param>
    public void ClubJoin(bool leftAnother = false)
    {
        var club = Club.clubProfileRequestedData;
        Ask("club_join", answer =>
        {
            ObjectivesRegister.UserCreatedOrJoinedAClub();
            Club.ProcessClubJoined(club, answer, leftAnother);
            Tournaments.PlayerJoinOrLeftClub();
        }, new() { ["club_id"] = $"{club.clubId}" }, refused: () => JoinWasRefused.Raise());
    }

    public void ClubCancel(int club) => Ask("club_cancel", _ => Club.ProcessRequestCanceled(), new() { ["club_id"] = $"{club}" });

    /// <summary>No button can be used until the server has answered: whoever clicks twice would found two.</summary>
    public void CreateClub(ClubData club) => Ask("club_create", answer =>
    {
        ObjectivesRegister.UserCreatedOrJoinedAClub();
        Club.ProcessClubCreated(club, answer);
    }, Describe(club), once: true);

    /// <summary>The stored club changes only when the server agrees.</summary>
    public void EditClub(ClubData club) => Ask("club_edit", _ => Club.SetClubData(club), Describe(club));

    private static OrderedDictionary<string, string?> Describe(ClubData club) => new()
    {
        ["club_name"] = club.name,
        ["club_description"] = club.description,
        ["club_color"] = $"{club.emblemColor}",
        ["club_icon"] = $"{club.emblemIcon}",
        ["wisdom_required"] = $"{club.wisdomRequired}",
        ["join_type"] = $"{club.joinType}",
        ["auto_leave"] = $"{club.autoLeaveDays}",
    };

    /// <summary>Counts at once, whenever the server hears of it.</summary>
    public void ClubLeave()
    {
        APIManager.QueueRequestAndSend(Leaving);
        Club.ProcessClubLeave();
        Tournaments.PlayerJoinOrLeftClub();
        onPlayerLeftClub.Raise();
    }

    public void KickPlayer()
    {
        if (Profile.otherPlayerProfileData is not { } other)
            return;
        Ask("club_kick", _ =>
        {
            other.clubName = "";
            Log.Debug("PlayerKicked");
            onPlayerWasKicked.Raise();
        }, new() { ["user_id"] = $"{other.playerId}" });
    }

    private static void OnUserReload(JsonData answer)
    {
        // The player has left his club since: the server will hear of it. And without a word about clubs, all stays as it is.
        if (!answer["club_id"].Exists || APIManager.IsQueued(Leaving))
            return;
        var club = answer["club_id"].Int;
        if (club == 0 && Club.PlayersClubData.clubId > 0)
            Club.NotifyPlayerWasKicked = true;
        Club.UpdateClub(club, answer["club_name"].Text, answer["club_color"].Int, answer["club_icon"].Int);
    }

    /// <summary>The leader has given the player's club another name or other rules, or somebody else leads it now.</summary>
    private static void OnClubChanged(JsonData push)
    {
        // The player may have left it since.
        if (push["club_id"].Int is var club && club != Club.PlayersClubData.clubId)
            return;
        Club.UpdateClub(club, push["club_name"].Text, push["club_color"].Int, push["club_icon"].Int);
        Club.OwnClubChanged.Raise();
    }
}
