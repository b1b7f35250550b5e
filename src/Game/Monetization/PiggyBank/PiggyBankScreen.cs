using Morvane.Rules;

namespace Morvane.Game;

public enum PiggyBankState { intro, readyToSave, filling, readyToBuy, maxedOut }

/// <summary>Shows the piggy bank. Each level won adds coins to it, and the player can buy them once it is half full.</summary>
public sealed class PiggyBankScreen : ScreenBase
{
    private const float CentreX = 621;

    private PiggyBankPicture _piggyBank = null!;

    /// <summary>Sign with the number of coins in the piggy bank.</summary>
    private UIRect _amount = null!;
    private Label _coinsAmountLabel = null!;

    private PiggyBankCoinPile _coinPile = null!;
    private PiggyBankPanel _panel = null!;
    private PiggyBankReceipt _receipt = null!;

    private readonly PiggyBankPurchase _purchase;
    private TaskSlot _piggyBankIntroAnimation = null!, _purchaseTask = null!, _flyingCoinsTask = null!;

    public PiggyBankScreen() => _purchase = new PiggyBankPurchase(PiggyBankPurchaseProcessed);

    protected override void Build(UIRect page)
    {
        _piggyBankIntroAnimation = new TaskSlot(App);
        _purchaseTask = new TaskSlot(App);
        _flyingCoinsTask = new TaskSlot(App);
        _piggyBank = new PiggyBankPicture(page, tweenTarget: this);
        AddAmount(page);
        _coinPile = new PiggyBankCoinPile(page);
        _panel = new PiggyBankPanel(page, buy: _purchase.Start, close: CloseScreen);
        _receipt = new PiggyBankReceipt(page, CentreX);
    }

    private void AddAmount(UIRect page)
    {
        _amount = page.AddPicture(Picture.pill).Rect;
        var row = _amount.AddRow(spacing: 28).Fill(new Edges(34, 12, 46, 22));
        row.AddPicture(Picture.coin).Sized(118, 118);
        _coinsAmountLabel = row.AddLabel("", Theme.StyleTitle);
        _coinsAmountLabel.FontSize = 100;
    }

    /// <summary>Style of labels that lie directly on the page.</summary>
    internal static void StyleLabel(Label label)
    {
        label.Color = Color.White;
        label.Outline = new Outline(Color.FromHex("#8E3B62"), 12);
    }

    protected override void OnDestroyed()
    {
        _purchase.StopWaiting();
        base.OnDestroyed();
    }

    public override void ShowScreen(bool open)
    {
        if (open && !IAPManager.Instance.IsInitialized)
        {
            HandleUnavailableStore();
            return;
        }
        _piggyBankIntroAnimation.Kill();
        _purchaseTask.Kill();
        _flyingCoinsTask.Kill();
        App.Tweens.Kill(this);
        _purchase.StopWaiting();
        if (open)
            InitScreen();
        base.ShowScreen(open);
        // Show the coin balance in front of the darkened page, because the bought coins fly to it.
        SidebarTopController.Instance?.HighlightShopIcon(open);
    }

