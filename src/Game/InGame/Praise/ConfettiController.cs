using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Throws confetti from behind both ends of the queue bar: a little for every third triple, and
/// a lot when the player is praised for emptying the queue.
/// </summary>
/// <param name="clearQueueBarAnimation">Animation for an emptied queue. It triggers the large burst.</param>
public sealed class ConfettiController(ClearQueueBarAnimationController clearQueueBarAnimation) : Behaviour
{
    private const int TriplesPerSmallBurst = 3;

    /// <summary>Number of pieces that are thrown from each end of the queue bar.</summary>
    private const int LargeBurstPieceCount = 80, SmallBurstPieceCount = 26;

    /// <summary>Volume of the small burst. It is low, because this burst is frequent.</summary>
    private const float SmallBurstVolume = 0.3f;

    /// <summary>Lets <see cref="AudioManager.PlaySound"/> use the sound's own volume.</summary>
    private const float NormalVolume = -1;

    /// <summary>Seconds from the end of a triple until the confetti appears.</summary>
    private const float ConfettiDelay = 0.55f;

    private Particles _leftConfetti = null!, _rightConfetti = null!;

    /// <summary>Number of triples since the last small burst.</summary>
    private int _confettiCounter;

    protected override void OnCreated()
    {
        Object.Add(Layers.BehindAllTiles);
        const float Distance = QueueBarVisualController.Width / 2 - 60;
        _leftConfetti = AddConfetti(-Distance);
        _rightConfetti = AddConfetti(Distance);
    }

    private Particles AddConfetti(float x)
    {
        var place = Rect.AddRect("Confetti").Centred();
        place.LocalPosition = new Vector2(x, 0);
        return place.Add(new Particles());
    }

    protected override void OnEnabled()
    {
        Listen(Gameplay.MatchesCounterUpdated, CheckForConfetti);
        clearQueueBarAnimation.OnClearQueueAnimationTriggered += OnQueueCleared;
    }

    protected override void OnDisabled() => clearQueueBarAnimation.OnClearQueueAnimationTriggered -= OnQueueCleared;

    private void CheckForConfetti()
    {
        // The counter of triples is also reset to 0 when a level starts.
        if (Gameplay.MatchesCounter < 1)
            return;
        _confettiCounter++;
        if (_confettiCounter < TriplesPerSmallBurst)
            return;
        _confettiCounter = 0;
        TriggerConfetti(isLargeBurst: false);
    }

    private void OnQueueCleared() => TriggerConfetti(isLargeBurst: true);

    private void TriggerConfetti(bool isLargeBurst) => App.Tasks.RunDelayed(ConfettiDelay, () => EmitConfetti(isLargeBurst), Object);

    private void EmitConfetti(bool isLargeBurst)
    {
        // If the third triple also empties the queue, both bursts start at once. Don't let the quiet sound replace the loud one.
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_confetti, p_skipIfPlaying: !isLargeBurst,
            p_newVolume: isLargeBurst ? NormalVolume : SmallBurstVolume);
        // At the upper edge of a wide window, the confetti would fly out of the window.
        var isBarAtUpperEdge = WideLayout.IsActive(App) && Settings.queueBarOnTop;
        _leftConfetti.Settings = isBarAtUpperEdge ? PraiseEmissions.ConfettiToLeft : PraiseEmissions.ConfettiFromLeft;
        _rightConfetti.Settings = isBarAtUpperEdge ? PraiseEmissions.ConfettiToRight : PraiseEmissions.ConfettiFromRight;
        var pieceCount = isLargeBurst ? LargeBurstPieceCount : SmallBurstPieceCount;
        _leftConfetti.Emit(pieceCount);
        _rightConfetti.Emit(pieceCount);
    }
}
