using Morvane.Base;

namespace Morvane.Player;

/// <summary>Sends changed settings to the server, and applies the settings stored there.</summary>
public sealed class PlayerSettingsAPI : APIModule
{
    private const string SettingsUpdateRequest = "settings_update";

    public PlayerSettingsAPI()
    {
        RegisterReceiver("user_reload", OnPlayerDataReceived);
        RegisterReceiver(SettingsUpdateRequest, _ => { });
    }

    /// <summary>True while the server hasn't confirmed the latest changes. Until then, settings from the server are outdated.</summary>
    internal static bool HasUnconfirmedChanges => APIManager.IsQueued(SettingsUpdateRequest);

    public void SettingUpdate(string key, string value) => APIManager.QueueRequestAndSend(SettingsUpdateRequest, new() { [key] = value });

    /// <summary>Sends several changed settings in one request.</summary>
    public void SettingUpdate(IReadOnlyList<string> keys, IReadOnlyList<string> values)
    {
        OrderedDictionary<string, string?> parameters = [];
        foreach (var (key, value) in keys.Zip(values))
            parameters.Add(key, value);
        APIManager.QueueRequestAndSend(SettingsUpdateRequest, parameters);
    }

    /// <param name="firebaseToken">Identifies the device for push messages. This token must be kept secret.</param>
    public void UpdateFirebaseToken(string firebaseToken) => SettingUpdate("firebase_token", firebaseToken);

    private static void OnPlayerDataReceived(JsonData response)
    {
        if (!response["settings"].Exists || HasUnconfirmedChanges)
            return;
        Settings.UpdateSettings(response["settings"]);
        Settings.ApplyAudioSettings();
    }
}
