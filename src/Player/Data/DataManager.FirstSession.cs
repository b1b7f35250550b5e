using System.Globalization;
using Morvane.Base;

namespace Morvane.Player;

public sealed partial class DataManager
{
    public const string PLAYER_INFO_FILE_NAME = "player_info.qdrz";

    private PlayerLocalInfo? _playerLocalInfo;

    public bool PlayerInfoSaved => SaveLoadManager.FileExists(PLAYER_INFO_FILE_NAME, "Data");

    /// <summary>Saves the current time as that of the player's first session on this machine, unless one is already saved.</summary>
    public void SavePlayerInfo() => _playerLocalInfo = LoadPlayerInfo() ?? CreatePlayerInfo();

    /// <summary>Local date and time of the player's first session on this machine.</summary>
    public DateTime GetPlayerInfoCompleteDate()
    {
        if (_playerLocalInfo is null)
            SavePlayerInfo();
        return ParseFirstSessionDate(_playerLocalInfo!)!.Value;
    }

    /// <returns>Null if the date or time is invalid.</returns>
    private static DateTime? ParseFirstSessionDate(PlayerLocalInfo info)
    {
        var isValid = DateTime.TryParseExact($"{info.date} {info.time}", "yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture, DateTimeStyles.None,
            out var date);
        return isValid ? date : null;
    }

    private static PlayerLocalInfo? LoadPlayerInfo()
    {
        var text = SaveLoadManager.LoadFile(PLAYER_INFO_FILE_NAME, "Data");
        if (Json.TryRead<PlayerLocalInfo>(text, out var saved) && ParseFirstSessionDate(saved) is not null)
            return saved;
        var reason = text.Length == 0 ? "Player info null or empty" : "Player info damaged";
        Log.Breadcrumb($"Player info could not be loaded: {reason}");
        return null;
    }

    private PlayerLocalInfo CreatePlayerInfo()
    {
        var now = app.Clock.Now;
        var info = new PlayerLocalInfo
        {
            ip = IPManager.GetIP(ADDRESSFAM.IPv4) ?? "",
            date = now.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture),
            time = now.ToString("HH:mm:ss", CultureInfo.InvariantCulture),
            device_id = app.Device.Id,
        };
        SaveLoadManager.SaveFile(Json.Write(info), PLAYER_INFO_FILE_NAME, "Data");
        Log.Breadcrumb($"Player info saved {info.device_id[..6]}…");
        return info;
    }
}
