namespace Morvane.Game;

/// <summary>Last cell of the map, which opens the list of master levels.</summary>
public sealed class MasterLevelsCellView : ListCell
{
    private Image _card = null!;
    private Image _background = null!;
    private Image _lockedIcon = null!, _unlockedIcon = null!;

    protected override void OnCreated()
    {
        _card = Rect.AddPicture(Picture.map_card_master).At(40, 18, 1162, 493);
        _card.Object.Add(new PopInAnimation("ChapterBoxJump"));
        var face = _card.Rect.AddRect("Face").At(10, 10, 1142, 459);
        face.Add(new Mask { CornerRadius = 43 });
        _background = face.AddPicture(Picture.master_levels);
        _lockedIcon = _card.AddPicture(Picture.padlock).Centred(581, 146, 150, 150);
        _unlockedIcon = _card.AddPicture(Picture.tile_silhouette).Centred(581, 140, 176, 194);
        _unlockedIcon.AddPicture(Picture.lotus).Centred(88, 86, 132, 132);
        AddTexts();
        _card.MakeButton(LoadMasterLevels);
    }

    private void AddTexts()
    {
        var title = _card.AddLabel(Text("master_levels_upper"), Theme.StyleTitle).AutoFit(50, 96).At(191, 240, 780, 116);
        title.Color = Theme.Paper;
        title.Shadow = new Shadow(Color.FromHex("#2E1E40").WithAlpha(0.5f), new(0, -5));
        var levelRange = _card.AddLabel(ChapterCellview.MasterLevelRangeText, Theme.StyleText).Centred(581, 384);
        levelRange.FontSize = 48;
        levelRange.Color = Color.FromHex("#E7DCF6");
    }

    public void SetMode(bool isUnlocked)
    {
        _card.Show(isUnlocked ? Picture.map_card_master : Picture.map_card_master_locked).ReceivesInput = isUnlocked;
        _lockedIcon.Object.Active = !isUnlocked;
        _unlockedIcon.Object.Active = isUnlocked;
        _background.Color = isUnlocked ? Color.White : Color.FromHex("#8A7AA0");
    }

    /// <summary>Opens the list of master levels, if the player has reached them.</summary>
    public void LoadMasterLevels()
    {
        if (Progress.chaptersStatus.Find(status => status.chapterIndex > DataManager.MAX_GAME_CHAPTERS) is not { } chapter)
            return;
        SubchapterOverview.SetSelectedData(chapter, chapter.subchapters[0]);
        BackgroundsController.Instance?.SetMasterDailyBackground();
        Places.Enter(E_CurrentGameState.subchapter_overview);
    }
}
