using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// Praises the player for several triples in a row that each took only a few seconds, or only a few picks (see <see
/// cref="EncouragementSO"/>). Each further triple gets a larger word with more decorations.
/// </summary>
public sealed class ComboDisplayer : Behaviour
{
    /// <summary>Seconds from the pick that completes a triple until the praise for it. Meanwhile, the tile lands, and the triple begins to vanish.</summary>
    private const float PraiseDelay = 0.75f;

    private const float GrowDuration = 0.2f, VisibleDuration = 0.75f;

    /// <summary>In a long streak, the highest praise is repeated. Each repetition multiplies its volume by this factor.</summary>
    private const float RepetitionVolumeFactor = 0.75f;

    /// <summary>Minimum volume of repeated praise, relative to the first time.</summary>
    private const float MinVolume = 0.35f;

    /// <summary>Words of praise for the second triple in a row, the third, and so on. The last one is repeated, and counts the repetitions.</summary>
    private static readonly (string Key, ComboStyle Style, string Voice)[] _words =
    [
        ("great_capital", ComboStyle.Great, "great"), ("excellent_capital", ComboStyle.Excellent, "excellent"),
        ("awesome_capital", ComboStyle.Awesome, "awesome"), ("amazing_capital", ComboStyle.Amazing, "amazing"),
        ("perfect_capital", ComboStyle.Perfect, "perfect"), ("perfect_capital_combo", ComboStyle.PerfectAgain, "perfect"),
    ];

    private readonly List<PaintedWord> _paintedWords = [];
    private UIRect _container = null!;
    private CanvasGroup _canvasGroup = null!;
    private WordDecorations _decorations = null!;
    private TaskSlot _comboAnimHandle = null!;

    protected override void OnCreated()
    {
        _comboAnimHandle = new TaskSlot(App);
        _container = Rect.AddRect("Word").Centred();
        _canvasGroup = _container.Add(new CanvasGroup { Alpha = 0, ReceivesInput = false });
        _container.Add(Layers.InFrontOfTiles);
        _decorations = _container.AddRect("Company").Centred().Add<WordDecorations>();
        foreach (var (key, style, _) in _words)
            _paintedWords.Add(_container.AddRect(key).Add(new PaintedWord(style)));
        _paintedWords.ForEach(static word => word.Object.Active = false);
    }

    protected override void OnEnabled() => Encouragement.StreakIncreased += TriggerComboAnim;
    protected override void OnDisabled() => Encouragement.StreakIncreased -= TriggerComboAnim;

    /// <param name="streak">Number of triples in a row, at least 2.</param>
    public void TriggerComboAnim(int streak)
    {
        var word = _paintedWords[GetWordIndex(streak)];
        // Painting is slow, so do it before the word appears. But don't change "Perfect x2" to "Perfect x3" while it is still visible.
        if (!word.Object.Active)
            word.SetText(GetText(streak));
        App.Tasks.RunDelayed(PraiseDelay, () => ShowPraise(streak), Object);
    }

    private static int GetWordIndex(int streak) => Math.Min(streak - 2, _words.Length - 1);

    /// <summary>Returns how often the highest praise has already been given in a streak.</summary>
    private static int GetRepetitionCount(int streak) => Math.Max(0, streak - _words.Length);

    /// <summary>Returns the word for a streak. Only repeated praise contains a number, e.g. "Perfect x2" for the seventh triple in a row.</summary>
    private static string GetText(int streak)
    {
        var number = GetRepetitionCount(streak) + 1;
        return Text(_words[GetWordIndex(streak)].Key, ("num", number.ToString(CultureInfo.InvariantCulture)));
    }

    /// <summary>Shows a word of praise, unless the level has ended. A won level shows a ribbon instead, and a lost one needs no praise.</summary>
    private void ShowPraise(int streak)
    {
        if (Gameplay is { BoardFinished: false, gameFailedQueueIsFull: false })
            _comboAnimHandle.Run(() => C_TriggerAnimation(streak), owner: Object);
    }

    private IEnumerator<Wait> C_TriggerAnimation(int streak)
    {
        App.Tweens.Kill(this);
        _paintedWords.ForEach(static word => word.Object.Active = false);
        var word = _paintedWords[GetWordIndex(streak)];
        word.SetText(GetText(streak));
        word.Object.Active = true;
        var hasSideSpace = PraisePlacement.Place(Rect, word, GrowDuration + VisibleDuration);
        _canvasGroup.Alpha = 1;
        PlayVoice(streak);
        var startScale = MathF.Min(2, GetMaxWidthAtStart() / word.Size.X);
        word.Object.ScaleTo(1, GrowDuration).From(startScale).SetEase(Ease.OutCubic).SetTarget(this);
        _decorations.Show(word.Style, word.Size.X, GrowDuration, hasSideSpace);
        yield return Wait.Seconds(VisibleDuration);
        _decorations.FadeOut(GrowDuration);
        word.Object.ScaleTo(0, GrowDuration).SetTarget(this);
        _canvasGroup.FadeTo(0, GrowDuration).SetTarget(this);
        yield return Wait.Seconds(GrowDuration);
        word.Object.Active = false;
    }

    /// <summary>Returns the maximum width of a word at the start of its animation, when words have up to twice their final size.</summary>
    private float GetMaxWidthAtStart()
    {
        if (!WideLayout.IsActive(App))
            return 1200;
        // The word is to the left of the board, and scaled to fit there. Leave some space for its outline, which isn't part of the word's size.
        return 0.92f * TabletLayout.GetWidthLeftOfQueueBar(App) / Rect.LocalScale.X;
    }

    /// <summary>Plays the spoken word for a streak. In a long streak, the highest praise is repeated, and becomes quieter each time.</summary>
    private static void PlayVoice(int streak)
    {
        var voice = GetVoiceSound(streak);
        var sound = AudioManager.Instance?.sfxList.Find(entry => entry.clipType == voice);
        if (sound is null)
            return;
        var relativeVolume = MathF.Max(MinVolume, MathF.Pow(RepetitionVolumeFactor, GetRepetitionCount(streak)));
        AudioManager.Instance!.PlaySound(voice, p_newVolume: sound.volume * relativeVolume);
    }

    /// <summary>Returns the spoken word for a streak, in the voice for the player's A/B test group. Some groups hear no voice.</summary>
    public static E_AudioClipType GetVoiceSound(int streak)
    {
        var voice = ABTests.AudioEncouragementABTestGroup switch
        {
            "B" or "F" => "male",
            "C" or "G" => "female",
            "D" or "H" => "american",
            _ => "",
        };
        if (voice.Length == 0 || streak < 2)
            return E_AudioClipType.none;
        var word = _words[GetWordIndex(streak)].Voice;
        return Enum.Parse<E_AudioClipType>($"sfx_voice_{voice}_{word}");
    }
}
