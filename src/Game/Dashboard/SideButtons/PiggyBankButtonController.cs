namespace Morvane.Game;

/// <summary>Side button that opens the piggy bank and shows how many coins are in it. After a level, coins fall into the piggy bank.</summary>
public sealed class PiggyBankButtonController : DashboardButtonController
{
    private const int FallingCoinCount = 6;
    private const float CountUpDuration = 1;

    private Label _piggyBankCoinsLabel = null!;

    /// <summary>Parent of the coins that fall into the piggy bank.</summary>
    private UIRect _coinsGroupObject = null!;
    private Particles _overflowSparks = null!;

    /// <summary>Last animation of falling coins.</summary>
    private GameTask? _fillTask;

    protected override void Build()
    {
        _piggyBankCoinsLabel = Rect.AddSideButtonContent(Picture.piggy_bank, PiggyBankButtonClicked);
        _coinsGroupObject = Rect.AddRect("Coins").Fill();
        for (var coin = 0; coin < FallingCoinCount; coin++)
            _coinsGroupObject.AddPicture(Picture.coin).Sized(64, 64).Object.Active = false;
        _overflowSparks = Rect.AddEffect(Emissions.SparkExplosion with { BurstCount = 4, Speed = (200, 500) });
    }

    protected override void OnEnabled() => Listen(PlayerInventorySO.PlayerPiggyBankCoinsUpdated, UpdatePiggyBankRollingCoins);

    public override bool ShouldBeShown(E_CurrentGameState state) => Progress.IsPiggyBankReady;

    public override void SetButton()
    {
        // While coins fall into the piggy bank, the animation updates the number.
        if (_fillTask is not { IsRunning: true })
            ShowCoins(Inventory.PiggybankCoins);
    }

    /// <summary>Shows the number of coins, or the word "full".</summary>
    private void ShowCoins(int coins)
    {
        var isFull = coins >= Inventory.MaxPiggyBankCoins;
        _piggyBankCoinsLabel.Text = isFull ? Text("full_upper") : Notation.SpacedNumber(coins);
    }

    /// <summary>Animates the number of coins from its previous to its current value.</summary>
    private void UpdatePiggyBankRollingCoins()
    {
        App.Tweens.Kill(this);
        App.Tweens.AnimateNumber(Inventory.cachedPiggyBankCoins, Inventory.PiggybankCoins, CountUpDuration, ShowCoins).SetEase(Ease.OutExpo).SetTarget(this);
        Inventory.cachedPiggyBankCoins = Inventory.PiggybankCoins;
    }

    /// <summary>Shows the button beside the result of a level.</summary>
    /// <param name="showFlyingCoins">Whether to show the coins of the level falling into the piggy bank.</param>
    /// <param name="yPos">Vertical position in the column.</param>
    public void PiggyBankAnimationElementBehaviour(bool showFlyingCoins, float yPos)
    {
        if (!Progress.IsPiggyBankReady)
            return;
        // Begin with the number of coins before the level.
        if (showFlyingCoins)
            ShowCoins(Inventory.cachedPiggyBankCoins);
        ShowButton(true, yPos, setButton: false);
        if (showFlyingCoins)
        {
            _fillTask = App.Tasks.Run(C_AnimateFallingCoins(), Object);
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_result_piggy_bank_fill);
        }
    }

    private IEnumerator<Wait> C_AnimateFallingCoins()
    {
        App.Tasks.RunDelayed(0.4f, Inventory.TriggerPiggyBankCoinsUpdatedEvent, Object);
        // If the piggy bank was already full before this level, sparks show that there is no room for more coins.
        var overflows = Inventory.IsPiggyBankFull && !Inventory.HasReachedMaxPiggyBankOnThisLevel;
        foreach (var coin in _coinsGroupObject.Children.OfType<UIRect>())
        {
            DropCoin(coin);
            if (overflows)
                _overflowSparks.Play();
            yield return Wait.Seconds(0.12f);
        }
        yield return Wait.Seconds(CountUpDuration);
    }

    /// <summary>
    /// Moves a coin along a curve into the piggy bank, which then grows for a moment. The coin comes from the left. From above, it would pass behind the
    /// coin counter, which is right above the piggy bank in upright windows.
    /// </summary>
    private void DropCoin(UIRect coin)
    {
        coin.Active = true;
        coin.Centred(-170, 150);
        App.Tweens.CreateSequence().SetTarget(coin)
            .Append(MoveCoin(coin, -85, 85))
            .Append(MoveCoin(coin, 0, 55))
            .Append(MoveCoin(coin, 85, 50))
            .AppendCallback(() => coin.Active = false)
            .Append(Rect.ScaleTo(1.2f, 0.1f))
            .Append(Rect.ScaleTo(1, 0.05f));
    }

    private static Tween MoveCoin(UIRect coin, float x, float y) => coin.MoveAnchoredTo(new(x, -y), 0.1f).SetEase(Ease.Linear);

    private static void PiggyBankButtonClicked() => APIManager.InternetChecker(_ =>
    {
        Progress.PlayerOpenedExplicitlyPiggyBank = true;
        ScreensManager.Instance?.ShowScreen(E_ScreenName.PiggyBank);
    });
}
