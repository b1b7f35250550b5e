using Morvane.Engine;

namespace Morvane.Player;

public enum E_AccountConnectProvider { Facebook, Apple, Google }

public sealed class ConnectData
{
    public bool connectRewarded;
}

/// <summary>How the player's account is linked to sign-in providers.</summary>
public sealed class AccountConnectSO
{
    public const string ACCOUNT_CONNECT_DATA_FILE_NAME = "account_connect_data.qdrk";

    /// <summary>The one whose account is linked to another player already.</summary>
    public E_AccountConnectProvider CurrentProvider;

    /// <summary>The one that the player wants to remove.</summary>
    public E_AccountConnectProvider AccountToDisconnect;

    /// <summary>An account came back: the next start takes its language anew, and more time.</summary>
    public bool ForceLoadLanguageDataAfterAccountRecover;

    private const string GOES_ON_ELSEWHERE = "signed_in_elsewhere";

    private readonly StoredRecord<ConnectData> _file = new(ACCOUNT_CONNECT_DATA_FILE_NAME);

    public AppleDataSO Apple { get; } = new();
    public GoogleDataSO Google { get; } = new();

    /// <summary>Who signed in with a provider.</summary>
    public SignInDataSO Of(E_AccountConnectProvider provider) => provider == E_AccountConnectProvider.Apple ? Apple : Google;

    /// <summary>Another device has taken the account over, and the player has not yet said how the game is to go on here.</summary>
    public bool GoesOnElsewhere
    {
        get => MorvaneGame.App.Preferences.Has(GOES_ON_ELSEWHERE);
        set => MorvaneGame.App.Preferences.Mark(GOES_ON_ELSEWHERE, value);
    }

    /// <summary>The player has asked the server to delete the account on this day.</summary>
    public DateTime? DeletionDay { get; internal set; }

    /// <summary>The server takes the word of those who sign in.</summary>
    public bool CanSignIn { get; internal set; } = true;

    /// <summary>Who signs in for the first time gets a reward.</summary>
    public bool OffersReward => CanSignIn && !LoginRewarded;

    public bool IsSignedIn => Apple.IsSignedIn || Google.IsSignedIn;

    /// <summary>The reward for the first link is paid.</summary>
    public bool LoginRewarded
    {
        get => _file.Record.connectRewarded;
        set
        {
            _file.Record.connectRewarded = value;
            SaveAccountConnectData();
        }
    }

    public IEnumerator<Wait> LoadAccountConnectData()
    {
        yield return Wait.Frame;
        if (!_file.Read())
            Log.Debug("accountConnect file is Null or Empty");
        Apple.LoadAppleData();
        Google.LoadGoogleData();
    }

    public void SaveAccountConnectData() => _file.Save();

    /// <summary>Who signed in can do so again by the same name.</summary>
    public void SignOut()
    {
        Apple.RemoveUserId();
        Google.RemoveUserId();
    }

    /// <summary>Forgets who signed in. The reward stays paid.</summary>
    public void DeleteData()
    {
        Apple.DeleteData();
        Google.DeleteData();
    }
}
