namespace Morvane.Game;

/// <summary>Crown in a <see cref="CrownStrip"/>. It grows and brightens when it is highlighted.</summary>
public sealed class GoldenTileTournamentCrown : Behaviour
{
    private const float Grown = 0.35f, Dark = 0.6f;

    private UIRect _float = null!;
    private bool _isWon;
    private SeasonPicture _picture = null!;

    /// <summary>How much the crown is highlighted: 1 for the selected crown, 0 for its neighbours.</summary>
    public float Closeness { get; private set; } = -1;

    public Image crownImage { get; private set; } = null!;

    protected override void OnCreated()
    {
        _float = Rect.AddRect("Float").Fill();
        crownImage = _float.AddImage(null).Fill();
        crownImage.KeepAspect = true;
        _picture = crownImage.Object.Add<SeasonPicture>();
    }

    protected override void OnEnabled() => _float.MoveAnchoredYTo(12, 1.2f).From(0).Ease(Ease.InOutSine).Loops(-1, Loop.YoYo).On(this);

    protected override void OnDisabled() => App.Tweens.Kill(this);

    public void SetCrown(string season, int level) => _picture.Show(season, $"{level}");

    /// <summary>Lets the crown jump when the player has won it.</summary>
    public void JumpAnimation() => Rect.MoveAnchoredYTo(40, 0.4f).Relative().Ease(Ease.OutSine).Loops(2, Loop.YoYo).Id($"{Object.Id}_jump_movement");

    /// <param name="closeness">1 if this crown is highlighted, 0 or less if the highlight is at least one crown away.</param>
    /// <param name="isWon">Whether the player has won the crown. Won crowns are as bright as the highlighted one.</param>
    public void Light(float closeness, bool isWon)
    {
        closeness = Math.Clamp(closeness, 0, 1);
        closeness *= closeness * (3 - 2 * closeness);
        if (closeness == Closeness && isWon == _isWon)
            return;
        (Closeness, _isWon) = (closeness, isWon);
        Rect.LocalScale = new(1 + Grown * closeness);
        var light = isWon ? 1 : Dark + (1 - Dark) * closeness;
        crownImage.Color = new Color(light, light, light);
    }
}
