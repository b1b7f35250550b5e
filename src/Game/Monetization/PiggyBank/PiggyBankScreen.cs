using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

public enum PiggyBankState { intro, readyToSave, filling, readyToBuy, maxedOut }

/// <summary>Shows the piggy bank. Each level won adds coins to it, and the player can buy them once it is half full.</summary>
public sealed partial class PiggyBankScreen : ScreenBase
{
    private const float PiggyWidth = 1010, PiggyY = 970;

    /// <summary>Positions and sizes of the sparks around the piggy bank.</summary>
    private static readonly (float X, float Y, float Size)[] _sparkPositions =
        [(150, 660, 84), (400, 520, 56), (880, 480, 60), (1100, 600, 108), (120, 1100, 64), (1130, 1140, 72)];

    /// <summary>The piggy bank with the light around it.</summary>
    private UIRect _piggyArea = null!;
    private UIRect _piggy = null!, _coinSlot = null!, _sparks = null!;
    private Image _piggyPicture = null!;

    /// <summary>Sign with the number of coins in the piggy bank.</summary>
    private UIRect _amount = null!;
    private Label _coinsAmountLabel = null!;

    /// <summary>Coins that fly into the piggy bank during the introduction.</summary>
    private UIRect _coinPile = null!, _pileCoins = null!;
    private Label _pileAmountLabel = null!;

    /// <summary>Panel with the explanation and the price.</summary>
    private UIRect _panel = null!;
    private CanvasGroup _panelGroup = null!;
    private Label _title = null!, _content = null!;
    private Button _buyButton = null!;
    private float _panelHeightWithPrice;

    // Elements that appear after the purchase.
    private Label _successLabel = null!, _youReceivedCoinsLabel = null!;
    private UIRect _chest = null!;

    private TaskSlot _piggyBankIntroAnimation = null!, _purchaseTask = null!, _flyingCoinsTask = null!;

    protected override void Build(UIRect page)
    {
        _piggyBankIntroAnimation = new TaskSlot(App);
        _purchaseTask = new TaskSlot(App);
        _flyingCoinsTask = new TaskSlot(App);
        AddPiggyBank(page);
        AddAmount(page);
        AddCoinPile(page);
        AddPanel(page);
        AddSuccessMessage(page);
    }

    private void AddPiggyBank(UIRect page)
    {
        _piggyArea = page.AddRect("Stage").Centred(621, PiggyY, 10, 10);
        // Darken the page behind the piggy bank. Otherwise, the pink light would look grey on a green garden, and texts would show through.
        _piggyArea.AddPicture(Picture.glow).Sized(4200, 4200).Centred(5, 5).Color = Color.FromHex("#5A2A6E");
        _piggyArea.AddPicture(Picture.glow).Sized(2100, 2100).Centred(5, 5).Color = Color.FromHex("#F08FB0");
        _piggyArea.AddSunRays(new Vector2(5, 5), 2300, Color.FromHex("#FFD3DF"));
        _piggy = _piggyArea.AddRect("Piggy").Centred(5, 5, 10, 10);
        _piggyPicture = _piggy.AddPicture(Picture.piggy_start);
        _coinSlot = _piggy.AddRect("Slot").Centred(20, -260, 10, 10);
        _sparks = page.AddRect("Sparks").Fill();
        foreach (var (x, y, size) in _sparkPositions)
            _sparks.AddPicture(Picture.spark).Sized(size, size).Centred(x, y);
    }

    private void AddAmount(UIRect page)
    {
        _amount = page.AddPicture(Picture.pill).Rect;
        var row = _amount.AddRow(spacing: 28).Fill(new Edges(34, 12, 46, 22));
        row.AddPicture(Picture.coin).Sized(118, 118);
        _coinsAmountLabel = row.AddLabel("", Theme.StyleTitle);
        _coinsAmountLabel.FontSize = 100;
    }

    private void AddCoinPile(UIRect page)
    {
        _coinPile = page.AddRect("Pile").At(0, 200, 1242, 300);
        _coinPile.Add<CanvasGroup>();
        _pileCoins = _coinPile.AddPicture(Picture.coins_2, 320).Centred(470, 160).Rect;
        _pileAmountLabel = _coinPile.AddLabel("", Theme.StyleTitle).With(StyleLabel).At(630, 70, 420, 130);
        _pileAmountLabel.FontSize = 112;
        _pileAmountLabel.Align = Align.Left;
    }

    private void AddPanel(UIRect page)
    {
        _panel = page.AddPanel().At(106, 1560, 1030, 574).Rect;
        _panelGroup = _panel.Add<CanvasGroup>();
        _title = _panel.AddRibbon("").At(135, -72, 760, 150).Label;
        _panel.AddCloseButton(CloseScreen).Centred(996, 34);
        _content = _panel.AddLabel("", Theme.StyleText);
        _content.FontSize = 52;
        _buyButton = _panel.AddButton(Theme.Jade, "", PurchaseButtonPressed, fontSize: 112).At(165, 316, 700, 204).Named("Buy");
    }

