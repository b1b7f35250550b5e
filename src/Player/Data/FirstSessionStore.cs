using System.Globalization;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Stores when the player's first session on this machine began.</summary>
internal sealed class FirstSessionStore(App app)
{
    private const string PLAYER_INFO_FILE_NAME = "player_info.qdrz", DateFormat = "yyyy-MM-dd", TimeFormat = "HH:mm:ss";

    /// <summary>Local date and time of the first session. Null until it is loaded or created.</summary>
    private DateTime? _date;

    public bool IsSaved => SaveLoadManager.FileExists(PLAYER_INFO_FILE_NAME, "Data");

    /// <summary>Loads the date. If none is saved, the player's first session is the current one.</summary>
    public DateTime LoadOrCreate()
    {
        _date = Load() ?? Create();
        return _date.Value;
    }

    /// <summary>Returns the local date and time of the first session, and loads or creates it if necessary.</summary>
    public DateTime GetDate() => _date ?? LoadOrCreate();

    /// <returns>Null if there is no valid file.</returns>
    private static DateTime? Load()
    {
        var text = SaveLoadManager.LoadFile(PLAYER_INFO_FILE_NAME, "Data");
        if (Json.TryRead<PlayerLocalInfo>(text, out var saved) && ParseDate(saved) is { } date)
            return date;
        var reason = text.Length == 0 ? "Player info null or empty" : "Player info damaged";
        Log.Breadcrumb($"[DataManager][LoadPlayerInfo] Player info could not be loaded: {reason}");
        return null;
    }

    private DateTime Create()
    {
        var now = app.Clock.Now;
        var info = new PlayerLocalInfo
        {
            ip = IPManager.GetIP(ADDRESSFAM.IPv4) ?? "",
            date = now.ToString(DateFormat, CultureInfo.InvariantCulture),
            time = now.ToString(TimeFormat, CultureInfo.InvariantCulture),
            device_id = app.Device.Id,
        };
        SaveLoadManager.SaveFile(Json.Write(info), PLAYER_INFO_FILE_NAME, "Data");
        Log.Breadcrumb($"[DataManager][CreatePlayerInfo] Player info saved {info.device_id[..6]}…");
        // Return the time as it was saved, in whole seconds, so that it is still the same when the file is loaded later.
        return ParseDate(info)!.Value;
    }

    /// <returns>Null if the date or time is invalid.</returns>
    private static DateTime? ParseDate(PlayerLocalInfo info)
    {
        var isValid = DateTime.TryParseExact($"{info.date} {info.time}", $"{DateFormat} {TimeFormat}", CultureInfo.InvariantCulture, DateTimeStyles.None,
            out var date);
        return isValid ? date : null;
    }

    /// <summary>Removes the date from memory. The caller deletes the file.</summary>
    public void Reset() => _date = null;
}
