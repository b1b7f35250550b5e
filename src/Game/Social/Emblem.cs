using Morvane.Rules;

namespace Morvane.Game;

/// <summary>A club's emblem: a symbol on a coloured shield.</summary>
public sealed class Emblem(float size, bool onBusyGround) : Behaviour
{
    private Image _shield = null!, _sign = null!;
    private UIRect _face = null!;

    protected override void OnCreated()
    {
        _face = Rect.AddRect("Face").Fill();
        if (onBusyGround)
            _face.AddPicture(Picture.shield_rim).Fill();
        _shield = _face.AddPicture(Picture.shield).Fill();
        _sign = _face.AddPicture(Picture.emblem_1).Centred(size / 2, 0.48f * size, 0.66f * size, 0.66f * size);
    }

    /// <param name="color">Index of the colour. After the last colour, the index wraps around.</param>
    /// <param name="icon">Index of the symbol, or -1 for an empty shield.</param>
    public void Show(int color, int icon)
    {
        _shield.Color = ClubEmblems.ColorOf(color);
        _sign.Show(icon < 0 ? null : ClubEmblems.SignOf(icon));
    }

    /// <summary>Plays a short animation when the emblem has changed.</summary>
    public void Pop()
    {
        App.Tweens.Kill(this);
        _face.ScaleTo(1, 0.25f).From(0.86f).Ease(Ease.OutBack).On(this);
    }
}

/// <summary>Colours and symbols for club emblems.</summary>
public static class ClubEmblems
{
    private static readonly Color[] Colors =
    [
        Color.Hex("#2FA37C"), Color.Hex("#F1694F"), Color.Hex("#4FA9D8"), Color.Hex("#F8B53A"), Color.Hex("#A98BD6"),
        Color.Hex("#E56A96"), Color.Hex("#5FA36A"), Color.Hex("#4B68B2"), Color.Hex("#2E9AA3"), Color.Hex("#B97A56"),
    ];

    public static Color ColorOf(int color) => Colors[Math.Abs(color % Colors.Length)];
    public static Picture SignOf(int icon) => Picture.Find($"emblem_{Math.Abs(icon % ClubChoices.Signs) + 1}")!;
}
