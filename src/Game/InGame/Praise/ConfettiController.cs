namespace Morvane.Game;

/// <summary>Two bursts from behind the ends of the queue bar: a full one when that was cleared, a small one with every third triple.</summary>
/// <param name="clearWord">Tells that the bar was cleared.</param>
public sealed class ConfettiController(ClearQueueBarAnimationController clearWord) : Behaviour
{
    private const int ComboGoal = 3, Full = 80, Small = 26;

    /// <summary>Of what comes often.</summary>
    private const float Softly = 0.3f;

    /// <summary>Seconds from its sound to the paper.</summary>
    private const float Delay = 0.55f;

    private Particles _leftConfetti = null!, _rightConfetti = null!;
    private int _confettiCounter;

    protected override void OnCreated()
    {
        Object.Add(Layers.BehindStones);
        _leftConfetti = Add(-1, Emissions.ConfettiFromLeft);
        _rightConfetti = Add(1, Emissions.ConfettiFromRight);

        Particles Add(int side, Emission emission)
        {
            var place = Rect.AddRect("Confetti").Centred();
            place.LocalPosition = new(side * (QueueBarVisualController.Width / 2 - 60), 0);
            return place.Add(new Particles { Emission = emission });
        }
    }

    protected override void OnEnabled()
    {
        Hear(Gameplay.MatchesCounterUpdated, CheckForConfetti);
        clearWord.OnClearQueueAnimationTriggered += Celebrate;
    }

    protected override void OnDisabled() => clearWord.OnClearQueueAnimationTriggered -= Celebrate;

    private void CheckForConfetti()
    {
        if (Gameplay.MatchesCounter < 1 || ++_confettiCounter < ComboGoal)
            return;
        _confettiCounter = 0;
        TriggerConfetti(Small);
    }

    private void Celebrate() => TriggerConfetti(Full);

    public void TriggerConfetti(int pieces)
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_confetti, p_newVolume: pieces < Full ? Softly : -1);
        App.Tasks.Call(Delay, () =>
        {
            _leftConfetti.Emit(pieces);
            _rightConfetti.Emit(pieces);
        }, Object);
    }
}
