namespace Morvane.Game;

/// <summary>Switch that starts and stops the auto-player in a level. Visible only if a developer has enabled it.</summary>
public sealed class ResolverButton : Behaviour, IUpdate
{
    private const float KnobXWhenOff = -40, KnobXWhenOn = 40;
    private static readonly Color _offColor = new(0.5f, 0.5f, 0.5f, 0.75f), _onColor = new(0, 1, 0, 0.75f);

    private Resolver _resolver = null!;
    private Image _track = null!, _knob = null!;

    /// <summary>Whether the switch is shown as on.</summary>
    private bool _isShownAsOn;

    protected override void OnCreated()
    {
        _resolver = Object.Add<Resolver>();
        _track = Rect.AddBox(Theme.Ink.WithAlpha(0.4f), cornerRadius: 40).Sized(160, 80).Centred().Named("Resolver");
        _track.MakeButton(_resolver.ToggleResolver);
        _knob = _track.AddBox(_offColor, cornerRadius: 30).Sized(60, 60).Centred(80 + KnobXWhenOff, 40);
        UpdateVisibility(default, GameManager.CurrentGameState);
    }

    protected override void OnEnabled() => Listen(GameManager.GameStateChanged, UpdateVisibility);

    private void UpdateVisibility(E_CurrentGameState previous, E_CurrentGameState current) =>
        _track.Object.Active = current == E_CurrentGameState.game && ABTests.developersPanelSO.ResolverEnabled;

    protected override void OnDisabled() => App.Tweens.Kill("ToggleResolver");

    /// <summary>Shows whether the auto-player is running. Checked in each frame, because it can also stop by itself.</summary>
    public void Update(float seconds)
    {
        if (_isShownAsOn == _resolver.resolverEnabled)
            return;
        _isShownAsOn = !_isShownAsOn;
        App.Tweens.Kill("ToggleResolver");
        _knob.Object.MoveXTo(_isShownAsOn ? KnobXWhenOn : KnobXWhenOff, 0.05f).SetId("ToggleResolver");
        _knob.ColorTo(_isShownAsOn ? _onColor : _offColor, 0.05f).SetId("ToggleResolver");
    }
}
