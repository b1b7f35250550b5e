using Morvane.Rules;

namespace Morvane.Game;

/// <summary>A club's emblem: a symbol on a coloured shield.</summary>
public sealed class Emblem(float size, bool hasRim) : Behaviour
{
    private Image _shield = null!, _icon = null!;
    private UIRect _container = null!;

    protected override void OnCreated()
    {
        _container = Rect.AddRect("Face").Fill();
        if (hasRim)
            _container.AddPicture(Picture.shield_rim).Fill();
        _shield = _container.AddPicture(Picture.shield).Fill();
        _icon = _container.AddPicture(Picture.emblem_1).Centred(size / 2, 0.48f * size, 0.66f * size, 0.66f * size);
    }

    /// <param name="colorIndex">Index of the colour. After the last colour, the index wraps around.</param>
    /// <param name="iconIndex">Index of the symbol, or -1 for an empty shield.</param>
    public void Show(int colorIndex, int iconIndex)
    {
        _shield.Color = ClubEmblems.GetColor(colorIndex);
        _icon.Show(iconIndex < 0 ? null : ClubEmblems.GetIcon(iconIndex));
    }

    /// <summary>Plays a short animation, to point out that the emblem has changed.</summary>
    public void PlayPopAnimation()
    {
        App.Tweens.Kill(this);
        _container.ScaleTo(1, 0.25f).From(0.86f).SetEase(Ease.OutBack).SetTarget(this);
    }
}

/// <summary>Colours and symbols for club emblems.</summary>
public static class ClubEmblems
{
    private static readonly Color[] Colors =
    [
        Color.FromHex("#2FA37C"), Color.FromHex("#F1694F"), Color.FromHex("#4FA9D8"), Color.FromHex("#F8B53A"), Color.FromHex("#A98BD6"),
        Color.FromHex("#E56A96"), Color.FromHex("#5FA36A"), Color.FromHex("#4B68B2"), Color.FromHex("#2E9AA3"), Color.FromHex("#B97A56"),
    ];

    public static Color GetColor(int index) => Colors[Math.Abs(index % Colors.Length)];
    public static Picture GetIcon(int index) => Picture.Find($"emblem_{Math.Abs(index % ClubChoices.EmblemIconCount) + 1}")!;
}
