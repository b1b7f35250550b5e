namespace Morvane.Game;

/// <summary>
/// Shows the player's own profile, or that of another player: see <see cref="PlayerProfileSO.openingSelfPlayerProfile"/>. The tab for awards shows
/// either trophies (<see cref="E_PlayerProfileTab.Awards"/>) or crowns (<see cref="E_PlayerProfileTab.Prizes"/>).
/// </summary>
public sealed class PlayerProfileScreenController : ScreenBase
{
    private const float LoaderDelaySeconds = 0.5f;

    /// <summary>Layout of the page in a window that is tall enough.</summary>
    private const float HeaderHeight = 930, BodyTop = 985;

    private UIRect _headerArea = null!, _bodyArea = null!;
    private ProfileHeader _profileHeader = null!;
    private Tabs _tabs = null!;

    private ProfileStatsPage _statsPage = null!;
    private PlayerProfileAwardsController _awardsController = null!;
    private PlayerProfilePrizesController _prizesController = null!;
    private CollectionController _collectionController = null!;

    /// <summary>Buttons at both sides that switch between trophies and crowns. Each has the icon of the awards to which it leads.</summary>
    private readonly List<(UIRect Button, Image Icon)> _awardTypeSwitches = [];

    private NewTrophyAnimation _newTrophyAnimation = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;
    private TaskSlot _headerAnimationTask = null!, _statsAnimationTask = null!, _trophyAnimationTask = null!;

    private E_PlayerProfileTab _selectedTab;

    /// <summary>Whether the page is hidden until the server has sent the profile. See <see cref="HideUntilResponse"/>.</summary>
    private bool IsWaitingForProfile => !_headerArea.Active;

    private static bool IsOwnProfile => Profile.openingSelfPlayerProfile;
    private static PlayerProfileData ShownProfile => IsOwnProfile ? Profile.selfPlayerProfileData : Profile.otherPlayerProfileData ?? new PlayerProfileData();
    private static bool ShownPlayerHasTrophies => ShownProfile.trophiesWon > 0;
    private static bool ShownPlayerHasCrowns => ShownProfile.earnedGoldenTileTournamentCrowns.Count > 0;

