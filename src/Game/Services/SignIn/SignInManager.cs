namespace Morvane.Game;

/// <summary>Signs the player in with an external provider. The game's server then has to accept the identity that the provider returns.</summary>
public abstract class SignInManager(E_AccountConnectProvider provider) : Behaviour
{
    private IdentityPicker? _picker;
    private SimpleDialog? _dialog;

    /// <summary>True while a sign-in window is open. Only one such window can be open at a time, whatever its provider.</summary>
    private static bool _signInProcessStarted;

    /// <summary>Raised when the player signs out of a provider, or unlinks the account from it.</summary>
    public static Signal OnPlayerHasLoggedOut { get; } = new();

    public bool IsLoggedIn => Identity.UserId.Length > 0;

    private SignInDataSO Identity => Accounts.GetSignIn(provider);

    protected override void OnCreated()
    {
        _signInProcessStarted = false;
        Listen(GameManager.GameRestarting, () => CancelSignIn());
    }

    /// <param name="instantRecover">
    /// If the sign-in is already linked to another game account, whether to switch to that account without asking the player.
    /// </param>
    /// <param name="checkInternetBefore">Whether to only open the sign-in window if the server can be reached.</param>
    protected void SignIn(bool instantRecover, bool checkInternetBefore)
    {
        if (checkInternetBefore)
            APIManager.InternetChecker(_ => OpenIdentityPicker(instantRecover));
        else
            OpenIdentityPicker(instantRecover);
    }

    private void OpenIdentityPicker(bool instantRecover)
    {
        if (_signInProcessStarted)
        {
            Log.Breadcrumb($"[{GetType().Name}][SignIn] Sign In Process already started");
            return;
        }
        _signInProcessStarted = true;
        if (_picker.IsAlive())
            _picker.Object.Destroy();
        _picker = Object.AddScreen(
            new IdentityPicker(provider, Identity.Email, name => RequestIdentity(name, instantRecover), () => CancelSignIn()), sortOrder: SortOrders.Checkout);
        _picker.ShowScreen(true);
    }

    private void RequestIdentity(string name, bool instantRecover) => FakeIdentityProvider.SignIn(AccountConnectAPI.GetProviderName(provider), name,
        (id, token) =>
        {
            // Close the sign-in window. If it was already closed, the player has cancelled the sign-in, so ignore its result.
            if (!CancelSignIn())
                return;
            Identity.ConnectAccount(id, name, token, "");
            APIManager.AccountConnectAPI.ConnectAccount(provider, instantRecover);
        },
        () =>
        {
            if (CancelSignIn())
                ShowOfflineMessage();
        });

    /// <summary>
    /// Shows an offline message. While the game loads, there is no <see cref="PopUpsManager"/> yet, so this class uses a dialog of its own.
    /// </summary>
    private void ShowOfflineMessage()
    {
        var dialog = PopUpsManager.Instance?.simpleDialog ?? (_dialog ??= Object.AddScreen(new SimpleDialog()));
        dialog.SetSimpleDialog(E_SimpleDialogType.no_internet_connection);
        dialog.ShowScreen(true);
    }

    /// <summary>Closes the sign-in window.</summary>
    /// <returns>Whether the window was open.</returns>
    public bool CancelSignIn()
    {
        if (_picker is not { isScreenOpen: true } picker)
            return false;
        picker.ShowScreen(false);
        return !(_signInProcessStarted = false);
    }

    /// <summary>Signs the player out. The account stays linked to the provider.</summary>
    public void SignOut()
    {
        Identity.RemoveUserId();
        OnPlayerHasLoggedOut.Raise();
    }

    /// <summary>Unlinks the account from the provider.</summary>
    public void Disconnect()
    {
        Identity.DeleteData();
        APIManager.AccountConnectAPI.DisconnectAccount(provider);
        OnPlayerHasLoggedOut.Raise();
        App.Tasks.RunDelayed(0.5f, () => PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.social_account_successfully_removed), Object);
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
