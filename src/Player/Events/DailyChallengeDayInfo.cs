using System.Globalization;

namespace Morvane.Player;

/// <summary>A day of the daily challenge and the number of its level.</summary>
public sealed record DailyChallengeDayInfo(int Year, E_Month Month, int Day, int Level)
{
    public DateTime Date => new(Year, (int)Month, Day);

    /// <summary>The date in the server's format.</summary>
    public string DateFormated => Date.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
}
