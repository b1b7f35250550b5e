using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The player's settings, with buttons for further choices, purchases and help.</summary>
public sealed class SettingsScreen : ScreenBase
{
    private const float CardWidth = 1074;

    /// <summary>Distances of the scrolled area from the upper and lower edge of the panel.</summary>
    private const float ScrollTop = 84, ScrollBottom = 30;

    private readonly List<(SwitchLine Line, Func<bool> Value)> _switches = [];

    private ScrollView _scrollView = null!;
    private Column _cards = null!;
    private WindowHeightFitter _panelHeightFitter = null!;

    private Label _languageLabel = null!, _scoreSystemLabel = null!, _introAnimationLabel = null!, _playerIdLabel = null!;
    private Row _signInRow = null!, _purchasesRow = null!;
    private Button _restorePurchasesButton = null!;

    protected override void Build(UIRect page)
    {
        const float width = 1154;
        var panel = page.AddPanel().At(44, 214, width, 2446);
        panel.AddRibbon(Text("settings_upper")).At((width - Theme.RibbonWidth) / 2, -74);
        _scrollView = panel.AddScroll().Fill(new Edges(20, ScrollTop, 20, ScrollBottom));
        _scrollView.FadeLength = 60;
        panel.AddScrollBar(_scrollView).At(1119, 116, 8, 2268).Pin(Side.TopAndBottom);
        _cards = _scrollView.Content.AddColumn(spacing: 20).At(20, 32).SizeToContent();

        AddSwitches(
            (Picture.music, "music_settings", () => Settings.music, Settings.ToggleMusic),
            (Picture.sound, "sound_settings", () => Settings.sfx, Settings.ToggleSFX),
            (Picture.vibration, "vibrations_settings", () => Settings.vibrations, Settings.ToggleVibrations),
            (Picture.bell, "notifications_settings", () => Settings.pushNotifications, Settings.TogglePushNotifications));
        AddSwitches(
            (Picture.bar_top, "bar_on_top_settings", () => Settings.queueBarOnTop, Settings.ToggleQueueBarAtBottom),
            (Picture.breaks, "breaking_tiles_settings", () => Settings.breakingBlocksAnimation, Settings.ToggleBreakingBlocksAnimation),
            (Picture.check, "auto_complete_settings", () => Settings.autoComplete, Settings.ToggleAutoComplete),
            (Picture.question, "confirm_boosters_settings", () => Settings.confirmUsingBoosters, Settings.ToggleConfirmUsingBoosters),
            (Picture.thunder, "thunder_tournaments_settings", () => Settings.thunderOnlyDuringTournaments, Settings.ToggleThundersOnlyDuringTournaments));
        AddChoices();
        _cards.AddPicture(Picture.card_sand).Sized(CardWidth, 194).Object.Add<TilesetPreviewPanel>();
        _signInRow = _cards.AddRow(spacing: 20).Sized(CardWidth, 132);
        _signInRow.Object.Add<SignInButtons>();
        AddPurchaseButtons();
        AddLinkButtons(
            ("support_settings", SupportButton),
            ("privacy_settings", () => OpenScreen(E_ScreenName.PrivacyPolicyImproved)),
            ("terms_settings", TermsOfServiceButton));
        if (GameManager.Instance.InDevelopment)
            _cards.AddRowButton(Theme.Blue, "DEVELOPERS", () => OpenScreen(E_ScreenName.DevelopersPanel), fontSize: 46).Sized(CardWidth, 112);
        AddFooter();

        _panelHeightFitter = panel.Object.Add(new WindowHeightFitter(0, 242));
        UpdatePanelHeight();
    }

    /// <summary>Adds a card with switches.</summary>
    private void AddSwitches(params ReadOnlySpan<(Picture Icon, string TextKey, Func<bool> Value, Action Toggle)> switches)
    {
        var card = _cards.AddSettingsCard();
        foreach (var (icon, textKey, value, toggle) in switches)
        {
            var line = card.AddSwitchLine(icon, Text(textKey), isOn: value(), changed: _ => toggle());
            _switches.Add((line, value));
        }
    }

    /// <summary>Adds a card with settings that are changed on screens of their own.</summary>
    private void AddChoices()
    {
        var card = _cards.AddSettingsCard();
        _languageLabel = AddChoice(card, Picture.world, "your_language_settings", E_ScreenName.ChangeLanguage);
        _scoreSystemLabel = AddChoice(card, Picture.star_full, "score_system_settings", E_ScreenName.ChangeScoreSystem);
        _introAnimationLabel = AddChoice(card, Picture.rain, "intro_animation_settings", E_ScreenName.ChangeIntroAnimation);
    }

