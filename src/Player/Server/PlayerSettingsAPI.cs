namespace Morvane.Player;

/// <summary>Sends changed settings to the server, and applies the settings stored there.</summary>
public sealed class PlayerSettingsAPI : APIModule
{
    private const string SettingsUpdateRequest = "settings_update";

    public PlayerSettingsAPI()
    {
        RegisterReceiver("user_reload", response =>
        {
            if (!response["settings"].Exists || HasUnconfirmedChanges)
                return;
            Settings.UpdateSettings(response["settings"]);
            Settings.ApplyAudioSettings();
        });
        RegisterReceiver(SettingsUpdateRequest, _ => { });
    }

    /// <summary>True while the server hasn't confirmed the latest changes. Until then, settings from the server are outdated.</summary>
    internal static bool HasUnconfirmedChanges => APIManager.IsQueued(SettingsUpdateRequest);

    public void SettingUpdate(string key, string value) => APIManager.QueueRequestAndSend(SettingsUpdateRequest, new() { [key] = value });

    /// <summary>Sends several changed settings in one request.</summary>
    public void SettingUpdate(IReadOnlyList<string> keys, IReadOnlyList<string> values) =>
        APIManager.QueueRequestAndSend(SettingsUpdateRequest, new(keys.Zip(values, KeyValuePair.Create<string, string?>)));

    /// <param name="firebaseToken">Identifies the device for push messages. This token must be kept secret.</param>
    public void UpdateFirebaseToken(string firebaseToken) => SettingUpdate("firebase_token", firebaseToken);
}