    /// <summary>Whether the player leads the other player's club, and so can remove them from it.</summary>
    private static bool CanKick => !IsOwnProfile && Club.IsPlayerClanLeader && IsInSameClub;
    private static bool IsInSameClub => Club.PlayersClubData.clubId > 0 && Club.PlayersClubData.clubId == ShownProfile.clubId;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _headerAnimationTask = new TaskSlot(App);
        _statsAnimationTask = new TaskSlot(App);
        _trophyAnimationTask = new TaskSlot(App);
        _headerArea = page.AddRect("Head").Sized(1242, HeaderHeight);
        _profileHeader = _headerArea.Add(new ProfileHeader(EditButtonClicked, ClubButtonClicked));
        _bodyArea = page.AddRect("Body").Fill(new Edges(0, BodyTop, 0, 0));
        var sheet = _bodyArea.AddTabbedPage(0, [Text("stats_upper"), Text("awards_upper"), Text("collection_upper")], OnTabTapped);
        _tabs = sheet.Tabs;
        _statsPage = new ProfileStatsPage(sheet.Rect, EditButtonClicked, KickButtonClicked);
        _awardsController = sheet.Rect.AddRect("Awards").Fill().Add<PlayerProfileAwardsController>();
        _prizesController = sheet.Rect.AddRect("Prizes").Fill().Add<PlayerProfilePrizesController>();
        _collectionController = sheet.Rect.AddRect("Collection").Fill().Add<CollectionController>();
        AddAwardTypeSwitch(sheet.Rect, Side.Left);
        AddAwardTypeSwitch(sheet.Rect, Side.Right);
        _newTrophyAnimation = new NewTrophyAnimation(page, _awardsController);
        _loader = page.AddLoader();
        page.Add(new ShortWindowLayout(FitToWindow));
    }

    /// <summary>
    /// Adds a button at the left or right edge of the page that switches between trophies and crowns. It extends beyond the page, so the edge of a
    /// narrow window cuts it.
    /// </summary>
    private void AddAwardTypeSwitch(UIRect sheet, Side side)
    {
        const float width = 172, lengthBeyondPage = 60;
        var isLeft = side == Side.Left;
        var left = isLeft ? -lengthBeyondPage : sheet.App.Options.DesignSize.Width + lengthBeyondPage - width;
        var button = sheet.AddPicture(Picture.slab_violet).At(left, 627, width, 236).Named($"{side}Arrow");
        button.MakeButton(SwitchBetweenTrophiesAndCrowns);
        var content = button.Rect.AddRect("Content").Fill();
        var icon = content.AddPicture(Picture.crown_plain).Centred(width / 2, 74, 88, 80).Named("Sign");
        icon.KeepsAspectRatio = true;
        var arrow = content.AddPicture(isLeft ? Picture.arrow_left_white : Picture.arrow_right_white).Centred(width / 2, 166, 62, 62);
        arrow.KeepsAspectRatio = true;
        _awardTypeSwitches.Add((button.Rect, icon));
        sheet.AddWindowLayout(() =>
        {
            // Centre the content on the visible part of the button. If the window cuts the button, leave a little more space at its rounded end.
            const float maxShift = 26;
            var hiddenLength = Math.Max(0, lengthBeyondPage - WideLayout.GetSideMargin(App));
            var shift = maxShift * hiddenLength / lengthBeyondPage;
            content.AnchoredPosition = new(isLeft ? shift : -shift, 0);
        });
    }

    /// <summary>Shrinks the upper part of the page if the window isn't tall enough.</summary>
    /// <param name="compactness">0 if the window is tall enough, 1 if it has the minimum height.</param>
    private void FitToWindow(float compactness)
    {
        var scale = 1 - 0.2f * compactness;
        _headerArea.Centred(621, HeaderHeight / 2 * scale).LocalScale = new(scale);
        _bodyArea.Fill(new Edges(0, BodyTop * scale, 0, 0));
        _awardsController.FitToHeight();
        _prizesController.FitToHeight();
    }

    protected override void OnEnabled()
    {
        Listen(PlayerProfileSO.onPlayerProfileUpdated, OnOwnProfileChanged);
        Listen(PlayerProfileAPI.onSelfPlayerProfileReceived, OwnPlayerProfileReceived);
        Listen(PlayerProfileAPI.onSelfPlayerProfileTimeOut, OwnPlayerProfileReceived);
        Listen(PlayerProfileAPI.onOtherPlayerProfileReceived, OtherPlayerProfileReceived);
        Listen(APIManager.ClubsAPI.onPlayerWasKicked, OnPlayerWasKicked);
    }

    protected override void OnVisibilityChanged(bool open)
    {
        if (!open)
            ResetScreen();
        else if (IsOwnProfile)
            OpenOwnProfile();
        else
            OpenOtherProfile();
    }

    private void OpenOwnProfile()
    {
        if (Profile.showTrophyearnedOnPlayerProfileScreen)
            OpenNewAward(E_PlayerProfileTab.Awards);
        else if (Profile.shouldTriggerSeasonEndCrownEarnedAnimation)
            OpenNewAward(E_PlayerProfileTab.Prizes);
        else
        {
            // Another screen may have chosen the tab to open. This choice only applies once.
            SelectTab(Profile.SelectedTab);
            Profile.SelectedTab = E_PlayerProfileTab.Stats;
            Profile.RefreshOwnProfile();
            InitData();
            AnimateHeader();
        }
        APIManager.PlayerProfileAPI.GetOwnProfile();
    }

    /// <summary>Opens the page with an award that the player has just won. The award is presented when the server has sent the profile.</summary>
    private void OpenNewAward(E_PlayerProfileTab tab)
    {
        HideUntilResponse();
        // Don't call ShowTab yet, otherwise the animation of a new crown would play while the page is still hidden.
        _selectedTab = tab;
    }

    private void OpenOtherProfile()
    {
        ShowTab(E_PlayerProfileTab.Stats);
        HideUntilResponse();
        APIManager.PlayerProfileAPI.GetOtherPlayerProfile(Profile.CurrentOtherPlayerProfileID);
    }

    private void ResetScreen()
    {
        _headerAnimationTask.Kill();
        _statsAnimationTask.Kill();
        _loader.StopLoader();
        StopTrophyAnimation();
        _awardsController.DisplayedYear = LocalTime.Now.Year;
        _statsPage.ResetButtons();
    }

    private void HideUntilResponse()
    {
        _headerArea.Active = false;
        _bodyArea.Active = false;
        _loader.StartLoader(LoaderDelaySeconds);
        LockButtons();
    }

    private void OnOwnProfileChanged()
    {
        if (!isScreenOpen || !IsOwnProfile)
            return;
        _profileHeader.Show(ShownProfile, isSelf: true);
        ShowCollection();
    }

    private void OwnPlayerProfileReceived()
    {
        if (!isScreenOpen || !IsOwnProfile)
            return;
        var wasHidden = IsWaitingForProfile;
        InitData();
        if (wasHidden)
            AnimateHeader();
        if (Profile.shouldTriggerSeasonEndCrownEarnedAnimation)
        {
            // If the profile couldn't be loaded, the new crown may be missing. Skip its animation in this case.
            Profile.shouldTriggerSeasonEndCrownEarnedAnimation = ShownPlayerHasCrowns;
            SelectTab(ShownPlayerHasCrowns ? E_PlayerProfileTab.Prizes : E_PlayerProfileTab.Stats);
        }
        if (Profile.showTrophyearnedOnPlayerProfileScreen)
            PlayTrophyAnimation();
        else
            UnlockButtons();
    }

    private void OtherPlayerProfileReceived()
    {
        if (!isScreenOpen || IsOwnProfile)
            return;
        ObjectivesRegistry.AnotherPlayerProfileSeen();
        InitData();
        AnimateHeader();
        AnimateStats();
        UnlockButtons();
    }

    /// <summary>Shows the profile data received so far.</summary>
    private void InitData()
    {
        _headerArea.Active = true;
        _bodyArea.Active = true;
        _loader.StopLoader();
        var player = ShownProfile;
        _profileHeader.Show(player, IsOwnProfile);
        _statsPage.Show(player);
        _awardsController.SetDisplayedProfileData(player.dailyChallengeCompletedMonthsData, IsOwnProfile);
        // The animation of a new trophy selects the year itself.
        if (!Profile.showTrophyearnedOnPlayerProfileScreen)
            _awardsController.DisplayYear(_awardsController.DisplayedYear);
        ShowCollection();
        var hasAwards = ShownPlayerHasTrophies || ShownPlayerHasCrowns;
        var hasCollection = player.purchasedTilesets.Count > 0 || player.purchasedAvatars.Count > 0;
        _tabs.Show(true, hasAwards, hasCollection);
        ShowTab(_selectedTab);
    }

    private void ShowCollection() => _collectionController.DisplayCollection(ShownProfile.purchasedTilesets, ShownProfile.purchasedAvatars);

    private void OnTabTapped(int tabIndex) => SelectTab(tabIndex switch
    {
        0 => E_PlayerProfileTab.Stats,
        1 => E_PlayerProfileTab.Awards,
        _ => E_PlayerProfileTab.Collection,
    });

    /// <summary>Shows a page. If it is the one with the statistics, animates them.</summary>
    public void SelectTab(E_PlayerProfileTab tab)
    {
        ShowTab(tab);
        if (_selectedTab == E_PlayerProfileTab.Stats)
            AnimateStats();
    }

    /// <summary>
    /// Shows a page without animating the statistics. If the page with the trophies is requested but the player has none, shows the crowns instead.
    /// </summary>
    private void ShowTab(E_PlayerProfileTab tab)
    {
        var mustShowCrowns = tab == E_PlayerProfileTab.Awards && !ShownPlayerHasTrophies;
        _selectedTab = mustShowCrowns ? E_PlayerProfileTab.Prizes : tab;
        _tabs.SelectedIndex = _selectedTab switch
        {
            E_PlayerProfileTab.Stats => 0,
            E_PlayerProfileTab.Awards or E_PlayerProfileTab.Prizes => 1,
            _ => 2,
        };
        _statsPage.Active = _selectedTab == E_PlayerProfileTab.Stats;
        _awardsController.Object.Active = _selectedTab == E_PlayerProfileTab.Awards;
        _prizesController.Object.Active = _selectedTab == E_PlayerProfileTab.Prizes;
        _collectionController.Object.Active = _selectedTab == E_PlayerProfileTab.Collection;
        UpdateAwardTypeSwitches();
        if (_selectedTab == E_PlayerProfileTab.Prizes)
            _prizesController.DisplayCrowns(ShownProfile);
    }

    private void UpdateAwardTypeSwitches()
    {
        var showsAwards = _selectedTab is E_PlayerProfileTab.Awards or E_PlayerProfileTab.Prizes;
        var otherAwardIcon = _selectedTab == E_PlayerProfileTab.Awards ? Picture.crown_plain : Picture.trophy;
        foreach (var (button, icon) in _awardTypeSwitches)
        {
            button.Active = showsAwards && ShownPlayerHasTrophies && ShownPlayerHasCrowns;
            icon.Show(otherAwardIcon);
        }
    }

    private void SwitchBetweenTrophiesAndCrowns() =>
        SelectTab(_selectedTab == E_PlayerProfileTab.Awards ? E_PlayerProfileTab.Prizes : E_PlayerProfileTab.Awards);

    private void AnimateHeader() => _headerAnimationTask.Run(_profileHeader.C_ShowParts, owner: Object);

    private void AnimateStats() => _statsAnimationTask.Run(C_AnimateStats, owner: Object);

    private IEnumerator<Wait> C_AnimateStats()
    {
        yield return Wait.For(_statsPage.C_AnimateIn(canEdit: IsOwnProfile, CanKick));
        if (IsOwnProfile && Profile.mustOpenEditProfile)
        {
            Profile.mustOpenEditProfile = false;
            yield return Wait.Seconds(0.3f);
            EditButtonClicked();
        }
    }

    private void PlayTrophyAnimation()
    {
        SelectTab(E_PlayerProfileTab.Awards);
        _trophyAnimationTask.Run(C_DailyChallengeTrophyWonAnimation, OverlapMode.Drop, Object);
    }

    private IEnumerator<Wait> C_DailyChallengeTrophyWonAnimation()
    {
        yield return Wait.For(_newTrophyAnimation.C_Play(DailyChallenges.CompletedMonth));
        Profile.showTrophyearnedOnPlayerProfileScreen = false;
        UnlockButtons();
    }

    private void StopTrophyAnimation()
    {
        _newTrophyAnimation.Hide();
        if (!_trophyAnimationTask.IsRunning)
            return;
        // The player has left the screen during the animation. Don't play it again on the next visit.
        _trophyAnimationTask.Kill();
        Profile.showTrophyearnedOnPlayerProfileScreen = false;
    }

    public void EditButtonClicked() => ScreensManager.Instance!.ShowScreen(E_ScreenName.PlayerProfileEdit);

    public void ClubButtonClicked()
    {
        Club.lastClubProfileRequestedId = ShownProfile.clubId;
        if (ShownProfile.clubId == Club.PlayersClubData.clubId)
        {
            Club.InitialOverviewTabIndex = ClubOverviewScreenController.MyClubTab;
            Places.Enter(E_CurrentGameState.clubOverview);
        }
        else
            Places.Enter(E_CurrentGameState.clubProfile);
    }

    public void KickButtonClicked() => PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.kick_user_confirmation);

    private void OnPlayerWasKicked()
    {
        // While another player's profile is loading, the stored profile is still that of the removed member. Don't show it instead.
        if (!isScreenOpen || IsOwnProfile || IsWaitingForProfile)
            return;
        InitData();
        _statsPage.ShowKickButton(CanKick);
    }
}
