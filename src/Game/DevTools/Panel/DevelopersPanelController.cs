namespace Morvane.Game.DevTools;

/// <summary>Developer screen with options and actions for the running game.</summary>
public sealed class DevelopersPanelController() : DeveloperScreen("DEVELOPERS")
{
    private const float RowHeight = 150;

    /// <summary>Each function updates a switch when the screen opens, as its option may have changed in the meantime.</summary>
    private readonly List<Action> _switchUpdates = [];
    private Button _giftButton = null!, _copyLogButton = null!;
    private CanvasGroup _questionMarkGroup = null!;

    private static DevelopersPanelSO PanelSettings => ABTests.developersPanelSO;
    private static PlayMoneyStore Store => IAPManager.Instance.Store;

    protected override void BuildContent(UIRect page)
    {
        var scroll = AddContentPanel(page, 2426).Pin(Side.All).AddScroll().Fill(new Edges(0, 24));
        scroll.FadeLength = 60;
        AddSwitches(scroll.Content.AddColumn().At(0, 0).SizeToContent());
        AddButtons(scroll.Content, 10 * RowHeight + 36);
    }

    private void AddSwitches(Column rows)
    {
        AddSwitch(rows, "Auto-player button", "Shows the button that plays for you", () => PanelSettings.ResolverEnabled,
            on => PanelSettings.ResolverEnabled = on);
        AddSwitch(rows, "Timer challenge everywhere", "Every level from 40 on, hard ones excepted",
            () => PanelSettings.AllTimerChallengeEnabled, on => PanelSettings.AllTimerChallengeEnabled = on);
        AddSwitch(rows, "Interstitial instead of rewarded ad", "Full-screen ad in the place of a rewarded one",
            () => PanelSettings.ISInsteadOfRAEnabled, on => PanelSettings.ISInsteadOfRAEnabled = on);
        AddSwitch(rows, "Art tiles", "Chance in levels that can have them", () => PanelSettings.AlwaysArtTilesEnabled,
            on => PanelSettings.AlwaysArtTilesEnabled = on, "1", "0.1");
        AddSwitch(rows, "Fog challenge", "Chance, for when levels can have one", () => PanelSettings.ForceFogChallengeChances,
            on => PanelSettings.ForceFogChallengeChances = on, "1", "0.08");
        AddSwitch(rows, "Payments fail", "Until the game ends", () => Store.RejectsAllPayments, on => Store.RejectsAllPayments = on);
        AddSwitch(rows, "High-price ad unit first", "Whenever it has an ad ready", () => PanelSettings.ForceHighAdUnit,
            on => PanelSettings.ForceHighAdUnit = on);
        var questionMarkRows = rows.AddColumn().SizeToContent();
        _questionMarkGroup = questionMarkRows.Object.Add(new CanvasGroup());
        AddSwitch(questionMarkRows, "Question-mark tiles everywhere", "Only in group B of question_mark_tiles",
            () => PanelSettings.ForceQuestionMarkTilesChances, on => PanelSettings.ForceQuestionMarkTilesChances = on);
        AddSwitch(questionMarkRows, "Up to 20 question-mark tiles", "Instead of 5", () => PanelSettings.Force20QMTiles,
            on => PanelSettings.Force20QMTiles = on);
        AddSwitch(rows, "Collect the log", "Its newest 100 lines, to be copied below", () => DebugUploader.IsCollecting, SetLogCollectionEnabled);
    }

    private void AddButtons(UIRect content, float firstButtonY)
    {
        var nextButtonY = firstButtonY;
        AddButton(Theme.Blue, "A/B TESTS", OpenABTestsPanel);
        AddButton(Theme.Blue, "AD DEBUGGER", AdsMediatorManager.Instance.ShowMediationDebugger);
        _giftButton = AddButton(Theme.Stone, "", ButtonImmediateDailyGiftDate);
        AddButton(Theme.Stone, "Clear the daily background of master levels", static () => BackgroundsController.Instance?.DiscardDailyBackground());
        _copyLogButton = AddButton(Theme.Stone, "Copy the collected log", () => App.Device.CopyToClipboard(DebugUploader.ParseLogsAndClean()));
        content.Height = nextButtonY;

        Button AddButton(ThemeColor color, string text, Action tapped)
        {
            var button = content.AddRowButton(color, text, tapped, fontSize: color == Theme.Blue ? 60 : 46).At(48, nextButtonY, 1086, 150);
            nextButtonY += 176;
            return button;
        }
    }

    private void SetLogCollectionEnabled(bool isEnabled)
    {
        DebugUploader.ActivateLogsLimit = true;
        if (isEnabled)
            DebugUploader.Initialize();
        DebugUploader.RegisteringLogEvents(isEnabled);
        _copyLogButton.SetLocked(!isEnabled);
    }

    /// <param name="chanceWhenOn">Text that shows how likely the feature is while the switch is on.</param>
    /// <param name="chanceWhenOff">The same while the switch is off.</param>
    private void AddSwitch(Column rows, string name, string note, Func<bool> getValue, Action<bool> setValue,
        string chanceWhenOn = "", string chanceWhenOff = "")
    {
        var row = rows.Rect.AddRect(name).Sized(1182, RowHeight);
        row.AddLabel(name, Theme.StyleText).At(48, 30);
        row.AddLabel(note, Theme.StyleFootnote).At(48, 86);
        var chanceLabel = row.AddLabel("", Theme.StyleText).At(700, 45, 190, 60).With(label => label.Align = Align.Right);
        var toggle = row.AddSwitch(false, isOn =>
        {
            setValue(isOn);
            ShowChance(isOn);
        }).Centred(1014, RowHeight / 2);
        AddDivider(row);
        _switchUpdates.Add(() =>
        {
            toggle.IsOn = getValue();
            ShowChance(toggle.IsOn);
        });

        void ShowChance(bool isOn) => chanceLabel.Text = isOn ? chanceWhenOn : chanceWhenOff;
    }

    public override void ShowScreen(bool open)
    {
        if (open)
            InitializeScreen();
        base.ShowScreen(open);
    }

    private void InitializeScreen()
    {
        foreach (var update in _switchUpdates)
            update();
        var areQuestionMarkTilesInUse = ABTests.ShouldUseQuestionMarkTiles;
        _questionMarkGroup.Interactable = areQuestionMarkTilesInUse;
        _questionMarkGroup.Alpha = areQuestionMarkTilesInUse ? 1 : 0.5f;
        _copyLogButton.SetLocked(!DebugUploader.IsCollecting);
        UpdateGiftButton();
    }

    private void UpdateGiftButton()
    {
        var isGiftReady = DailyReward.IsDailyRewardReady;
        _giftButton.Label!.Text = isGiftReady ? "The daily gift is ready" : "Let the daily gift come now";
        _giftButton.SetLocked(isGiftReady);
    }

    private static void OpenABTestsPanel() => ScreensManager.Instance!.ShowScreen(E_ScreenName.DEV_HardSelectABTests);

    private void ButtonImmediateDailyGiftDate()
    {
        DailyReward.MakeGiftAvailable();
        UpdateGiftButton();
    }
}
