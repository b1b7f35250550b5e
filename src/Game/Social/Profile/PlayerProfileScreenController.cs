namespace Morvane.Game;

/// <summary>Shows the player's own profile, or that of another player: see <see cref="PlayerProfileSO.CurrentOtherPlayerProfileID"/>.</summary>
public sealed partial class PlayerProfileScreenController : ScreenBase
{
    private const float LoaderDelay = 0.5f;

    private static readonly string[] TabTexts = ["stats_upper", "awards_upper", "collection_upper"];

    private UIRect _head = null!, _body = null!, _stats = null!, _awards = null!, _prizes = null!, _collection = null!;
    private ProfileHead _player = null!;
    private ProfileStats _numbers = null!;
    private Tabs _tabs = null!;
    private PlayerProfileAwardsController _trophies = null!;
    private PlayerProfilePrizesController _crowns = null!;
    private CollectionController _collected = null!;
    private UIRect[] _leaves = null!;
    private UIElementAnimation _edit = null!, _kick = null!;
    private LoaderController _loader = null!;
    private TaskSlot _appearTop = null!, _appearStats = null!;

    private static bool IsSelf => Profile.openingSelfPlayerProfile;
    private static PlayerProfileData Shown => IsSelf ? Profile.selfPlayerProfileData : Profile.otherPlayerProfileData ?? new PlayerProfileData();

    /// <summary>True if the player leads the club to which the other player belongs. Leaders can remove members.</summary>
    private static bool CanKick => !IsSelf && Club.IsPlayerClanLeader && Club.PlayersClubData.clubId > 0 && Club.PlayersClubData.clubId == Shown.clubId;

