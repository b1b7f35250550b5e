namespace Morvane.Game;

/// <summary>
/// Throws confetti from behind both ends of the queue bar: a lot when the player
/// has emptied a well-filled queue, and a little for every third triple.
/// </summary>
/// <param name="clearWordAnimation">Animation for an emptied queue. It triggers the large burst.</param>
public sealed class ConfettiController(ClearQueueBarAnimationController clearWordAnimation) : Behaviour
{
    private const int ComboGoal = 3, LargeBurstCount = 80, SmallBurstCount = 26;

    /// <summary>Volume of the small burst. It is low, because this burst is frequent.</summary>
    private const float SmallBurstVolume = 0.3f;

    /// <summary>Seconds from the start of the sound until the confetti appears.</summary>
    private const float ConfettiDelay = 0.55f;

    private Particles _leftConfetti = null!, _rightConfetti = null!;
    private int _confettiCounter;

    protected override void OnCreated()
    {
        Object.Add(Layers.BehindAllTiles);
        _leftConfetti = Add(-1, Emissions.ConfettiFromLeft);
        _rightConfetti = Add(1, Emissions.ConfettiFromRight);

        Particles Add(int side, ParticleSettings emission)
        {
            var place = Rect.AddRect("Confetti").Centred();
            place.LocalPosition = new(side * (QueueBarVisualController.Width / 2 - 60), 0);
            return place.Add(new Particles { Settings = emission });
        }
    }

    protected override void OnEnabled()
    {
        Listen(Gameplay.MatchesCounterUpdated, CheckForConfetti);
        clearWordAnimation.OnClearQueueAnimationTriggered += OnQueueCleared;
    }

    protected override void OnDisabled() => clearWordAnimation.OnClearQueueAnimationTriggered -= OnQueueCleared;

    private void CheckForConfetti()
    {
        if (Gameplay.MatchesCounter < 1 || ++_confettiCounter < ComboGoal)
            return;
        _confettiCounter = 0;
        TriggerConfetti(SmallBurstCount);
    }

    private void OnQueueCleared() => TriggerConfetti(LargeBurstCount);

    /// <param name="pieceCount">Number of pieces at each end of the bar.</param>
    public void TriggerConfetti(int pieceCount)
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_confetti, p_newVolume: pieceCount < LargeBurstCount ? SmallBurstVolume : -1);
        App.Tasks.RunDelayed(ConfettiDelay, () =>
        {
            _leftConfetti.Emit(pieceCount);
            _rightConfetti.Emit(pieceCount);
        }, Object);
    }
}
