using System.Globalization;
using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Praises a run of good triples: each word is larger and richer than the one before. It stands between bar and board and takes no touch;
/// where stones or a warning stand there, it takes the place of the title.
/// </summary>
public sealed class ComboDisplayer : Behaviour
{
    /// <summary>Seconds until the triple has landed and begins to vanish.</summary>
    private const float Delay = 0.75f;

    private const float Grows = 0.2f, Stays = 0.75f;

    /// <summary>Parts of the volume.</summary>
    private const float Softer = 0.75f, Softest = 0.35f;

    /// <summary>Words begin at twice their size, but not wider than the page.</summary>
    private const float WidestAtFirst = 1200;

    /// <summary>A stone higher than this below the middle of the word would be covered.</summary>
    private const float RoomBelow = 105;

    /// <summary>Place and width in the title's room.</summary>
    private const float TitleX = 604, TitleY = 128, TitleWidth = 500;

    private static readonly (string Key, ComboStyle Style, string Voice)[] _words =
    [
        ("great_capital", ComboStyle.Great, "great"), ("excellent_capital", ComboStyle.Excellent, "excellent"),
        ("awesome_capital", ComboStyle.Awesome, "awesome"), ("amazing_capital", ComboStyle.Amazing, "amazing"),
        ("perfect_capital", ComboStyle.Perfect, "perfect"), ("perfect_capital_combo", ComboStyle.PerfectAgain, "perfect"),
    ];

    private readonly List<PaintedWord> _painted = [];
    private UIRect _container = null!;
    private CanvasGroup _fade = null!;
    private Company _company = null!;
    private TaskSlot _comboAnimHandle = null!;

    private static MainGameUIController? Level => MainGameUIController.Instance;

    protected override void OnCreated()
    {
        _comboAnimHandle = new TaskSlot(App);
        _container = Rect.AddRect("Word").Centred();
        _fade = _container.Add(new CanvasGroup { Alpha = 0, TakesTouch = false });
        _container.Add(Layers.InFrontOfStones);
        _company = _container.AddRect("Company").Centred().Add<Company>();
        foreach (var (key, style, _) in _words)
            _painted.Add(_container.AddRect(key).Add(new PaintedWord(style)));
        _painted.ForEach(static word => word.Object.Active = false);
    }

    protected override void OnEnabled() => Encouragement.StreakIncreased += TriggerComboAnim;
    protected override void OnDisabled() => Encouragement.StreakIncreased -= TriggerComboAnim;

    /// <param name="length">Of the run: 2 is the first that is worth a word.</param>
    public void TriggerComboAnim(int length)
    {
        var index = Math.Min(length, _words.Length + 1) - 2;
        _painted[index].Write(Text(_words[index].Key, ("num", (length - 5).ToString(CultureInfo.InvariantCulture))));
        App.Tasks.Call(Delay, () => Praise(index, length), Object);
    }

    /// <summary>A won level has a ribbon, a lost one nothing to praise.</summary>
    private void Praise(int index, int length)
    {
        if (Gameplay is { BoardFinished: false, gameFailedQueueIsFull: false })
            _comboAnimHandle.Run(() => C_TriggerAnimation(index, length), bound: Object);
    }

    private IEnumerator<Wait> C_TriggerAnimation(int index, int length)
    {
        App.Tweens.Kill(this);
        _painted.ForEach(static word => word.Object.Active = false);
        var word = _painted[index];
        word.Object.Active = true;
        var beside = TakePlace(Rect, word, Grows + Stays);
        _fade.Alpha = 1;
        Say(length);
        word.Object.ScaleTo(1, Grows).From(MathF.Min(2, WidestAtFirst / word.Size.X)).Ease(Ease.OutCubic).On(this);
        _company.Come(word.Style, word.Size.X, Grows, beside);
        yield return Wait.Seconds(Stays);
        _company.Go(Grows);
        word.Object.ScaleTo(0, Grows).On(this);
        _fade.FadeTo(0, Grows).On(this);
        yield return Wait.Seconds(Grows);
        word.Object.Active = false;
    }

    /// <summary>A long run ends in one word again and again: it is said more softly each time.</summary>
    private static void Say(int length)
    {
        var (voice, again) = (GetVoiceSound(length), Math.Max(0, length - _words.Length));
        if (AudioManager.Instance is { } audio && audio.sfxList.Find(sound => sound.clipType == voice) is { } sound)
            audio.PlaySound(voice, p_newVolume: sound.volume * MathF.Max(Softest, MathF.Pow(Softer, again)));
    }

    /// <summary>Brings a word to where no stone lies under it, no larger than it fits there.</summary>
    /// <param name="seconds">How long it stays.</param>
    /// <returns>Whether there is room at its ends.</returns>
    internal static bool TakePlace(UIRect place, PaintedWord word, float seconds)
    {
        var (app, width) = (word.App, word.Size.X);
        if (Level is not { } level)
            return true;
        if (Wide.Is(app) || IsFree(level))
        {
            // Left of the board each word is as large as it can be.
            place.LocalScale = new Vector2(Wide.Is(app) ? MathF.Min(1.2f, MainGameUIController.LeftRoom(app) / (width + 2 * Company.Reach(word.Style))) : 1);
            place.Position = level.encouragementContainerRT.Position;
            return true;
        }
        var title = level.topDisplayer;
        title.GiveWay(seconds);
        place.LocalScale = new Vector2(MathF.Min(1, TitleWidth / width));
        place.Position = title.Object.ToWorldPoint(title.Rect.Bounds.Min with { Y = title.Rect.Bounds.Max.Y } + new Vector2(TitleX, -TitleY));
        return false;
    }

    private static bool IsFree(MainGameUIController level)
    {
        if (Settings.queueBarOnTop && level.queueBarVisualController.lowOnSpace is { Shown: true })
            return false;
        var place = level.encouragementContainerRT;
        var lowest = place.ToWorldPoint(new Vector2(0, -RoomBelow)).Y;
        return MorvaneBoardManager.Instance is not { } board
            || !board.levelLoader.AllTiles.Exists(tile => tile.Active && tile.Object.Position.Y + tile.Object.Scale.Y * MorvaneTile.Size.Y / 2 > lowest);
    }

    /// <summary>In the voice of the player's group; some have none.</summary>
    public static E_AudioClipType GetVoiceSound(int length)
    {
        var voice = ABTests.AudioEncouragementABTestGroup switch
        {
            "B" or "F" => "male",
            "C" or "G" => "female",
            "D" or "H" => "american",
            _ => "",
        };
        return voice.Length == 0 || length < 2 ? E_AudioClipType.none
            : Enum.Parse<E_AudioClipType>($"sfx_voice_{voice}_{_words[Math.Min(length, _words.Length + 1) - 2].Voice}");
    }
}
