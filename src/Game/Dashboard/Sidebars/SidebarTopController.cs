using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The top bar: the back button, buttons that open other screens, and the player's balances.</summary>
public sealed partial class SidebarTopController : Sidebar
{
    private const float FirstButtonX = 108, SecondButtonX = 256, ThirdButtonX = 404, FourthButtonX = 552, ButtonY = 112;

    /// <summary>Screens that can be offered in the middle of the bar, one at a time.</summary>
    private static readonly (E_ScreenName Screen, Picture Icon)[] PossibleOffers =
    [
        (E_ScreenName.MoreGames, Picture.more_games),
        (E_ScreenName.InviteFriends, Picture.gift),
        (E_ScreenName.SignInWithAppleOrGoogle, Picture.key),
    ];

    private UIRect _leftCorner = null!, _rightCorner = null!;
    private SidebarPart[] _parts = null!;
    private UIRect _objectivesBadge = null!;
    private UIRect _offerButton = null!;
    private Image _offerIcon = null!;

    /// <summary>Screen that the offer button opens. None if there is no offer, which hides the button.</summary>
    private E_ScreenName _offeredScreen;
    private PlaceRow? _currentPlace;

    /// <summary>Null while the dashboard's scene isn't loaded.</summary>
    public static SidebarTopController? Instance { get; private set; }

    private static int LastAvailableLevel => Progress.LastAvailableLevel;

    protected override void OnCreated()
    {
        base.OnCreated();
        Instance = this;
        _leftCorner = Rect.AddCornerContainer(Side.Left);
        _rightCorner = Rect.AddCornerContainer(Side.Right);
        var objectives = AddObjectivesButton();
        var offer = AddOfferButton();
        AddBalances();
        var settings = AddButton("SettingsButton", Picture.gear, FirstButtonX, OpenSettingsScreen);
        var chapters = AddButton("ChaptersButton", Picture.map_scroll, SecondButtonX, ChapterOverviewButton);
        var back = AddButton("BackButton", Picture.back, FirstButtonX, RunBackAction);
        var levelSettings = AddButton("LevelSettingsButton", Picture.gear, SecondButtonX, OpenSettingsScreen);
        // Keep the parts in the order that PlaceRow defines for the top bar.
        _parts =
        [
            new(settings, TargetScreen: E_ScreenName.Settings),
            new(chapters, TargetScreen: E_ScreenName.ChapterOverview),
            new(back),
            new(levelSettings, () => LastAvailableLevel > 1, E_ScreenName.Settings),
            new(objectives, () => Objectives.WeeklyObjectivesButtonShouldBeShown, E_ScreenName.WeeklyObjectives),
            new(offer, () => _offeredScreen != E_ScreenName.None),
            new(shopAnimationElement, () => AreCoinsUnlocked),
            new(zenCoinsAnimationElement),
        ];
    }

    private UIElementAnimation AddObjectivesButton()
    {
        var button = AddButton("ObjectivesButton", Picture.objectives_scroll, ThirdButtonX, OpenObjectivesScreen);
        _objectivesBadge = button.AddBadge().Centred(112, 16).Rect;
        return button;
    }

    private UIElementAnimation AddOfferButton()
    {
        var button = AddButton("OfferButton", Picture.more_games, ThirdButtonX, () => Screens.ShowScreen(_offeredScreen));
        _offerButton = button.Rect;
        _offerIcon = _offerButton.Children.OfType<UIRect>().First().GetBehaviour<Image>()!;
        return button;
    }

    private UIElementAnimation AddButton(string name, Picture icon, float x, Action tapped)
    {
        var button = _leftCorner.AddRoundButton(icon, tapped).Centred(x, ButtonY).Pin(Side.Top).Named(name);
        return AddPartAnimation(button);
    }

    /// <summary>
    /// Adds an animation to a part of the bar. The part disappears quickly, because the title of the next page appears in the same place.
    /// </summary>
    private static UIElementAnimation AddPartAnimation(IRect part)
    {
        var animation = part.AddAnimation(E_ElementAppearAnimationType.popUp);
        animation.hideEaseType = Ease.OutCubic;
        return animation;
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        ListenToBalances();
        Listen(WeeklyObjectivesSO.ObjectivesHaveChanged, CheckObjectivesExcalamationMarkStatus);
        // When the player signs in, select another offer, so that the reward for signing in isn't offered again.
        Listen(AccountConnectAPI.OnAppleAccountConnected, UpdateMiddleTopButtons);
        Listen(AccountConnectAPI.OnGoogleAccountConnected, UpdateMiddleTopButtons);
    }

    protected override void OnStart() => ShowSaleRibbonIfNeeded();

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        _currentPlace = Places.Find(current);
        // The back button may have a new function now, so ignore the second click of a double click.
        App.Pointer.IgnoreSecondClickOn(_leftCorner);
        if (_currentPlace is null)
            yield break;
        if (current == dashboard)
        {
            // Hide the back button and the settings of the level immediately. The dashboard's buttons only appear after the board has disappeared.
            SidebarPart.ApplyVisibility("..--....", _parts);
            if (previous == game)
                yield return Wait.Seconds(BoardHideDuration);
            UpdateMiddleTopButtons();
        }
        SidebarPart.ApplyVisibility(_currentPlace.TopBarVisibility, _parts);
        // Don't move the balances while they disappear.
        if (!CurrentPlaceHidesBalances)
            ArrangeBalances();
        UpdateSaleRibbon(current);
        CheckObjectivesExcalamationMarkStatus();
    }

    public void CheckObjectivesExcalamationMarkStatus() => _objectivesBadge.Active = Objectives.MustShowDashboardButtonExclamationMark;

    /// <summary>Selects one of the possible offers at random, and updates its button.</summary>
    public void UpdateMiddleTopButtons()
    {
        SelectOffer();
        var x = Objectives.WeeklyObjectivesButtonShouldBeShown ? FourthButtonX : ThirdButtonX;
        _offerButton.Centred(x, ButtonY).Pin(Side.Top);
    }

    private void SelectOffer()
    {
        var offers = Array.FindAll(PossibleOffers, static offer => IsOfferAvailable(offer.Screen));
        // Players who can still enter an invitation code need the screen for it, so always offer that screen to them.
        if (InviteFriends.CanBeInvited && IsOfferAvailable(E_ScreenName.InviteFriends))
            offers = Array.FindAll(PossibleOffers, static offer => offer.Screen == E_ScreenName.InviteFriends);
        // If there is no offer, the default value has no screen and no icon.
        var selected = offers.Length == 0 ? default : offers[App.Random.Range(0, offers.Length)];
        _offeredScreen = selected.Screen;
        _offerIcon.Show(selected.Icon);
    }

    /// <summary>Whether the game has this screen, and the player can currently use what the screen offers.</summary>
    internal static bool IsOfferAvailable(E_ScreenName screen) => Screens.Exists(screen) && screen switch
    {
        // The built-in server has no other players, so no friend could accept an invitation.
        E_ScreenName.InviteFriends => MorvaneGame.Settings.HasRemoteServer,
        E_ScreenName.SignInWithAppleOrGoogle => Accounts.OffersSignInReward,
        _ => true,
    };
}
