namespace Morvane.Game;

/// <summary>Tells the server each change of a setting, and takes the server's settings back.</summary>
public sealed class PlayerSettingsAPI : APIModule
{
    public void SettingUpdate(string key, string value) { }
    public void SettingUpdate(IReadOnlyList<string> keys, IReadOnlyList<string> values) { }
    public void UpdateFirebaseToken(string token) { }
}
