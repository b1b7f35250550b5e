namespace Morvane.Game;

/// <summary>
/// Throws confetti from behind both ends of the queue bar: a little for every third triple, and
/// a lot when the player is praised for emptying the queue.
/// </summary>
/// <param name="clearQueueBarAnimation">Animation for an emptied queue. It triggers the large burst.</param>
public sealed class ConfettiController(ClearQueueBarAnimationController clearQueueBarAnimation) : Behaviour
{
    private const int TriplesPerSmallBurst = 3, LargeBurstPieceCount = 80, SmallBurstPieceCount = 26;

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
        clearQueueBarAnimation.OnClearQueueAnimationTriggered += OnQueueCleared;
    }

    protected override void OnDisabled() => clearQueueBarAnimation.OnClearQueueAnimationTriggered -= OnQueueCleared;

    private void CheckForConfetti()
    {
        if (Gameplay.MatchesCounter < 1 || ++_confettiCounter < TriplesPerSmallBurst)
            return;
        _confettiCounter = 0;
        TriggerConfetti(SmallBurstPieceCount);
    }

    private void OnQueueCleared() => TriggerConfetti(LargeBurstPieceCount);

    /// <param name="pieceCount">Number of pieces that are thrown from each end of the queue bar.</param>
    public void TriggerConfetti(int pieceCount)
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_confetti, p_newVolume: pieceCount < LargeBurstPieceCount ? SmallBurstVolume : -1);
        App.Tasks.RunDelayed(ConfettiDelay, () =>
        {
            _leftConfetti.Emit(pieceCount);
            _rightConfetti.Emit(pieceCount);
        }, Object);
    }
}
