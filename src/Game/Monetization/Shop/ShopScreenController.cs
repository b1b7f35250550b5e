namespace Morvane.Game;

/// <summary>The shop: a column of packs under an awning. The packs are requested from the server at each visit.</summary>
public sealed class ShopScreenController : ScreenBase
{
    private const float Margin = 40;

    private readonly List<UIRect> _cards = [];
    private ScrollView _column = null!;
    private LoaderController _loader = null!;
    private TaskSlot _build = null!, _appearance = null!;
    private float _coinsY;

    protected override Gradient Ground => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        (_build, _appearance) = (new TaskSlot(App), new TaskSlot(App));
        _column = page.AddScroll().Fill();
        _loader = page.AddLoader().Centred(621, 1200);
        // Repeat the awning to fill any window. Leave out the last of its eleven stripes, otherwise two stripes of the same colour would meet.
        var awning = page.AddRect("Awning").At(0, 0, 1242, 230).Pin(Side.Top);
        const float Ten = 1242 * 10 / 11f;
        for (var part = -4; part <= 4; part++)
        {
            var stripes = awning.AddRect("Stripes").At(part * Ten, 0, Ten, 230);
            stripes.Add<Mask>();
            stripes.AddPicture(Picture.awning).At(0, 0);
        }
        awning.AddPicture(Picture.slab_violet).At(401, 40, 440, 132).AddLabel(Text("shop_upper")).On(Look.Violet, 88).Fill(new Edges(46, 4, 46, 18));
    }

    protected override void OnEnabled() => Hear(ShopDataSO.ShopDataUpdated, SetScreenData);

    public override void ShowScreen(bool open)
    {
        base.ShowScreen(open);
        if (open)
        {
            Clear();
            _loader.StartLoader(0.5f);
            TakeButtons(1);
            APIManager.ShopApiModule.OpenShopScreen();
            return;
        }
        _loader.StopLoader();
        _build.Kill();
    }

    protected override void OnGone() => Clear();

    private void Clear()
    {
        _appearance.Kill();
        _cards.ForEach(static card => card.Destroy());
        _cards.Clear();
    }

    /// <summary>Fills the shop when the server has sent the packs, and updates it when they change.</summary>
    private void SetScreenData()
    {
        if (isScreenOpen)
            _build.Run(C_SetScreenData, bound: Object);
    }

    private IEnumerator<Wait> C_SetScreenData()
    {
        yield return Wait.Frame;
        Clear();
        var (places, height) = ShopColumn.Lay(Shop, ABTests.SmallerShopABTestGroup);
        _column.Content.Height = height;
        _coinsY = places.FirstOrDefault(static place => place.Kind == E_CardKind.Coins, places.Find(static place => place.Kind == E_CardKind.Fixed)).Y;
        foreach (var place in places)
        {
            _cards.Add(AddCard(place));
            if (_cards.Count % 3 == 0)
                yield return Wait.Frame;
        }
        _loader.StopLoader();
        _column.Progress = 0;
        _appearance.Run(LoadShopItemsAnimation, bound: Object);
        GiveButtonsBack();
    }

    /// <summary>Scrolls to the packs of coins at the end. If there are none, scrolls to the permanent packs, which also contain coins.</summary>
    public void ShowCoins() => _column.ScrollTo(_coinsY - ShopColumn.TITLE_HEIGHT, 0.5f);

    private UIRect AddCard(CardPlace place)
    {
        var size = ShopColumn.SizeOf(place.Kind);
        var card = _column.Content.AddRect($"{place.Pack.shopItemType}").At(Margin + place.X, place.Y + 8, size.X, size.Y);
        card.Add<ShopPackController>(place.Pack is DynamicPackData offer
            ? new ShopDynamicPackController(offer, RemoveOffer) : new ShopFixedPackController(place.Pack));
        card.LocalScale = default;
        return card;
    }

    private IEnumerator<Wait> LoadShopItemsAnimation()
    {
        foreach (var card in _cards)
        {
            card.ScaleTo(1, 0.4f).Ease(Ease.OutBack);
            yield return Wait.Seconds(0.1f);
        }
    }

    /// <summary>Removes an offer that ends while the shop is open.</summary>
    private void RemoveOffer(DynamicPackData pack)
    {
        if (!isScreenOpen)
            return;
        if (pack is HolidayPackData holiday)
            Shop.holidayPacksList.Remove(holiday);
        else
            Shop.dynamicPacksList.Remove(pack);
        SetScreenData();
    }
}
