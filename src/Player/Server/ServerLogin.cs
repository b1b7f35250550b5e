using System.Globalization;
using System.Runtime.InteropServices;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Logs the player in on a new connection, and registers them first if they are new. Holds what the server reports at the login.</summary>
internal sealed class ServerLogin(App app, APIManager api)
{
    /// <summary>Id of all requests that are part of the login. They are never stored.</summary>
    private const int LoginRequestId = -1;

    /// <summary>Whether the server has accepted the credentials, or has rejected this version of the game.</summary>
    private bool _hasEnded;

    /// <summary>Value of <see cref="Clock.ElapsedSeconds"/> when the credentials were sent.</summary>
    private double _sendTime;

    /// <summary>
    /// Seconds that the server needed to accept the credentials at the last login. 0 before the first login, and after a failed attempt to connect.
    /// </summary>
    public float ResponseSeconds { get; set; }

    /// <summary>True once the server has accepted the player's credentials on this connection.</summary>
    public bool IsPlayerAuthed { get; set; }

    /// <summary>True if a new player was registered on this connection.</summary>
    public bool NewUserRegistered { get; private set; }

    /// <summary>
    /// Id of the previous user, if a new one had to be registered because all copies of the credentials were lost. Otherwise empty.
    /// </summary>
    public string UserResetDetected { get; private set; } = "";

    /// <summary>What the server requires on this connection.</summary>
    public E_UpdateType UpdateType { get; private set; }

    /// <summary>
    /// True from the server's rejection of this version of the game until a login succeeds. Also stays true while the game reconnects: a slow server may
    /// only repeat the rejection after the player has been told why a request failed.
    /// </summary>
    public bool IsGameUpdateRequired { get; private set; }

    /// <summary>True if the server wants the player to be asked for consent to data processing.</summary>
    public bool UsesConsentManagement { get; private set; }

    /// <summary>True if some of the other players are simulated by the server.</summary>
    public bool HasSimulatedPlayers { get; private set; } = true;

    private string DeviceId => MorvaneGame.Settings.GetDeviceId(app.Device.Id);

    /// <summary>Called before a new connection is opened.</summary>
    public void Reset()
    {
        IsPlayerAuthed = false;
        NewUserRegistered = false;
        UpdateType = E_UpdateType.None;
    }

    /// <summary>Registers the player if necessary, and then logs in. Ends early if the connection is lost.</summary>
    public IEnumerator<Wait> C_LogIn()
    {
        var player = DataManager.Instance;
        yield return Wait.For(player.C_LoadPlayerCredentials());
        if (!player.IsPlayerRegistered)
        {
            UserResetDetected = app.Preferences.GetText(APIManager.PLAYER_ALREADY_REGISTERED_FLAG);
            Log.Breadcrumb($"[APIManager][_internal_initialize_async][NEW_REGISTER] " +
                $"Player has credentials? {player.PlayerCredentialsExists} Previously registered user {UserResetDetected}");
            Send("user_register", new()
            {
                ["platform"] = RuntimeInformation.OSDescription,
                ["device_id"] = DeviceId,
                ["language"] = LocalizationManager.currentLanguageType.GetDescription(),
                ["app_version"] = MorvaneGame.Version,
            });
            yield return Wait.Until(() => !APIManager.IsConnected || player.IsPlayerRegistered);
            if (!APIManager.IsConnected)
                yield break;
        }

        APIManager.Trace($"[APIManager][UserAuth] Authing user {player.UserId}...");
        _hasEnded = false;
        _sendTime = app.Clock.ElapsedSeconds;
        Send("user_auth", new()
        {
            ["user_id"] = player.UserId,
            ["access_token"] = player.AccessToken,
            ["device_id"] = DeviceId,
            ["app_version"] = MorvaneGame.Version,
        });
        yield return Wait.Until(() => !APIManager.IsConnected || _hasEnded);
    }

    private void Send(string request, OrderedDictionary<string, string?> parameters) =>
        api.webSocketManager.Send(new WssRequest(request, LoginRequestId, parameters).RequestMessage, APIManager.SlowServerTimeoutSeconds);

    /// <summary>Saves the credentials of a new player. The login then continues with them.</summary>
    public void RegisterNewUserCallback(JsonData response)
    {
        var id = response["user_id"].Text;
        var token = response["access_token"].Text;
        APIManager.Trace($"[APIManager][RegisterNewUserCallback] {id}");
        if (id.Length > 0 && token.Length > 0)
        {
            APIManager.SetRegisteredCredentialsFlag(id);
            DataManager.Instance.SavePlayerCredentials(id, token);
            NewUserRegistered = true;
        }
        GameManager.Instance.SaveRecoverableAccount(response);
    }

    /// <summary>Called when the server has accepted the credentials.</summary>
    public void UserAuthCallback(JsonData response)
    {
        IsPlayerAuthed = true;
        _hasEnded = true;
        ResponseSeconds = (float)(app.Clock.ElapsedSeconds - _sendTime);
        ReachedServer.Save();
        UpdateType = response["update_available"].Int == 1 ? E_UpdateType.NotForced : E_UpdateType.None;
        IsGameUpdateRequired = false;

        UsesConsentManagement = response["cmp"].Int == 1;
        if (response["cmp"].Exists)
            Settings.CMPValueOn1 = UsesConsentManagement;
        if (response["cmp_personalized"].Exists)
            Settings.CMPPersonalized = response["cmp_personalized"].Int == 1;

        HasSimulatedPlayers = IsTrueOrMissing(response["simulated_people"]);
        Accounts.CanSignIn = IsTrueOrMissing(response["sign_in"]);
        Accounts.DeletionDay = ParseDay(response["deletion_planned"].Text);
        if (response["anrtool"].Int == 1)
        {
            Log.Breadcrumb("[APIManager][UserAuthCallback] ANRTool is enabled");
            ANRVigilor.Instance?.Initialize();
        }
        // Apply the player's consent before their data is received, as the data may contain events to log.
        FirebaseManager.Instance?.UpdateConsentFlags(Settings.CanCollectData);
    }

    /// <summary>Called when the server has rejected this version of the game.</summary>
    public void HandleOutdatedGame()
    {
        UpdateType = E_UpdateType.Forced;
        IsGameUpdateRequired = true;
        _hasEnded = true;
    }

    /// <summary>Reads a value that older servers don't send.</summary>
    private static bool IsTrueOrMissing(JsonData value) => !value.Exists || value.Int != 0;

    private static DateTime? ParseDay(string text)
    {
        var isValid = DateTime.TryParseExact(text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var day);
        return isValid ? day : null;
    }
}
