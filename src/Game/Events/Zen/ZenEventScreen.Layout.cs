namespace Morvane.Game;

public sealed partial class ZenEventScreen
{
    private const float BarWidth = 780, FooterTop = 2354, FooterHeight = 334, BorderExtraHeight = 50;

    /// <summary>Everything except the title and the footer. Transparent until the data of the event has arrived.</summary>
    private CanvasGroup _content = null!;
    private ListView _tierList = null!;

    private Label _weekLabel = null!, _timeLeftLabel = null!;
    private Image _clock = null!;

    /// <summary>Progress towards the next tier. After the last tier or the end of the week, <see cref="_finishedPanel"/> replaces this panel.</summary>
    private UIRect _progressPanel = null!;
    private ProgressBar _bar = null!;
    private Label _barText = null!;
    private Image _barMedal = null!;
    private Label _nextTierLabel = null!;
    private UIRect _finishedPanel = null!;

    /// <summary>Button that offers the pass. When the player has bought it, <see cref="_activePassBadge"/> replaces this button.</summary>
    private UIRect _passOffer = null!;
    private UIRect _passOfferArrow = null!;
    private UIRect _activePassBadge = null!;

    private UIRect _footer = null!;
    private GeneralLevelButton _levelButton = null!;

    protected override Visual BuildUnderlay(UIRect canvas) => canvas.AddRect("Underlay").Fill().Add(new PondBackground());

    protected override void Build(UIRect page)
    {
        _tierAnimationTask = new TaskSlot(App);
        _barAnimationTask = new TaskSlot(App);
        _ticketAnimationTask = new TaskSlot(App);
        var content = page.AddRect("Event").Fill();
        _content = content.Add<CanvasGroup>();
        AddTierList(content);
        AddColumnHeaders(content);
        AddTimePanel(content);
        AddProgressPanel(content);
        page.AddRibbon(Text("zen_event_upper")).At(261, 104);
        AddFooter(page);
    }

    /// <summary>Adds the list of tiers, with the free rewards on the left and those of the pass on the right.</summary>
    private void AddTierList(UIRect content)
    {
        content.AddPicture(Picture.lane_free).At(20, 616, 508, 2200).Pin(Side.TopAndBottom);
        content.AddPicture(Picture.lane_pass).At(714, 616, 508, 2200).Pin(Side.TopAndBottom);
        // Extend the list behind the panel at the bottom. Otherwise, the path below the last visible tier would be missing: it is part of the next row,
        // which is drawn only if it is inside the list.
        _tierList = content.AddList(this).At(0, 800, 1242, 1888).Pin(Side.All);
        _tierList.FadeLength = 24;
        _tierList.SpaceBefore = 12;
        _tierList.SpaceAfter = FooterHeight + BorderExtraHeight + 20;
    }

    private void AddColumnHeaders(UIRect content)
    {
        content.AddLabel(Text("zen_free_upper"), Theme.StyleHeading).AutoFit(36, 64).Centred(274, 712, 440, 90);
        content.AddLabel(Text("zen_pass_upper")).StyleForColor(Theme.Violet, 56).Centred(968, 716, 440, 90);
        var offer = content.AddButton(Theme.Gold, Text("get_zen_pass_upper"), PurchaseZenPassButtonClicked, Picture.zen_ticket, 54).At(726, 642, 484, 152);
        offer.Label!.Object.Parent!.GetBehaviour<Caption>()!.Padding = new Edges(42, 16);
        _passOffer = offer.Rect;

        var badge = content.AddBox(Color.FromHex("#6A4BA0"), 66).At(732, 650, 472, 132);
        badge.BorderWidth = 5;
        badge.BorderColor = Color.FromHex("#E6DAF8");
        _activePassBadge = badge.Rect;
        var line = _activePassBadge.AddRow(spacing: 18).Fill();
        line.AddPicture(Picture.zen_ticket).Sized(84, 84);
        line.AddLabel(Text("zen_pass_active_upper")).StyleForColor(Theme.Violet, 46).Sized(290, 90);
        _passOfferArrow = content.AddPicture(Picture.hint_arrow).Centred(968, 592, 72, 84).Rect;
    }

    private void AddTimePanel(UIRect content)
    {
        var pills = content.AddRow(spacing: 30).Centred(621, 326, 1100, 90);
        _weekLabel = pills.AddPill("", isDark: true).Label;
        var time = pills.AddPill("", Picture.clock);
        _timeLeftLabel = time.Label;
        _clock = time.Icon!;
    }

    private void AddProgressPanel(UIRect content)
    {
        _progressPanel = content.AddRect("Progress").Fill();
        _bar = _progressPanel.AddProgressBar(Picture.filling_lavender).At(150, 412, BarWidth, 72);
        _barText = _progressPanel.AddLabel("").StyleForColor(Theme.Violet, 54).Centred(540, 446, 400, 70);
        _barMedal = _progressPanel.AddPicture(Picture.tier_medal).Centred(972, 448, 172, 172);
        _nextTierLabel = _barMedal.AddLabel("").StyleForColor(Theme.Violet, 74).Centred(86, 84, 116, 94);
        _finishedPanel = content.AddDarkTextPanel(Text("zen_event_finished_desc"), 46).At(141, 396, 960, 130).Rect;
    }

    private void AddFooter(UIRect page)
    {
        _footer = page.AddRect("Foot").Sized(1282, FooterHeight + BorderExtraHeight + 80);
        var sheet = _footer.AddBox(Theme.Paper, 64).Fill();
        sheet.ReceivesInput = true;
        sheet.Shadow = new Shadow(Theme.Ink.WithAlpha(0.4f), new(0, 12), 40);
        _levelButton = _footer.AddEventLevelButton(E_LevelButtonLocation.ZenEventScreen, "Zen Event").At(278, 52, 726, 216);
    }

    /// <param name="isFinished">Whether the week is over, or the player has completed all tiers.</param>
    private void UpdateFinishedState(bool isFinished)
    {
        _progressPanel.Active = !isFinished;
        _finishedPanel.Active = isFinished;
        _clock.Object.Active = !isFinished;
        if (isFinished)
            _timeLeftLabel.Text = Text("completed_uppercase");
        else
            UpdateTournamentTimer();
        UpdatePassState();
    }

    /// <summary>Shows whether the player has the pass. If not, offers it while the event is running.</summary>
    private void UpdatePassState()
    {
        var hasPass = ZenEvent.PlayerPurchasedZenPass;
        var canBuyPass = !hasPass && IsEventRunning;
        _activePassBadge.Active = hasPass;
        _passOffer.Active = canBuyPass;
        _passOfferArrow.Active = canBuyPass;
        App.Tweens.Kill(_passOfferArrow);
        _passOfferArrow.Centred(968, 592);
        if (canBuyPass)
            _passOfferArrow.MoveAnchoredYTo(20, 0.8f).SetRelative().SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(_passOfferArrow);
    }

    /// <summary>Makes the panel at the bottom taller if the level button has a border.</summary>
    private void UpdateFooterHeight()
    {
        var hasBorder = _levelButton.SetLevelButtonBorder();
        var top = hasBorder ? FooterTop - BorderExtraHeight : FooterTop;
        _footer.At(-20, top, 1282, FooterHeight + BorderExtraHeight + 80).Pin(Side.Bottom);
    }
}
