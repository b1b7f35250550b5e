using System.Numerics;

namespace Morvane.Game;

/// <summary>Shows a ribbon over the board for a moment, with praise for a won level, or with the message that no moves are left.</summary>
public sealed class RibbonAnimationsController : Behaviour
{
    private const string PraiseTweenId = "ribbonMessageAppearingAnimation";

    private static readonly string[] _messagesLocalizationKeys =
    [
        "nice_upper_exclamation", "amazing_upper_exclamation", "wonderful_upper_exclamation", "outstanding_upper_exclamation",
        "welldone_upper_exclamation", "impressive_upper_exclamation", "great_upper_exclamation", "perfect_upper_exclamation",
        "spectacular_upper_exclamation",
    ];

    private Ribbon _praiseRibbon = null!, _lossRibbon = null!;

    protected override void OnCreated()
    {
        _praiseRibbon = new Ribbon(Rect, Picture.ribbon_praise);
        _lossRibbon = new Ribbon(Rect, Picture.ribbon_loss);
    }

    protected override void OnEnabled() => Listen(GameManager.GameStateChanged, OnGameStateChanged);

    /// <summary>Ends the praise if the player skips to the final results.</summary>
    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current == E_CurrentGameState.game_result_final)
            App.Tweens.Kill(PraiseTweenId, complete: true);
    }

    /// <summary>Shows a random word of praise, but never the same one twice in a row.</summary>
    public void ShowRandomMessage()
    {
        int index;
        do
            index = App.Random.Range(0, _messagesLocalizationKeys.Length);
        while (index == Gameplay.LastPraiseIndex);
        Gameplay.LastPraiseIndex = index;
        _praiseRibbon.Flash(_messagesLocalizationKeys[index], minWidth: 0, PraiseTweenId);
    }

    public void ShowNoMoreMovesRibbon()
    {
        var minWidth = TabletLayout.IsActive(App) ? 1600 : 1242;
        _lossRibbon.Flash("no_more_moves", minWidth, "redRibbonMessageAppearingAnimation");
    }

    private sealed class Ribbon
    {
        private const float MaxFontSize = 124;

        private readonly Image _band;
        private readonly Label _text;
        private readonly CanvasGroup _group;

        public Ribbon(UIRect page, Picture band)
        {
            _band = page.AddPicture(band).Centred().Named(band.Name);
            _group = _band.Object.Add(new CanvasGroup { Alpha = 0, ReceivesInput = false });
            _text = _band.AddLabel("").Fill(new Edges(190, 22, 190, 64));
            _text.FontSize = MaxFontSize;
            _text.Weight = FontWeight.Black;
            _text.WordWrap = false;
            _text.Shadow = new Shadow(Theme.Ink.WithAlpha(0.55f), new Vector2(0, -6));
        }

        /// <summary>Shows the ribbon for a moment. It is as wide as its text requires, but not narrower than <paramref name="minWidth"/>.</summary>
        public void Flash(string textKey, float minWidth, string tweenId)
        {
            _text.Text = Text(textKey);
            _text.FontSize = MaxFontSize;
            // Shrink the text if it is wider than the window.
            _text.FontSize *= MathF.Min(1, (_band.App.Camera.CanvasSize.X - 80) / MeasureTextWidth());
            _band.Rect.Width = MathF.Max(minWidth, MeasureTextWidth() + 380);

            var tweens = _band.App.Tweens;
            tweens.Kill(tweenId);
            _band.Rect.AnchoredPosition = Vector2.Zero;
            _group.Alpha = 0;
            tweens.CreateSequence().SetId(tweenId)
                .Append(_band.Object.ScaleTo(1, 0.15f).From(0.7f).SetEase(Ease.InQuad)).Join(_group.FadeTo(1, 0.05f))
                .AppendInterval(0.35f)
                .Append(_band.Rect.MoveAnchoredYTo(-40, 0.4f)).Join(_group.FadeTo(0, 0.3f));
        }

        private float MeasureTextWidth() => _text.Measure(width: float.PositiveInfinity).X;
    }
}