    protected override Gradient Ground => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        (_appearTop, _appearStats) = (new TaskSlot(App), new TaskSlot(App));
        _head = page.AddRect("Head").Sized(1242, 930);
        _player = _head.Add(new ProfileHead(EditButtonClicked, ClubButtonClicked));
        _body = page.AddRect("Body").Fill(new Edges(0, 985, 0, 0));
        var sheet = _body.AddTabbedPage(0, [.. TabTexts.Select(static key => Text(key))], tab => SelectTab(tab switch
        {
            0 => E_PlayerProfileTab.Stats,
            1 => E_PlayerProfileTab.Awards,
            _ => E_PlayerProfileTab.Collection,
        }));
        _tabs = sheet.Tabs;
        (_stats, _awards) = (sheet.Rect.AddRect("Stats").Fill(), sheet.Rect.AddRect("Awards").Fill());
        (_prizes, _collection) = (sheet.Rect.AddRect("Prizes").Fill(), sheet.Rect.AddRect("Collection").Fill());
        _numbers = _stats.AddRect("Numbers").With(static board => board.Pivot = new(0.5f, 1)).Fill(new Edges(60, 36, 60, 280)).Add<ProfileStats>();
        _edit = _stats.AddPebble(Look.Jade, Text("edit_upper"), EditButtonClicked, Picture.edit_pencil, 84).Centred(621, 1435, 620, 190)
            .Pin(Side.Bottom).Named("EditButton").AddAnimation(E_ElementAppearAnimationType.popUp);
        _kick = _stats.AddPebble(Look.Stone, Text("kick_upper"), KickButtonClicked, Picture.door_exit, 58).Centred(621, 1435, 460, 146)
            .With(static kick => kick.Label!.Color = Look.Coral.Edge).Pin(Side.Bottom).Named("KickButton").AddAnimation(E_ElementAppearAnimationType.popUp);
        _trophies = _awards.Add<PlayerProfileAwardsController>();
        _crowns = _prizes.Add<PlayerProfilePrizesController>();
        _collected = _collection.Add<CollectionController>();
        _leaves = [AddLeaf(sheet.Rect, Side.Left), AddLeaf(sheet.Rect, Side.Right)];
        BuildTrophy(page);
        _loader = page.AddLoader();
        page.Add(new GivesWay(Arrange));
    }

    /// <summary>Shrinks the upper part of the page if the window isn't tall enough.</summary>
    private void Arrange(float missing)
    {
        var scale = 1 - 0.2f * missing;
        _head.Centred(621, 465 * scale).LocalScale = new(scale);
        _body.Fill(new Edges(0, 985 * scale, 0, 0));
    }

    /// <summary>Adds a button at the left or right edge that switches between trophies and crowns.</summary>
    private UIRect AddLeaf(UIRect sheet, Side side)
    {
        var left = side == Side.Left;
        var leaf = sheet.AddPicture(Picture.slab_violet).At(left ? -60 : 1130, 627, 172, 236).Named($"{side}Arrow");
        leaf.OnTap(SwitchAwards);
        leaf.AddPicture(Picture.crown_plain).Centred(left ? 112 : 60, 74, 88, 80).Named("Sign").With(static sign => sign.KeepAspect = true);
        leaf.AddPicture(left ? Picture.arrow_left_white : Picture.arrow_right_white).Centred(left ? 112 : 60, 166, 62, 62).KeepAspect = true;
        return leaf.Rect;
    }

    protected override void OnEnabled()
    {
        Hear(PlayerProfileSO.onPlayerProfileUpdated, OnOwnProfileChanged);
        Hear(PlayerProfileAPI.onSelfPlayerProfileReceived, OwnPlayerProfileReceived);
        Hear(PlayerProfileAPI.onSelfPlayerProfileTimeOut, OwnPlayerProfileReceived);
        Hear(PlayerProfileAPI.onOtherPlayerProfileReceived, OtherPlayerProfileReceived);
        Hear(APIManager.ClubsAPI.onPlayerWasKicked, OnPlayerWasKicked);
    }

    protected override void OnShown(bool open)
    {
        if (!open)
        {
            Leave();
            return;
        }
        if (!IsSelf)
        {
            SelectTab(E_PlayerProfileTab.Stats);
            HideUntilAnswer();
            APIManager.PlayerProfileAPI.GetOtherPlayerProfile(Profile.CurrentOtherPlayerProfileID);
            return;
        }
        if (Profile.showTrophyearnedOnPlayerProfileScreen || Profile.shouldTriggerSeasonEndCrownEarnedAnimation)
        {
            HideUntilAnswer();
            SelectTab(Profile.showTrophyearnedOnPlayerProfileScreen ? E_PlayerProfileTab.Awards : E_PlayerProfileTab.Prizes);
        }
        else
        {
            // Another screen may have chosen the tab to open. This choice only applies once.
            SelectTab(Profile.SelectedTab);
            Profile.SelectedTab = E_PlayerProfileTab.Stats;
            Profile.FillOwnProfile();
            InitData();
            AppearTop();
        }
        APIManager.PlayerProfileAPI.GetOwnProfile();
    }

    private void Leave()
    {
        _appearTop.Kill();
        _appearStats.Kill();
        _loader.StopLoader();
        StopTrophy();
        _trophies.CurrentDisplayedYear = LocalTime.Now.Year;
        _edit.SetToHiddenState();
        _kick.SetToHiddenState();
    }

    private void HideUntilAnswer()
    {
        _head.Active = _body.Active = false;
        _loader.StartLoader(LoaderDelay);
        TakeButtons();
    }

    private void OnOwnProfileChanged()
    {
        if (isScreenOpen && IsSelf)
            _player.Show(Shown, isSelf: true);
    }

    private void OwnPlayerProfileReceived()
    {
        if (!isScreenOpen || !IsSelf)
            return;
        var wasHidden = !_head.Active;
        InitData();
        if (wasHidden)
            AppearTop();
        if (Profile.shouldTriggerSeasonEndCrownEarnedAnimation)
        {
            // If the profile couldn't be loaded, the new crown may be missing. Then leave out its animation.
            Profile.shouldTriggerSeasonEndCrownEarnedAnimation = HasCrowns;
            SelectTab(HasCrowns ? E_PlayerProfileTab.Prizes : E_PlayerProfileTab.Stats);
        }
        if (Profile.showTrophyearnedOnPlayerProfileScreen)
            ShowTrophy();
        else
            GiveButtonsBack();
    }

    private void OtherPlayerProfileReceived()
    {
        if (!isScreenOpen || IsSelf)
            return;
        ObjectivesRegister.AnotherPlayerProfileSeen();
        InitData();
        AppearTop();
        GiveButtonsBack();
    }

    /// <summary>Shows the player's data, as far as it is known.</summary>
    private void InitData()
    {
        _head.Active = _body.Active = true;
        _loader.StopLoader();
        var player = Shown;
        _player.Show(player, IsSelf);
        _numbers.Show(player);
        _trophies.SetDisplayedProfileData(player.dailyChallengeCompletedMonthsData, IsSelf);
        if (!Profile.showTrophyearnedOnPlayerProfileScreen)
            _trophies.DisplayYear(_trophies.CurrentDisplayedYear);
        _collected.DisplayCollection(player.purchasedTilesets, player.purchasedAvatars);
        _tabs.Show(true, HasTrophies || HasCrowns, player.purchasedTilesets.Count + player.purchasedAvatars.Count > 0);
        SelectTab(_tab);
    }

    private static bool HasTrophies => Shown.trophiesWon > 0;
    private static bool HasCrowns => Shown.earnedGoldenTileTournamentCrowns.Count > 0;

    private E_PlayerProfileTab _tab;

    public void SelectTab(E_PlayerProfileTab tab)
    {
        _tab = tab == E_PlayerProfileTab.Awards && !HasTrophies ? E_PlayerProfileTab.Prizes : tab;
        var ofAwards = _tab is E_PlayerProfileTab.Awards or E_PlayerProfileTab.Prizes;
        _tabs.Chosen = ofAwards ? 1 : _tab == E_PlayerProfileTab.Collection ? 2 : 0;
        (_stats.Active, _awards.Active) = (_tab == E_PlayerProfileTab.Stats, _tab == E_PlayerProfileTab.Awards);
        (_prizes.Active, _collection.Active) = (_tab == E_PlayerProfileTab.Prizes, _tab == E_PlayerProfileTab.Collection);
        foreach (var leaf in _leaves)
        {
            leaf.Active = ofAwards && HasTrophies && HasCrowns;
            ((UIRect)leaf.Find("Sign")!).Get<Image>()!.Show(_tab == E_PlayerProfileTab.Awards ? Picture.crown_plain : Picture.trophy);
        }
        if (_tab == E_PlayerProfileTab.Prizes)
            _crowns.DisplayCrowns(Shown);
        if (_tab == E_PlayerProfileTab.Stats)
            _appearStats.Run(C_AppearStats, bound: Object);
    }

    private void SwitchAwards() => SelectTab(_tab == E_PlayerProfileTab.Awards ? E_PlayerProfileTab.Prizes : E_PlayerProfileTab.Awards);

    private void AppearTop() => _appearTop.Run(() => _player.C_Appear(true), bound: Object);

    private IEnumerator<Wait> C_AppearStats()
    {
        _edit.Show(IsSelf);
        _kick.Show(CanKick);
        yield return Wait.For(_numbers.C_Appear());
        if (!IsSelf || !Profile.mustOpenEditProfile)
            yield break;
        Profile.mustOpenEditProfile = false;
        yield return Wait.Seconds(0.3f);
        EditButtonClicked();
    }

    public void EditButtonClicked() => ScreensManager.Instance!.ShowScreen(E_ScreenName.PlayerProfileEdit);

    public void ClubButtonClicked()
    {
        Club.lastClubProfileRequestedId = Shown.clubId;
        if (Shown.clubId != Club.PlayersClubData.clubId)
        {
            Places.Enter(E_CurrentGameState.clubProfile);
            return;
        }
        Club.OpenedOverviewTab = 1;
        Places.Enter(E_CurrentGameState.clubOverview);
    }

    public void KickButtonClicked() => PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.kick_user_confirmation);

    private void OnPlayerWasKicked()
    {
        if (Profile.otherPlayerProfileData is { } other)
            other.clubId = -1;
        if (isScreenOpen && !IsSelf)
            InitData();
    }
}
