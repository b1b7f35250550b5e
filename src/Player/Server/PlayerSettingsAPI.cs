namespace Morvane.Player;

/// <summary>Tells the server each change of a setting, and takes the server's settings back.</summary>
public sealed class PlayerSettingsAPI : APIModule
{
    private const string SettingsUpdate = "settings_update";

    public PlayerSettingsAPI()
    {
        Receive("user_reload", answer =>
        {
            if (!answer["settings"].Exists || ServerIsBehind)
                return;
            Settings.UpdateSettings(answer["settings"]);
            Settings.SetAudioSwitches();
        });
        Receive(SettingsUpdate, _ => { });
    }

    /// <summary>The player has changed something of which the server did not know when it told his settings.</summary>
    internal static bool ServerIsBehind => APIManager.IsQueued(SettingsUpdate);

    public void SettingUpdate(string key, string value) => APIManager.QueueRequestAndSend(SettingsUpdate, new() { [key] = value });

    /// <summary>Several settings in one request.</summary>
    public void SettingUpdate(IReadOnlyList<string> keys, IReadOnlyList<string> values) =>
        APIManager.QueueRequestAndSend(SettingsUpdate, new(keys.Zip(values, KeyValuePair.Create<string, string?>)));

    /// <param name="firebaseToken">The device's address for push messages: a secret.</param>
    public void UpdateFirebaseToken(string firebaseToken) => SettingUpdate("firebase_token", firebaseToken);
}
