namespace Morvane.Game;

using static E_ScreenName;

/// <summary>Opens popups when the player returns to the dashboard. Announcements come first, then rewards, then occasional offers.</summary>
public sealed class DashboardPopupManager : Behaviour
{
    // Keys of saved preferences.
    private const string LastOfferTimeKey = "PopupManagerDateTime";
    private const string LastFeaturedOfferTypeKey = "FeaturedPopupTypeWatched";

    /// <summary>Followed by the type of a featured pack. The value is the time when the player last saw this pack.</summary>
    private const string FeaturedPackSeenTimeKeyPrefix = "FeaturedPackSeenTime_";

    /// <summary>The reward for an invited friend has no screen of its own. It is claimed in a dialog.</summary>
    private const E_ScreenName FriendRewardDialog = E_ScreenName.SimpleDialog;

    private const float HoursBetweenOffers = 5;

    /// <summary>
    /// Seconds until the dashboard's buttons have appeared. Popups wait for them, so that a tutorial about one of the buttons can start first.
    /// </summary>
    private const float SecondsUntilButtonsAppear = 1.2f;

    private TaskSlot _triggerPopupHandle = null!;

    /// <summary>
    /// Whether the player has seen a tutorial or their new crown since they came to the dashboard. Stays true after a window with such news was closed.
    /// </summary>
    private bool _hasShownOtherNews;

    /// <summary>Whether popups open automatically. Automated runs turn them off to stay predictable.</summary>
    public static bool ArePopupsEnabled { get; set; } = true;

    /// <summary>
    /// Whether a popup may open now. False while buttons are locked, because the player may just have tapped one that opens another screen.
    /// </summary>
    private static bool CanOpenPopup => ButtonLock.IsOpen && PopUpsManager.CanOpenAutomatically(E_CurrentGameState.dashboard);

    private static GoldenTileTournamentSO Tournament => DataStores.GoldenTileTournament;

    /// <summary>Whether enough time has passed since the last offer.</summary>
    private bool IsPopupDateTimeExpired => HasIntervalPassedSince(LastOfferTimeKey);

    private static string CurrentPackSeenTimeKey => FeaturedPackSeenTimeKeyPrefix + DataStores.Shop.featuredPackData.shopItemType;

    protected override void OnCreated() => _triggerPopupHandle = new TaskSlot(App);

    protected override void OnEnabled()
    {
        Listen(GameManager.GameStateChanged, GameStateHandle);
        Listen(ScreensManager.OnScreenOpened, OnScreenOpened);
        Listen(ProfilePortrait.CrownFlightStarted, () => _hasShownOtherNews = true);
    }

    private void OnScreenOpened(E_ScreenName screen)
    {
        if (screen is E_ScreenName.Tutorial or EndOfSeasonPopup)
            _hasShownOtherNews = true;
        // The player sees the featured pack in the shop and in its own window, which also opens in or after a level.
        var showsFeaturedPack = screen is FeaturedOffer or Shop;
        if (showsFeaturedPack && DataStores.Shop.IsFeaturedPackActive)
            App.Preferences.Set(CurrentPackSeenTimeKey, LocalTime.Format(LocalTime.Now));
    }

    /// <summary>Whether <see cref="HoursBetweenOffers"/> have passed since the time in a preference.</summary>
    private static bool HasIntervalPassedSince(string timeKey) =>
        (LocalTime.Now - LocalTime.ReadLastTime(timeKey)).TotalHours >= HoursBetweenOffers;

    private void GameStateHandle(E_CurrentGameState previous, E_CurrentGameState current)
    {
        _hasShownOtherNews = false;
        if (current != E_CurrentGameState.dashboard)
            _triggerPopupHandle.Kill();
        else if (ArePopupsEnabled)
            _triggerPopupHandle.Run(C_TriggerPopup, OverlapMode.Drop, Object);
    }

