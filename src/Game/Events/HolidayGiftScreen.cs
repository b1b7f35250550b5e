using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Window with a holiday gift. The server chooses the gift, and it is credited as soon as the response arrives. The holiday's symbol and the gift box
/// that opens are only decoration.
/// </summary>
public sealed class HolidayGiftScreen : EventWindow
{
    private const float CentreX = 515, GiftY = 570;

    /// <summary>Seconds to wait for the gift, without and with a connection to the server.</summary>
    private const float OfflineTimeoutSeconds = 3, OnlineTimeoutSeconds = 10;

    private Image _holidaySymbol = null!;
    private CanvasGroup _boxGroup = null!;
    private GiftBox _box = null!;
    private GiftContents _contents = null!;
    private Button _claimButton = null!;
    private LoaderController _loader = null!;
    private Particles _idleSparks = null!, _sparkExplosion = null!, _starExplosion = null!;
    private TaskSlot _openingTask = null!;

    /// <summary>The received gift. The amount is 0 until the response arrives.</summary>
    private (E_RewardType Type, int Amount) _gift;
    private bool _hasShownFlyingGift;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        _openingTask ??= new TaskSlot(App);
        Listen(GameManager.GameRestarting, () => APIManager.InventoryAPI.HolidayGiftReceiver = null);
    }

    protected override void OnVisibilityChanged(bool open)
    {
        // BuildWindow is too early for this, as the window is still inactive there.
        if (open)
            _loader.StartLoader(delay: 1);
    }

    protected override void BuildWindow(UIRect page)
    {
        var season = GameManager.Instance.HolidaySeason;
        var window = page.AddWindow(Text($"{season}_upper"), 1030, 1340);
        var stage = window.AddSunburstPanel(Color.FromHex("#4B2F74"), Color.FromHex("#7A55A8")).At(36, 36, 958, 1252);
        // At this size and position, the stars in the picture surround the gift without covering the number below it.
        stage.AddPicture(Picture.medal_glow).Sized(700, 700).Centred(479, 514);
        _idleSparks = stage.AddEffect(Emissions.Twinkle);
        AddHolidaySymbol(window, $"{season}");
        AddHiddenBox(window);
        _contents = window.AddRect("Gift").Centred(CentreX, GiftY, 450, 450).Add(new GiftContents(160, StyleAmount));
        _contents.Hide();
        AddExplosions(window);
        _claimButton = window.AddButton(Theme.Jade, Text("claim_upper"), Claim, fontSize: 88).Centred(CentreX, 1282, 640, 196);
        _claimButton.Rect.LocalScale = default;
        _loader = window.AddLoader().Centred(CentreX, 1130);
        RequestGift();
    }

    /// <summary>
    /// Adds the picture of the holiday. It may appear a moment later: if the season has changed since the dashboard showed the gift, the picture of the
    /// new season isn't loaded yet.
    /// </summary>
    private void AddHolidaySymbol(UIRect window, string season)
    {
        var symbol = window.AddImage(null).Centred(CentreX, 630, 680, 680).Named(season);
        symbol.KeepsAspectRatio = true;
        symbol.HidesWithoutSprite = true;
        URLSpritesDatabase.Instance.LoadHolidaySprite(season, picture => symbol.Sprite = picture, onError: null);
        _holidaySymbol = symbol;
    }

    private void AddHiddenBox(UIRect window)
    {
        var container = window.AddRect("Box").Centred(CentreX, 700, 720, 720);
        _box = container.AddGiftBox("gold", 720).Centred();
        _boxGroup = container.Add<CanvasGroup>();
        _boxGroup.Alpha = 0;
        container.LocalScale = new(0.5f);
    }

    /// <summary>Adds the sparks and stars that burst out of the box, in front of the gift, which would otherwise hide most of them.</summary>
    private void AddExplosions(UIRect window)
    {
        var container = window.AddRect("Explosions").Centred(CentreX, GiftY);
        _sparkExplosion = container.AddEffect(Emissions.SparkExplosion);
        _starExplosion = container.AddEffect(Emissions.Explosion);
    }

    private static void StyleAmount(Label label)
    {
        label.Color = Color.White;
        label.Shadow = new Shadow(Theme.Ink, new(0, -8));
    }

    private void RequestGift()
    {
        _gift = default;
        _hasShownFlyingGift = false;
        APIManager.InventoryAPI.HolidayGiftReceiver = (type, amount) => _gift = (type, amount);
        _openingTask.Run(C_WaitForGiftServerCallback, owner: Object);
        APIManager.InventoryAPI.RequestHolidayGift();
    }

    private IEnumerator<Wait> C_WaitForGiftServerCallback()
    {
        LockButtons();
        var startTime = App.Clock.ElapsedSeconds;
        yield return Wait.Until(() => _gift.Amount > 0 || App.Clock.ElapsedSeconds - startTime > TimeoutSeconds);
        _loader.StopLoader();
        APIManager.InventoryAPI.HolidayGiftReceiver = null;
        UnlockButtons();
        if (_gift.Amount == 0)
        {
            Log.Error("[HolidayGiftScreen][InitScreen] No gift received from server");
            CloseScreen();
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);
            yield break;
        }
        _contents.Show(_gift.Type, _gift.Amount);
        yield return Wait.For(C_ReplaceSymbolWithBox());
        yield return Wait.For(C_OpenBox());
        yield return Wait.For(_claimButton.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this));
    }

    private static float TimeoutSeconds
    {
        get
        {
            var canGiftArrive = APIManager.IsConnected && PlayerInventoryAPI.IsHolidayGiftRequested;
            return canGiftArrive ? OnlineTimeoutSeconds : OfflineTimeoutSeconds;
        }
    }

    private IEnumerator<Wait> C_ReplaceSymbolWithBox()
    {
        yield return Wait.Seconds(0.2f);
        _holidaySymbol.Object.ScaleTo(1.5f, 2).SetEase(Ease.InOutSine).SetTarget(this);
        yield return Wait.For(_holidaySymbol.FadeTo(0, 2).SetEase(Ease.InExpo).SetTarget(this));
        _idleSparks.Play();
        _boxGroup.Rect.ScaleTo(1, 0.75f).SetEase(Ease.OutBack).SetTarget(this);
        yield return Wait.For(_boxGroup.FadeTo(1, 0.75f).SetTarget(this));
        yield return Wait.Seconds(0.25f);
    }

    private IEnumerator<Wait> C_OpenBox()
    {
        _idleSparks.Stop();
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward);
        yield return Wait.Seconds(0.05f);
        yield return Wait.For(_box.LiftLid(300, 0.5f));
        _sparkExplosion.Play();
        _starExplosion.Play();
        _box.FadeTo(0, 0.5f);
        _contents.Rise();
        yield return Wait.Seconds(1);
    }

    private void Claim()
    {
        ShowFlyingGift();
        CloseIn(1.2f);
    }

    /// <summary>Shows the gift flying to the balance, once.</summary>
    private void ShowFlyingGift()
    {
        if (_hasShownFlyingGift || _gift.Amount == 0)
            return;
        _hasShownFlyingGift = true;
        Rewards.AnimateRewardAndUpdateBalance(_gift.Type, _gift.Amount, _contents.PictureObject);
    }

    protected override void OnWindowClosed()
    {
        _openingTask.Kill();
        App.Tweens.Kill(this);
        APIManager.InventoryAPI.HolidayGiftReceiver = null;
        ShowFlyingGift();
        SidebarsManager.Instance?.sidebarMiddleRightController.ButtonControllersDisplayedListChanged();
        // If an earlier response was lost, the server may already have credited this gift. Request the player's data to correct the balance.
        if (_gift.Amount > 0)
            APIManager.RequestUserReloadIfItIsNotInTheQueue();
    }
}
