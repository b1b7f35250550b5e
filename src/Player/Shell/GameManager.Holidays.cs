using Morvane.Base;

namespace Morvane.Player;

public enum E_HolidaySeason
{
    none,
    new_year,
    valentine,
    saint_patrick,
    easter,
    earth_day,
    mothers_day,
    fathers_day,
    back_to_school,
    halloween,
    black_friday,
    cyber_monday,
    christmas,
}

// The server sends the current holiday season and the next one. The names of the properties that save them are also preference keys, and must not change.
public sealed partial class GameManager
{
    public E_HolidaySeason HolidaySeason
    {
        get => ParseHolidaySeason(App.Preferences.GetText(nameof(HolidaySeason), "none"));
        set => App.Preferences.Set(nameof(HolidaySeason), $"{value}");
    }

    public DateTime HolidaySeasonEnds
    {
        get => GetSavedDate(nameof(HolidaySeasonEnds), DateTime.MinValue);
        set => SaveDate(nameof(HolidaySeasonEnds), value);
    }

    public E_HolidaySeason NextHolidaySeason
    {
        get => ParseHolidaySeason(App.Preferences.GetText(nameof(NextHolidaySeason), "none"));
        set => App.Preferences.Set(nameof(NextHolidaySeason), $"{value}");
    }

    public DateTime NextHolidaySeasonStarts
    {
        get => GetSavedDate(nameof(NextHolidaySeasonStarts), DateTime.MaxValue);
        set => SaveDate(nameof(NextHolidaySeasonStarts), value);
    }

    public DateTime LastHolidayGiftClaimDate
    {
        get => LocalTime.ReadLastTime(nameof(LastHolidayGiftClaimDate));
        set => SaveDate(nameof(LastHolidayGiftClaimDate), value);
    }

    public bool IsHolidayGiftCooldownOver()
    {
        var cooldownMinutes = InDevelopment ? 24 : 24 * 60;
        return App.Clock.Now > LastHolidayGiftClaimDate.AddMinutes(cooldownMinutes);
    }

    /// <summary>Reads {"current": {"season", "ends"}, "next": {"season", "starts"}}, where the times are seconds from now.</summary>
    public void SetHolidaySeason(JsonData seasons)
    {
        HolidaySeason = ParseHolidaySeason(seasons["current"]["season"].Text);
        if (HolidaySeason != E_HolidaySeason.none)
            HolidaySeasonEnds = LocalTime.GetTimeFromNow(seasons["current"]["ends"].Int);
        NextHolidaySeason = ParseHolidaySeason(seasons["next"]["season"].Text);
        if (NextHolidaySeason != E_HolidaySeason.none)
            NextHolidaySeasonStarts = LocalTime.GetTimeFromNow(seasons["next"]["starts"].Int);
    }

    /// <summary>
    /// Ends the current holiday season after its end date, and starts the next one after its start date. The end of the new season isn't known yet, so the
    /// game requests it. Until the server responds, the new season is assumed to last a day.
    /// </summary>
    public void CheckSeasonDate()
    {
        if (HolidaySeason != E_HolidaySeason.none && App.Clock.Now > HolidaySeasonEnds)
        {
            HolidaySeason = E_HolidaySeason.none;
            HolidaySeasonEnds = DateTime.MinValue;
        }
        if (NextHolidaySeason != E_HolidaySeason.none && App.Clock.Now > NextHolidaySeasonStarts)
        {
            HolidaySeason = NextHolidaySeason;
            HolidaySeasonEnds = App.Clock.Now.AddDays(1);
            NextHolidaySeason = E_HolidaySeason.none;
            NextHolidaySeasonStarts = DateTime.MaxValue;
            SocialEventsManager.Instance.RequestNextEvents();
        }
    }

    /// <summary>Parses the name of a season. Returns <c>none</c> if this version of the game doesn't know the season.</summary>
    private static E_HolidaySeason ParseHolidaySeason(string name)
    {
        // Enum.TryParse would also accept numbers and lists.
        foreach (var season in Enum.GetValues<E_HolidaySeason>())
            if ($"{season}" == name)
                return season;
        Log.Warning($"[GameManager][SetHolidaySeason] There is no season \"{name}\"");
        return E_HolidaySeason.none;
    }

    private DateTime GetSavedDate(string key, DateTime fallback) =>
        LocalTime.TryParse(App.Preferences.GetText(key), out var date) ? date : fallback;

    private void SaveDate(string key, DateTime date) => App.Preferences.Set(key, LocalTime.Format(date));
}
