using Morvane.Rules;

namespace Morvane.Game.Tests.Shell;

public sealed class SettingsScreenTests : IDisposable
{
    private static readonly string[] _switches = ["music_switch", "sound_switch", "vibration_switch", "bell_switch", "bar_top_switch", "breaks_switch",
        "check_switch", "question_switch", "thunder_switch"];

    private readonly Pilot _pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());

    public SettingsScreenTests() => DataManager.Instance.SavePlayerInfo();

    private static bool[] StoredValues => [Settings.music, Settings.sfx, Settings.vibrations, Settings.pushNotifications, Settings.queueBarOnTop,
        Settings.breakingBlocksAnimation, Settings.autoComplete, Settings.confirmUsingBoosters, Settings.thunderOnlyDuringTournaments];

    private bool[] ShownValues => [.. _switches.Select(name => _pilot.Screen.Find($"{name}/toggle_on") is not null)];

    public void Dispose() => _pilot.Dispose();

    private void OpenScreen(E_ScreenName screen = E_ScreenName.Settings)
    {
        ScreensManager.Instance!.ShowScreen(screen);
        _pilot.Wait(0.5f);
    }

    [Fact]
    public void Every_switch_works_at_once_and_survives_a_restart()
    {
        OpenScreen();
        bool[] before = StoredValues;
        Assert.Equal(before, ShownValues);
        for (var i = 0; i < _switches.Length; i++)
        {
            _pilot.Execute($"tap {_switches[i]}");
            Assert.Equal(!before[i], StoredValues[i]);
        }
        Assert.Equal((false, false), (AudioManager.Instance!.IsMusicAllowed, AudioManager.Instance.IsSFXAllowed));

        _pilot.Restart();
        _pilot.App.Tasks.Run(Settings.LoadPlayerSettings());
        _pilot.Wait(0.1f);
        OpenScreen();
        Assert.Equal(before.Select(on => !on), ShownValues);
        Assert.Equal((false, false), (AudioManager.Instance!.IsMusicAllowed, AudioManager.Instance.IsSFXAllowed));
    }

    [Fact]
    public void Tapping_the_label_of_a_switch_toggles_it()
    {
        OpenScreen();
        var before = Settings.music;
        _pilot.Execute("tap Music");
        Assert.Equal(!before, Settings.music);
    }

    [Fact]
    public void A_selected_option_is_applied_only_when_it_is_confirmed()
    {
        OpenScreen();
        _pilot.Execute("tap How tiles arrive", "wait 0.4", "tap They fall like rain", "tap close", "wait 0.4");
        Assert.Equal(E_TileIntroAnimation.TileFade, Settings.introAnimation);
        _pilot.Execute("tap How tiles arrive", "wait 0.4", "tap CONFIRM", "wait 0.4", "wait for Softly 0.1");
        _pilot.Execute("tap How tiles arrive", "wait 0.4", "tap They fall like rain", "tap CONFIRM", "wait 0.4", "wait for Like rain 0.1");
        Assert.Equal(E_TileIntroAnimation.TileRain, Settings.introAnimation);

        _pilot.Execute("tap Stars and time", "wait 0.4", "tap Stars and time", "tap CONFIRM", "wait 0.4", "wait for On 0.1");
        Assert.Equal(E_ScoreSystem.StarsAndTime, Settings.scoreSystem);
    }

    [Fact]
    public void The_link_to_the_support_page_contains_the_player_id()
    {
        OpenScreen();
        DataManager.Instance.SavePlayerCredentials("48210733", "token");
        ScreensManager.Instance!.CloseCurrentScreen();
        OpenScreen();
        // The player id and the help button are at the end of the list, below all switches.
        _pilot.Execute("key end", "wait 0.5", "wait for Player ID: 48 210 733 0.1", "tap Help and contact", "wait 0.1");
        Assert.Contains(_pilot.App.Storage.Home, File.ReadAllText(new Uri(_pilot.App.Device.LastOpenedLink!).LocalPath));
        MorvaneGame.Settings.SupportPage = "https://example.org/help";
        _pilot.Execute("tap Help and contact");
        Assert.Equal("https://example.org/help?userid=48210733#block-contact", _pilot.App.Device.LastOpenedLink);
    }

    [Fact]
    public void A_message_appears_if_a_web_page_cannot_be_opened()
    {
        OpenScreen();
        MorvaneGame.Settings.TermsPage = "no address";
        _pilot.Execute("tap Terms of service");
        Assert.Equal(E_SimpleDialogType.cant_open, PopUpsManager.Instance!.simpleDialog.CurrentDialogType);
    }

    [Fact]
    public void Confirming_another_language_restarts_the_game_in_it()
    {
        Settings.ChangeLanguage(E_GameLanguage.English);
        OpenScreen(E_ScreenName.ChangeLanguage);
        _pilot.Execute("tap German · Deutsch", "tap CONFIRM", "wait for PlayButton 5");
        Assert.Equal("EINSTELLUNGEN", Text("settings_upper"));
    }

    [Fact]
    public void A_language_without_an_installed_font_is_rejected_and_English_is_used_instead()
    {
        Settings.ChangeLanguage(E_GameLanguage.English);
        _pilot.App.Fonts.UseSystemFonts = false;
        OpenScreen(E_ScreenName.ChangeLanguage);
        _pilot.Execute("tap Japanese", "tap CONFIRM", "wait 0.4", "tap OK", "wait 0.4");
        Assert.Equal("English", Settings.language);

        // Simulates a font that was removed after the player had chosen its language.
        Settings.ChangeLanguage(E_GameLanguage.Japanese);
        GameManager.Instance.RestartGame();
        _pilot.Execute("wait for Yes 5", "tap Yes", "wait for PlayButton 5", "wait 0.5");
        Assert.Equal("SETTINGS", Text("settings_upper"));
        OpenScreen(E_ScreenName.ChangeLanguage);
        Assert.Equal(E_SimpleDialogType.language_not_set_because_no_internet, PopUpsManager.Instance!.simpleDialog.CurrentDialogType);
        Assert.True(PopUpsManager.Instance.simpleDialog.isScreenOpen);
        Assert.Equal("Japanese", Settings.language);
    }
}
