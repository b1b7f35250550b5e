using System.Globalization;
using System.Runtime.InteropServices;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Registers new players, and logs in registered ones.
public sealed partial class APIManager
{
    public const string PLAYER_ALREADY_REGISTERED_FLAG = "player_alredy_registered_flag";

    /// <summary>Id of all requests that are part of the login. They are never stored.</summary>
    private const int LoginRequestId = -1;

    /// <summary>Whether the server has accepted the credentials, or has rejected this version of the game.</summary>
    private bool _authResponseReceived;
    private E_UpdateType _updateType;

    /// <summary>True once the server has accepted the player's credentials on this connection.</summary>
    public static bool IsPlayerAuthed { get; private set; }

    /// <summary>True once the game has processed the player's data, which the server sends after the login.</summary>
    public static bool playerUpdated { get; private set; }

    /// <summary>True if a new player was registered on this connection.</summary>
    public static bool NewUserRegistered { get; private set; }

    /// <summary>
    /// Id of the previous user, if a new one had to be registered because all copies of the credentials were lost. Otherwise empty.
    /// </summary>
    public static string UserResetDetected { get; private set; } = "";

    /// <summary>True if the server wants the player to be asked for consent to data processing.</summary>
    public static bool useCMP { get; private set; }

    /// <summary>True if some of the other players are simulated by the server.</summary>
    public static bool HasSimulatedPlayers { get; private set; } = true;

    /// <summary>True if the server rejects this version of the game.</summary>
    public static bool IsGameUpdateRequired => Instance._updateType == E_UpdateType.Forced;

    private string DeviceId => MorvaneGame.Settings.GetDeviceId(App.Device.Id);

    private void ResetLoginState()
    {
        IsPlayerAuthed = false;
        playerUpdated = false;
        NewUserRegistered = false;
        _updateType = E_UpdateType.None;
        _apiError = E_APIError.none;
    }

    /// <summary>Registers the player if necessary, and then logs in. Ends early if the connection is lost.</summary>
    private IEnumerator<Wait> LogIn()
    {
        var player = DataManager.Instance;
        yield return Wait.For(player.C_LoadPlayerCredentials());
        if (!player.IsPlayerRegistered)
        {
            UserResetDetected = App.Preferences.GetText(PLAYER_ALREADY_REGISTERED_FLAG);
            Log.Breadcrumb($"[APIManager][_internal_initialize_async][NEW_REGISTER] " +
                $"Player has credentials? {player.PlayerCredentialsExists} Previously registered user {UserResetDetected}");
            SendLoginRequest("user_register", new()
            {
                ["platform"] = RuntimeInformation.OSDescription,
                ["device_id"] = DeviceId,
                ["language"] = LocalizationManager.currentLanguageType.GetDescription(),
                ["app_version"] = MorvaneGame.Version,
            });
            yield return Wait.Until(() => !IsConnected || player.IsPlayerRegistered);
            if (!IsConnected)
                yield break;
        }

        Trace($"[APIManager][UserAuth] Authing user {player.UserId}...");
        _authResponseReceived = false;
        SendLoginRequest("user_auth", new()
        {
            ["user_id"] = player.UserId,
            ["access_token"] = player.AccessToken,
            ["device_id"] = DeviceId,
            ["app_version"] = MorvaneGame.Version,
        });
        yield return Wait.Until(() => !IsConnected || _authResponseReceived);
    }

    private void SendLoginRequest(string request, OrderedDictionary<string, string?> parameters) =>
        webSocketManager.Send(new WssRequest(request, LoginRequestId, parameters).RequestMessage);

    private static void RegisterNewUserCallback(JsonData response)
    {
        var id = response["user_id"].Text;
        var token = response["access_token"].Text;
        Trace($"{id}");
        if (id.Length > 0 && token.Length > 0)
        {
            SetRegisteredCredentialsFlag(id);
            DataManager.Instance.SavePlayerCredentials(id, token);
            NewUserRegistered = true;
        }
        GameManager.Instance.SaveRecoverableAccount(response);
    }

    /// <summary>Saves the id of the registered user. If all copies of the credentials are lost, <see cref="UserResetDetected"/> contains this id.</summary>
    public static void SetRegisteredCredentialsFlag(string userId) => Instance.App.Preferences.Set(PLAYER_ALREADY_REGISTERED_FLAG, userId);

    private void UserAuthCallback(JsonData response)
    {
        IsPlayerAuthed = true;
        _authResponseReceived = true;
        _apiError = E_APIError.none;
        ReachedServer.Save();
        _updateType = response["update_available"].Int == 1 ? E_UpdateType.NotForced : E_UpdateType.None;
        ProcessedRequests.HandleLogin(lastSignaturesOnServer: response["last_told"].Exists ? response["last_told"].Text : null);

        useCMP = response["cmp"].Int == 1;
        if (response["cmp"].Exists)
            Settings.CMPValueOn1 = useCMP;
        if (response["cmp_personalized"].Exists)
            Settings.CMPPersonalized = response["cmp_personalized"].Int == 1;

        HasSimulatedPlayers = IsTrueOrMissing(response["simulated_people"]);
        Accounts.CanSignIn = IsTrueOrMissing(response["sign_in"]);
        Accounts.DeletionDay = ParseDay(response["deletion_planned"].Text);
        if (response["anrtool"].Int == 1)
        {
            Log.Breadcrumb("ANRTool is enabled");
            ANRVigilor.Instance?.Initialize();
        }
        // Apply the player's consent before their data is received, as the data may contain events to log.
        FirebaseManager.Instance?.UpdateConsentFlags(Settings.CanCollectData);
    }

    /// <summary>Called instead of <see cref="UserAuthCallback"/> if the server rejects this version of the game.</summary>
    private void EndLoginOfOutdatedGame()
    {
        _updateType = E_UpdateType.Forced;
        _authResponseReceived = true;
    }

    /// <summary>Reads a value that older servers don't send.</summary>
    private static bool IsTrueOrMissing(JsonData value) => !value.Exists || value.Int != 0;

    private static DateTime? ParseDay(string text)
    {
        var isValid = DateTime.TryParseExact(text, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var day);
        return isValid ? day : null;
    }
}
