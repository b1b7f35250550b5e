using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Lists all tilesets. Players can select those that they own, and buy the others for zen silver.</summary>
public sealed class EditTilesetScreen : ScreenBase
{
    private readonly List<TilesetCellview> _cards = [];
    private ScrollView _scrollView = null!;
    private LoaderController _loadingAnimation = null!;
    private TaskSlot _loadingTask = null!;

    /// <summary>Scroll position at the last purchase. Restored when the list is loaded again, and then reset to 0.</summary>
    private double _savedScrollPosition;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _loadingTask = new TaskSlot(App);
        _scrollView = page.AddScroll().Fill(new Edges(0, 150, 0, 0));
        _scrollView.FadeLength = 60;
        _scrollView.Content.AddRibbon(Text("tilesets_upper")).Centred(621, 92);
        _loadingAnimation = page.AddLoader().Centred(621, 1200);
    }

    protected override void OnEnabled()
    {
        Listen(ZenEventAPI.InGamePurchaseSucceded, TriggerAnimation);
        Listen(ZenEventAPI.InGamePurchaseRefused, static () => PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.cant_purchase_tileset));
    }

    /// <summary>
    /// Opens or closes the screen. Also called with true when a window above the open screen is closed, such as the one that presents a new tileset. The
    /// list is then loaded again.
    /// </summary>
    public override void ShowScreen(bool open)
    {
        base.ShowScreen(open);
        if (open)
        {
            _scrollView.Object.Active = false;
            _loadingTask.Run(C_LoadAndShowList, owner: Object);
        }
        else
            _loadingTask.Kill();
    }

    /// <summary>Shows the list after all previews have been loaded or have failed to load.</summary>
    private IEnumerator<Wait> C_LoadAndShowList()
    {
        _loadingAnimation.StartLoader(0.3f);
        var pendingPreviews = 0;
        foreach (var tileset in Enum.GetValues<E_TilesetName>())
        {
            pendingPreviews++;
            Tilesets.GetTilesetPreview(tileset, onLoaded: _ => pendingPreviews--, onUnavailable: () => pendingPreviews--);
        }
        yield return Wait.Until(() => pendingPreviews == 0);
        _loadingAnimation.StopLoader();

        _scrollView.Object.Active = true;
        UpdateCards();
        _scrollView.Progress = _savedScrollPosition;
        _savedScrollPosition = 0;
        if (Tilesets.AnimateCellViews)
            AnimateCards();
        Tilesets.AnimateCellViews = false;
    }

    /// <summary>Shows the current state of all tilesets. Adds cards for those that have none yet.</summary>
    private void UpdateCards()
    {
        const float headerHeight = 197, cardDistance = 478;
        var tilesets = Tilesets.Tilesets;
        while (_cards.Count < tilesets.Count)
        {
            var card = _scrollView.Content.AddRect("Card").At(40, headerHeight + cardDistance * _cards.Count + 8, 1162, 446);
            _cards.Add(card.Add(new TilesetCellview(selectionChanged: UpdateCards)));
        }
        _scrollView.Content.Height = headerHeight + cardDistance * _cards.Count + 40;
        foreach (var (card, tileset) in _cards.Zip(tilesets))
            card.SetData(tileset);
    }

    private void AnimateCards()
    {
        foreach (var card in _cards)
            card.Object.ScaleTo(1, 0.6f).From(0).SetEase(Ease.OutBack).SetDelay(0.1f);
    }

    /// <summary>Presents the new tileset after the server has confirmed the purchase.</summary>
    private void TriggerAnimation()
    {
        if (!isScreenOpen)
            return;
        _savedScrollPosition = _scrollView.Progress;
        ScreensManager.Instance?.ShowScreen(E_ScreenName.NewTilesetPurchased);
        UpdateCards();
    }
}
