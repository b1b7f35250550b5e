using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Screen for the daily gift. The player opens one of three boxes, and can double the gift by watching an ad.</summary>
public sealed class DailyRewardScreen : ScreenBase
{
    private const float BoxSize = 424, BoxSpacing = 346, BoxY = 480, CentreX = 577, GiftY = 382;

    /// <summary>Scale and vertical offset of a box while it opens.</summary>
    private const float OpenBoxScale = 1.35f, OpenBoxOffset = -130;

    /// <summary>While a box opens, the text and the buttons below the picture are hidden, and the picture expands into their space.</summary>
    private static readonly Vector2 PictureSize = new(1074, 750), ExpandedPictureSize = new(1074, 1040);

    private static readonly string[] _boxColourNames = ["blue", "gold", "lavender"];

    private UIRect _picturePanel = null!;
    private Image _meadow = null!;
    private readonly List<BoxChoice> _boxChoices = [];
    private TaskSlot _idleAnimationTask = null!;

    /// <summary>Sparks and stars that burst out of the box, in front of the gift, which would otherwise hide most of them.</summary>
    private UIRect _explosions = null!;
    private Particles _sparks = null!, _stars = null!;
    private Label _subtitleLabel = null!;

    // These elements appear when a box has opened.
    private LabelPanel _congratulationsRibbon = null!;
    private GiftContents _giftContents = null!;
    private Button _collectButton = null!, _collectWithAdButton = null!;
    private RewardedAdButton _adButton = null!;

    private E_DailyRewardType _selectedDailyReward;

    /// <summary>Whether the player has collected the gift, or is watching the ad that doubles it.</summary>
    private bool _collectButtonClicked;

    private E_RewardType RewardType => DailyGifts.GetReward(_selectedDailyReward);
    private int RewardAmount => DailyGifts.GetAmount(_selectedDailyReward);

    protected override void Build(UIRect page)
    {
        _idleAnimationTask = new TaskSlot(App);
        var window = page.AddWindow(Text("daily_gift_upper"), 1154, 1130, CloseScreen);
        _congratulationsRibbon = ((UIRect)window.Parent!).AddRibbon(Text("congratulations_upper")).At(217, -66);
        AddMeadow(window);
        foreach (var colour in _boxColourNames)
            AddBox(window, colour);
        _giftContents = window.AddRect("Gift").Centred(CentreX, GiftY, 310, 310).Add(new GiftContents(128));
        _explosions = window.AddRect("Explosions").Centred(CentreX, GiftY);
        _sparks = _explosions.AddEffect(Emissions.SparkExplosion);
        _stars = _explosions.AddEffect(Emissions.Explosion);
        _subtitleLabel = window.AddLabel(Text("daily_gift_desc"), Theme.StyleHeading).Centred(CentreX, 926, 980, 150).AutoFit(44, 72);
        _collectButton = window.AddButton(Theme.Jade, Text("collect_upper"), CollectButtonClicked, fontSize: 66).Centred(298, 926, 440, 184);
        _collectWithAdButton = window.AddButton(Theme.Gold, Text("collect_double_upper"), CollectAdButtonClicked, Picture.ad, 58).Centred(828, 926, 560, 184);
        _adButton = _collectWithAdButton.Rect.Add(new RewardedAdButton(_collectWithAdButton));
    }

    private void AddMeadow(UIRect window)
    {
        _picturePanel = window.AddSunburstPanel(Color.FromHex("#8CCBE8"), Color.FromHex("#FFF0C4"));
        // The panel expands downwards.
        _picturePanel.Pivot = new(0.5f, 1);
        _picturePanel.At(40, 40, PictureSize.X, PictureSize.Y);
        // The horizon is the top of a large disc.
        const float radius = 3450;
        _meadow = _picturePanel.AddBox(Color.FromHex("#A5D68F"), radius).Centred(537, 592 + radius, 2 * radius, 2 * radius);
    }

    private void AddBox(UIRect window, string colour)
    {
        var panel = window.AddRect($"Choice {colour}").Sized(BoxSize, BoxSize).Centred(CentreX, BoxY);
        var box = panel.AddGiftBox(colour, BoxSize).Centred();
        var tapArea = panel.AddBox(Color.White.WithAlpha(0)).Fill(new Edges(40, 60));
        var button = tapArea.MakeSilentButton(() => RewardClicked(colour), Cursor.Hand);
        // When the screen opens again, the sparks have to wait until the boxes have appeared.
        var sparks = panel.AddEffect(Emissions.Twinkle with { ContinuesWhenShownAgain = false });
        _boxChoices.Add(new BoxChoice(colour, panel, box, button, sparks));
    }

    protected override void OnVisibilityChanged(bool open)
    {
        App.Tweens.Kill(this);
        if (open)
            InitScreen();
        else
        {
            _idleAnimationTask.Kill();
            _adButton.StopWaitingForAd();
        }
    }

