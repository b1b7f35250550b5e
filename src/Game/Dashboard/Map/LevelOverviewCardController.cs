using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Card of a level in the level list of a subchapter, with a preview of the board. Levels that the player hasn't reached are locked.
/// </summary>
public sealed class LevelOverviewCardController : Behaviour
{
    private const int StarsPerLevel = 3;

    /// <summary>Filled stars in front of the empty ones. Only the stars that the player has won are visible.</summary>
    private readonly List<UIRect> _starFillList = [];
    private Image _cardImage = null!, _lockImageObject = null!, _loadingIcon = null!;
    private UIRect _emptyStars = null!, _fullStars = null!, _levelPreviewRT = null!;
    private Label _levelLabel = null!;
    private LevelBoardPreview _preview = null!;
    private LevelStatus? _cachedLevelStatusData;

    protected override void OnCreated()
    {
        _cardImage = Rect.AddPicture(Picture.level_card).Fill();
        _levelLabel = _cardImage.AddLabel("", Theme.StyleHeading).AutoFit(36, 60).At(40, 10, 480, 80);
        var hollow = _cardImage.AddBox(Theme.Ink.WithAlpha(0.13f), 36).At(26, 94, 508, 706);
        _lockImageObject = hollow.AddPicture(Picture.padlock).Centred(254, 340, 190, 190);

        _levelPreviewRT = _cardImage.AddBox(Color.FromHex("#D8BD92"), 36).At(26, 94, 508, 742).Rect;
        _levelPreviewRT.AddBox(Color.White, 34).Fill(new Edges(0, 5, 0, 0))
            .With(field => field.Gradient = new Gradient(Color.FromHex("#BFDFD2"), Color.FromHex("#DDEBCF")));
        _preview = _levelPreviewRT.AddRect("Preview").Sized(508, 508).Centred().Add<LevelBoardPreview>();
        _loadingIcon = _levelPreviewRT.AddPicture(Picture.spinner).Sized(110, 110).Centred();
        _loadingIcon.Object.Add<LoadingIconRotation>();

        _emptyStars = AddStars(Picture.star_empty);
        _fullStars = AddStars(Picture.star_full);
        _starFillList.AddRange(_fullStars.Children.Cast<UIRect>());
        _cardImage.MakeButton(LevelButton);

        UIRect AddStars(Picture star)
        {
            var stars = _cardImage.Rect.AddRect("Stars").At(0, 670, 560, 132);
            for (var i = 0; i < StarsPerLevel; i++)
                stars.AddPicture(star).Centred(280 + (i - 1) * 146, 66, 132, 132);
            return stars;
        }
    }

    /// <summary>Shows a level on this card. Null hides the card.</summary>
    public void SetData(LevelStatus? level)
    {
        _cachedLevelStatusData = level;
        Object.Active = level is not null;
        if (level is null)
            return;
        _levelLabel.Text = Text("level_value_upper", ("level_value", Notation.SpacedNumber(level.levelIndex)));
        _levelLabel.Color = level.isLocked ? Color.FromHex("#6B5788") : Theme.Ink;
        var showsStars = !level.isLocked && Settings.scoreSystem == E_ScoreSystem.StarsAndTime;
        _cardImage.Show(level.isLocked ? Picture.level_card_locked : Picture.level_card).ReceivesInput = !level.isLocked;
        _lockImageObject.Object.Parent!.Active = level.isLocked;
        _levelPreviewRT.Active = !level.isLocked;
        _levelPreviewRT.Sized(0, showsStars ? 560 : 706);
        _fullStars.Active = showsStars;
        _emptyStars.Active = !level.isLocked && LevelLoader.AwardsStars(level.levelIndex);
        for (var i = 0; i < StarsPerLevel; i++)
            _starFillList[i].Active = i < level.numberOfStars;
        _loadingIcon.Object.Active = !level.isLocked;
        _preview.GeneratePreview(level.isLocked ? LevelBoardPreview.None : level.levelIndex, () => _loadingIcon.Object.Active = false);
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
            packs.CheckIfLevelCanBeLoaded(level, () =>
            {
                Log.Breadcrumb($"Content packs confirm level {level} of chapter {chapter} as loaded");
                Gameplay.selectedLevelType = E_LevelType.Regular;
                packs.CheckSelectedTilesetExistsandDownloadIfNot(() => EnterLevel(level));
            });
            return;
        }
        Log.Breadcrumb($"Chapter {chapter} of level {level} is not downloaded");
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.download_dlc_chapter, () =>
        {
            Log.Breadcrumb($"Downloading chapter {chapter} of level {level}");
            _loadingIcon.Object.Active = true;
            // During the download, the list may have reused this card for another level, so refresh the card with its current data.
            packs.DownloadChapter(chapter, completed: _ => SetData(_cachedLevelStatusData));
        });
    }

    private static void EnterLevel(int level)
    {
        var ads = AdsMediatorManager.Instance;
        var screens = ScreensManager.Instance!;
        var adIsReady = ads.IsInterstitialAdAvailable;
        TransitionLock.Acquire();
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        if (adIsReady)
        {
            ads.ShowInterstitialAd(() => StartLevel(level), "Level Start on Levels Overview");
            return;
        }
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
        BackgroundsController.Instance?.SetChapterBackground(Progress.CurrentlyPlayingLevelChapter, Progress.CurrentlyPlayingLevelSubchapter,
            E_BackgroundAnimation.Fade);
        GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame);
    }
}
