using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Card of a level in the level list of a subchapter, with a preview of the board. Levels that the player hasn't reached are locked.
/// </summary>
public sealed class LevelOverviewCardController : Behaviour
{
    private const int StarsPerLevel = 3;

    private Image _cardImage = null!;
    private Label _levelLabel = null!;

    /// <summary>Padlock of a locked level. Its parent is a hollow that replaces <see cref="_levelPreviewRT"/>.</summary>
    private Image _lockImageObject = null!;

    /// <summary>Field with the preview of the board.</summary>
    private UIRect _levelPreviewRT = null!;
    private LevelBoardPreview _preview = null!;
    private Image _loadingIcon = null!;

    private UIRect _emptyStars = null!, _fullStars = null!;

    /// <summary>Filled stars in front of the empty ones. Only the stars that the player has won are visible.</summary>
    private readonly List<UIRect> _starFillList = [];

    private LevelStatus? _cachedLevelStatusData;

    protected override void OnCreated()
    {
        _cardImage = Rect.AddPicture(Picture.level_card).Fill();
        _levelLabel = _cardImage.AddLabel("", Theme.StyleHeading).AutoFit(36, 60).At(40, 10, 480, 80);
        var hollow = _cardImage.AddBox(Theme.Ink.WithAlpha(0.13f), 36).At(26, 94, 508, 706);
        _lockImageObject = hollow.AddPicture(Picture.padlock).Centred(254, 340, 190, 190);
        AddPreview();
        _emptyStars = AddStars(Picture.star_empty);
        _fullStars = AddStars(Picture.star_full);
        _starFillList.AddRange(_fullStars.Children.Cast<UIRect>());
        _cardImage.MakeButton(LevelButton);
    }

    private void AddPreview()
    {
        _levelPreviewRT = _cardImage.AddBox(Color.FromHex("#D8BD92"), 36).At(26, 94, 508, 742).Rect;
        var field = _levelPreviewRT.AddBox(Color.White, 34).Fill(new Edges(0, 5, 0, 0));
        field.Gradient = new Gradient(Color.FromHex("#BFDFD2"), Color.FromHex("#DDEBCF"));
        _preview = _levelPreviewRT.AddRect("Preview").Sized(508, 508).Centred().Add<LevelBoardPreview>();
        _loadingIcon = _levelPreviewRT.AddPicture(Picture.spinner).Sized(110, 110).Centred();
        _loadingIcon.Object.Add<LoadingIconRotation>();
    }

    private UIRect AddStars(Picture star)
    {
        var stars = _cardImage.Rect.AddRect("Stars").At(0, 670, 560, 132);
        for (var i = 0; i < StarsPerLevel; i++)
            stars.AddPicture(star).Centred(280 + (i - 1) * 146, 66, 132, 132);
        return stars;
    }

    /// <summary>Shows a level on this card. Null hides the card.</summary>
    public void SetData(LevelStatus? level)
    {
        _cachedLevelStatusData = level;
        Object.Active = level is not null;
        if (level is null)
            return;
        var isUnlocked = !level.isLocked;
        _cardImage.Show(isUnlocked ? Picture.level_card : Picture.level_card_locked);
        _cardImage.ReceivesInput = isUnlocked;
        _levelLabel.Text = Text("level_value_upper", ("level_value", Notation.SpacedNumber(level.levelIndex)));
        _levelLabel.Color = isUnlocked ? Theme.Ink : Color.FromHex("#6B5788");
        _lockImageObject.Object.Parent!.Active = level.isLocked;

        var showsStars = isUnlocked && Settings.scoreSystem == E_ScoreSystem.StarsAndTime;
        _fullStars.Active = showsStars;
        _emptyStars.Active = isUnlocked && LevelLoader.AwardsStars(level.levelIndex);
        for (var i = 0; i < StarsPerLevel; i++)
            _starFillList[i].Active = i < level.numberOfStars;

        _levelPreviewRT.Active = isUnlocked;
        _levelPreviewRT.Sized(0, showsStars ? 560 : 706);
        _loadingIcon.Object.Active = isUnlocked;
        _preview.GeneratePreview(isUnlocked ? level.levelIndex : LevelBoardPreview.None, completed: () => _loadingIcon.Object.Active = false);
    }

    /// <summary>Starts the level. If its chapter isn't installed, offers to download the chapter instead.</summary>
    public void LevelButton()
    {
        if (_cachedLevelStatusData is not { isLocked: false, levelIndex: var level })
            return;
        var packs = ContentPacksManager.Instance;
        var chapter = PlayerProgressSO.RealChapterFromLevel(level);
        if (packs.IsChapterDownloaded(chapter))
        {
            Log.Breadcrumb($"Chapter {chapter} is downloaded, loading level {level}");
            packs.CheckIfLevelCanBeLoaded(level, OnLoadable);
        }
        else
        {
            Log.Breadcrumb($"Chapter {chapter} of level {level} is not downloaded");
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.download_dlc_chapter, DownloadChapter);
        }

        void OnLoadable()
        {
            Log.Breadcrumb($"Content packs confirm level {level} of chapter {chapter} as loaded");
            Gameplay.selectedLevelType = E_LevelType.Regular;
            packs.CheckSelectedTilesetExistsandDownloadIfNot(() => EnterLevel(level));
        }

        void DownloadChapter()
        {
            Log.Breadcrumb($"Downloading chapter {chapter} of level {level}");
            _loadingIcon.Object.Active = true;
            // During the download, the list may have reused this card for another level, so refresh the card with its current data.
            packs.DownloadChapter(chapter, completed: _ => SetData(_cachedLevelStatusData));
        }
    }

    /// <summary>Starts a level after an ad or, if none is available, after a second with a loading animation.</summary>
    private static void EnterLevel(int level)
    {
        TransitionLock.Acquire();
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        var ads = AdsMediatorManager.Instance;
        if (ads.IsInterstitialAdAvailable)
        {
            ads.ShowInterstitialAd(() => StartLevel(level), "Level Start on Levels Overview");
            return;
        }
        var screens = ScreensManager.Instance!;
        screens.ShowLoadingOverlay(true);
        MorvaneGame.App.Tasks.RunDelayed(1, () =>
        {
            screens.ShowLoadingOverlay(false);
            StartLevel(level);
        }, screens.Object);
    }

    private static void StartLevel(int level)
    {
        Progress.CurrentlyPlayingLevel = level;
        BackgroundsController.Instance?.SetChapterBackground(
            Progress.CurrentlyPlayingLevelChapter, Progress.CurrentlyPlayingLevelSubchapter, E_BackgroundAnimation.Fade);
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
    }
}