    private void InitScreen()
    {
        _collectButtonClicked = false;
        _giftContents.Hide();
        _congratulationsRibbon.Rect.LocalScale = default;
        _collectButton.Rect.LocalScale = default;
        _collectWithAdButton.Rect.LocalScale = default;
        _subtitleLabel.Color = Theme.Ink;
        _meadow.Color = _meadow.Color.WithAlpha(1);
        _picturePanel.Size = PictureSize;
        ShowClosedBoxes();
        _adButton.StartWaitingForAd();
        _idleAnimationTask.Run(C_AnimateIdleBoxes, owner: Object);
    }

    /// <summary>Shows the closed boxes side by side, in random order.</summary>
    private void ShowClosedBoxes()
    {
        // -1 is the place on the left, 0 the one in the middle, and 1 the one on the right.
        var places = Enumerable.Range(-1, _boxChoices.Count).OrderBy(_ => App.Random.Range(0f, 1f)).ToArray();
        foreach (var (i, choice) in _boxChoices.Index())
        {
            choice.Panel.Active = true;
            choice.Button.Object.Active = true;
            choice.Box.Close();
            choice.Panel.Centred(CentreX + BoxSpacing * places[i], BoxY);
            choice.Panel.LocalScale = default;
            choice.Panel.ScaleTo(1, 0.5f).SetEase(Ease.OutBack).SetDelay(0.2f).SetTarget(this);
        }
    }

    private IEnumerator<Wait> C_AnimateIdleBoxes()
    {
        yield return Wait.Seconds(0.7f);
        foreach (var choice in _boxChoices)
        {
            choice.Sparks.Play();
            choice.Box.Rect.ScaleTo(1.05f, 0.5f).From(1).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(choice);
        }
    }

    private void RewardClicked(string colour)
    {
        _idleAnimationTask.Kill();
        _selectedDailyReward = DailyReward.SelectGift();
        _giftContents.Show(RewardType, RewardAmount);
        _subtitleLabel.FadeTo(0, 0.2f).SetTarget(this);
        foreach (var choice in _boxChoices)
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

    private void OpenBox(BoxChoice choice)
    {
        var panel = choice.Panel;
        panel.MoveToFront();
        _giftContents.Object.MoveToFront();
        _explosions.MoveToFront();
        panel.MoveAnchoredXTo(CentreX, 0.4f).SetEase(Ease.InOutSine).SetTarget(this);
        var y = panel.AnchoredPosition.Y;
        App.Tweens.CreateSequence()
            // The box grows, and the picture expands.
            .Insert(0, _picturePanel.SizeTo(ExpandedPictureSize, 0.4f).SetEase(Ease.InOutSine))
            .Insert(0, panel.MoveAnchoredYTo(y + OpenBoxOffset, 0.4f).SetEase(Ease.InOutSine))
            .Insert(0, panel.ScaleTo(OpenBoxScale, 0.4f).SetEase(Ease.InOutSine))
            // The lid opens, and the gift rises.
            .InsertCallback(0.75f, () => AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward))
            .InsertCallback(1, () => choice.Box.LiftLid(300 / OpenBoxScale, 0.5f))
            .InsertCallback(1.4f, () => _giftContents.Rise())
            .InsertCallback(1.5f, PlayParticles)
            // The picture shrinks, and only the gift stays.
            .Insert(1.6f, _picturePanel.SizeTo(PictureSize, 0.4f).SetEase(Ease.InOutSine))
            .Insert(1.6f, panel.MoveAnchoredYTo(y, 0.4f).SetEase(Ease.InOutSine))
            .Insert(1.6f, panel.ScaleTo(1, 0.4f).SetEase(Ease.InOutSine))
            .InsertCallback(1.9f, () => choice.Box.FadeTo(0, 0.5f))
            .Insert(1.9f, _meadow.FadeTo(0, 0.5f))
            // The ribbon and the buttons appear.
            .Insert(1.8f, _congratulationsRibbon.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack))
            .Insert(2, _collectButton.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack))
            .Insert(2, _collectWithAdButton.Object.ScaleTo(1, 0.4f).SetEase(Ease.OutBack))
            .SetTarget(this);
    }

    private void PlayParticles()
    {
        _sparks.Play();
        _stars.Play();
    }

    private void CollectButtonClicked()
    {
        if (!_collectButtonClicked)
            CollectGift(multiplier: 1);
    }

    private void CollectAdButtonClicked()
    {
        if (_collectButtonClicked)
            return;
        _collectButtonClicked = true;
        // The gift isn't doubled if the player closes the ad early.
        var multiplier = 1;
        AdsMediatorManager.Instance.ShowRewardedAd(afterCloseAction: () => CollectGift(multiplier), () => multiplier = 2, "DailyReward");
    }

    /// <summary>Credits the gift immediately. The player keeps it even if the screen is closed during the animation.</summary>
    private void CollectGift(int multiplier)
    {
        var reward = RewardType;
        var amount = RewardAmount;
        _collectButtonClicked = true;
        _giftContents.Show(reward, amount * multiplier);
        DailyReward.ReceiveDailyReward(reward, amount, multiplier);
        Rewards.AnimateRewardAndUpdateBalance(reward, amount * multiplier, _giftContents.PictureObject);
        CloseIn(1.2f);
    }

    private sealed record BoxChoice(string Colour, UIRect Panel, GiftBox Box, Button Button, Particles Sparks);
}
