using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Introduction and purchase of the piggy bank, with their animations.
public sealed partial class PiggyBankScreen
{
    /// <summary>Number of coins that each flying picture represents.</summary>
    private const int CoinsPerFlyingPicture = 80;

    /// <summary>Coins in the piggy bank when the player pressed the button to buy them.</summary>
    private int _cachedPiggyBankCoins;

    /// <summary>True while this screen waits for the result of a purchase.</summary>
    private bool _isPurchasing;

    private void PlaySparkles()
    {
        _sparks.Active = true;
        var delay = 0f;
        foreach (var spark in _sparks.Children)
        {
            delay += 0.17f;
            spark.ScaleTo(1, 0.8f).From(0.2f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetDelay(delay).SetTarget(this);
        }
    }

    private IEnumerator<Wait> C_IntroAnimations(int coins)
    {
        var pileGroup = _coinPile.GetBehaviour<CanvasGroup>()!;
        pileGroup.Alpha = 1;
        ShowPileAmount(coins);
        _coinPile.LocalScale = Vector2.Zero;
        yield return Wait.Seconds(0.4f);
        yield return Wait.For(_coinPile.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this));

        // Let the coins fly into the piggy bank.
        _flyingCoinsTask.Run(() => C_FlyCoins(coins, _pileCoins, _coinSlot, seconds: 1, bounces: true), owner: Object);
        App.Tweens.AnimateValue(coins, 0, 1, left => ShowPileAmount((int)MathF.Round(left))).SetTarget(this);
        App.Tweens.AnimateValue(0, coins, 1, saved => ShowAmount((int)MathF.Round(saved))).SetDelay(0.9f).SetTarget(this);
        yield return Wait.Seconds(2);
        yield return Wait.For(pileGroup.FadeTo(0, 0.3f).SetTarget(this));
        PlaySparkles();
        yield return Wait.For(_piggy.ScaleTo(1.12f, 0.15f).SetLoops(2, LoopMode.YoYo).SetTarget(this));

        // Show the price.
        yield return Wait.For(App.Tweens.AnimateValue(_panel.Height, _panelHeightWithPrice, 0.25f, height => _panel.Sized(0, height))
            .SetEase(Ease.OutSine).SetTarget(this));
        var sparks = VfxGeneralPruposeController.Instance;
        sparks?.TriggerAttractorParticles(_buyButton.Rect);
        yield return Wait.For(_buyButton.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this));
        sparks?.TriggerExplosionParticles(_buyButton.Rect);
        _buyButton.Object.ScaleTo(1.1f, 0.15f).SetLoops(2, LoopMode.YoYo).SetTarget(this);
    }

    private void ShowPileAmount(int coins) => _pileAmountLabel.Text = $"+ {Notation.SpacedNumber(coins)}";

    /// <param name="coins">Number of coins. More coins mean more flying pictures, but not a longer animation.</param>
    /// <param name="from">Start of the flight.</param>
    /// <param name="to">End of the flight.</param>
    /// <param name="seconds">Approximate duration in seconds.</param>
    /// <param name="bounces">Whether each coin shakes the piggy bank when it arrives.</param>
    private IEnumerator<Wait> C_FlyCoins(int coins, SceneObject from, SceneObject? to, float seconds, bool bounces)
    {
        for (var left = coins; left > 0; left -= CoinsPerFlyingPicture)
        {
            MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.coin, 1, from, to);
            if (bounces)
                _piggyPicture.Object.ShakeScale(0.1f, 0.1f, vibrato: 3).SetDelay(0.8f).SetTarget(this);
            yield return Wait.Seconds(seconds * 85 / coins);
        }
    }

    private void PurchaseButtonPressed()
    {
        RemovePurchaseHandlers();
        _isPurchasing = true;
        Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen = true;
        _cachedPiggyBankCoins = Inventory.PiggybankCoins;
        APIManager.ShopApiModule.onShopPurchaseConfirmed += PiggyBankPurchaseProcessed;
        IAPManager.Instance.PurchaseFailed += OnPurchaseFailed;
        var coins = new ShopPackItemData { itemType = E_RewardType.coin, amount = _cachedPiggyBankCoins };
        IAPManager.Instance.BuyProduct(E_ShopItemType.dynamic_piggy_bank, [coins]);
    }

    private void OnPurchaseFailed(E_PurchaseFailure reason) => RemovePurchaseHandlers();

    /// <summary>Stops listening for purchase results, as the next purchase may be of another pack.</summary>
    private void RemovePurchaseHandlers()
    {
        if (!_isPurchasing)
            return;
        _isPurchasing = false;
        Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen = false;
        APIManager.ShopApiModule.onShopPurchaseConfirmed -= PiggyBankPurchaseProcessed;
        IAPManager.Instance.PurchaseFailed -= OnPurchaseFailed;
    }

    private void PiggyBankPurchaseProcessed()
    {
        // If the piggy bank isn't empty, the confirmation is for an older purchase of another pack. Keep waiting.
        if (Inventory.PiggybankCoins > 0)
            return;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward);
        RemovePurchaseHandlers();
        Inventory.HasReachedMaxPiggyBankOnThisLevel = false;
        _youReceivedCoinsLabel.Text = Text("you_received_coins", ("coin_amount", Notation.SpacedNumber(_cachedPiggyBankCoins)));
        _purchaseTask.Run(PurchasePiggyBankAnimation, owner: Object);
    }

    private IEnumerator<Wait> PurchasePiggyBankAnimation()
    {
        try
        {
            _amount.Active = false;
            yield return Wait.For(_panelGroup.FadeTo(0, 0.1f).SetTarget(this));
            _panel.Active = false;
            _successLabel.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this);
            // Move the piggy bank to the centre of the page.
            yield return Wait.For(_piggyArea.MoveAnchoredYTo(PiggyY - 1344, 0.6f).SetRelative().SetEase(Ease.OutSine).SetTarget(this));
            yield return Wait.Seconds(0.3f);
            _successLabel.Object.ScaleTo(0, 0.4f).SetEase(Ease.InBack).SetTarget(this);
            yield return Wait.For(_piggy.ScaleTo(0, 0.4f).SetEase(Ease.InBack).SetTarget(this));
            yield return Wait.For(_chest.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this));
            yield return Wait.For(_youReceivedCoinsLabel.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this));
            // Show the same number of flying pictures for any number of bought coins.
            var coinIcon = MasterCanvasManager.Instance?.coinsIconRectTransform;
            _flyingCoinsTask.Run(() => C_FlyCoins(coins: 777, _chest, coinIcon, seconds: 0.3f, bounces: false), owner: Object);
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
