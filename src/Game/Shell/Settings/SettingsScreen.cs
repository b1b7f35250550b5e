using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The player's settings, with buttons for further choices, purchases and help.</summary>
public sealed class SettingsScreen : ScreenBase
{
    private readonly List<(SwitchLine Line, Func<bool> Value)> _switches = [];
    private Label _languageLabel = null!, _scoreSystemLabel = null!, _introAnimationLabel = null!, _playerIdLabel = null!;

    private Row _signInRow = null!, _purchasesRow = null!;
    private Button _restorePurchasesButton = null!;
    private ScrollView _scrollView = null!;
    private Column _cards = null!;
    private WindowHeightFitter _panelHeightFitter = null!;

    protected override void Build(UIRect page)
    {
        var panel = page.AddPanel().At(44, 214, 1154, 2446);
        panel.AddRibbon(Text("settings_upper")).At(217, -74);
        var scroll = _scrollView = panel.AddScroll().Fill(new Edges(20, 84, 20, 30));
        scroll.FadeLength = 60;
        panel.AddScrollBar(scroll).At(1119, 116, 8, 2268).Pin(Side.TopAndBottom);
        var cards = _cards = scroll.Content.AddColumn(spacing: 20).At(20, 32).SizeToContent();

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

        var choices = cards.AddSettingsCard();
        _languageLabel = AddChoice(choices, Picture.world, "your_language_settings", E_ScreenName.ChangeLanguage);
        _scoreSystemLabel = AddChoice(choices, Picture.star_full, "score_system_settings", E_ScreenName.ChangeScoreSystem);
        _introAnimationLabel = AddChoice(choices, Picture.rain, "intro_animation_settings", E_ScreenName.ChangeIntroAnimation);

        cards.AddPicture(Picture.card_sand).Sized(1074, 194).Object.Add<TilesetPreviewPanel>();
        _signInRow = cards.AddRow(spacing: 20).Sized(1074, 132);
        _signInRow.Object.Add<SignInButtons>();
        _purchasesRow = cards.AddRow(spacing: 20).Sized(1074, 112);
        AddLinkButton(_purchasesRow, "pack_remove_ads", static () => ScreensManager.Instance?.ShowScreen(E_ScreenName.RemoveAdsScreen));
        _restorePurchasesButton = AddLinkButton(_purchasesRow, "restore_purchases_settings", static () => IAPManager.Instance.RestoreTransactions());
        AddLinkButtons(cards,
            ("support_settings", SupportButton),
            ("privacy_settings", static () => ScreensManager.Instance?.ShowScreen(E_ScreenName.PrivacyPolicyImproved)),
            ("terms_settings", TermsOfServiceButton));

        if (GameManager.Instance.InDevelopment)
            cards.AddRowButton(Theme.Blue, "DEVELOPERS", static () => ScreensManager.Instance?.ShowScreen(E_ScreenName.DevelopersPanel), fontSize: 46)
                .Sized(1074, 112);

        var footer = cards.Rect.AddRect("Foot").Sized(1074, 50);
        footer.AddLabel($"v {MorvaneGame.Version}", Theme.StyleFootnote).At(8, 0);
        _playerIdLabel = footer.AddLabel("", Theme.StyleFootnote).At(1066, 0).Pin(Side.Right);

        _panelHeightFitter = panel.Object.Add(new WindowHeightFitter(0, 242));
        UpdatePanelHeight();
    }

    /// <summary>Adapts the height of the panel to its cards.</summary>
    private void UpdatePanelHeight()
    {
        _scrollView.Content.Height = _cards.Rect.Height + 40;
        _panelHeightFitter.Height = _scrollView.Content.Height + 114;
    }

    private void AddSwitches(Column cards, params ReadOnlySpan<(Picture Icon, string Text, Func<bool> Value, Action Toggle)> switches)
    {
        var card = cards.AddSettingsCard();
        foreach (var (icon, text, value, toggle) in switches)
            _switches.Add((card.AddSwitchLine(icon, Text(text), value(), _ => toggle()), value));
    }

    private static Label AddChoice(Column card, Picture icon, string text, E_ScreenName screen) =>
        card.AddChoiceLine(icon, Text(text), "", () => ScreensManager.Instance?.ShowScreen(screen));

    private static Button AddLinkButton(Row row, string text, Action open) =>
        row.AddRowButton(Theme.Stone, Text(text), open, fontSize: 38).Sized(0, 112).SetLayoutWeight().With(button => button.Label!.Weight = FontWeight.Bold);

    /// <summary>Adds a row of buttons with the same font size. Buttons with longer text are wider.</summary>
    private static void AddLinkButtons(Column cards, params ReadOnlySpan<(string Text, Action Open)> links)
    {
        const float spacing = 20, buttonPadding = 44;
        var row = cards.AddRow(spacing).Sized(1074, 112);
        var availableWidth = 1074 + spacing;
        var neededWidth = 0f;
        var buttons = new List<Button>();
        foreach (var (text, open) in links)
        {
            buttons.Add(AddLinkButton(row, text, open));
            availableWidth -= buttonPadding + spacing;
            neededWidth += buttons[^1].Label!.Measure(float.PositiveInfinity).X;
        }
        foreach (var button in buttons)
        {
            var scale = MathF.Min(1, availableWidth / neededWidth);
            button.SetLayoutWeight(buttonPadding + scale * button.Label!.Measure(float.PositiveInfinity).X);
            button.Label!.With(label => (label.FontSize, label.WordWrap) = (MathF.Floor(scale * label.FontSize), false));
        }
    }

    protected override void OnEnabled() => Listen(ScreensManager.OnCurrentScreenClosed, OnScreenClosed);

    private void OnScreenClosed(E_ScreenName closed) => SetSettingsInitialValues();

    public override void ShowScreen(bool open)
    {
        if (open)
        {
            Settings.ApplyAudioSettings();
            SetSettingsInitialValues();
        }
        base.ShowScreen(open);
    }

    private void SetSettingsInitialValues()
    {
        _signInRow.Object.Active = Accounts.CanSignIn || Accounts.IsSignedIn;
        _purchasesRow.Object.Active = !Inventory.AreAdsRemoved;
        _restorePurchasesButton.Object.Active = IAPManager.Instance.Store.HasPermanentPurchases;
        UpdatePanelHeight();
        foreach (var (line, value) in _switches)
            line.IsOn = value();
        _languageLabel.Text = Text($"language_{LocalizationManager.currentLanguageType.GetDescription()}");
        _scoreSystemLabel.Text = Text(Settings.scoreSystem == E_ScoreSystem.NoScore ? "score_system_off" : "score_system_on");
        _introAnimationLabel.Text = Text(Settings.introAnimation == E_TileIntroAnimation.TileRain
            ? "intro_animation_rain_short" : "intro_animation_fade_short");
        _ = int.TryParse(DataManager.Instance.UserId, out var id);
        _playerIdLabel.Text = Text("user_id_settings", ("number", Notation.SpacedNumber(id)));
    }

    public void SupportButton() =>
        WebPages.Open("support", MorvaneGame.Settings.SupportPage, $"?userid={Uri.EscapeDataString(DataManager.Instance.UserId)}#block-contact");

    public void TermsOfServiceButton() => WebPages.Open("terms", MorvaneGame.Settings.TermsPage);
}