    /// <summary>Tries to reach the store again. Informs the player only if they wanted to see the piggy bank.</summary>
    private static void HandleUnavailableStore()
    {
        if (Progress.PlayerOpenedExplicitlyPiggyBank)
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.iap_not_initialized);
        else
            ScreensManager.Instance?.CloseCurrentScreen();
        Progress.PlayerOpenedExplicitlyPiggyBank = false;
        IAPManager.Instance.InitializeIAP();
    }

    private void InitScreen()
    {
        var coins = Inventory.PiggybankCoins;
        var state = GetState(coins, Inventory.MaxPiggyBankCoins);
        var canBuy = state is PiggyBankState.readyToBuy or PiggyBankState.maxedOut;
        // Don't introduce the piggy bank before its coins can be bought.
        if (canBuy && !Inventory.IsPiggyBankIntroduced)
        {
            state = PiggyBankState.intro;
            Inventory.IsPiggyBankIntroduced = true;
        }
        _piggyBank.Show(state);
        // Show the number of coins again, because the animation after a purchase hides it.
        _amount.Active = true;
        _receipt.Hide();
        _coinPile.Rect.Active = state == PiggyBankState.intro;
        ShowAmount(state == PiggyBankState.intro ? 0 : coins);
        _panel.Show(state);
        if (state == PiggyBankState.intro)
            _piggyBankIntroAnimation.Run(() => C_IntroAnimations(coins), owner: Object);
        else if (canBuy)
        {
            _panel.BuyButton.Object.ScaleTo(1, 0.4f).From(0).SetEase(Ease.OutBack).SetDelay(0.1f).SetTarget(this);
            App.Tasks.RunDelayed(0.2f, _piggyBank.PlaySparkles, Object);
        }
    }

    internal static PiggyBankState GetState(int coins, int capacity)
    {
        if (coins >= capacity)
            return PiggyBankState.maxedOut;
        if (coins >= capacity / 2)
            return PiggyBankState.readyToBuy;
        return coins > 0 ? PiggyBankState.filling : PiggyBankState.readyToSave;
    }

    private void ShowAmount(int coins)
    {
        _coinsAmountLabel.Text = Rewards.FormatAmount(coins);
        _amount.SizeToContent().Centred(CentreX, 1384);
    }

    private IEnumerator<Wait> C_IntroAnimations(int coins)
    {
        _coinPile.Reset(coins);
        yield return Wait.Seconds(0.4f);
        yield return Wait.For(_coinPile.Rect.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this));

        // Let the coins fly into the piggy bank, one picture for 80 coins. This takes a second, however many coins there are.
        var pictureCount = (coins + 79) / 80;
        _flyingCoinsTask.Run(() => C_FlyCoins(pictureCount, interval: 85f / coins, _coinPile.Coins, _piggyBank.CoinSlot, bounces: true), owner: Object);
        App.Tweens.AnimateValue(coins, 0, 1, left => _coinPile.ShowAmount((int)MathF.Round(left))).SetTarget(this);
        App.Tweens.AnimateValue(0, coins, 1, saved => ShowAmount((int)MathF.Round(saved))).SetDelay(0.9f).SetTarget(this);
        yield return Wait.Seconds(2);
        yield return Wait.For(_coinPile.Group.FadeTo(0, 0.3f).SetTarget(this));
        _piggyBank.PlaySparkles();
        yield return Wait.For(_piggyBank.Pulse());

        // Show the price.
        yield return Wait.For(_panel.ExpandForPrice().SetTarget(this));
        var buyButton = _panel.BuyButton;
        var sparks = VfxGeneralPruposeController.Instance;
        sparks?.TriggerAttractorParticles(buyButton.Rect);
        yield return Wait.For(buyButton.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this));
        sparks?.TriggerExplosionParticles(buyButton.Rect);
        buyButton.Object.ScaleTo(1.1f, 0.15f).SetLoops(2, LoopMode.YoYo).SetTarget(this);
    }

    /// <param name="pictureCount">Number of flying pictures of coins.</param>
    /// <param name="interval">Seconds between two pictures.</param>
    /// <param name="from">Start of the flight.</param>
    /// <param name="to">End of the flight.</param>
    /// <param name="bounces">Whether each picture shakes the piggy bank when it arrives.</param>
    private IEnumerator<Wait> C_FlyCoins(int pictureCount, float interval, SceneObject from, SceneObject? to, bool bounces)
    {
        for (var i = 0; i < pictureCount; i++)
        {
            MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.coin, 1, from, to);
            if (bounces)
                _piggyBank.Shake(delay: 0.8f);
            yield return Wait.Seconds(interval);
        }
    }

    private void PiggyBankPurchaseProcessed(int boughtCoins)
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward);
        Inventory.HasReachedMaxPiggyBankOnThisLevel = false;
        _receipt.AmountLabel.Text = Text("you_received_coins", ("coin_amount", Notation.SpacedNumber(boughtCoins)));
        _purchaseTask.Run(PurchasePiggyBankAnimation, owner: Object);
    }

    private IEnumerator<Wait> PurchasePiggyBankAnimation()
    {
        try
        {
            _amount.Active = false;
            yield return Wait.For(_panel.Group.FadeTo(0, 0.1f).SetTarget(this));
            _panel.Rect.Active = false;
            _receipt.OpenedLabel.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this);
            yield return Wait.For(_piggyBank.MoveToPageCentre());
            yield return Wait.Seconds(0.3f);
            _receipt.OpenedLabel.Object.ScaleTo(0, 0.4f).SetEase(Ease.InBack).SetTarget(this);
            yield return Wait.For(_piggyBank.Shrink());
            yield return Wait.For(_receipt.Coins.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this));
            yield return Wait.For(_receipt.AmountLabel.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this));
            var coinIcon = MasterCanvasManager.Instance?.coinsIconRectTransform;
            _flyingCoinsTask.Run(() => C_FlyCoins(pictureCount: 10, interval: 0.033f, _receipt.Coins, coinIcon, bounces: false), owner: Object);
        }
        finally
        {
            // Update the balance even if the player closes the screen before the coins fly.
            Inventory.RunDelayedCoinsUpdate();
        }
        yield return Wait.Seconds(2.3f);
        CloseScreen();
    }
}
