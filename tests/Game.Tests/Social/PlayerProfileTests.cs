using Morvane.Rules;

namespace Morvane.Game.Tests.Social;

public class PlayerProfileTests : StoreTest
{
    private static PlayerProfileData Own => Profile.selfPlayerProfileData;

    private static int GetProgress(E_ObjectiveType type) =>
        Objectives.AllTimeUnclaimedObjectives.First(entry => entry.objectiveType == type).progress;

    /// <summary>Before the update, the player has avatar 5 and the name "Moss".</summary>
    [Theory]
    [InlineData(12, "Fern", 12, "Fern", 12, 1, 1)]
    [InlineData(5, "Moss", 5, "Moss", 5, 0, 0)]
    [InlineData(-1, "", 5, "Moss", 5, 0, 0)]
    [InlineData(0, "", 5, "Moss", 5, 1, 0)]
    public void Name_and_avatar_can_be_changed_together_or_kept(int avatar, string name, int newAvatar, string newName, int fallback, int portraits, int names)
    {
        Profile.UpdateUsernameAndAvatar(5, "Moss", sendToAPI: false, trackObjective: false);
        var raiseCount = 0;
        PlayerProfileSO.onPlayerProfileUpdated.Add(() => raiseCount++);
        Profile.UpdateUsernameAndAvatar(avatar, name, sendToAPI: false, trackObjective: true);
        Restart();
        Assert.Equal((newAvatar, newName, fallback, 1), (Own.PlayerAvatarIndex, Own.playerName, Own.avatarIndexFallback, raiseCount));
        Assert.Equal((portraits, names), (GetProgress(E_ObjectiveType.change_your_portrait), GetProgress(E_ObjectiveType.change_your_username)));
    }

    /// <summary>The server shows the avatar to other players. But a recovered account may already have another one there.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_random_avatar_is_sent_to_the_server_unless_the_account_was_just_recovered(bool isGuess)
    {
        Own.isGuess = isGuess;
        Profile.CheckIfShouldCreateNewUsername();
        Assert.Equal(!isGuess, APIManager.IsQueued("settings_update"));
    }

    [Fact]
    public void A_new_player_gets_a_name_and_a_random_avatar_only_once()
    {
        Profile.CheckIfShouldCreateNewUsername();
        var name = Own.playerName;
        var avatar = Own.PlayerAvatarIndex;
        Assert.NotEmpty(name);
        Assert.InRange(avatar, 1, 27);
        Restart();
        Profile.CheckIfShouldCreateNewUsername();
        Assert.Equal((name, avatar), (Own.playerName, Own.PlayerAvatarIndex));
    }

    [Theory]
    [InlineData("")]
    [InlineData("Fern")]
    public void The_server_only_gets_a_name_that_the_player_has_chosen(string chosenName)
    {
        Profile.CheckIfShouldCreateNewUsername();
        Profile.UpdateUsernameAndAvatar(-1, chosenName, sendToAPI: false, trackObjective: false);
        Assert.Equal(chosenName, Settings.GetSettingsForServer(Own)["username"]);
    }

    [Fact]
    public void Players_who_change_the_account_and_have_no_name_start_typing_in_an_empty_field()
    {
        using var pilot = TestGame.StartOnDashboard();
        // After a change of the account, every player counts as named.
        Own.playerNameHasBeenSetLocalyAlready = true;
        pilot.Execute("open PlayerProfile", "wait 1", "tap EditButton", "wait 1");
        Assert.Equal(Text("you"), Own.playerName);
        Assert.Equal("", ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<InputField>().Single().Text);
    }

    /// <param name="isChangedByServer">Whether the player has changed the language on another computer.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_default_name_is_not_taken_for_a_chosen_one_after_a_change_of_language(bool isChangedByServer)
    {
        Profile.CheckIfShouldCreateNewUsername();
        if (isChangedByServer)
            Settings.UpdateSettings(Parse("""{"language":"de"}"""));
        else
            Settings.ChangeLanguage(E_GameLanguage.German);
        Pilot.App.Tasks.Run(LocalizationManager.LoadLanguageData());
        Assert.Equal("", Settings.GetSettingsForServer(Own)["username"]);
        Profile.CheckIfShouldCreateNewUsername();
        Assert.Equal("Du", Own.playerName);
    }

    private const string ProfileResponse = """
        {"username":"Fern","country":"DE","avatar":0,"crown_level":3,"online":1,"avatars":[31,1000,1001,1003],"tilesets":[1,4],
        "stats":{"wisdom":900,"playing_since":7300,"trophies":["2024-1","2023-12","2024-2","soon"],"crowns":["S1_0","S2_3","S3_1","S4"]}}
        """;

