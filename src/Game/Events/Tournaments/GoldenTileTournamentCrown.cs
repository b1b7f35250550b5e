namespace Morvane.Game;

/// <summary>A crown in the strip of a season. The nearer to the light it stands, the larger and brighter it is.</summary>
public sealed class GoldenTileTournamentCrown : Behaviour
{
    private const float Grown = 0.35f, Dark = 0.6f;

    private UIRect _float = null!;
    private bool _isWon;
    private SeasonPicture _picture = null!;

    /// <summary>How much it is in the light: the neighbours of the chosen crown are dark.</summary>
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

    /// <summary>It was just won.</summary>
    public void JumpAnimation() => Rect.MoveAnchoredYTo(40, 0.4f).Relative().Ease(Ease.OutSine).Loops(2, Loop.YoYo).Id($"{Object.Id}_jump_movement");

    /// <param name="closeness">1 in the light, 0 or less from the next crown's place on.</param>
    /// <param name="isWon">The player has it, and sees it as bright as the chosen one.</param>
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
