namespace Morvane.Rules;

/// <summary>
/// Calendar of the daily challenges, with the number of a challenge level for each day. There is one calendar for even years and another for odd
/// years. Both contain 29 February.
/// </summary>
public sealed class DailyChallengeDatabase
{
    private const int AnyLeapYear = 2024, DaysPerYear = 366;

    public List<ChallengeMonth> EvenYear = [];
    public List<ChallengeMonth> OddYear = [];

    public int GetLevel(bool isEvenYear, int month, int day)
    {
        var months = isEvenYear ? EvenYear : OddYear;
        return months[month - 1].daysLevels[day - 1].level;
    }

    /// <summary>Assigns a level to each day of both calendars.</summary>
    /// <param name="levels">Numbers of at least 732 challenge levels: 366 for even years, followed by 366 for odd years.</param>
    public void RegisterRandomLevelsToDays(IReadOnlyList<int> levels)
    {
        EvenYear = CreateCalendar(levels, firstLevelIndex: 0);
        OddYear = CreateCalendar(levels, firstLevelIndex: DaysPerYear);
    }

    private static List<ChallengeMonth> CreateCalendar(IReadOnlyList<int> levels, int firstLevelIndex)
    {
        List<ChallengeMonth> months = [];
        var levelIndex = firstLevelIndex;
        for (var month = 1; month <= 12; month++)
        {
            var current = new ChallengeMonth { monthName = month };
            for (var day = 1; day <= DateTime.DaysInMonth(AnyLeapYear, month); day++)
            {
                current.daysLevels.Add(new ChallengeDay(day, levels[levelIndex]));
                levelIndex++;
            }
            months.Add(current);
        }
        return months;
    }
}

public sealed class ChallengeMonth
{
    /// <summary>1 is January.</summary>
    public int monthName;
    public List<ChallengeDay> daysLevels = [];
}

public record struct ChallengeDay(int day, int level);
