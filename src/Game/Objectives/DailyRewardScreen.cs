using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Screen for the daily gift. The player opens one of three boxes, and can double the gift by watching an ad.</summary>
public sealed class DailyRewardScreen : ScreenBase
{
    private const float BoxSize = 424, BoxSpacing = 346, BoxY = 480, CentreX = 577, OpeningTime = 0.7f;

    /// <summary>While a box opens, the picture expands over the space below it, where the text and the buttons are hidden at that time.</summary>
    private static readonly Vector2 PictureSize = new(1074, 750), ExpandedPictureSize = new(1074, 1040);
    private const float OpenBoxScale = 1.35f, OpenBoxOffset = -130;

    private static readonly string[] _boxColours = ["blue", "gold", "lavender"];

    private readonly List<Choice> _choices = [];
    private Label _subtitleLabel = null!;
    private LabelPanel _congratulations = null!;
    private UIRect _picturePanel = null!;
    private Image _meadow = null!;
    private GiftContents _gift = null!;
    private Button _collect = null!, _collectWithAd = null!;
    private RewardedAdButton _adButton = null!;
    private Particles _sparks = null!, _stars = null!;
    private TaskSlot _idleTask = null!;

    private E_DailyRewardType _selectedDailyReward;
    private bool _collectButtonClicked;

    private E_RewardType Reward => DailyGifts.GetReward(_selectedDailyReward);
    private int Amount => DailyGifts.GetAmount(_selectedDailyReward);

    protected override void Build(UIRect page)
    {
        _idleTask = new TaskSlot(App);
        var window = page.AddWindow(Text("daily_gift_upper"), 1154, 1130, CloseScreen);
        _congratulations = ((UIRect)window.Parent!).AddRibbon(Text("congratulations_upper")).At(217, -66);
        _picturePanel = window.AddSunburstPanel(Color.FromHex("#8CCBE8"), Color.FromHex("#FFF0C4"));
        _picturePanel.Pivot = new(0.5f, 1);
        _picturePanel.At(40, 40, PictureSize.X, PictureSize.Y);
        _meadow = _picturePanel.AddBox(Color.FromHex("#A5D68F"), 3450).Centred(537, 592 + 3450, 6900, 6900);
        foreach (var colour in _boxColours)
        {
            var panel = window.AddRect($"Choice {colour}").Sized(BoxSize, BoxSize).Centred(CentreX, BoxY);
            var box = panel.AddGiftBox(colour, BoxSize).Centred();
            var button = panel.AddBox(Color.White.WithAlpha(0)).Fill(new Edges(40, 60)).MakeSilentButton(() => RewardClicked(colour), Cursor.Hand);
            _choices.Add(new(colour, panel, box, button, panel.AddEffect(Emissions.Twinkle)));
        }
        _sparks = _picturePanel.AddEffect(Emissions.SparksExplosion);
        _stars = _picturePanel.AddEffect(Emissions.Explosion);
        _gift = window.AddRect("Gift").Centred(CentreX, 382, 310, 310).Add(new GiftContents(128));
        _subtitleLabel = window.AddLabel(Text("daily_gift_desc"), Theme.StyleHeading).Centred(CentreX, 926, 980, 150).AutoFit(44, 72);
        _collect = window.AddButton(Theme.Jade, Text("collect_upper"), CollectButtonClicked, fontSize: 66).Centred(298, 926, 440, 184);
        _collectWithAd = window.AddButton(Theme.Gold, Text("collect_double_upper"), CollectAdButtonClicked, Picture.ad, 58).Centred(828, 926, 560, 184);
        _adButton = _collectWithAd.Rect.Add(new RewardedAdButton(_collectWithAd));
    }

    protected override void OnVisibilityChanged(bool open)
    {
        App.Tweens.Kill(this);
        if (open)
            InitScreen();
        else
        {
            _idleTask.Kill();
            _adButton.StopWaiting();
        }
    }

    private void InitScreen()
    {
        _collectButtonClicked = false;
        _gift.Hide();
        (_congratulations.Rect.LocalScale, _collect.Rect.LocalScale, _collectWithAd.Rect.LocalScale) = (default, default, default);
        (_subtitleLabel.Color, _meadow.Color, _picturePanel.Size) = (Theme.Ink, _meadow.Color.WithAlpha(1), PictureSize);
        var places = Enumerable.Range(-1, _choices.Count).OrderBy(_ => App.Random.Range(0f, 1f)).ToArray();
        for (var i = 0; i < _choices.Count; i++)
        {
            var choice = _choices[i];
            choice.Panel.Centred(CentreX + BoxSpacing * places[i], BoxY);
            choice.Panel.Active = choice.Button.Object.Active = true;
            choice.Box.Close();
            choice.Panel.LocalScale = default;
            choice.Panel.ScaleTo(1, 0.5f).SetEase(Ease.OutBack).SetDelay(0.2f).SetTarget(this);
        }
        _adButton.StartWaiting();
        _idleTask.Run(C_AnimateIdleBoxes, owner: Object);
    }

