namespace Morvane.Game;

/// <summary>Card of a subchapter on the map. Shows the subchapter's landscape, or a padlock if the player hasn't reached it.</summary>
public sealed class SubchapterOverviewCardController : Behaviour
{
    private static readonly Color ShadowColor = Color.FromHex("#5F4A7C");

    /// <summary>Frame with the landscape. Hidden while <see cref="_lockIconObject"/> is shown.</summary>
    private Image _cardFrame = null!;
    private Image _subchapterBackgroundImage = null!;
    private UIRect _lockIconObject = null!;
    private SubchapterStatus? _cachedSubchapterData;
    private ChapterStatus? _cachedChapterStatus;

    protected override void OnCreated()
    {
        AddLock();
        AddCard();
    }

    private void AddLock()
    {
        _lockIconObject = Rect.AddRect("Lock").Fill();
        var hollow = _lockIconObject.AddBox(Color.White.WithAlpha(0.34f), 34).At(0, 0, 202, 400);
        hollow.BorderWidth = 5;
        hollow.BorderColor = ShadowColor.WithAlpha(0.12f);
        _lockIconObject.AddPicture(Picture.padlock).Centred(101, 198, 110, 110);
    }

    private void AddCard()
    {
        _cardFrame = Rect.AddBox(Color.White, 34).Fill();
        _cardFrame.Shadow = new Shadow(ShadowColor.WithAlpha(0.42f), new(0, -9));
        var window = _cardFrame.Rect.AddRect("Window").Fill(8);
        window.Add(new Mask { CornerRadius = 27 });
        _subchapterBackgroundImage = window.AddImage(null).Centred(93, 190, 186, 403);
        _subchapterBackgroundImage.HidesWithoutSprite = true;
        _cardFrame.MakeButton(SubchapterButton);
    }

    /// <param name="subchapter">Null if the player hasn't reached the subchapter. The card then shows a padlock.</param>
    public void SetData(SubchapterStatus? subchapter, ChapterStatus? chapter)
    {
        _cachedSubchapterData = subchapter;
        _cachedChapterStatus = chapter;
        EnableSubchapter(true);
        _cardFrame.Object.Active = subchapter is not null;
        _lockIconObject.Active = subchapter is null;
        if (subchapter is null || chapter is null)
            return;
        _cardFrame.Named($"Subchapter {chapter.chapterIndex}_{subchapter.subchapterIndex}");
        ContentPacksManager.ShowThumbnailWhenLoaded(chapter.chapterIndex, subchapter.subchapterIndex, _subchapterBackgroundImage);
    }

    public void EnableSubchapter(bool enable) => Object.Active = enable;

    /// <summary>Opens the level list of the subchapter.</summary>
    public void SubchapterButton()
    {
        if (_cachedSubchapterData is not { } subchapter || _cachedChapterStatus is not { } chapter)
            return;
        SubchapterOverview.SetSelectedData(chapter, subchapter);
        // Set the background before the page opens, because the page adapts its text colour to the background.
        BackgroundsController.Instance?.SetChapterBackground(chapter.chapterIndex, subchapter.subchapterIndex, E_BackgroundAnimation.Instant);
        Places.Enter(E_CurrentGameState.subchapter_overview);
    }
}