    [Fact]
    public void The_profile_from_the_server_does_not_overwrite_values_stored_only_locally()
    {
        Profile.UpdateUsernameAndAvatar(5, "Moss", sendToAPI: false, trackObjective: false);
        Own.playerNameHasBeenSetLocalyAlready = true;
        Profile.LastClaimedCrownLevel = 7;
        Profile.LastClaimedCrownSeason = "sakura";
        Profile.UpdateOwnProfile(Parse(ProfileResponse));
        Assert.Equal(("Fern", 3, 900, 2, true, 5, true, 7, "sakura"), (Own.playerName, Own.crownLevel, Own.wisdom, Own.totalTimePlayedInHours,
            Own.onlineStatus, Own.avatarIndexFallback, Own.playerNameHasBeenSetLocalyAlready, Own.lastClaimedCrownLevel, Own.lastClaimedCrownSeason));
        Assert.Equal(["S3 1", "S2 3"], Own.earnedGoldenTileTournamentCrowns.Select(crown => $"{crown.season} {crown.level}"));
        Assert.Equal(["2024: 1 2", "2023: 12"], Own.dailyChallengeCompletedMonthsData.years.Select(year =>
            $"{year.year}: {string.Join(' ', year.months.Select(month => (int)month.month))}"));
        Assert.Equal([31, 1000], Own.purchasedAvatars);

        Restart(TimeSpan.FromMinutes(20));
        Assert.Equal((8500, "Fern"), (Own.totalTimePlayedInSeconds, Own.playerName));
    }

    [Fact]
    public void A_new_name_and_avatar_are_kept_if_the_server_sends_the_profile_before_it_has_confirmed_them()
    {
        Profile.UpdateUsernameAndAvatar(5, "Moss", sendToAPI: true, trackObjective: false);
        Profile.UpdateOwnProfile(Parse(ProfileResponse));
        Assert.Equal((5, "Moss", 900), (Own.PlayerAvatarIndex, Own.playerName, Own.wisdom));
    }

    [Fact]
    public void A_recovered_account_gets_its_name_back_even_if_other_settings_are_unconfirmed()
    {
        Own.isGuess = true;
        Profile.CheckIfShouldCreateNewUsername();
        APIManager.SettingsAPI.SettingUpdate("music", "0");
        Profile.UpdateOwnProfile(Parse(ProfileResponse));
        Assert.Equal("Fern", Own.playerName);
    }

    [Fact]
    public void Without_a_server_the_players_own_profile_shows_local_data()
    {
        Progress.LastAvailableLevel = 40;
        Inventory.UpdateInventory(0, 1234, 0, new PlayerBoosters(), 0);
        SetTime(Noon.AddHours(3));
        Profile.ProfileReceived(isSelf: true, internetConnection: false);
        Assert.Equal((39, 1234, 3, true), (Own.levelsCompleted, Own.wisdom, Own.totalTimePlayedInHours, Own.onlineStatus));
        Assert.Equal([E_TilesetName.original], Own.purchasedTilesets);
    }

    [Fact]
    public void The_tutorial_of_the_rankings_appears_later_if_the_player_closes_them_at_once()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("open Leaderboards", "wait 0.1", "key escape", "wait 1");
        Assert.False(TutorialSO.IsSeen(TutorialSO.Leaderboard));
        pilot.Execute("open Leaderboards", "wait 1");
        Assert.Equal(E_ScreenName.Tutorial, ScreensManager.Instance!.currentScreenName);
    }

    [Fact]
    public void The_rankings_do_not_ask_players_who_have_a_name_to_choose_one()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("open PlayerProfileEdit", "wait 1", "type Heron", "tap CONFIRM", "wait 1", "open Leaderboards", "wait 1");
        Assert.Equal((E_ScreenName.Leaderboards, true), (ScreensManager.Instance!.currentScreenName, Profile.IsPlayerProfileUnlocked));
    }

    [Theory]
    [InlineData("1280x720", "540x1170", 4)]
    [InlineData("540x1170", "1280x720", 3)]
    public void Shelves_fill_the_awards_page_after_the_window_has_changed_its_height(string oldSize, string newSize, int shelfCount)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute($"size {oldSize}", "open PlayerProfile", "wait 1");
        var profile = ScreensManager.Instance!.FindOrCreate(E_ScreenName.PlayerProfile)!;
        var awards = profile.Object.GetBehavioursInTree<PlayerProfileAwardsController>().Single();
        pilot.Execute($"size {newSize}");
        var shelves = awards.Object.GetBehavioursInTree<ListView>().Single();
        Assert.Equal(shelfCount, shelves.Source!.CellCount);
    }

    [Theory]
    [InlineData("540x1170")]
    [InlineData("560x1170")]
    [InlineData("1600x900")]
    public void Icons_on_the_buttons_beside_the_awards_are_centred_on_their_visible_part(string size)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("open PlayerProfile", "wait 1", $"size {size}");
        var profile = ScreensManager.Instance!.FindOrCreate(E_ScreenName.PlayerProfile)!;
        var icons = profile.Object.GetBehavioursInTree<Image>().Where(static image => image.Object.Name == "Sign").ToList();
        Assert.Equal(2, icons.Count);
        foreach (var icon in icons)
        {
            var button = icon.Object.GetBehaviourInParents<Button>()!.Rect.WorldBounds;
            var visiblePart = button.Intersect(pilot.App.Camera.ViewBounds);
            Assert.Equal(visiblePart.Centre.X, icon.Rect.WorldBounds.Centre.X, 0.03f * button.Size.X);
        }
    }
}
