namespace Morvane.Game;

/// <summary>Shows the player's own profile, or that of another player: see <see cref="PlayerProfileSO.CurrentOtherPlayerProfileID"/>.</summary>
public sealed partial class PlayerProfileScreenController : ScreenBase
{
    private const float LoaderDelaySeconds = 0.5f;

    private static readonly string[] TabTexts = ["stats_upper", "awards_upper", "collection_upper"];

    private UIRect _headerArea = null!, _bodyArea = null!, _statsPage = null!, _awardsPage = null!, _prizesPage = null!, _collectionPage = null!;
    private ProfileHeader _profileHeader = null!;
    private ProfileStats _profileStats = null!;
    private Tabs _tabs = null!;
    private PlayerProfileAwardsController _awardsController = null!;
    private PlayerProfilePrizesController _prizesController = null!;
    private CollectionController _collectionController = null!;
    private UIRect[] _awardTypeSwitchButtons = null!;
    private UIElementAnimation _editButtonAnimation = null!, _kickButtonAnimation = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;
    private TaskSlot _headerAnimationTask = null!, _statsAnimationTask = null!;

    private static bool IsOwnProfile => Profile.openingSelfPlayerProfile;
    private static PlayerProfileData ShownProfile => IsOwnProfile ? Profile.selfPlayerProfileData : Profile.otherPlayerProfileData ?? new PlayerProfileData();

