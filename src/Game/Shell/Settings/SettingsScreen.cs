using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The player's settings, with buttons for further choices, purchases and help.</summary>
public sealed class SettingsScreen : ScreenBase
{
    private readonly List<(SwitchLine Line, Func<bool> Value)> _switches = [];
    private Label _language = null!, _scoreSystem = null!, _introAnimation = null!, _playerId = null!;

    private Row _signIn = null!, _purchases = null!;
    private Button _restore = null!;
    private ScrollView _scroll = null!;
    private Column _cards = null!;
    private FitsWindow _panel = null!;

    protected override void Build(UIRect page)
    {
        var panel = page.AddPanel().At(44, 214, 1154, 2446);
        panel.AddRibbon(Text("settings_upper")).At(217, -74);
        var scroll = _scroll = panel.AddScroll().Fill(new Edges(20, 84, 20, 30));
        scroll.Fade = 60;
        panel.AddScrollBar(scroll).At(1119, 116, 8, 2268).Pin(Side.TopAndBottom);
        var cards = _cards = scroll.Content.AddColumn(spacing: 20).At(20, 32).Fitted();

        AddSwitches(cards,
            (Picture.music, "music_settings", () => Settings.music, Settings.ToggleMusic),
            (Picture.sound, "sound_settings", () => Settings.sfx, Settings.ToggleSFX),
            (Picture.vibration, "vibrations_settings", () => Settings.vibrations, Settings.ToggleVibrations),
            (Picture.bell, "notifications_settings", () => Settings.pushNotifications, Settings.TogglePushNotifications));
        AddSwitches(cards,
            (Picture.bar_top, "bar_on_top_settings", () => Settings.queueBarOnTop, Settings.ToggleQueueBarAtBottom),
            (Picture.breaks, "breaking_tiles_settings", () => Settings.breakingBlocksAnimation, Settings.ToggleBreakingBlocksAnimation),
            (Picture.check, "auto_complete_settings", () => Settings.autoComplete, Settings.ToggleAutoComplete),
            (Picture.question, "confirm_boosters_settings", () => Settings.confirmUsingBoosters, Settings.ToggleConfirmUsingBoosters),
            (Picture.thunder, "thunder_tournaments_settings", () => Settings.thunderOnlyDuringTournaments, Settings.ToggleThundersOnlyDuringTournaments));

        var choices = cards.AddLines();
        _language = AddChoice(choices, Picture.world, "your_language_settings", E_ScreenName.ChangeLanguage);
        _scoreSystem = AddChoice(choices, Picture.star_full, "score_system_settings", E_ScreenName.ChangeScoreSystem);
        _introAnimation = AddChoice(choices, Picture.rain, "intro_animation_settings", E_ScreenName.ChangeIntroAnimation);

        cards.AddPicture(Picture.card_sand).Sized(1074, 194).Object.Add<TilesetPreviewPanel>();
        _signIn = cards.AddRow(spacing: 20).Sized(1074, 132);
        _signIn.Object.Add<SignInButtons>();
        _purchases = cards.AddRow(spacing: 20).Sized(1074, 112);
        AddPaper(_purchases, "pack_remove_ads", static () => ScreensManager.Instance?.ShowScreen(E_ScreenName.RemoveAdsScreen));
        _restore = AddPaper(_purchases, "restore_purchases_settings", static () => IAPManager.Instance.RestoreTransactions());
        AddPapers(cards,
            ("support_settings", SupportButton),
            ("privacy_settings", static () => ScreensManager.Instance?.ShowScreen(E_ScreenName.PrivacyPolicyImproved)),
            ("terms_settings", TermsOfServiceButton));

        if (GameManager.Instance.InDevelopment)
            cards.AddSlab(Look.Blue, "DEVELOPERS", static () => ScreensManager.Instance?.ShowScreen(E_ScreenName.DevelopersPanel), size: 46).Sized(1074, 112);

        var foot = cards.Rect.AddRect("Foot").Sized(1074, 50);
        foot.AddLabel($"v {MorvaneGame.Version}", Look.Note).At(8, 0);
        _playerId = foot.AddLabel("", Look.Note).At(1066, 0).Pin(Side.Right);

        _panel = panel.Object.Add(new FitsWindow(0, 242));
        FitCards();
    }

