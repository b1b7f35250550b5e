using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The title of a level: its number and where it lies, or the day that it belongs to.</summary>
public sealed class MainGameTopDisplayer : Behaviour
{
    /// <summary>Middles of the title and of the name below it. Above a name of two lines the title makes room for them.</summary>
    private const float Title = 103, Name = 186, TitleOverTwoLines = 86, TwoLines = 174;

    /// <summary>Names that would be smaller than this on one line get a second one.</summary>
    private const float SmallestName = 36;

    /// <summary>Seconds in which a good run brings its next word: between two, the title would only flash.</summary>
    private const float NextWord = 1.5f;

    private static readonly Color _softLight = Color.Hex("#E6DCF2");

    private CanvasGroup _fade = null!;
    private Label _levelLabel = null!, _levelName = null!, _levelDevText = null!;
    private string _name = "", _chapter = "";
    private float _nameSize = 42;

    /// <summary>Between what stands at its sides.</summary>
    public float Room
    {
        private get;
        set
        {
            field = value;
            FitTitle();
        }
    }

    /// <summary>The title comes and goes with it.</summary>
    public UIElementAnimation levelDataPanel { get; private set; } = null!;

    /// <summary>How many kinds of icons lie on the board; 0 in one that was left before.</summary>
    public int differentIcons { private get; set; }

    protected override void OnCreated()
    {
        var panel = Rect.AddRect("LevelData").Fill();
        _fade = panel.Add<CanvasGroup>();
        _levelLabel = panel.AddLabel("", Look.Title);
        _levelLabel.Wrap = false;
        _levelName = panel.AddLabel("").Even();
        _levelName.LineSpacing = 0.95f;
        _levelDevText = panel.AddLabel("", Look.Note).Centred(621, 222);
        _levelDevText.Object.Active = GameManager.Instance.InDevelopment;
        levelDataPanel = panel.AddAnimation(E_ElementAppearAnimationType.moveFromTop);
    }

    protected override void OnEnabled() => Hear(LevelLoader.HasFinishedInitialization, SetDevText);

    private void SetDevText() =>
        _levelDevText.Text = differentIcons > 0 ? $"Different Icons: {differentIcons}" : "(Level in progress loaded)";

    public void SetLevel(int level)
    {
        var (chapter, subchapter) = (Progress.CurrentlyPlayingLevelChapter, Progress.CurrentlyPlayingLevelSubchapter);
        _levelLabel.Text = Text("level_value_upper", ("level_value", Notation.SpacedNumber(level)));
        (_name, _chapter) = level > LevelNumbering.LastBuiltLevel ? (Text("master_levels_upper"), "")
            : (Name($"subchapter_name_{chapter}_{subchapter}"), Name($"chapter_name_{chapter}"));
        Write(Weight.Bold, 42);

        static string Name(string key) => LocalizationManager.InCapitals(Text(key));
    }

    public void SetDailyChallengeTitle(DailyChallengeDayInfo day)
    {
        _levelLabel.Text = Text("daily_challenge_upper");
        _chapter = "";
        _name = LocalizationManager.GetDate(day.Date);
        Write(Weight.Black, 48);
    }

    private void Write(Weight weight, float size)
    {
        var onDark = BackgroundsController.Instance is { IsDark: true };
        (_nameSize, _levelName.Weight) = (size, weight);
        _levelLabel.OnLandscape(onDark);
        _levelName.OnLandscape(onDark);
        if (onDark)
            _levelName.Color = _softLight;
        FitTitle();
    }

    private void FitTitle()
    {
        (_levelName.Text, _levelName.Wrap) = (_name, false);
        _levelName.Sized(Room, 92).AutoFit(SmallestName, _nameSize);
        var breaks = _levelName.Wrap = _levelName.Measure().X > Room;
        _levelName.Text = breaks ? InTwoLines() : _name;
        _levelName.Centred(621, breaks ? TwoLines : Name).AutoFit(28, breaks ? 38 : _nameSize);
        _levelLabel.Centred(621, breaks ? TitleOverTwoLines : Title, Room, 124).AutoFit(40, breaks ? 92 : 104);
    }

    /// <summary>The chapter has a line for itself, and needs no dash or comma at its end: "KOI POND – LIBRARY", as some languages write it.</summary>
    private string InTwoLines() =>
        _chapter.Length == 0 ? _name
        : _name.StartsWith(_chapter, StringComparison.Ordinal) ? $"{_chapter}\n{_name[_chapter.Length..].TrimStart(' ', ',', '–', '·')}"
        : _name.EndsWith(_chapter, StringComparison.Ordinal) ? $"{_name[..^_chapter.Length].TrimEnd()}\n{_chapter}"
        : _name;

    /// <summary>Something more important stands there for some seconds.</summary>
    public void GiveWay(float seconds)
    {
        App.Tweens.Kill(_fade);
        App.Tweens.Sequence().On(_fade).Append(_fade.FadeTo(0, 0.1f)).Interval(seconds - 0.1f + NextWord).Append(_fade.FadeTo(1, 0.2f));
    }
}
