using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Who the player is to others, and the other player whose profile was opened last.</summary>
public sealed class PlayerProfileSO
{
    public const string PLAYER_PROFILE_FILE_NAME = "playerProfile.json";

    /// <summary>The profile screen shows the player's own; else that of another player.</summary>
    public bool openingSelfPlayerProfile = true;

    /// <summary>The next look at the own profile begins with a crown just claimed.</summary>
    public bool shouldTriggerSeasonEndCrownEarnedAnimation;

    /// <summary>The next look at the own profile begins with a trophy just won.</summary>
    public bool showTrophyearnedOnPlayerProfileScreen;

    /// <summary>The player was told to choose a name: his profile leads on to where he can.</summary>
    public bool mustOpenEditProfile;

    public PlayerProfileData? otherPlayerProfileData;

    private readonly StoredRecord<PlayerProfileData> _file = new(PLAYER_PROFILE_FILE_NAME, folder: "");

    public PlayerProfileData selfPlayerProfileData => _file.Record;

    /// <summary>The own name or avatar was set.</summary>
    public static Signal onPlayerProfileUpdated { get; } = new();

    public E_PlayerProfileTab SelectedTab { get; set; }

    /// <summary>The other player whose profile is being opened.</summary>
    public string CurrentOtherPlayerProfileID { get; set; } = "";

    /// <summary>What the player is called on his own screen: "you" in his language, until he has chosen a name.</summary>
    public string OwnName => selfPlayerProfileData is { playerNameHasBeenSetLocalyAlready: true, playerName: var name } ? name : Text("you");

    public bool IsPlayerProfileUnlocked => TutorialSO.IsSeen(TutorialSO.Leaderboard);

    public int LastClaimedCrownLevel
    {
        get => selfPlayerProfileData.lastClaimedCrownLevel;
        set => selfPlayerProfileData.lastClaimedCrownLevel = value;
    }

    public string LastClaimedCrownSeason
    {
        get => selfPlayerProfileData.lastClaimedCrownSeason;
        set => selfPlayerProfileData.lastClaimedCrownSeason = value;
    }

    public IEnumerator<Wait> LoadPlayerProfile()
    {
        yield return Wait.Frame;
        if (!_file.Read())
            Log.Debug("playerProfile file is Null or Empty");
        selfPlayerProfileData.isGuess |= !_file.WasFound && DataManager.Instance.IsPlayerRegistered;
        LoadCurrentProfilePicture();
        selfPlayerProfileData.SecondsPlayed = SecondsSinceFirstSession;
    }

    /// <summary>So much may lie between the first session as the game knows it and as the server does.</summary>
    private const int SecondsApart = 600;

    private static int SecondsSinceFirstSession =>
        int.CreateSaturating((LocalTime.Now - GameManager.Instance.FirstSessionDateTime).TotalSeconds);

    public void SavePlayerProfile() => _file.Save();

    public void LoadCurrentProfilePicture()
    {
        if (selfPlayerProfileData.PlayerAvatarIndex == 0)
            selfPlayerProfileData.PlayerAvatarIndex = selfPlayerProfileData.avatarIndexFallback;
    }

    /// <param name="newAvatarIndex">-1 leaves the avatar as it is.</param>
    /// <param name="newUsername">Empty leaves the name as it is.</param>
    /// <param name="sendToAPI">Whether the server is to know.</param>
    /// <param name="trackObjective">Whether a change counts for objectives.</param>
    public void UpdateUsernameAndAvatar(int newAvatarIndex, string newUsername, bool sendToAPI, bool trackObjective)
    {
        var profile = selfPlayerProfileData;
        var settings = new List<string>();
        var values = new List<string>();
        if (newAvatarIndex != -1)
        {
            if (newAvatarIndex != 0)
                profile.avatarIndexFallback = newAvatarIndex;
            if (trackObjective && newAvatarIndex != profile.PlayerAvatarIndex)
                ObjectivesRegister.AvatarWasUpdated();
            profile.PlayerAvatarIndex = newAvatarIndex;
            settings.Add("avatar");
            values.Add($"{newAvatarIndex}");
            LoadCurrentProfilePicture();
        }
        if (newUsername.Length > 0 && newUsername != profile.playerName)
        {
            if (trackObjective)
                ObjectivesRegister.UsernameUpdated();
            profile.playerName = newUsername;
            settings.Add("username");
            values.Add(newUsername);
        }
        if (sendToAPI && settings.Count > 0)
            APIManager.SettingsAPI.SettingUpdate(settings, values);
        SavePlayerProfile();
        onPlayerProfileUpdated.Raise();
    }

