using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests.Data;

public sealed class SettingsTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartWithEmptyPage();

    public void Dispose() => _pilot.Dispose();

    private void Load()
    {
        _pilot.App.Tasks.Run(Settings.LoadPlayerSettings());
        _pilot.Execute("wait 0.1");
    }

    [Theory]
    [InlineData("", true)]
    [InlineData("{\"music\":fal", true)]
    [InlineData("{\"music\":false,\"introAnimation\":5,\"tileset\":9,\"tileAnimations\":false}", false)]
    public void Missing_and_invalid_settings_are_replaced_by_defaults(string file, bool music)
    {
        DataManager.Instance.SavePlayerInfo();
        SaveLoadManager.SaveFile(file, "playerSettings.json", "");
        Load();
        Assert.Equal((music, true, true, true, E_TileIntroAnimation.TileFade, E_TilesetName.original, E_GameDifficulty.Medium, ""),
            (Settings.music, Settings.sfx, Settings.queueBarOnTop, Settings.tileAnimations, Settings.introAnimation, Settings.selectedTileset,
             Settings.gameDifficulty, Settings.language));
        Assert.Equal(music, AudioManager.Instance!.IsMusicAllowed);
    }

    [Fact]
    public void Settings_survive_a_restart_but_are_reset_for_a_new_player()
    {
        DataManager.Instance.SavePlayerInfo();
        Load();
        Settings.firebaseToken = "push-1";
        Settings.ToggleMusic();
        Settings.ToggleTileAnimations();
        Settings.UsercentricsInteraction = 1;
        Settings.ChangeLanguage(E_GameLanguage.Norwegian);
        Assert.DoesNotContain("push-1", SaveLoadManager.LoadFile("playerSettings.json", ""));
        _pilot.Restart();
        Load();
        Assert.Equal((false, false, true, 1, "Norwegian", "push-1"), (Settings.music, Settings.tileAnimations, Settings.breakingBlocksAnimation,
            Settings.UsercentricsInteraction, Settings.language, Settings.firebaseToken));

        SaveLoadManager.DeleteFile("player_info.qdrz", "Data");
        Load();
        Assert.Equal((true, 3, ""), (Settings.music, Settings.UsercentricsInteraction, Settings.language));
    }

    [Fact]
    public void Unknown_tilesets_and_languages_from_the_server_are_ignored()
    {
        Settings.ChangeLanguage(E_GameLanguage.German);
        JsonData.TryParse("{\"music\":1,\"tileset\":12,\"intro_animation\":-2,\"language\":\"xx\"}", out var settings);
        Settings.UpdateSettings(settings);
        Assert.Equal((true, false, E_TilesetName.original, E_TileIntroAnimation.TileRain, "German"),
            (Settings.music, Settings.sfx, Settings.selectedTileset, Settings.introAnimation, Settings.language));
        JsonData.TryParse("{\"tileset\":3,\"language\":\"pt\"}", out settings);
        Settings.UpdateSettings(settings);
        Assert.Equal((E_TilesetName.country, "Portuguese"), (Settings.selectedTileset, Settings.language));
    }

    /// <summary>The server may be older than the game.</summary>
    [Fact]
    public void A_switch_unknown_to_the_server_keeps_its_value()
    {
        const string Newer = "of_a_newer_game";
        PlayerSettingsSO.SyncedToggles[Newer] = static settings => ref settings.queueBarOnTop;
        Settings.UpdateSettings(default);
        PlayerSettingsSO.SyncedToggles.Remove(Newer);
        Assert.Equal((false, true), (Settings.music, Settings.queueBarOnTop));
    }

    [Theory]
    [InlineData(7, E_GameDifficulty.VeryEasy)]
    [InlineData(4, E_GameDifficulty.Medium)]
    [InlineData(11, E_GameDifficulty.Easy)]
    [InlineData(0, E_GameDifficulty.Easy)]
    public void The_first_ten_levels_have_fixed_difficulties(int level, E_GameDifficulty difficulty)
    {
        Settings.GetDifficultyForLevel(level);
        Assert.Equal(difficulty, Settings.gameDifficulty);
    }
}