    private IEnumerator<Wait> C_TriggerPopup()
    {
        yield return Wait.Seconds(SecondsUntilButtonsAppear);
        yield return Wait.Until(static () => !DataStores.Tutorials.ATutorialWillBeShown && CanOpenPopup);
        var popup = SelectPopup();
        // After other news, only show announcements.
        if (_hasShownOtherNews && popup != E_ScreenName.AnnouncementPopup)
            popup = None;
        Log.Debug($"[DashboardPopupManager][TryTriggerPopupForDashboard] {popup}");
        switch (popup)
        {
            case None:
                break;
            case E_ScreenName.AnnouncementPopup:
                yield return Wait.For(C_NotShownAnnsSequenceCoroutine());
                break;
            case FriendRewardDialog:
                FriendRewards.DisplayClaimPopup();
                break;
            case FeaturedOffer:
                APIManager.InternetChecker(_ => OpenOffer(FeaturedOffer), showNoInternetPopup: false);
                break;
            case EndOfSeasonPopup:
                PopUpsManager.TryOpenAutomatically(EndOfSeasonPopup, E_CurrentGameState.dashboard);
                break;
            default:
                OpenOffer(popup);
                break;
        }
    }

    /// <summary>Returns the popup to open, or None. Even if an offer is due, half of all calls skip it at random.</summary>
    internal E_ScreenName SelectPopup()
    {
        if (DataStores.Announcements.HasNotShownAnns)
            return E_ScreenName.AnnouncementPopup;
        if (GameManager.Instance.CurrentGameSessions < 2)
            return None;
        if (DataStores.InviteFriends.HasInvitedFriendsRewardToClaim)
            return FriendRewardDialog;
        if (Tournament.TriggerEndOfSeasonOnDashboard && URLSpritesDatabase.Instance.IsSeasonDownloaded(Tournament.EndedSeason))
            return EndOfSeasonPopup;
        if (!IsPopupDateTimeExpired || App.Random.Range(0, 2) == 0)
            return None;
        return SelectOffer();
    }

    private E_ScreenName SelectOffer()
    {
        // If the player has seen the pack in the last hours, e.g. in the shop, select another offer.
        var hasPack = DataStores.Shop.IsFeaturedPackActive && HasIntervalPassedSince(CurrentPackSeenTimeKey);
        var isPackNew = App.Preferences.GetText(LastFeaturedOfferTypeKey, "unknown") != $"{DataStores.Shop.featuredPackData.shopItemType}";
        if (hasPack && isPackNew)
            return FeaturedOffer;
        List<E_ScreenName> offers = [SignInWithAppleOrGoogle, InviteFriends, MoreGames];
        if (hasPack)
            offers.Insert(0, FeaturedOffer);
        offers.RemoveAll(static screen => !DashboardOffers.IsAvailable(screen));
        return offers.Count == 0 ? None : offers[App.Random.Range(0, offers.Count)];
    }

    /// <summary>Opens the screen of an offer, and saves the time, because the next offer has to wait.</summary>
    private void OpenOffer(E_ScreenName screen)
    {
        // If there are no other games to advertise, skip their window, but count it as shown. Otherwise the other offers would appear more often.
        var isSilent = screen == MoreGames && !MorvaneGame.Settings.HasOtherGamePages;
        if (!isSilent && !PopUpsManager.TryOpenAutomatically(screen, E_CurrentGameState.dashboard))
            return;
        if (screen == FeaturedOffer)
            App.Preferences.Set(LastFeaturedOfferTypeKey, $"{DataStores.Shop.featuredPackData.shopItemType}");
        App.Preferences.Set(LastOfferTimeKey, LocalTime.Format(LocalTime.Now));
    }

    /// <summary>Shows all new announcements, one after another.</summary>
    private static IEnumerator<Wait> C_NotShownAnnsSequenceCoroutine()
    {
        while (DataStores.Announcements.HasNotShownAnns)
        {
            yield return Wait.Until(static () => CanOpenPopup);
            using var hold = ButtonLock.Hold("announcement");
            yield return Wait.Seconds(0.5f);
            // The server may have withdrawn the announcement in the meantime.
            if (DataStores.Announcements.HasNotShownAnns)
                PopUpsManager.TryOpenAutomatically(E_ScreenName.AnnouncementPopup, E_CurrentGameState.dashboard);
        }
    }
}
