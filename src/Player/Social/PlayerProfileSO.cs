using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's own profile, and the last opened profile of another player.</summary>
public sealed class PlayerProfileSO
{
    public const string PLAYER_PROFILE_FILE_NAME = "playerProfile.json";

    /// <summary>The server's date of the first session only replaces the local date if they differ by more than this number of seconds.</summary>
    private const int FirstSessionDateToleranceSeconds = 600;

    private readonly StoredRecord<PlayerProfileData> _storedProfile = new(PLAYER_PROFILE_FILE_NAME, folder: "");

    // These values determine what the profile screen shows when it opens.

    /// <summary>True for the player's own profile, false for the one in <see cref="CurrentOtherPlayerProfileID"/>.</summary>
    public bool openingSelfPlayerProfile = true;

    /// <summary>Whether to present a newly claimed crown when the player's own profile next opens.</summary>
    public bool shouldTriggerSeasonEndCrownEarnedAnimation;

    /// <summary>Whether to present a newly won trophy when the player's own profile next opens.</summary>
    public bool showTrophyearnedOnPlayerProfileScreen;

    /// <summary>True if the player was asked to choose a name. Opening their profile then leads to the editor.</summary>
    public bool mustOpenEditProfile;

    /// <summary>Tab with which the player's own profile next opens. Later visits start with the first tab again.</summary>
    public E_PlayerProfileTab SelectedTab { get; set; }

    /// <summary>Id of the other player whose profile is being opened.</summary>
    public string CurrentOtherPlayerProfileID { get; set; } = "";

    /// <summary>Raised when the player's name or avatar has been set, or when they have bought an avatar or a tile set.</summary>
    public static Signal onPlayerProfileUpdated { get; } = new();

    public PlayerProfileData selfPlayerProfileData => _storedProfile.Record;

    /// <summary>The last profile of another player that was received from the server.</summary>
    public PlayerProfileData? otherPlayerProfileData { get; internal set; }

    /// <summary>The player's name, or "you" in the player's language until one is chosen.</summary>
    public string DisplayName => selfPlayerProfileData is { playerNameHasBeenSetLocalyAlready: true, playerName: var name } ? name : Text("you");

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

    /// <summary>Level of the crown that the player has in the current season; 0 or less for none.</summary>
    public int CurrentCrownLevel
    {
        get
        {
            var isFromCurrentSeason = LastClaimedCrownSeason.Length == 0 || LastClaimedCrownSeason == GoldenTileTournament.CurrentSeason;
            return isFromCurrentSeason ? LastClaimedCrownLevel : 0;
        }
    }

    private static int SecondsSinceFirstSession =>
        int.CreateSaturating((LocalTime.Now - GameManager.Instance.FirstSessionDateTime).TotalSeconds);

    public IEnumerator<Wait> LoadPlayerProfile()
    {
        yield return Wait.NextFrame;
        if (!_storedProfile.Read())
            Log.Debug("playerProfile file is Null or Empty");
        var wasFileLost = !_storedProfile.WasFound && DataManager.Instance.IsPlayerRegistered;
        if (wasFileLost)
            selfPlayerProfileData.isGuess = true;
        LoadCurrentProfilePicture();
        selfPlayerProfileData.SecondsPlayed = SecondsSinceFirstSession;
    }

    public void SavePlayerProfile() => _storedProfile.Save();

    /// <summary>Restores the player's last valid avatar if the current number is 0, which isn't a valid avatar.</summary>
    public void LoadCurrentProfilePicture()
    {
        if (selfPlayerProfileData.PlayerAvatarIndex == 0)
            selfPlayerProfileData.PlayerAvatarIndex = selfPlayerProfileData.avatarIndexFallback;
    }

