namespace Morvane.Game;

/// <summary>Signs the player in with one of the services that know people. What it finds out, the server has to believe.</summary>
public abstract class SignInManager(E_AccountConnectProvider provider) : Behaviour
{
    private IdentityPicker? _picker;
    private SimpleDialog? _dialog;

    /// <summary>One service at a time asks who is there.</summary>
    private static bool _signInProcessStarted;

    /// <summary>From any of them.</summary>
    public static Signal OnPlayerHasLoggedOut { get; } = new();

    public bool IsLoggedIn => Identity.UserId.Length > 0;

    private SignInDataSO Identity => Accounts.Of(provider);

    protected override void OnCreated()
    {
        _signInProcessStarted = false;
        Hear(GameManager.GameRestarting, () => Leave());
    }

    /// <param name="instantRecover">An account of the game that belongs to the sign-in comes back without a question.</param>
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
            // Who has closed the window meanwhile doesn't want to.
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

    /// <summary>While the game loads, nobody else has a place for messages.</summary>
    private void TellOffline()
    {
        var dialog = PopUpsManager.Instance?.simpleDialog ?? (_dialog ??= Object.AddScreen(new SimpleDialog()));
        dialog.SetSimpleDialog(E_SimpleDialogType.no_internet_connection);
        dialog.ShowScreen(true);
    }

    /// <returns>Whether the player was being asked.</returns>
    public bool Leave()
    {
        if (_picker is not { isScreenOpen: true } picker)
            return false;
        picker.ShowScreen(false);
        return !(_signInProcessStarted = false);
    }

    /// <summary>The account stays linked; the next sign-in begins anew.</summary>
    public void SignOut()
    {
        Identity.RemoveUserId();
        OnPlayerHasLoggedOut.Raise();
    }

    /// <summary>Removes the link.</summary>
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
