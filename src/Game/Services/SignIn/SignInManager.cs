namespace Morvane.Game;

/// <summary>Signs the player in with an external service. The game's server then has to accept the identity returned by that service.</summary>
public abstract class SignInManager(E_AccountConnectProvider provider) : Behaviour
{
    private IdentityPicker? _picker;
    private SimpleDialog? _dialog;

    /// <summary>True while a sign-in window is open. Only one service can ask the player at a time.</summary>
    private static bool _signInProcessStarted;

    /// <summary>Raised when the player signs out of a service, or unlinks the account from it.</summary>
    public static Signal OnPlayerHasLoggedOut { get; } = new();

    public bool IsLoggedIn => Identity.UserId.Length > 0;

    private SignInDataSO Identity => Accounts.Of(provider);

    protected override void OnCreated()
    {
        _signInProcessStarted = false;
        Hear(GameManager.GameRestarting, () => Leave());
    }

    /// <param name="instantRecover">Whether to switch to the game account that is linked to the sign-in at once, without asking the player.</param>
    protected void SignIn(bool instantRecover, bool checkInternetBefore)
    {
        if (checkInternetBefore)
            APIManager.InternetChecker(_ => Ask(instantRecover));
        else
            Ask(instantRecover);
    }

    private void Ask(bool instantRecover)
    {
        if (_signInProcessStarted)
        {
            Log.Breadcrumb($"[{GetType().Name}][SignIn] Sign In Process already started");
            return;
        }
        _signInProcessStarted = true;
        if (_picker.IsAlive())
            _picker.Object.Destroy();
        _picker = Object.AddScreen(new IdentityPicker(provider, Identity.Email, name => Vouch(name, instantRecover), () => Leave()), height: Heights.Till);
        _picker.ShowScreen(true);
    }

    private void Vouch(string name, bool instantRecover) => IdentityStandIn.SignIn(AccountConnectAPI.NameOf(provider), name,
        (id, token) =>
        {
            // If the window was already closed, the player has cancelled the sign-in.
            if (!Leave())
                return;
            Identity.ConnectAccount(id, name, token, "");
            APIManager.AccountConnectAPI.AccountConnect(provider, instantRecover);
        },
        () =>
        {
            if (Leave())
                TellOffline();
        });

    /// <summary>
    /// Shows an offline message. While the game loads, there is no <see cref="PopUpsManager"/> yet, so this class uses a dialog of its own.
    /// </summary>
    private void TellOffline()
    {
        var dialog = PopUpsManager.Instance?.simpleDialog ?? (_dialog ??= Object.AddScreen(new SimpleDialog()));
        dialog.SetSimpleDialog(E_SimpleDialogType.no_internet_connection);
        dialog.ShowScreen(true);
    }

    /// <summary>Closes the sign-in window.</summary>
    /// <returns>Whether the window was open.</returns>
    public bool Leave()
    {
        if (_picker is not { isScreenOpen: true } picker)
            return false;
        picker.ShowScreen(false);
        return !(_signInProcessStarted = false);
    }

    /// <summary>Signs the player out. The account stays linked to the sign-in service.</summary>
    public void SignOut()
    {
        Identity.RemoveUserId();
        OnPlayerHasLoggedOut.Raise();
    }

    /// <summary>Unlinks the account from the sign-in service.</summary>
    public void Disconnect()
    {
        Identity.DeleteData();
        APIManager.AccountConnectAPI.AccountDisconnect(provider);
        OnPlayerHasLoggedOut.Raise();
        App.Tasks.Call(0.5f, () => PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.social_account_successfully_removed), Object);
    }
}

public sealed class SignInWithGoogleManager() : SignInManager(E_AccountConnectProvider.Google)
{
    public static SignInWithGoogleManager Instance { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        base.OnCreated();
    }

    public void SignInWithGoogle(bool instantRecover, bool checkInternetBefore) => SignIn(instantRecover, checkInternetBefore);
}

public sealed class SignInWithAppleManager() : SignInManager(E_AccountConnectProvider.Apple)
{
    public static SignInWithAppleManager Instance { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        base.OnCreated();
    }

    public void SignInWithApple(bool instantRecover, bool checkInternetBefore) => SignIn(instantRecover, checkInternetBefore);
}