    /// <param name="newAvatarIndex">Number of the new avatar; -1 to keep the current one.</param>
    /// <param name="newUsername">The new name; empty to keep the current one.</param>
    /// <param name="sendToAPI">Whether to send the change to the server.</param>
    /// <param name="trackObjective">Whether a change counts towards the player's objectives.</param>
    public void UpdateUsernameAndAvatar(int newAvatarIndex, string newUsername, bool sendToAPI, bool trackObjective)
    {
        var settings = new List<string>();
        var values = new List<string>();
        if (newAvatarIndex != -1)
        {
            SetAvatar(newAvatarIndex, trackObjective);
            settings.Add("avatar");
            values.Add($"{newAvatarIndex}");
        }
        if (newUsername.Length > 0 && newUsername != selfPlayerProfileData.playerName)
        {
            if (trackObjective)
                ObjectivesRegistry.UsernameUpdated();
            selfPlayerProfileData.playerName = newUsername;
            settings.Add("username");
            values.Add(newUsername);
        }
        if (sendToAPI && settings.Count > 0)
            APIManager.SettingsAPI.SettingUpdate(settings, values);
        SavePlayerProfile();
        onPlayerProfileUpdated.Raise();
    }

    private void SetAvatar(int avatarNumber, bool trackObjective)
    {
        var profile = selfPlayerProfileData;
        if (avatarNumber != 0)
            profile.avatarIndexFallback = avatarNumber;
        if (trackObjective && avatarNumber != profile.PlayerAvatarIndex)
            ObjectivesRegistry.AvatarWasUpdated();
        profile.PlayerAvatarIndex = avatarNumber;
        LoadCurrentProfilePicture();
    }

    /// <summary>
    /// Called at every start. If the player has no name, they are called "you" in the current language, and get a random avatar unless they already
    /// have one.
    /// </summary>
    public void CheckIfShouldCreateNewUsername()
    {
        if (selfPlayerProfileData.playerName.Length > 0)
            return;
        selfPlayerProfileData.playerName = Text("you");
        selfPlayerProfileData.playerCountryCode = LocalizationManager.GetPlayerCountryCode();
        selfPlayerProfileData.playerCountryTranslatedName = LocalizationManager.GetPlayerCountryTranslatedName();
        // Keep the avatar of a recovered account that has an avatar, but no name.
        if (selfPlayerProfileData.avatarIndexFallback == 0)
            SetRandomAvatar(sendToServer: !selfPlayerProfileData.isGuess);
    }

    /// <summary>
    /// Removes the name "you" if the player hasn't chosen one. Called before the language changes, as the game only recognises this name in the current
    /// language. The next start sets it again.
    /// </summary>
    internal void RemoveDefaultName()
    {
        if (selfPlayerProfileData.playerName != Text("you"))
            return;
        selfPlayerProfileData.playerName = "";
        SavePlayerProfile();
    }

    public void SetRandomAvatar(bool sendToServer = true)
    {
        var avatarNumber = MorvaneGame.App.Random.Range(1, Avatars.LastFreeAvatarNumber);
        UpdateUsernameAndAvatar(avatarNumber, newUsername: "", sendToServer, trackObjective: false);
    }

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

    /// <summary>Counts a won daily challenge. Doesn't save the profile, as saving the result of the challenge also does that.</summary>
    public void IncreaseDailyChallengeCompletedVariable() => selfPlayerProfileData.dailyChallengesCompleted++;

    public void AddPurchasedTileset(E_TilesetName tileset) => AddPurchase(selfPlayerProfileData.purchasedTilesets, tileset);
    public void AddPurchasedAvatar(int avatarNumber) => AddPurchase(selfPlayerProfileData.purchasedAvatars, avatarNumber);

    private void AddPurchase<T>(List<T> owned, T bought)
    {
        if (owned.Contains(bought))
            return;
        owned.Add(bought);
        SavePlayerProfile();
        onPlayerProfileUpdated.Raise();
    }