    private IEnumerator<Wait> C_AnimateIdleBoxes()
    {
        yield return Wait.Seconds(0.7f);
        foreach (var choice in _choices)
        {
            choice.Sparks.Play();
            choice.Box.Rect.ScaleTo(1.05f, 0.5f).From(1).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(choice);
        }
    }

    private void RewardClicked(string colour)
    {
        _idleTask.Kill();
        _selectedDailyReward = DailyReward.SelectGift();
        _gift.Show(Reward, Amount);
        _subtitleLabel.FadeTo(0, 0.2f).SetTarget(this);
        foreach (var choice in _choices)
        {
            choice.Button.Object.Active = false;
            choice.Sparks.Stop();
            App.Tweens.Kill(choice);
            choice.Box.Rect.ScaleTo(1, 0.3f).SetTarget(this);
            if (choice.Colour == colour)
                OpenBox(choice);
            else
                choice.Box.FadeTo(0, 0.2f);
        }
    }

    private void OpenBox(Choice choice)
    {
        choice.Panel.MoveToFront();
        _gift.Object.MoveToFront();
        var (panel, y) = (choice.Panel, choice.Panel.AnchoredPosition.Y);
        panel.MoveAnchoredXTo(CentreX, 0.4f).SetEase(Ease.InOutSine).SetTarget(this);
        App.Tweens.CreateSequence()
            .Insert(0, _picturePanel.SizeTo(ExpandedPictureSize, 0.4f).SetEase(Ease.InOutSine))
            .Insert(0, panel.MoveAnchoredYTo(y + OpenBoxOffset, 0.4f).SetEase(Ease.InOutSine))
            .Insert(0, panel.ScaleTo(OpenBoxScale, 0.4f).SetEase(Ease.InOutSine))
            .InsertCallback(OpeningTime + 0.05f, () => AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward))
            .InsertCallback(OpeningTime + 0.3f, () => choice.Box.LiftLid(300 / OpenBoxScale, 0.5f))
            .InsertCallback(1.4f, () => _gift.Rise())
            .InsertCallback(1.5f, PlayParticles)
            .InsertCallback(1.9f, () => choice.Box.FadeTo(0, 0.5f))
            .Insert(1.6f, _picturePanel.SizeTo(PictureSize, 0.4f).SetEase(Ease.InOutSine))
            .Insert(1.6f, panel.MoveAnchoredYTo(y, 0.4f).SetEase(Ease.InOutSine))
            .Insert(1.6f, panel.ScaleTo(1, 0.4f).SetEase(Ease.InOutSine))
            .Insert(1.9f, _meadow.FadeTo(0, 0.5f))
            .Insert(1.8f, _congratulations.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack))
            .Insert(2, _collect.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack))
            .Insert(2, _collectWithAd.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack)).SetTarget(this);
    }

    private void PlayParticles()
    {
        _sparks.Play();
        _stars.Play();
    }

    private void CollectButtonClicked()
    {
        if (!_collectButtonClicked)
            Collect(1);
    }

    private void CollectAdButtonClicked()
    {
        if (_collectButtonClicked)
            return;
        _collectButtonClicked = true;
        var earned = false;
        AdsMediatorManager.Instance.ShowRewardedAd(() => Collect(earned ? 2 : 1), () => earned = true, "DailyReward");
    }

    /// <summary>Credits the gift immediately. The player keeps it even if the screen is closed during the animation.</summary>
    private void Collect(int multiplier)
    {
        var (reward, amount) = (Reward, Amount);
        _collectButtonClicked = true;
        _gift.Show(reward, amount * multiplier);
        DailyReward.ReceiveDailyReward(reward, amount, multiplier);
        Rewards.FlyAndUpdateBalance(reward, amount * multiplier, _gift.PictureObject);
        CloseIn(1.2f);
    }

    private sealed record Choice(string Colour, UIRect Panel, GiftBox Box, Button Button, Particles Sparks);
}
