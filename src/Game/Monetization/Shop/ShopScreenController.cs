using System.Numerics;

namespace Morvane.Game;

/// <summary>The shop: a column of packs under an awning. Each visit requests the packs from the server.</summary>
public sealed class ShopScreenController : ScreenBase
{
    private const float Margin = 40;

    /// <summary>
    /// Seconds from the start of a holiday until its packs are requested. The server rounds the start down to whole seconds, so its own clock may not have
    /// reached the holiday yet.
    /// </summary>
    private const float HolidayPacksDelay = 2;

    private readonly List<UIRect> _cards = [];
    private ScrollView _scrollView = null!;

    private LoaderController _loadingAnimation = null!;
    private TaskSlot _buildTask = null!, _appearTask = null!;

    /// <summary>Position to which <see cref="ScrollToCoins"/> scrolls.</summary>
    private float _coinPacksY;

    /// <summary>The holiday season at the time of the last request.</summary>
    private E_HolidaySeason _requestedSeason;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _buildTask = new TaskSlot(App);
        _appearTask = new TaskSlot(App);
        _scrollView = page.AddScroll().Fill();
        _loadingAnimation = page.AddLoader().Centred(621, 1200);
        AddAwning(page);
    }

    /// <summary>Adds the striped awning, which is as wide as any window, with the title of the shop.</summary>
    private static void AddAwning(UIRect page)
    {
        var awning = page.AddRect("Awning").At(0, 0, 1242, 230).Pin(Side.Top);
        // Leave out the last of the picture's eleven stripes, otherwise two stripes of the same colour would meet.
        const float StripesWidth = 1242 * 10 / 11f;
        for (var part = -4; part <= 4; part++)
        {
            var stripes = awning.AddRect("Stripes").At(part * StripesWidth, 0, StripesWidth, 230);
            stripes.Add<Mask>();
            stripes.AddPicture(Picture.awning).At(0, 0);
        }
        awning.AddPicture(Picture.slab_violet).At(401, 40, 440, 132).AddLabel(Text("shop_upper")).StyleForColor(Theme.Violet, 88)
            .Fill(new Edges(46, 4, 46, 18));
    }

    protected override void OnEnabled()
    {
        Listen(ShopDataSO.ShopDataUpdated, SetScreenData);
        Listen(GameManager.TimerTicked, CheckForNewHoliday);
    }

    /// <summary>Requests the packs of a holiday that begins while the shop is open.</summary>
    private void CheckForNewHoliday()
    {
        if (!isScreenOpen)
            return;
        GameManager.Instance.CheckSeasonDate();
        var season = GameManager.Instance.HolidaySeason;
        if (season == _requestedSeason)
            return;
        _requestedSeason = season;
        if (season != E_HolidaySeason.none)
            App.Tasks.RunDelayed(HolidayPacksDelay, UpdatePacks, Object);
    }

    private void UpdatePacks()
    {
        if (isScreenOpen)
            APIManager.ShopApiModule.UpdateShopScreen();
    }

    public override void ShowScreen(bool open)
    {
        base.ShowScreen(open);
        if (open)
        {
            RemoveCards();
            _loadingAnimation.StartLoader(0.5f);
            LockButtons(1);
            GameManager.Instance.CheckSeasonDate();
            _requestedSeason = GameManager.Instance.HolidaySeason;
            APIManager.ShopApiModule.OpenShopScreen();
            return;
        }
        _loadingAnimation.StopLoader();
        _buildTask.Kill();
    }

    protected override void OnClosed() => RemoveCards();

    private void RemoveCards()
    {
        _appearTask.Kill();
        _cards.ForEach(static card => card.Destroy());
        _cards.Clear();
    }

    /// <summary>Fills the shop when the server has sent the packs, and updates it when they change.</summary>
    private void SetScreenData()
    {
        if (isScreenOpen)
            _buildTask.Run(C_SetScreenData, owner: Object);
    }

    private IEnumerator<Wait> C_SetScreenData()
    {
        yield return Wait.NextFrame;
        RemoveCards();
        var (layouts, height) = ShopLayout.ArrangeCards(Shop, ABTests.SmallerShopABTestGroup);
        _scrollView.Content.Height = height;
        var firstPermanentPack = layouts.Find(static layout => layout.Kind == E_CardKind.Fixed);
        _coinPacksY = layouts.FirstOrDefault(static layout => layout.Kind == E_CardKind.Coins, firstPermanentPack).Y;
        foreach (var layout in layouts)
        {
            _cards.Add(AddCard(layout));
            // Create at most three cards per frame, to avoid a long one.
            if (_cards.Count % 3 == 0)
                yield return Wait.NextFrame;
        }
        _loadingAnimation.StopLoader();
        _scrollView.Progress = 0;
        _appearTask.Run(LoadShopItemsAnimation, owner: Object);
        UnlockButtons();
    }

    /// <summary>Scrolls to the packs of coins at the end. If there are none, scrolls to the permanent packs, which also contain coins.</summary>
    public void ScrollToCoins() => _scrollView.ScrollTo(_coinPacksY - ShopLayout.TITLE_HEIGHT, 0.5f);

    private UIRect AddCard(CardLayout layout)
    {
        var size = ShopLayout.GetCardSize(layout.Kind);
        var card = _scrollView.Content.AddRect($"{layout.Pack.shopItemType}").At(Margin + layout.X, layout.Y + 8, size.X, size.Y);
        if (layout.Pack is DynamicPackData offer)
            card.Add(new ShopDynamicPackController(offer, ended: RemoveOffer));
        else
            card.Add(new ShopFixedPackController(layout.Pack));
        // Hide the card until LoadShopItemsAnimation lets it grow.
        card.LocalScale = Vector2.Zero;
        return card;
    }

    private IEnumerator<Wait> LoadShopItemsAnimation()
    {
        foreach (var card in _cards)
        {
            card.ScaleTo(1, 0.4f).SetEase(Ease.OutBack);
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
