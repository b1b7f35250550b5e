using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The title of a level: its number and where it lies, or the day that it belongs to.</summary>
public sealed class MainGameTopDisplayer : Behaviour
{
    // Wide titles stay clear of the buttons beside them. The shop comes with its level.
    private const float RoomBesideShop = 470, RoomWithoutShop = 596, NarrowRoom = 480;
    private const int FirstLevelWithShop = 4;

    private static readonly Color _light = Color.Hex("#FFF8EA"), _softLight = Color.Hex("#D9CBEA");

    private CanvasGroup _fade = null!;
    private Label _levelLabel = null!, _levelName = null!, _levelDevText = null!;
    private float _usualRoom = RoomWithoutShop;
    private float _nameSize = 46;

    /// <summary>For a title that does not stand in the middle of the page.</summary>
    public float? Room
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
        _levelLabel = panel.AddLabel("", Look.Title).Centred(621, 103, RoomWithoutShop, 124);
        _levelName = panel.AddLabel("").Centred(621, 186, RoomWithoutShop, 60);
        _levelLabel.Wrap = _levelName.Wrap = false;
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
        _levelName.Text = level > LevelNumbering.LastBuiltLevel ? Text("master_levels_upper")
            : LocalizationManager.InCapitals(Text($"subchapter_name_{chapter}_{subchapter}"));
        Write(level < FirstLevelWithShop ? RoomWithoutShop : RoomBesideShop, Weight.Bold, 42);
    }

    public void SetDailyChallengeTitle(DailyChallengeDayInfo day)
    {
        _levelLabel.Text = Text("daily_challenge_upper");
        _levelName.Text = Text("daily_challenge_date_format",
            ("month_name", LocalizationManager.GetMonthTranslation((int)day.Month, uppercase: true)),
            ("day_number", day.Day),
            ("year_number", day.Year));
        Write(RoomBesideShop, Weight.Black, 48);
    }

    private void Write(float room, Weight weight, float size)
    {
        var onDark = BackgroundsController.Instance is { IsDark: true };
        (_usualRoom, _nameSize, _levelName.Weight) = (room, size, weight);
        (_levelLabel.Color, _levelName.Color) = onDark ? (_light, _softLight) : (Look.Ink, Look.SoftInk);
        FitTitle();
    }

    private void FitTitle()
    {
        _levelLabel.Sized(Room ?? _usualRoom).AutoFit(40, 104);
        // Where there is little room the name is broken rather than tiny.
        var breaks = Room < NarrowRoom;
        _levelName.Wrap = breaks;
        _levelName.Centred(621, breaks ? 198 : 186, Room ?? RoomWithoutShop, breaks ? 96 : 60).AutoFit(breaks ? 34 : 28, _nameSize);
    }

    /// <summary>Something more important stands there for some seconds.</summary>
    public void GiveWay(float seconds)
    {
        App.Tweens.Kill(_fade);
        App.Tweens.Sequence().On(_fade).Append(_fade.FadeTo(0, 0.1f)).Interval(seconds - 0.1f).Append(_fade.FadeTo(1, 0.2f));
    }
}
