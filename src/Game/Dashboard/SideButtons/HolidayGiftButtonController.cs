namespace Morvane.Game;

/// <summary>Offers a gift for watching an ad, once a day during a holiday season.</summary>
public sealed class HolidayGiftButtonController : DashboardButtonController
{
    private const int LastLevelWithoutGift = 10;

    /// <summary>The gift isn't offered if the season ends sooner, because the player needs time to watch the ad.</summary>
    private static readonly TimeSpan MinRemainingSeason = TimeSpan.FromMinutes(1);

    private Image _holidayGiftImage = null!;
    private Label _holidayGiftFreeLabel = null!;

    /// <summary>Season and cooldown when the column last checked whether to show this button.</summary>
    private (E_HolidaySeason Season, bool IsCooldownOver) _checkedOffer;

    protected override void Build()
    {
        var face = Rect.AddPicture(Picture.round_stone).Fill();
        _holidayGiftImage = face.AddImage(null).Centred(85, 80, 136, 136);
        _holidayGiftImage.KeepsAspectRatio = true;
        face.MakeButton(HolidayGiftButtonClicked);
        _holidayGiftFreeLabel = face.Rect.AddSideButtonLabel();
        Rect.AddPicture(Picture.ad, 72).Centred(148, 22);
    }

    public override void SetButton()
    {
        _holidayGiftFreeLabel.Text = Text("free_upper");
        uIElementAnimation.ContinuousBounceLessFrequency();
    }

    public override void StopAnimations() => uIElementAnimation.StopContinuousBump();

    public override bool ShouldBeShown(E_CurrentGameState state) => state == E_CurrentGameState.dashboard && HolidayGiftButtonCanBeShown();

    /// <summary>Whether a gift is available. Also updates the season and its picture, and starts to download the picture if it is missing.</summary>
    public bool HolidayGiftButtonCanBeShown()
    {
        _checkedOffer = UpdateSeasonAndGetOffer();
        var reasonToHide = FindReasonToHide();
        if (reasonToHide is not null && LogsEnabled)
            Log.Debug($"[SideBarMiddleRightController][HolidayGiftButtonCanBeShown] False. {reasonToHide}");
        return reasonToHide is null;
    }

    private string? FindReasonToHide()
    {
        var game = GameManager.Instance;
        if (!UpdateSeasonAndCheckRemainingTime())
            return "No holiday season";
        if (!GetSpriteForHoliday(game.HolidaySeason))
            return $"Sprite for holiday {game.HolidaySeason} not loaded";
        if (Progress.LastAvailableLevel <= LastLevelWithoutGift)
            return $"Last available level <= {LastLevelWithoutGift}";
        if (!game.IsHolidayGiftCooldownOver())
            return "Holiday gift cooldown not over";
        if (PlayerInventoryAPI.IsHolidayGiftRequested)
            return "The gift is on its way";
        if (!APIManager.IsConnected)
            return "No internet connection";
        if (!AdsMediatorManager.Instance.IsRewardedAdAvailable)
            return "No RA ad available";
        return null;
    }

    /// <summary>Ends the holiday season or starts the next one, if its date has come.</summary>
    /// <returns>Whether the season or the end of the cooldown has changed the offer since the column last checked whether to show this button.</returns>
    public bool UpdateSeasonAndCheckForNewOffer() => UpdateSeasonAndGetOffer() != _checkedOffer;

    /// <returns>The season, or none if it ends too soon, and whether enough time has passed since the last gift.</returns>
    private static (E_HolidaySeason Season, bool IsCooldownOver) UpdateSeasonAndGetOffer()
    {
        var season = UpdateSeasonAndCheckRemainingTime() ? GameManager.Instance.HolidaySeason : E_HolidaySeason.none;
        return (season, GameManager.Instance.IsHolidayGiftCooldownOver());
    }

    /// <summary>Ends the holiday season or starts the next one, if its date has come.</summary>
    /// <returns>Whether there is a season now, and it lasts long enough for the player to watch the ad for the gift.</returns>
    private static bool UpdateSeasonAndCheckRemainingTime()
    {
        var game = GameManager.Instance;
        game.CheckSeasonDate();
        return game.HolidaySeason != E_HolidaySeason.none && game.HolidaySeasonEnds - game.App.Clock.Now >= MinRemainingSeason;
    }

    /// <summary>Shows the picture of the holiday. If it isn't available yet, returns false and downloads it, unless a download is already running.</summary>
    private bool GetSpriteForHoliday(E_HolidaySeason season)
    {
        var name = $"{season}";
        if (URLSpritesDatabase.Instance.GetSprite(name) is { } picture)
        {
            _holidayGiftImage.Sprite = picture;
            return true;
        }
        URLSpritesDatabase.Instance.LoadHolidaySprite(name,
            onSuccess: _ => SidebarsManager.Instance?.sidebarMiddleRightController.RefreshAdButtons(),
            onError: () => Log.Breadcrumb($"Error getting sprite for holiday {season}"));
        return false;
    }

    private void HolidayGiftButtonClicked()
    {
        // The season may have ended since the button appeared.
        if (UpdateSeasonAndCheckRemainingTime())
            AdsMediatorManager.Instance.ShowRewardedAd(afterCloseAction: null, OpenGift, "HolidayGift");
    }

    private static void OpenGift() => ScreensManager.Instance?.ShowScreen(E_ScreenName.HolidayGift);
}
