using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Window with a holiday gift. The server chooses the gift, and it is credited as soon as
/// the response arrives. The symbol of the holiday and the gift box are only an animation.
/// </summary>
public sealed class HolidayGiftScreen : EventWindow
{
    private const float Patience = 3, Middle = 515;

    private TaskSlot _opening = null!;
    private Image _sign = null!;
    private CanvasGroup _boxFade = null!;
    private GiftBox _box = null!;
    private GiftContents _contents = null!;
    private Button _claim = null!;
    private Particles _sparks = null!, _stars = null!;
    private (E_RewardType Type, int Amount) _gift;
    private bool _hasFlown;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        _opening ??= new TaskSlot(App);
        Hear(APIManager.InventoryAPI.HolidayGiftReceived, SetGiftResponse);
        Hear(GameManager.GameRestarting, () => APIManager.InventoryAPI.HolidayGiftIsAwaited = false);
    }

    protected override void BuildWindow(UIRect page)
    {
        var season = GameManager.Instance.HolidaySeason;
        var window = page.AddWindow(Text($"{season}_upper"), 1030, 1340);
        var stage = window.AddStage(Color.Hex("#4B2F74"), Color.Hex("#7A55A8")).At(36, 36, 958, 1252);
        // This picture contains stars. With this size and position, they surround the gift, and don't cover the number below it.
        stage.AddPicture(Picture.medal_glow).Sized(700, 700).Centred(479, 514);
        _sparks = stage.AddEffect(Emissions.Twinkle);
        _stars = stage.AddEffect(Emissions.Explosion);
        _sign = window.AddImage(URLSpritesDatabase.Instance.GetSprite($"{season}")).Centred(Middle, 630, 680, 680);
        _sign.KeepAspect = true;
        var place = window.AddRect("Box").Centred(Middle, 700, 720, 720);
        _boxFade = place.Add<CanvasGroup>();
        _box = place.AddGiftBox("gold", 720).Centred();
        _contents = window.AddRect("Gift").Centred(Middle, 570, 450, 450).Add(new GiftContents(160, static label =>
            (label.Color, label.Shadow) = (Color.White, new Shadow(Look.Ink, new(0, -8)))));
        _claim = window.AddPebble(Look.Jade, Text("claim_upper"), Claim, size: 88).Centred(Middle, 1282, 640, 196);
        _contents.Hide();
        (_boxFade.Alpha, place.LocalScale, _claim.Rect.LocalScale) = (0, new(0.5f), default);
        Ask();
    }

    private void Ask()
    {
        (_gift, _hasFlown, APIManager.InventoryAPI.HolidayGiftIsAwaited) = (default, false, true);
        _opening.Run(C_WaitForGiftServerCallback, bound: Object);
        APIManager.InventoryAPI.RequestHolidayGift();
    }

    private void SetGiftResponse(E_RewardType type, int amount)
    {
        if (APIManager.InventoryAPI.HolidayGiftIsAwaited)
            _gift = (type, amount);
    }

    private IEnumerator<Wait> C_WaitForGiftServerCallback()
    {
        TakeButtons();
        var late = App.Clock.Seconds + Patience;
        yield return Wait.Until(() => _gift.Amount > 0 || App.Clock.Seconds > late);
        APIManager.InventoryAPI.HolidayGiftIsAwaited = false;
        GiveButtonsBack();
        if (_gift.Amount == 0)
        {
            Log.Error("[HolidayGiftScreen][InitScreen] No gift received from server");
            CloseScreen();
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);
            yield break;
        }
        _contents.Show(_gift.Type, _gift.Amount);
        yield return Wait.Seconds(0.2f);
        _sign.Object.ScaleTo(1.5f, 2).Ease(Ease.InOutSine).On(this);
        yield return Wait.For(_sign.FadeTo(0, 2).Ease(Ease.InExpo).On(this));
        _sparks.Play();
        _boxFade.Rect.ScaleTo(1, 0.75f).Ease(Ease.OutBack).On(this);
        yield return Wait.For(_boxFade.FadeTo(1, 0.75f).On(this));
        yield return Wait.Seconds(0.25f);
        _sparks.Stop();
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward);
        yield return Wait.Seconds(0.05f);
        yield return Wait.For(_box.LiftLid(300, 0.5f));
        _stars.Play();
        _box.FadeTo(0, 0.5f);
        _contents.Rise();
        yield return Wait.Seconds(1);
        yield return Wait.For(_claim.Object.ScaleTo(1, 0.4f).Ease(Ease.OutBack).On(this));
    }

    private void Claim()
    {
        Fly();
        CloseIn(1.2f);
    }

    private void Fly()
    {
        if (_hasFlown || _gift.Amount == 0)
            return;
        _hasFlown = true;
        Rewards.FlyAndCount(_gift.Type, _gift.Amount, _contents.Place);
    }

    protected override void Closed()
    {
        _opening.Kill();
        App.Tweens.Kill(this);
        APIManager.InventoryAPI.HolidayGiftIsAwaited = false;
        Fly();
        SidebarsManager.Instance?.sidebarMiddleRightController.ButtonControllersDisplayedListChanged();
        // A remote server may have credited this gift already, if an earlier response was lost. Request the player's data to correct the balance.
        if (_gift.Amount > 0)
            APIManager.RequestUserReloadIfItIsNotInTheQueue();
    }
}
