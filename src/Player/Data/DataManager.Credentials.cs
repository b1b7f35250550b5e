using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Loads and saves the credentials. They are stored in a file, a backup file and the preferences, so that players don't lose their account if one of
// these is damaged. The token is always encrypted.
public sealed partial class DataManager
{
    public const string PLAYER_CREDENTIALS_FILE_NAME = "player_credentials.qdrz",
        PLAYER_CREDENTIALS_FILE_BACKUP_NAME = "player_credentials_backup.qdrk",
        PLAYER_CREDENTIALS_BACKUP_FOLDER = "PlayerCredentials",
        PLAYER_PREF_CREDENTIALS_ID = "player_pref_credentials_id",
        PLAYER_PREF_CREDENTIALS_TOKEN = "player_pref_credentials_token";

    private PlayerCredentials _playerCredentials = new();

    public string UserId => _playerCredentials.user_id;

    /// <summary>The decrypted token. Needed to log in, and to open web pages with the player's data.</summary>
    public string AccessToken => _playerCredentials.access_token;
    public bool IsPlayerRegistered => AccessToken.Length > 0;

    /// <summary>Whether there is any copy of the credentials, even if it can't be read.</summary>
    public bool PlayerCredentialsExists => SaveLoadManager.FileExists(PLAYER_CREDENTIALS_FILE_NAME, "Data")
        || SaveLoadManager.FileExists(PLAYER_CREDENTIALS_FILE_BACKUP_NAME, PLAYER_CREDENTIALS_BACKUP_FOLDER)
        || app.Preferences.HasKey(PLAYER_PREF_CREDENTIALS_ID) && app.Preferences.HasKey(PLAYER_PREF_CREDENTIALS_TOKEN);

    /// <summary>Loads the first valid copy of the credentials, and overwrites the other copies with it.</summary>
    public IEnumerator<Wait> C_LoadPlayerCredentials()
    {
        _playerCredentials = new PlayerCredentials();
        var saved = ReadCredentialsFile(PLAYER_CREDENTIALS_FILE_NAME, "Data");
        if (saved is not null)
            _playerCredentials = saved;
        else
        {
            Log.Debug("[C_LoadPlayerCredentials][Credentials] Player credentials are Null or Empty");
            LoadCredentialsBackup();
        }
        if (IsPlayerRegistered)
            SaveCredentials();
        yield break;
    }

    private void LoadCredentialsBackup()
    {
        var backup = ReadCredentialsFile(PLAYER_CREDENTIALS_FILE_BACKUP_NAME, PLAYER_CREDENTIALS_BACKUP_FOLDER);
        if (backup is null)
        {
            TryToLoadCredentialsFromPreferences();
            return;
        }
        Log.Debug("[C_LoadPlayerCredentials][Credentials] Loading the backup");
        _playerCredentials = backup;
        FirebaseManager.CrashlyticsLogException(new InvalidDataException("The file with the player's credentials is missing or damaged. " +
            $"They were restored from the backup file. UserID: {UserId}"));
    }

    public void TryToLoadCredentialsFromPreferences()
    {
        var restored = DecryptCredentials(new PlayerCredentials
        {
            user_id = app.Preferences.GetText(PLAYER_PREF_CREDENTIALS_ID),
            access_token = app.Preferences.GetText(PLAYER_PREF_CREDENTIALS_TOKEN),
        });
        if (restored is null)
        {
            Log.Debug("There are no credentials in the preferences");
            return;
        }
        _playerCredentials = restored;
        GameManager.Instance.RecoveredCredentialsFromPreferences = true;
        FirebaseManager.CrashlyticsLogException(new InvalidDataException("Both files with the player's credentials are missing or damaged. " +
            $"They were restored from the preferences. UserID: {UserId}"));
    }

    public void SavePlayerCredentials(string userId, string accessToken)
    {
        _playerCredentials = new PlayerCredentials { user_id = userId, access_token = accessToken };
        SaveCredentials();
        Log.Breadcrumb($"Player credentials saved: {userId}");
    }

    private void SaveCredentials()
    {
        var token = app.Secrets.Protect(AccessToken);
        var text = Json.Write(new PlayerCredentials { user_id = UserId, access_token = token });
        SaveLoadManager.SaveFile(text, PLAYER_CREDENTIALS_FILE_NAME, "Data");
        SaveLoadManager.SaveFile(text, PLAYER_CREDENTIALS_FILE_BACKUP_NAME, PLAYER_CREDENTIALS_BACKUP_FOLDER);
        app.Preferences.Set(PLAYER_PREF_CREDENTIALS_ID, UserId);
        app.Preferences.Set(PLAYER_PREF_CREDENTIALS_TOKEN, token);
    }

    private PlayerCredentials? ReadCredentialsFile(string file, string folder) =>
        Json.TryRead<PlayerCredentials>(SaveLoadManager.LoadFile(file, folder), out var saved) ? DecryptCredentials(saved) : null;

    /// <summary>Returns credentials with the decrypted token. Null if the id or token is missing, or if the token can't be decrypted.</summary>
    private PlayerCredentials? DecryptCredentials(PlayerCredentials saved)
    {
        if (saved.user_id.Length == 0)
            return null;
        var token = app.Secrets.Unprotect(saved.access_token);
        return string.IsNullOrEmpty(token) ? null : new PlayerCredentials { user_id = saved.user_id, access_token = token };
    }
}