    private void AddSuccessMessage(UIRect page)
    {
        _successLabel = page.AddLabel(Text("piggy_bank_opened"), Theme.StyleTitle).With(StyleLabel).Centred(621, 760, 1160, 160).AutoFit(60, 110);
        _chest = page.AddRect("Chest").Centred(621, 1340, 10, 10);
        _chest.AddPicture(Picture.coins_5, 840).Centred(5, 5);
        _youReceivedCoinsLabel = page.AddLabel("", Theme.StyleTitle).With(StyleLabel).Centred(621, 1764, 1120, 130).AutoFit(50, 84);
    }

    private static void StyleLabel(Label label)
    {
        label.Color = Color.White;
        label.Outline = new Outline(Color.FromHex("#8E3B62"), 12);
    }

    protected override void OnDestroyed()
    {
        RemovePurchaseHandlers();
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
        RemovePurchaseHandlers();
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
        // Don't introduce the piggy bank before its coins can be bought.
        if (state >= PiggyBankState.readyToBuy && !Inventory.IsPiggyBankIntroduced)
        {
            state = PiggyBankState.intro;
            Inventory.IsPiggyBankIntroduced = true;
        }
        ShowPiggyPicture(state);
        ResetAnimatedElements();
        _coinPile.Active = state == PiggyBankState.intro;
        ShowAmount(state == PiggyBankState.intro ? 0 : coins);
        UpdatePanel(state);
        if (state == PiggyBankState.intro)
            _piggyBankIntroAnimation.Run(() => C_IntroAnimations(coins), owner: Object);
        else if (state >= PiggyBankState.readyToBuy)
        {
            _buyButton.Object.ScaleTo(1, 0.4f).From(0).SetEase(Ease.OutBack).SetDelay(0.1f).SetTarget(this);
            App.Tasks.RunDelayed(0.2f, PlaySparkles, Object);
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

    private void ShowPiggyPicture(PiggyBankState state)
    {
        _piggyPicture.Show(state switch
        {
            PiggyBankState.readyToBuy => Picture.piggy_half,
            PiggyBankState.maxedOut => Picture.piggy_full,
            _ => Picture.piggy_start,
        });
        _piggyPicture.Sized(PiggyWidth, PiggyWidth * _piggyPicture.Rect.Height / _piggyPicture.Rect.Width).Centred(5, 5);
    }

    /// <summary>Restores the elements that the animations of the last visit have moved, shown or hidden.</summary>
    private void ResetAnimatedElements()
    {
        _piggyArea.Centred(621, PiggyY);
        _piggy.LocalScale = Vector2.One;
        _panelGroup.Alpha = 1;
        _panel.Active = true;
        _amount.Active = true;
        _sparks.Active = false;
        _successLabel.Rect.LocalScale = Vector2.Zero;
        _chest.LocalScale = Vector2.Zero;
        _youReceivedCoinsLabel.Rect.LocalScale = Vector2.Zero;
    }

    private void UpdatePanel(PiggyBankState state)
    {
        var (title, content) = state switch
        {
            PiggyBankState.intro => ("you_received_piggy_bank", "piggy_bank_receive_content"),
            PiggyBankState.readyToSave => ("ready_to_save", "piggy_bank_receive_content"),
            PiggyBankState.filling => ("filling_up", "piggy_bank_filling_content"),
            PiggyBankState.readyToBuy => ("good_work", "piggy_bank_ready_content"),
            _ => ("maxed_out", "piggy_bank_full_content"),
        };
        _title.Text = Text(title);
        _content.Text = Text(content);
        var textHeight = _content.WrapEvenly(880).Measure().Y;
        const float Top = 146, Gap = 48;
        _content.Centred(515, Top + textHeight / 2);
        _buyButton.At(165, Top + textHeight + Gap);

        // The introduction begins without the price. The panel grows when the price appears.
        var hasPrice = state is PiggyBankState.intro or >= PiggyBankState.readyToBuy;
        var showsPriceNow = hasPrice && state != PiggyBankState.intro;
        _panelHeightWithPrice = Top + textHeight + Gap + _buyButton.Rect.Height + 54;
        _panel.At(106, hasPrice ? 1560 : 1620, 1030, showsPriceNow ? _panelHeightWithPrice : Top + textHeight + 84);
        _buyButton.Object.Active = hasPrice;
        // The button grows when the price appears.
        _buyButton.Object.LocalScale = Vector2.Zero;
        _buyButton.Label!.Text = IAPManager.Instance.GetProductPrice(E_ShopItemType.dynamic_piggy_bank);
    }

    private void ShowAmount(int coins)
    {
        _coinsAmountLabel.Text = Rewards.FormatAmount(coins);
        _amount.SizeToContent().Centred(621, 1384);
    }
}
