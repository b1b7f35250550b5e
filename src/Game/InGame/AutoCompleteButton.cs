using System.Numerics;

namespace Morvane.Game;

/// <summary>Button that lets the game pick the remaining tiles. It takes the place of the boosters at the end of a level.</summary>
internal sealed class AutoCompleteButton
{
    private const float MaxWidth = 700;

    /// <summary>Contains the button at its final size, so that its place doesn't depend on the animation.</summary>
    private readonly UIRect _container;
    private readonly CanvasGroup _button;

    public AutoCompleteButton(UIRect parent, Action pressed)
    {
        _container = parent.AddRect("AutoCompletePlace").Sized(MaxWidth, 200);
        var button = _container.AddButton(Theme.Jade, Text("auto_complete_upper"), pressed, Picture.magic_wand_white, 72).Fill().Named("AutoComplete");
        // The button is narrow in windows of some sizes. Let its text shrink further before the text wraps.
        button.Label!.Style = button.Label.Style with { MinSingleLineScale = 0.6f };
        _button = button.Object.Add(new CanvasGroup { Alpha = 0, ReceivesInput = false });
    }

    public void PlaceBelowBoard(float y)
    {
        _container.Centred(621, y, MaxWidth);
        _container.LocalScale = Vector2.One;
    }

    /// <summary>Places the button between the board and the window's edge. If that is too little space, scales the button down.</summary>
    /// <param name="columnX">Horizontal centre of the column with the boosters.</param>
    public void PlaceBesideBoard(float columnX, float y)
    {
        const float MinUnscaledWidth = 400;
        var left = columnX - SideColumnLayout.HalfColumnWidth;
        var right = columnX + SideColumnLayout.GetColumnToEdgeDistance(_container.App) - 24;
        var availableWidth = MathF.Min(MaxWidth, right - left);
        _container.Centred(left + availableWidth / 2, y, MathF.Max(availableWidth, MinUnscaledWidth));
        _container.LocalScale = new Vector2(MathF.Min(1, availableWidth / MinUnscaledWidth));
    }

    /// <summary>Shows the button after the boosters have disappeared.</summary>
    public void Show()
    {
        // The button may still be fading out, if the player has switched the setting off and on again.
        _button.App.Tweens.Kill(_button);
        _button.ReceivesInput = true;
        _button.Alpha = 1;
        _button.Object.LocalScale = Vector2.Zero;
        _button.Object.ScaleTo(1, 0.5f).SetEase(Ease.OutBack).SetDelay(0.5f).SetId("AutoCompleteScale");
    }

    public void Hide()
    {
        _button.ReceivesInput = false;
        _button.FadeTo(0, 0.5f).SetId("AutoCompleteFade");
    }
}
