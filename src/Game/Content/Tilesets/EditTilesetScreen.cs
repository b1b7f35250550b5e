using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Lists all tilesets. Players can select those that they own, and buy the others for zen silver.</summary>
public sealed class EditTilesetScreen : ScreenBase
{
    private const float Header = 197, CardHeight = 478;

    private readonly List<TilesetCellview> _cards = [];
    private ScrollView _column = null!;
    private LoaderController _loader = null!;
    private TaskSlot _init = null!;

    /// <summary>Scroll position at the last purchase. It is restored afterwards, so that the new tileset is visible.</summary>
    private double _place;

    protected override Gradient Ground => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _init = new TaskSlot(App);
        _column = page.AddScroll().Fill(new Edges(0, 150, 0, 0));
        _column.Fade = 60;
        _column.Content.AddRibbon(Text("tilesets_upper")).Centred(621, 92);
        _loader = page.AddLoader().Centred(621, 1200);
    }

    protected override void OnEnabled()
    {
        Hear(ZenEventAPI.InGamePurchaseSucceded, TriggerAnimation);
        Hear(ZenEventAPI.InGamePurchaseRefused, static () => PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.cant_purchase_tileset));
    }

    public override void ShowScreen(bool open)
    {
        base.ShowScreen(open);
        if (open)
        {
            _column.Object.Active = false;
            _init.Run(C_InitScreen, bound: Object);
        }
        else
            _init.Kill();
    }

    protected override void OnGone() => _column.Object.Active = false;

    /// <summary>Shows all tilesets together when their previews are loaded, or have failed to load.</summary>
    private IEnumerator<Wait> C_InitScreen()
    {
        _loader.StartLoader(0.3f);
        var awaited = 0;
        foreach (var tileset in Enum.GetValues<E_TilesetName>())
        {
            awaited++;
            Tilesets.GetTilesetPreview(tileset, _ => awaited--, () => awaited--);
        }
        yield return Wait.Until(() => awaited == 0);
        _loader.StopLoader();
        _column.Object.Active = true;
        Refresh();
        (_column.Progress, _place) = (_place, 0);
        foreach (var card in _cards.Where(_ => Tilesets.AnimateCellViews))
            card.Object.ScaleTo(1, 0.6f).From(0).Ease(Ease.OutBack).Delay(0.1f);
        Tilesets.AnimateCellViews = false;
    }

    private void Refresh()
    {
        while (_cards.Count < Tilesets.Tilesets.Count)
            _cards.Add(_column.Content.AddRect("Card").At(40, Header + CardHeight * _cards.Count + 8, 1162, 446).Add(new TilesetCellview(Refresh)));
        _column.Content.Height = Header + CardHeight * _cards.Count + 40;
        foreach (var (card, tileset) in _cards.Zip(Tilesets.Tilesets))
            card.SetData(tileset);
    }

    /// <summary>Presents the new tileset. Called when the server has confirmed a purchase.</summary>
    private void TriggerAnimation()
    {
        if (!isScreenOpen)
            return;
        _place = _column.Progress;
        ScreensManager.Instance?.ShowScreen(E_ScreenName.NewTilesetPurchased);
        Refresh();
    }
}