    /// <summary>
    /// Replaces the player's profile with the server's. Keeps the values that are only stored on this machine, and recent changes that the server may not
    /// know about yet.
    /// </summary>
    public void UpdateOwnProfile(JsonData response)
    {
        var previous = selfPlayerProfileData;
        _storedProfile.Replace(new PlayerProfileData(response)
        {
            playerNameHasBeenSetLocalyAlready = previous.playerNameHasBeenSetLocalyAlready,
            lastClaimedCrownLevel = previous.lastClaimedCrownLevel,
            lastClaimedCrownSeason = previous.lastClaimedCrownSeason,
            avatarIndexFallback = previous.avatarIndexFallback,
        });
        // The name and avatar of a recovered account are only defaults at first. Don't keep those.
        if (PlayerSettingsAPI.HasUnconfirmedChanges && !previous.isGuess)
        {
            selfPlayerProfileData.playerName = previous.playerName;
            selfPlayerProfileData.PlayerAvatarIndex = previous.PlayerAvatarIndex;
        }
        KeepUnconfirmedTrophies(previous);
        SavePlayerProfile();
        ProfileReceived(isSelf: true, internetConnection: true);
    }

    /// <summary>Copies trophies that are missing in the server's profile from the previous one.</summary>
    private void KeepUnconfirmedTrophies(PlayerProfileData previous)
    {
        var won = previous.dailyChallengeCompletedMonthsData;
        var known = selfPlayerProfileData.dailyChallengeCompletedMonthsData;
        foreach (var year in won.years)
        {
            var missingMonths = year.months.Where(month => month.monthCompleted && !known.MonthIsCompleted(year.year, month.month));
            foreach (var month in missingMonths)
            {
                known.AddCompletedMonth(year.year, month.month);
                selfPlayerProfileData.trophiesWon++;
            }
        }
    }

    /// <summary>Processes the requested profile of another player.</summary>
    public void UpdateOtherPlayersProfile(JsonData response)
    {
        otherPlayerProfileData = new PlayerProfileData(response);
        ProfileReceived(isSelf: false, internetConnection: true);
    }

    /// <summary>
    /// Processes a profile that was received from the server. Without a connection, updates the player's own profile from local data instead.
    /// </summary>
    public void ProfileReceived(bool isSelf, bool internetConnection)
    {
        if (!isSelf)
            SetOtherPlayersId();
        else if (internetConnection)
            UpdateFirstSessionDate();
        else
            RefreshOwnProfile();
    }

    private void SetOtherPlayersId()
    {
        if (otherPlayerProfileData is not null)
            otherPlayerProfileData.playerId = int.TryParse(CurrentOtherPlayerProfileID, out var id) ? id : 0;
    }

    /// <summary>
    /// Adopts the server's date of the player's first session, unless the saved date is about the same. While the machine's clock is behind, the saved date
    /// and the server's date are both read as the current time. Saving that time would overwrite the correct date.
    /// </summary>
    private void UpdateFirstSessionDate()
    {
        var secondsPlayed = selfPlayerProfileData.totalTimePlayedInSeconds;
        if (Math.Abs(secondsPlayed - SecondsSinceFirstSession) > FirstSessionDateToleranceSeconds)
            GameManager.Instance.FirstSessionDateTime = LocalTime.Now.AddSeconds(-secondsPlayed);
    }

    /// <summary>Updates the player's profile from local data, which may be newer than the server's last response.</summary>
    public void RefreshOwnProfile()
    {
        var profile = selfPlayerProfileData;
        var club = Club.PlayersClubData;
        profile.SecondsPlayed = SecondsSinceFirstSession;
        profile.wisdom = Inventory.Wisdom;
        profile.levelsCompleted = Progress.LastAvailableLevel - 1;
        profile.onlineStatus = true;
        if (profile.playerCountryCode.Length == 0)
            profile.playerCountryCode = LocalizationManager.GetPlayerCountryCode();
        profile.purchasedTilesets = [.. Tilesets.Tilesets.Where(static tileset => tileset.purchased).Select(static tileset => tileset.name)];
        profile.clubId = club.clubId;
        profile.clubName = club.name;
        profile.clubColor = club.emblemColor;
        profile.clubIcon = club.emblemIcon;
    }
}