    /// <summary>Whether the player leads the other player's club, and so can remove them from it.</summary>
    private static bool CanKick =>
        !IsOwnProfile && Club.IsPlayerClanLeader && Club.PlayersClubData.clubId > 0 && Club.PlayersClubData.clubId == ShownProfile.clubId;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _headerAnimationTask = new TaskSlot(App);
        _statsAnimationTask = new TaskSlot(App);
        _headerArea = page.AddRect("Head").Sized(1242, 930);
        _profileHeader = _headerArea.Add(new ProfileHeader(EditButtonClicked, ClubButtonClicked));
        _bodyArea = page.AddRect("Body").Fill(new Edges(0, 985, 0, 0));
        var sheet = _bodyArea.AddTabbedPage(0, [.. TabTexts.Select(static key => Text(key))], tab => SelectTab(tab switch
        {
            0 => E_PlayerProfileTab.Stats,
            1 => E_PlayerProfileTab.Awards,
            _ => E_PlayerProfileTab.Collection,
        }));
        _tabs = sheet.Tabs;
        (_statsPage, _awardsPage) = (sheet.Rect.AddRect("Stats").Fill(), sheet.Rect.AddRect("Awards").Fill());
        (_prizesPage, _collectionPage) = (sheet.Rect.AddRect("Prizes").Fill(), sheet.Rect.AddRect("Collection").Fill());
        _profileStats = _statsPage.AddRect("Numbers").With(static board => board.Pivot = new(0.5f, 1)).Fill(new Edges(60, 36, 60, 280)).Add<ProfileStats>();
        _editButtonAnimation = _statsPage.AddButton(Theme.Jade, Text("edit_upper"), EditButtonClicked, Picture.edit_pencil, 84).Centred(621, 1435, 620, 190)
            .Pin(Side.Bottom).Named("EditButton").AddAnimation(E_ElementAppearAnimationType.popUp);
        _kickButtonAnimation = _statsPage.AddButton(Theme.Stone, Text("kick_upper"), KickButtonClicked, Picture.door_exit, 58).Centred(621, 1435, 460, 146)
            .With(static kick => kick.Label!.Color = Theme.Coral.EdgeColor)
            .Pin(Side.Bottom).Named("KickButton").AddAnimation(E_ElementAppearAnimationType.popUp);
        _awardsController = _awardsPage.Add<PlayerProfileAwardsController>();
        _prizesController = _prizesPage.Add<PlayerProfilePrizesController>();
        _collectionController = _collectionPage.Add<CollectionController>();
        _awardTypeSwitchButtons = [AddAwardTypeSwitchButton(sheet.Rect, Side.Left), AddAwardTypeSwitchButton(sheet.Rect, Side.Right)];
        BuildTrophyAnimation(page);
        _loader = page.AddLoader();
        page.Add(new ShortWindowLayout(FitToWindow));
    }

    /// <summary>Shrinks the upper part of the page if the window isn't tall enough.</summary>
    /// <param name="compactness">0 if the window is tall enough, 1 if it has the minimum height.</param>
    private void FitToWindow(float compactness)
    {
        var scale = 1 - 0.2f * compactness;
        _headerArea.Centred(621, 465 * scale).LocalScale = new(scale);
        _bodyArea.Fill(new Edges(0, 985 * scale, 0, 0));
    }

    /// <summary>Adds a button at the left or right edge that switches between trophies and crowns.</summary>
    private UIRect AddAwardTypeSwitchButton(UIRect sheet, Side side)
    {
        var left = side == Side.Left;
        var awardSwitchButton = sheet.AddPicture(Picture.slab_violet).At(left ? -60 : 1130, 627, 172, 236).Named($"{side}Arrow");
        awardSwitchButton.MakeButton(SwitchBetweenTrophiesAndCrowns);
        awardSwitchButton.AddPicture(Picture.crown_plain).Centred(left ? 112 : 60, 74, 88, 80).Named("Sign").With(static sign => sign.KeepsAspectRatio = true);
        awardSwitchButton.AddPicture(left ? Picture.arrow_left_white : Picture.arrow_right_white).Centred(left ? 112 : 60, 166, 62, 62).KeepsAspectRatio = true;
        return awardSwitchButton.Rect;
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
        {
            ResetScreen();
            return;
        }
        if (!IsOwnProfile)
        {
            SelectTab(E_PlayerProfileTab.Stats);
            HideUntilResponse();
            APIManager.PlayerProfileAPI.GetOtherPlayerProfile(Profile.CurrentOtherPlayerProfileID);
            return;
        }
        if (Profile.showTrophyearnedOnPlayerProfileScreen || Profile.shouldTriggerSeasonEndCrownEarnedAnimation)
        {
            HideUntilResponse();
            SelectTab(Profile.showTrophyearnedOnPlayerProfileScreen ? E_PlayerProfileTab.Awards : E_PlayerProfileTab.Prizes);
        }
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

    private void ResetScreen()
    {
        _headerAnimationTask.Kill();
        _statsAnimationTask.Kill();
        _loader.StopLoader();
        StopTrophyAnimation();
        _awardsController.DisplayedYear = LocalTime.Now.Year;
        _editButtonAnimation.SetToHiddenState();
        _kickButtonAnimation.SetToHiddenState();
    }

    private void HideUntilResponse()
    {
        _headerArea.Active = _bodyArea.Active = false;
        _loader.StartLoader(LoaderDelaySeconds);
        LockButtons();
    }

    private void OnOwnProfileChanged()
    {
        if (isScreenOpen && IsOwnProfile)
            _profileHeader.Show(ShownProfile, isSelf: true);
    }

    private void OwnPlayerProfileReceived()
    {
        if (!isScreenOpen || !IsOwnProfile)
            return;
        var wasHidden = !_headerArea.Active;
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
        UnlockButtons();
    }

    /// <summary>Shows the profile data received so far.</summary>
    private void InitData()
    {
        _headerArea.Active = _bodyArea.Active = true;
        _loader.StopLoader();
        var player = ShownProfile;
        _profileHeader.Show(player, IsOwnProfile);
        _profileStats.Show(player);
        _awardsController.SetDisplayedProfileData(player.dailyChallengeCompletedMonthsData, IsOwnProfile);
        if (!Profile.showTrophyearnedOnPlayerProfileScreen)
            _awardsController.DisplayYear(_awardsController.DisplayedYear);
        _collectionController.DisplayCollection(player.purchasedTilesets, player.purchasedAvatars);
        _tabs.Show(true, ShownPlayerHasTrophies || ShownPlayerHasCrowns, player.purchasedTilesets.Count + player.purchasedAvatars.Count > 0);
        SelectTab(_selectedTab);
    }

    private static bool ShownPlayerHasTrophies => ShownProfile.trophiesWon > 0;
    private static bool ShownPlayerHasCrowns => ShownProfile.earnedGoldenTileTournamentCrowns.Count > 0;

    private E_PlayerProfileTab _selectedTab;

    public void SelectTab(E_PlayerProfileTab tab)
    {
        _selectedTab = tab == E_PlayerProfileTab.Awards && !ShownPlayerHasTrophies ? E_PlayerProfileTab.Prizes : tab;
        var showsAwards = _selectedTab is E_PlayerProfileTab.Awards or E_PlayerProfileTab.Prizes;
        _tabs.SelectedIndex = showsAwards ? 1 : _selectedTab == E_PlayerProfileTab.Collection ? 2 : 0;
        _statsPage.Active = _selectedTab == E_PlayerProfileTab.Stats;
        _awardsPage.Active = _selectedTab == E_PlayerProfileTab.Awards;
        _prizesPage.Active = _selectedTab == E_PlayerProfileTab.Prizes;
        _collectionPage.Active = _selectedTab == E_PlayerProfileTab.Collection;
        foreach (var awardSwitchButton in _awardTypeSwitchButtons)
        {
            awardSwitchButton.Active = showsAwards && ShownPlayerHasTrophies && ShownPlayerHasCrowns;
            ((UIRect)awardSwitchButton.Find("Sign")!).GetBehaviour<Image>()!
                .Show(_selectedTab == E_PlayerProfileTab.Awards ? Picture.crown_plain : Picture.trophy);
        }
        if (_selectedTab == E_PlayerProfileTab.Prizes)
            _prizesController.DisplayCrowns(ShownProfile);
        if (_selectedTab == E_PlayerProfileTab.Stats)
            _statsAnimationTask.Run(C_AnimateStats, owner: Object);
    }

    private void SwitchBetweenTrophiesAndCrowns() =>
        SelectTab(_selectedTab == E_PlayerProfileTab.Awards ? E_PlayerProfileTab.Prizes : E_PlayerProfileTab.Awards);

    private void AnimateHeader() => _headerAnimationTask.Run(_profileHeader.C_ShowParts, owner: Object);

    private IEnumerator<Wait> C_AnimateStats()
    {
        _editButtonAnimation.Show(IsOwnProfile);
        _kickButtonAnimation.Show(CanKick);
        yield return Wait.For(_profileStats.C_AnimateIn());
        if (!IsOwnProfile || !Profile.mustOpenEditProfile)
            yield break;
        Profile.mustOpenEditProfile = false;
        yield return Wait.Seconds(0.3f);
        EditButtonClicked();
    }

    public void EditButtonClicked() => ScreensManager.Instance!.ShowScreen(E_ScreenName.PlayerProfileEdit);

    public void ClubButtonClicked()
    {
        Club.lastClubProfileRequestedId = ShownProfile.clubId;
        if (ShownProfile.clubId != Club.PlayersClubData.clubId)
        {
            Places.Enter(E_CurrentGameState.clubProfile);
            return;
        }
        Club.InitialOverviewTabIndex = 1;
        Places.Enter(E_CurrentGameState.clubOverview);
    }

    public void KickButtonClicked() => PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.kick_user_confirmation);

    private void OnPlayerWasKicked()
    {
        if (Profile.otherPlayerProfileData is { } other)
            other.clubId = -1;
        if (isScreenOpen && !IsOwnProfile)
            InitData();
    }
}
