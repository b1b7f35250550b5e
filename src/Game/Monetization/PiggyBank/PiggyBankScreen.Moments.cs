using Morvane.Rules;

namespace Morvane.Game;

// Animations that introduce and open the piggy bank.
public sealed partial class PiggyBankScreen
{
    /// <summary>Number of coins for which one flying picture stands.</summary>
    private const int CoinsInAPicture = 80;

    private int _cachedPiggyBankCoins;
    private bool _buys;

    private void Sparkle()
    {
        _sparks.Active = true;
        var delay = 0f;
        foreach (var spark in _sparks.Children)
            spark.ScaleTo(1, 0.8f).From(0.2f).Ease(Ease.InOutSine).Loops(-1, Loop.YoYo).Delay(delay += 0.17f).On(this);
    }

    private IEnumerator<Wait> C_IntroAnimations(int coins)
    {
        _pile.Get<CanvasGroup>()!.Alpha = 1;
        _pileAmount.Text = $"+ {Notation.SpacedNumber(coins)}";
        _pile.LocalScale = default;
        yield return Wait.Seconds(0.4f);
        yield return Wait.For(_pile.ScaleTo(1, 0.4f).Ease(Ease.OutBack).On(this));
        _flyingCoins.Run(() => C_FlyCoins(coins, _pileCoins, _slot, 1, bounces: true), bound: Object);
        App.Tweens.Value(coins, 0, 1, left => _pileAmount.Text = $"+ {Notation.SpacedNumber((int)MathF.Round(left))}").On(this);
        App.Tweens.Value(0, coins, 1, saved => ShowAmount((int)MathF.Round(saved))).Delay(0.9f).On(this);
        yield return Wait.Seconds(2);
        yield return Wait.For(_pile.Get<CanvasGroup>()!.FadeTo(0, 0.3f).On(this));
        Sparkle();
        yield return Wait.For(_piggy.ScaleTo(1.12f, 0.15f).Loops(2, Loop.YoYo).On(this));
        yield return Wait.For(App.Tweens.Value(_panel.Height, _heightWithPrice, 0.25f, height => _panel.Sized(0, height)).Ease(Ease.OutSine).On(this));
        var sparks = VfxGeneralPruposeController.Instance;
        sparks?.TriggerAttractorParticles(_buy.Rect);
        yield return Wait.For(_buy.Object.ScaleTo(1, 0.4f).Ease(Ease.OutBack).On(this));
        sparks?.TriggerExplosionParticles(_buy.Rect);
        _buy.Object.ScaleTo(1.1f, 0.15f).Loops(2, Loop.YoYo).On(this);
    }

    /// <param name="coins">Number of coins. More coins mean more flying pictures, but not a longer animation.</param>
    /// <param name="from">Start of the flight.</param>
    /// <param name="to">End of the flight.</param>
    /// <param name="time">Approximate duration in seconds.</param>
    /// <param name="bounces">Whether each coin shakes the piggy bank when it arrives.</param>
    private IEnumerator<Wait> C_FlyCoins(int coins, SceneObject from, SceneObject? to, float time, bool bounces)
    {
        for (var left = coins; left > 0; left -= CoinsInAPicture)
        {
            MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.coin, 1, from, to);
            if (bounces)
                _piggyPicture.Object.ShakeScale(0.1f, 0.1f, vibrato: 3).Delay(0.8f).On(this);
            yield return Wait.Seconds(time * 85 / coins);
        }
    }

    private void PurchaseButtonPressed()
    {
        ForgetPurchase();
        _buys = Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen = true;
        _cachedPiggyBankCoins = Inventory.PiggybankCoins;
        APIManager.ShopApiModule.onShopPurchaseConfirmed += PiggyBankPurchaseProcessed;
        IAPManager.Instance.PurchaseFailed += PurchaseFailed;
        IAPManager.Instance.BuyProduct(E_ShopItemType.dynamic_piggy_bank, [new() { itemType = E_RewardType.coin, amount = _cachedPiggyBankCoins }]);
    }

    private void PurchaseFailed(E_PurchaseFailure reason) => ForgetPurchase();

    /// <summary>Stops listening for the result of the purchase, as the next purchase may be of another pack.</summary>
    private void ForgetPurchase()
    {
        if (!_buys)
            return;
        _buys = Inventory.PiggyBankCoinsPurchasedWillBeUpdatedOnScreen = false;
        APIManager.ShopApiModule.onShopPurchaseConfirmed -= PiggyBankPurchaseProcessed;
        IAPManager.Instance.PurchaseFailed -= PurchaseFailed;
    }

    private void PiggyBankPurchaseProcessed()
    {
        // An older purchase of another pack may be confirmed first. Only buying the piggy bank empties it.
        if (Inventory.PiggybankCoins > 0)
            return;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward);
        ForgetPurchase();
        Inventory.HasReachedMaxPiggyBankOnThisLevel = false;
        _youReceivedCoinsLabel.Text = Text("you_received_coins",
            ("coin_amount", Notation.SpacedNumber(_cachedPiggyBankCoins)));
        _piggyPurchase.Run(PurchasePiggyBankAnimation, bound: Object);
    }

    private IEnumerator<Wait> PurchasePiggyBankAnimation()
    {
        try
        {
            _amount.Active = false;
            yield return Wait.For(_panelGroup.FadeTo(0, 0.1f).On(this));
            _panel.Active = false;
            _success.Object.ScaleTo(1, 0.4f).Ease(Ease.OutBack).On(this);
            yield return Wait.For(_stage.MoveAnchoredYTo(PiggyY - 1344, 0.6f).Relative().Ease(Ease.OutSine).On(this));
            yield return Wait.Seconds(0.3f);
            _success.Object.ScaleTo(0, 0.4f).Ease(Ease.InBack).On(this);
            yield return Wait.For(_piggy.ScaleTo(0, 0.4f).Ease(Ease.InBack).On(this));
            yield return Wait.For(_chest.ScaleTo(1, 0.4f).Ease(Ease.OutBack).On(this));
            yield return Wait.For(_youReceivedCoinsLabel.Object.ScaleTo(1, 0.4f).Ease(Ease.OutBack).On(this));
            _flyingCoins.Run(() => C_FlyCoins(777, _chest, MasterCanvasManager.Instance?.coinsIconRectTransform, 0.3f, bounces: false), bound: Object);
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
