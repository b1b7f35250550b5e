using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Title of a level, with its number and the name of its chapter, or the date of a daily challenge.</summary>
public sealed class MainGameTopDisplayer : Behaviour
{
    private const float
        // Vertical centres of the title and the name below it.
        TitleY = 103, NameY = 186,
        // Vertical centres of the title and the name if the name needs two lines.
        TitleYAboveTwoLines = 86, TwoLineNameY = 174;

    /// <summary>Minimum font size for a name on one line. If the name doesn't fit at this size, it is broken into two lines.</summary>
    private const float MinNameFontSize = 36;

    /// <summary>
    /// Seconds for which the title stays hidden after a word of praise. Another
    /// word often follows. Without this delay, the title would flash between them.
    /// </summary>
    private const float SecondsHiddenAfterPraise = 1.5f;

    private static readonly Color _nameColorOnDark = Color.FromHex("#E6DCF2");

    private CanvasGroup _canvasGroup = null!;
    private Label _levelLabel = null!, _levelName = null!, _levelDevText = null!;
    private string _subtitle = "", _chapter = "";
    private float _nameFontSize = 42;

    /// <summary>Available width for the title, between the elements on both sides.</summary>
    public float AvailableWidth
    {
        private get;
        set
        {
            field = value;
            FitTitle();
        }
    }

    /// <summary>Animation that shows and hides the title.</summary>
    public UIElementAnimation levelDataPanel { get; private set; } = null!;

    /// <summary>Number of different icons in the level; 0 if the level was resumed. Only displayed to developers.</summary>
    public int differentIcons { private get; set; }

    protected override void OnCreated()
    {
        var panel = Rect.AddRect("LevelData").Fill();
        _canvasGroup = panel.Add<CanvasGroup>();
        _levelLabel = panel.AddLabel("", Theme.StyleTitle);
        _levelLabel.WordWrap = false;
        _levelName = panel.AddLabel("").BalanceLines();
        _levelName.LineSpacing = 0.95f;
        _levelDevText = panel.AddLabel("", Theme.StyleFootnote).Centred(621, 222);
        _levelDevText.Object.Active = GameManager.Instance.InDevelopment;
        levelDataPanel = panel.AddAnimation(E_ElementAppearAnimationType.moveFromTop);
    }

    protected override void OnEnabled() => Listen(LevelLoader.HasFinishedInitialization, SetDevText);

    private void SetDevText() =>
        _levelDevText.Text = differentIcons > 0 ? $"Different Icons: {differentIcons}" : "(Level in progress loaded)";

    public void SetLevel(int level)
    {
        var chapter = Progress.CurrentlyPlayingLevelChapter;
        var subchapter = Progress.CurrentlyPlayingLevelSubchapter;
        _levelLabel.Text = Text("level_value_upper", ("level_value", Notation.SpacedNumber(level)));
        (_subtitle, _chapter) = level > LevelNumbering.LastLevelWithOwnBoard ? (Text("master_levels_upper"), "")
            : (GetUpperText($"subchapter_name_{chapter}_{subchapter}"), GetUpperText($"chapter_name_{chapter}"));
        ApplyTextStyle(FontWeight.Bold, 42);

        static string GetUpperText(string key) => LocalizationManager.ToUpper(Text(key));
    }

    public void SetDailyChallengeTitle(DailyChallengeDayInfo day)
    {
        _levelLabel.Text = Text("daily_challenge_upper");
        _chapter = "";
        _subtitle = LocalizationManager.FormatDate(day.Date);
        ApplyTextStyle(FontWeight.Black, 48);
    }

    private void ApplyTextStyle(FontWeight weight, float size)
    {
        var onDark = BackgroundsController.Instance is { IsDark: true };
        _nameFontSize = size;
        _levelName.Weight = weight;
        _levelLabel.StyleForScenery(onDark);
        _levelName.StyleForScenery(onDark);
        if (onDark)
            _levelName.Color = _nameColorOnDark;
        FitTitle();
    }

    private void FitTitle()
    {
        _levelName.Text = _subtitle;
        _levelName.WordWrap = false;
        _levelName.Sized(AvailableWidth, 92).AutoFit(MinNameFontSize, _nameFontSize);
        var needsTwoLines = _levelName.WordWrap = _levelName.Measure().X > AvailableWidth;
        _levelName.Text = needsTwoLines ? BreakNameIntoTwoLines() : _subtitle;
        _levelName.Centred(621, needsTwoLines ? TwoLineNameY : NameY).AutoFit(28, needsTwoLines ? 38 : _nameFontSize);
        _levelLabel.Centred(621, needsTwoLines ? TitleYAboveTwoLines : TitleY, AvailableWidth, 124).AutoFit(40, needsTwoLines ? 92 : 104);
    }

    /// <summary>
    /// Breaks a name like "KOI POND – LIBRARY" into two lines. The chapter gets a line of its own, and the dash or comma after it is removed.
    /// </summary>
    private string BreakNameIntoTwoLines() =>
        _chapter.Length == 0 ? _subtitle
        : _subtitle.StartsWith(_chapter, StringComparison.Ordinal) ? $"{_chapter}\n{_subtitle[_chapter.Length..].TrimStart(' ', ',', '–', '·')}"
        : _subtitle.EndsWith(_chapter, StringComparison.Ordinal) ? $"{_subtitle[..^_chapter.Length].TrimEnd()}\n{_chapter}"
        : _subtitle;

    /// <summary>Hides the title while a word of praise takes its place.</summary>
    public void HideTemporarily(float seconds)
    {
        App.Tweens.Kill(_canvasGroup);
        App.Tweens.CreateSequence().SetTarget(_canvasGroup).Append(_canvasGroup.FadeTo(0, 0.1f))
            .AppendInterval(seconds - 0.1f + SecondsHiddenAfterPraise).Append(_canvasGroup.FadeTo(1, 0.2f));
    }
}
