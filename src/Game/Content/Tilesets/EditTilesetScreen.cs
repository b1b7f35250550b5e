using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Lists all tilesets. Players can select those that they own, and buy the others for zen silver.</summary>
public sealed class EditTilesetScreen : ScreenBase
{
    private const float HeaderHeight = 197, CardHeight = 478;

    private readonly List<TilesetCellview> _cards = [];
    private ScrollView _scrollView = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;
    private TaskSlot _initTask = null!;

    /// <summary>Scroll position at the last purchase. Restored when the list appears again, so that the new tileset is visible.</summary>
    private double _scrollPosition;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _initTask = new TaskSlot(App);
        _scrollView = page.AddScroll().Fill(new Edges(0, 150, 0, 0));
        _scrollView.FadeLength = 60;
        _scrollView.Content.AddRibbon(Text("tilesets_upper")).Centred(621, 92);
        _loader = page.AddLoader().Centred(621, 1200);
    }

    protected override void OnEnabled()
    {
        Listen(ZenEventAPI.InGamePurchaseSucceded, TriggerAnimation);
        Listen(ZenEventAPI.InGamePurchaseRefused, static () => PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.cant_purchase_tileset));
    }

    public override void ShowScreen(bool open)
    {
        base.ShowScreen(open);
        if (open)
        {
            _scrollView.Object.Active = false;
            _initTask.Run(C_InitScreen, owner: Object);
        }
        else
            _initTask.Kill();
    }

    protected override void OnClosed() => _scrollView.Object.Active = false;

    /// <summary>Shows the whole list after all previews have been loaded or have failed to load.</summary>
    private IEnumerator<Wait> C_InitScreen()
    {
        _loader.StartLoader(0.3f);
        var pendingPreviews = 0;
        foreach (var tileset in Enum.GetValues<E_TilesetName>())
        {
            pendingPreviews++;
            Tilesets.GetTilesetPreview(tileset, _ => pendingPreviews--, () => pendingPreviews--);
        }
        yield return Wait.Until(() => pendingPreviews == 0);
        _loader.StopLoader();
        _scrollView.Object.Active = true;
        Refresh();
        (_scrollView.Progress, _scrollPosition) = (_scrollPosition, 0);
        foreach (var card in _cards.Where(_ => Tilesets.AnimateCellViews))
            card.Object.ScaleTo(1, 0.6f).From(0).SetEase(Ease.OutBack).SetDelay(0.1f);
        Tilesets.AnimateCellViews = false;
    }

    private void Refresh()
    {
        while (_cards.Count < Tilesets.Tilesets.Count)
            _cards.Add(_scrollView.Content.AddRect("Card").At(40, HeaderHeight + CardHeight * _cards.Count + 8, 1162, 446).Add(new TilesetCellview(Refresh)));
        _scrollView.Content.Height = HeaderHeight + CardHeight * _cards.Count + 40;
        foreach (var (card, tileset) in _cards.Zip(Tilesets.Tilesets))
            card.SetData(tileset);
    }

    /// <summary>Presents the new tileset after the server has confirmed the purchase.</summary>
    private void TriggerAnimation()
    {
        if (!isScreenOpen)
            return;
        _scrollPosition = _scrollView.Progress;
        ScreensManager.Instance?.ShowScreen(E_ScreenName.NewTilesetPurchased);
        Refresh();
    }
}
