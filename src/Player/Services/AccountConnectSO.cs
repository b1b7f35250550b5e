using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Sign-in providers. There is no sign-in with Facebook.</summary>
public enum E_AccountConnectProvider { Facebook, Apple, Google }

/// <summary>Saved data of <see cref="AccountConnectSO"/>. The sign-ins themselves have files of their own.</summary>
public sealed class ConnectData
{
    public bool connectRewarded;
}

/// <summary>The links between the player's account and sign-in providers.</summary>
public sealed class AccountConnectSO
{
    public const string ACCOUNT_CONNECT_DATA_FILE_NAME = "account_connect_data.qdrk";

    private const string AccountUsedElsewhereKey = "signed_in_elsewhere";

    private readonly StoredRecord<ConnectData> _storedConnectData = new(ACCOUNT_CONNECT_DATA_FILE_NAME);

    public AppleDataSO Apple { get; } = new();
    public GoogleDataSO Google { get; } = new();

    public bool IsSignedIn => Apple.IsSignedIn || Google.IsSignedIn;

    /// <summary>Whether the server allows the player to sign in. Before the login, only true for the built-in server, as few others allow it.</summary>
    public bool CanSignIn { get; internal set; } = !MorvaneGame.Settings.HasRemoteServer;

    /// <summary>Whether the reward for the first sign-in can still be earned.</summary>
    public bool OffersSignInReward => CanSignIn && !LoginRewarded;

    /// <summary>Whether the reward for the first sign-in was credited. Saved when it is set.</summary>
    public bool LoginRewarded
    {
        get => _storedConnectData.Record.connectRewarded;
        set
        {
            _storedConnectData.Record.connectRewarded = value;
            SaveAccountConnectData();
        }
    }

    /// <summary>Provider of the last sign-in that the server refused because the sign-in is linked to another account.</summary>
    public E_AccountConnectProvider CurrentProvider { get; set; }

    /// <summary>Provider of the sign-in that the player wants to unlink from their account.</summary>
    public E_AccountConnectProvider AccountToDisconnect { get; set; }

    /// <summary>
    /// True from the recovery of an account until the game has restarted and loaded the account's language. During this restart, the game also waits longer
    /// for the connection.
    /// </summary>
    public bool ForceLoadLanguageDataAfterAccountRecover { get; set; }

    /// <summary>True from the moment when another device takes over the account until the player has decided how to continue here.</summary>
    public bool IsAccountUsedElsewhere
    {
        get => MorvaneGame.App.Preferences.HasKey(AccountUsedElsewhereKey);
        set => MorvaneGame.App.Preferences.SetFlag(AccountUsedElsewhereKey, value);
    }

    /// <summary>Day on which the account will be deleted, as requested by the player. Null if no deletion is planned.</summary>
    public DateTime? DeletionDay { get; internal set; }

    /// <summary>Loads the saved sign-ins, and whether the first one was rewarded.</summary>
    public IEnumerator<Wait> LoadAccountConnectData()
    {
        yield return Wait.NextFrame;
        if (!_storedConnectData.Read())
            Log.Debug("accountConnect file is Null or Empty");
        Apple.LoadAppleData();
        Google.LoadGoogleData();
    }

    public void SaveAccountConnectData() => _storedConnectData.Save();

    /// <summary>Returns the player's sign-in with a provider.</summary>
    public SignInDataSO GetSignIn(E_AccountConnectProvider provider) => provider == E_AccountConnectProvider.Apple ? Apple : Google;

    /// <summary>Signs out of all providers. The names that the player has entered are kept, and suggested at the next sign-in.</summary>
    public void SignOut()
    {
        Apple.RemoveUserId();
        Google.RemoveUserId();
    }

    /// <summary>Deletes the saved sign-ins of all providers. Keeps <see cref="LoginRewarded"/>, so that the player can't earn the reward again.</summary>
    public void DeleteData()
    {
        Apple.DeleteData();
        Google.DeleteData();
    }
}