    /// <summary>At every start: a player without a name is called "you" in the own language, and gets a face.</summary>
    public void CheckIfShouldCreateNewUsername()
    {
        if (selfPlayerProfileData.playerName.Length > 0)
            return;
        selfPlayerProfileData.playerName = Text("you");
        selfPlayerProfileData.playerCountryCode = LocalizationManager.GetPlayerCountryCode();
        selfPlayerProfileData.playerCountryTranslatedName = LocalizationManager.GetPlayerCountryTranslatedName();
        // An account that came back may have a face, though nobody ever gave it a name.
        if (selfPlayerProfileData.avatarIndexFallback == 0)
            SetRandomAvatar(tell: !selfPlayerProfileData.isGuess);
    }

    public void SetRandomAvatar(bool tell = true) => UpdateUsernameAndAvatar(
        MorvaneGame.App.Random.Range(1, Avatars.LastFree), "", tell, false);

    public void IncreaseGamesPlayedVariable()
    {
        selfPlayerProfileData.gamesPlayed++;
        SavePlayerProfile();
    }

    public void IncreaseTrophiesWonVariable()
    {
        selfPlayerProfileData.trophiesWon++;
        SavePlayerProfile();
    }

    /// <summary>The daily challenge saves the profile in the same step.</summary>
    public void IncreaseDailyChallengeCompletedVariable() => selfPlayerProfileData.dailyChallengesCompleted++;

    public void AddPurchasedTileset(E_TilesetName tileset) => AddPurchase(selfPlayerProfileData.purchasedTilesets, tileset);
    public void AddPurchasedAvatar(int avatar) => AddPurchase(selfPlayerProfileData.purchasedAvatars, avatar);

    private void AddPurchase<T>(List<T> owned, T bought)
    {
        if (owned.Contains(bought))
            return;
        owned.Add(bought);
        SavePlayerProfile();
    }

    /// <summary>Takes the own profile from the server. What only this machine knows stays.</summary>
    public void TakeOwnProfile(JsonData answer)
    {
        var former = selfPlayerProfileData;
        _file.Replace(new PlayerProfileData(answer)
        {
            playerNameHasBeenSetLocalyAlready = former.playerNameHasBeenSetLocalyAlready,
            lastClaimedCrownLevel = former.lastClaimedCrownLevel,
            lastClaimedCrownSeason = former.lastClaimedCrownSeason,
            avatarIndexFallback = former.avatarIndexFallback,
        });
        KeepTrophies(former);
        SavePlayerProfile();
        ProfileReceived(isSelf: true, internetConnection: true);
    }

    /// <summary>The server may still have to hear of a month that was won just now.</summary>
    private void KeepTrophies(PlayerProfileData former)
    {
        var (won, known) = (former.dailyChallengeCompletedMonthsData, selfPlayerProfileData.dailyChallengeCompletedMonthsData);
        foreach (var year in won.years)
            foreach (var month in year.months.Where(month => month.monthCompleted && !known.MonthIsCompleted(year.year, month.month)))
            {
                known.AddCompletedMonth(year.year, month.month);
                selfPlayerProfileData.trophiesWon++;
            }
    }

    /// <summary>Takes the profile of the other player that was asked for.</summary>
    public void TakeOtherProfile(JsonData answer)
    {
        otherPlayerProfileData = new PlayerProfileData(answer);
        ProfileReceived(isSelf: false, internetConnection: true);
    }

    /// <summary>Completes a profile that has come from the server, or the own one without it.</summary>
    public void ProfileReceived(bool isSelf, bool internetConnection)
    {
        if (!isSelf)
        {
            if (otherPlayerProfileData is not { } other)
                return;
            other.playerId = int.TryParse(CurrentOtherPlayerProfileID, out var id) ? id : 0;
        }
        else if (internetConnection)
        {
            // What both know stays as it is, with what a clock that is wrong now can't tell.
            if (Math.Abs(selfPlayerProfileData.totalTimePlayedInSeconds - SecondsSinceFirstSession) > SecondsApart)
                GameManager.Instance.FirstSessionDateTime = LocalTime.Now.AddSeconds(-selfPlayerProfileData.totalTimePlayedInSeconds);
        }
        else
            FillOwnProfile();
    }

    /// <summary>Brings the own profile up to what this machine knows: the server may not have been asked since.</summary>
    public void FillOwnProfile()
    {
        var (profile, club) = (selfPlayerProfileData, Club.PlayersClubData);
        profile.SecondsPlayed = SecondsSinceFirstSession;
        profile.wisdom = Inventory.Wisdom;
        profile.levelsCompleted = Progress.LastAvailableLevel - 1;
        profile.onlineStatus = true;
        if (profile.playerCountryCode.Length == 0)
            profile.playerCountryCode = LocalizationManager.GetPlayerCountryCode();
        profile.purchasedTilesets = [.. Tilesets.Tilesets.Where(static tileset => tileset.purchased).Select(static tileset => tileset.name)];
        (profile.clubId, profile.clubName, profile.clubColor, profile.clubIcon) = (club.clubId, club.name, club.emblemColor, club.emblemIcon);
    }
}