    /// <returns>The label for the current value.</returns>
    private static Label AddChoice(Column card, Picture icon, string textKey, E_ScreenName screen) =>
        card.AddChoiceLine(icon, Text(textKey), value: "", () => OpenScreen(screen));

    private void AddPurchaseButtons()
    {
        _purchasesRow = _cards.AddRow(spacing: 20).Sized(CardWidth, 112);
        AddLinkButton(_purchasesRow, "pack_remove_ads", () => OpenScreen(E_ScreenName.RemoveAdsScreen));
        _restorePurchasesButton = AddLinkButton(_purchasesRow, "restore_purchases_settings", static () => IAPManager.Instance.RestoreTransactions());
    }

    /// <summary>Adds a row of buttons with the same font size. Buttons with longer text are wider.</summary>
    private void AddLinkButtons(params ReadOnlySpan<(string TextKey, Action Open)> links)
    {
        const float spacing = 20, buttonPadding = 44;
        var row = _cards.AddRow(spacing).Sized(CardWidth, 112);
        var buttons = new List<Button>();
        var neededTextWidth = 0f;
        foreach (var (textKey, open) in links)
        {
            var button = AddLinkButton(row, textKey, open);
            buttons.Add(button);
            neededTextWidth += button.Label!.Measure(float.PositiveInfinity).X;
        }
        var availableTextWidth = CardWidth + spacing - buttons.Count * (buttonPadding + spacing);
        var scale = MathF.Min(1, availableTextWidth / neededTextWidth);
        foreach (var button in buttons)
        {
            var label = button.Label!;
            button.SetLayoutWeight(buttonPadding + scale * label.Measure(float.PositiveInfinity).X);
            label.FontSize = MathF.Floor(scale * label.FontSize);
            label.WordWrap = false;
        }
    }

    private static Button AddLinkButton(Row row, string textKey, Action open)
    {
        var button = row.AddRowButton(Theme.Stone, Text(textKey), open, fontSize: 38).Sized(0, 112).SetLayoutWeight();
        button.Label!.Weight = FontWeight.Bold;
        return button;
    }

    private void AddFooter()
    {
        var footer = _cards.Rect.AddRect("Foot").Sized(CardWidth, 50);
        footer.AddLabel($"v {MorvaneGame.Version}", Theme.StyleFootnote).At(8, 0);
        _playerIdLabel = footer.AddLabel("", Theme.StyleFootnote).At(1066, 0).Pin(Side.Right);
    }

    /// <summary>Adapts the height of the panel to its cards.</summary>
    private void UpdatePanelHeight()
    {
        _scrollView.Content.Height = _cards.Rect.Height + 40;
        _panelHeightFitter.Height = _scrollView.Content.Height + (ScrollTop + ScrollBottom);
    }

    private static void OpenScreen(E_ScreenName screen) => ScreensManager.Instance?.ShowScreen(screen);

    protected override void OnEnabled()
    {
        Listen(ScreensManager.OnCurrentScreenClosed, OnScreenClosed);
        APIManager.ShopApiModule.RemoveAdsPurchased += OnAdsRemoved;
    }

    protected override void OnDisabled()
    {
        APIManager.ShopApiModule.RemoveAdsPurchased -= OnAdsRemoved;
        base.OnDisabled();
    }

    private void OnScreenClosed(E_ScreenName closed) => SetSettingsInitialValues();

    /// <summary>Stops offering to remove the ads. The server may grant that purchase after its window was closed.</summary>
    private void OnAdsRemoved(E_ShopItemType boughtItem) => SetSettingsInitialValues();

    public override void ShowScreen(bool open)
    {
        if (open)
        {
            Settings.ApplyAudioSettings();
            SetSettingsInitialValues();
        }
        base.ShowScreen(open);
    }

    protected override void OnVisibilityChanged(bool open)
    {
        // Begin at the top, unless the player returns from the tilesets, whose card is further down.
        if (open && GameManager.PreviousGameState != E_CurrentGameState.edit_tileset)
            _scrollView.Offset = 0;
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
        var showsRain = Settings.introAnimation == E_TileIntroAnimation.TileRain;
        _introAnimationLabel.Text = Text(showsRain ? "intro_animation_rain_short" : "intro_animation_fade_short");
        _ = int.TryParse(DataManager.Instance.UserId, out var id);
        _playerIdLabel.Text = Text("user_id_settings", ("number", Notation.SpacedNumber(id)));
    }

    public void SupportButton() =>
        WebPages.Open("support", MorvaneGame.Settings.SupportPage, $"?userid={Uri.EscapeDataString(DataManager.Instance.UserId)}#block-contact");

    public void TermsOfServiceButton() => WebPages.Open("terms", MorvaneGame.Settings.TermsPage);
}
