namespace Morvane.Game;

/// <summary>Offers a gift for watching an ad, once a day during a holiday season.</summary>
public sealed class HolidayGiftButtonController : DashboardButtonController
{
    private const int LastLevelWithoutGift = 10;
    private static readonly TimeSpan MinRemainingSeasonForAd = TimeSpan.FromMinutes(1);

    private Image _holidayGiftImage = null!;
    private Label _holidayGiftFreeLabel = null!;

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
        Object.Active = true;
        _holidayGiftFreeLabel.Text = Text("free_upper");
        uIElementAnimation.ContinuousBounceLessFrequency();
    }

    public override void StopAnimations() => uIElementAnimation.StopContinuousBump();

    public override bool ShouldBeShown(E_CurrentGameState state) => state == E_CurrentGameState.dashboard && HolidayGiftButtonCanBeShown();

    public bool HolidayGiftButtonCanBeShown()
    {
        var game = GameManager.Instance;
        return IsHolidaySeasonOverOrEnding ? Reject("No holiday season")
            : !GetSpriteForHoliday(game.HolidaySeason) ? Reject($"Sprite for holiday {game.HolidaySeason} not loaded")
            : Progress.LastAvailableLevel <= LastLevelWithoutGift ? Reject("Last available level <= 10")
            : !game.IsHolidayGiftCooldownOver() ? Reject("Holiday gift cooldown not over")
            : PlayerInventoryAPI.IsHolidayGiftRequested ? Reject("The gift is on its way")
            : !APIManager.IsConnected ? Reject("No internet connection")
            : AdsMediatorManager.Instance.IsRewardedAdAvailable || Reject("No RA ad available");

        static bool Reject(string reason)
        {
            if (LogsEnabled)
                Log.Debug($"[SideBarMiddleRightController][HolidayGiftButtonCanBeShown] False. {reason}");
            return false;
        }
    }

    /// <summary>Shows the picture of the holiday. If it isn't available yet, starts to download it and returns false.</summary>
    private bool GetSpriteForHoliday(E_HolidaySeason season)
    {
        _holidayGiftImage.Sprite = URLSpritesDatabase.Instance.GetSprite($"{season}");
        if (_holidayGiftImage.Sprite is not null)
            return true;
        URLSpritesDatabase.Instance.LoadHolidaySprite($"{season}",
            _ => SidebarsManager.Instance?.sidebarMiddleRightController.RefreshAdButtons(), () => Log.Breadcrumb($"Error getting sprite for holiday {season}"));
        return false;
    }

    /// <summary>Whether the holiday season is over, or ends too soon for the player to watch the ad for the gift.</summary>
    public static bool IsHolidaySeasonOverOrEnding
    {
        get
        {
            var game = GameManager.Instance;
            game.CheckSeasonDate();
            return game.HolidaySeason == E_HolidaySeason.none || game.HolidaySeasonEnds - game.App.Clock.Now < MinRemainingSeasonForAd;
        }
    }

    private void HolidayGiftButtonClicked()
    {
        if (!IsHolidaySeasonOverOrEnding)
            AdsMediatorManager.Instance.ShowRewardedAd(null, () => ScreensManager.Instance?.ShowScreen(E_ScreenName.HolidayGift), "HolidayGift");
    }
}