    /// <summary>Adapts the height of the panel to its cards.</summary>
    private void FitCards()
    {
        _scroll.Content.Height = _cards.Rect.Height + 40;
        _panel.Height = _scroll.Content.Height + 114;
    }

    private void AddSwitches(Column cards, params ReadOnlySpan<(Picture Icon, string Text, Func<bool> Value, Action Toggle)> switches)
    {
        var card = cards.AddLines();
        foreach (var (icon, text, value, toggle) in switches)
            _switches.Add((card.AddSwitchLine(icon, Text(text), value(), _ => toggle()), value));
    }

    private static Label AddChoice(Column card, Picture icon, string text, E_ScreenName screen) =>
        card.AddChoiceLine(icon, Text(text), "", () => ScreensManager.Instance?.ShowScreen(screen));

    private static Button AddPaper(Row papers, string text, Action open) =>
        papers.AddSlab(Look.Stone, Text(text), open, size: 38).Sized(0, 112).Share().With(button => button.Label!.Weight = Weight.Bold);

    /// <summary>Adds buttons in one row, with text of the same size. Buttons with longer text are wider.</summary>
    private static void AddPapers(Column cards, params ReadOnlySpan<(string Text, Action Open)> papers)
    {
        const float spacing = 20, ends = 44;
        var (row, room, needed) = (cards.AddRow(spacing).Sized(1074, 112), 1074 + spacing, 0f);
        var buttons = new List<Button>();
        foreach (var (text, open) in papers)
        {
            buttons.Add(AddPaper(row, text, open));
            room -= ends + spacing;
            needed += buttons[^1].Label!.Measure(float.PositiveInfinity).X;
        }
        foreach (var button in buttons)
        {
            var part = MathF.Min(1, room / needed);
            button.Share(ends + part * button.Label!.Measure(float.PositiveInfinity).X);
            button.Label!.With(label => (label.Size, label.Wrap) = (MathF.Floor(part * label.Size), false));
        }
    }

    protected override void OnEnabled() => Hear(ScreensManager.OnCurrentScreenClosed, TakeChoice);

    private void TakeChoice(E_ScreenName closed) => SetSettingsInitialValues();

    public override void ShowScreen(bool open)
    {
        if (open)
        {
            Settings.SetAudioSwitches();
            SetSettingsInitialValues();
        }
        base.ShowScreen(open);
    }

    private void SetSettingsInitialValues()
    {
        _signIn.Object.Active = Accounts.CanSignIn || Accounts.IsSignedIn;
        _purchases.Object.Active = !Inventory.AreAdsRemoved;
        _restore.Object.Active = IAPManager.Instance.Store.KeepsAny;
        FitCards();
        foreach (var (line, value) in _switches)
            line.On = value();
        _language.Text = Text($"language_{LocalizationManager.currentLanguageType.GetDescription()}");
        _scoreSystem.Text = Text(Settings.scoreSystem == E_ScoreSystem.NoScore ? "score_system_off" : "score_system_on");
        _introAnimation.Text = Text(Settings.introAnimation == E_TileIntroAnimation.TileRain ? "intro_animation_rain_short" : "intro_animation_fade_short");
        _ = int.TryParse(DataManager.Instance.UserId, out var id);
        _playerId.Text = Text("user_id_settings", ("number", Notation.SpacedNumber(id)));
    }

    public void SupportButton() =>
        WebPages.Open("support", MorvaneGame.Settings.SupportPage, $"?userid={Uri.EscapeDataString(DataManager.Instance.UserId)}#block-contact");

    public void TermsOfServiceButton() => WebPages.Open("terms", MorvaneGame.Settings.TermsPage);
}
