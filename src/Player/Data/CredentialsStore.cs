using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Loads and saves the player's credentials. They are stored in a file, a backup file and the preferences, so that players don't lose their account if one
/// of these is damaged. The token is encrypted in all three.
/// </summary>
internal sealed class CredentialsStore(App app)
{
    public const string PLAYER_CREDENTIALS_FILE_NAME = "player_credentials.qdrz",
        PLAYER_CREDENTIALS_FILE_BACKUP_NAME = "player_credentials_backup.qdrk",
        PLAYER_CREDENTIALS_BACKUP_FOLDER = "PlayerCredentials",
        PLAYER_PREF_CREDENTIALS_ID = "player_pref_credentials_id",
        PLAYER_PREF_CREDENTIALS_TOKEN = "player_pref_credentials_token";

    /// <summary>The credentials with the decrypted token. Both texts are empty if no credentials are loaded.</summary>
    public PlayerCredentials Credentials { get; private set; } = new();

    /// <summary>Whether there is any copy of the credentials, even if it can't be read.</summary>
    public bool Exists => SaveLoadManager.FileExists(PLAYER_CREDENTIALS_FILE_NAME, "Data")
        || SaveLoadManager.FileExists(PLAYER_CREDENTIALS_FILE_BACKUP_NAME, PLAYER_CREDENTIALS_BACKUP_FOLDER)
        || app.Preferences.HasKey(PLAYER_PREF_CREDENTIALS_ID) && app.Preferences.HasKey(PLAYER_PREF_CREDENTIALS_TOKEN);

    /// <summary>Loads the first valid copy of the credentials, and overwrites the other copies with it.</summary>
    public void Load()
    {
        var saved = ReadFile(PLAYER_CREDENTIALS_FILE_NAME, "Data");
        if (saved is null)
        {
            Log.Debug("[C_LoadPlayerCredentials][Credentials] Player credentials are Null or Empty");
            saved = ReadBackup() ?? ReadPreferences();
        }
        Credentials = saved ?? new PlayerCredentials();
        if (saved is not null)
            Save();
    }

    /// <summary>Reads the backup file. If it is valid, reports that the main file is missing or damaged.</summary>
    /// <returns>Null if there is no valid backup.</returns>
    private PlayerCredentials? ReadBackup()
    {
        var backup = ReadFile(PLAYER_CREDENTIALS_FILE_BACKUP_NAME, PLAYER_CREDENTIALS_BACKUP_FOLDER);
        if (backup is null)
            return null;
        Log.Debug("[C_LoadPlayerCredentials][Credentials] Loading the backup");
        FirebaseManager.CrashlyticsLogException(new InvalidDataException("The file with the player's credentials is missing or damaged. " +
            $"They were restored from the backup file. UserID: {backup.user_id}"));
        return backup;
    }

    /// <summary>Reads the credentials from the preferences. If they are valid, reports that the main file and its backup are missing or damaged.</summary>
    /// <returns>Null if the preferences contain no valid credentials.</returns>
    private PlayerCredentials? ReadPreferences()
    {
        var restored = Decrypt(new PlayerCredentials
        {
            user_id = app.Preferences.GetText(PLAYER_PREF_CREDENTIALS_ID),
            access_token = app.Preferences.GetText(PLAYER_PREF_CREDENTIALS_TOKEN),
        });
        if (restored is null)
        {
            Log.Debug("[DataManager][TryToLoadCredentialsFromPreferences] There are no credentials in the preferences");
            return null;
        }
        GameManager.Instance.RecoveredCredentialsFromPreferences = true;
        FirebaseManager.CrashlyticsLogException(new InvalidDataException("Both files with the player's credentials are missing or damaged. " +
            $"They were restored from the preferences. UserID: {restored.user_id}"));
        return restored;
    }

    private PlayerCredentials? ReadFile(string file, string folder) =>
        Json.TryRead<PlayerCredentials>(SaveLoadManager.LoadFile(file, folder), out var saved) ? Decrypt(saved) : null;

    /// <summary>Returns credentials with the decrypted token. Null if the id or token is missing, or if the token can't be decrypted.</summary>
    private PlayerCredentials? Decrypt(PlayerCredentials saved)
    {
        if (saved.user_id.Length == 0)
            return null;
        var token = app.Secrets.Unprotect(saved.access_token);
        return string.IsNullOrEmpty(token) ? null : new PlayerCredentials { user_id = saved.user_id, access_token = token };
    }

    public void Save(string userId, string accessToken)
    {
        Credentials = new PlayerCredentials { user_id = userId, access_token = accessToken };
        Save();
    }

    private void Save()
    {
        var userId = Credentials.user_id;
        var encryptedToken = app.Secrets.Protect(Credentials.access_token);
        var text = Json.Write(new PlayerCredentials { user_id = userId, access_token = encryptedToken });
        SaveLoadManager.SaveFile(text, PLAYER_CREDENTIALS_FILE_NAME, "Data");
        SaveLoadManager.SaveFile(text, PLAYER_CREDENTIALS_FILE_BACKUP_NAME, PLAYER_CREDENTIALS_BACKUP_FOLDER);
        app.Preferences.Set(PLAYER_PREF_CREDENTIALS_ID, userId);
        app.Preferences.Set(PLAYER_PREF_CREDENTIALS_TOKEN, encryptedToken);
    }

    /// <summary>Removes the credentials from memory. The caller deletes the stored copies.</summary>
    public void Reset() => Credentials = new PlayerCredentials();
}
