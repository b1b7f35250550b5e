using Morvane.Base;

namespace Morvane.Game;

/// <summary>Signs the player in with an external provider. The game's server then has to accept the identity that the provider returns.</summary>
public abstract class SignInManager(E_AccountConnectProvider provider) : Behaviour
{
    /// <summary>True while a sign-in window is open. Only one such window can be open at a time, whatever its provider.</summary>
    private static bool _signInProcessStarted;

    private IdentityPicker? _identityPicker;

    /// <summary>Dialog for messages while the game loads.</summary>
    private SimpleDialog? _loadingDialog;

    /// <summary>Raised when the player signs out of a provider, or unlinks the account from it.</summary>
    public static Signal OnPlayerHasLoggedOut { get; } = new();

    public bool IsLoggedIn => StoredSignIn.UserId.Length > 0;

    private SignInDataSO StoredSignIn => Accounts.GetSignIn(provider);

    protected override void OnCreated()
    {
        _signInProcessStarted = false;
        Listen(GameManager.GameRestarting, () => CancelSignIn());
    }

    /// <param name="recoverAccountWithoutAsking">
    /// What to do if the chosen identity is already linked to another game account: true to switch to that account, false to ask the player first.
    /// </param>
    /// <param name="checkConnectionFirst">True to open the sign-in window only after the server was reached.</param>
    protected void SignIn(bool recoverAccountWithoutAsking, bool checkConnectionFirst)
    {
        if (checkConnectionFirst)
            APIManager.InternetChecker(OnConnected);
        else
            OpenIdentityPicker(recoverAccountWithoutAsking);

        void OnConnected(JsonData response)
        {
            // The response to an earlier sign-in may have arrived in the meantime. It either completes that sign-in, or opens a dialog with a question.
            var isDialogOpen = PopUpsManager.Instance is { simpleDialog.isScreenOpen: true };
            if (!Accounts.IsSignedIn && !isDialogOpen)
                OpenIdentityPicker(recoverAccountWithoutAsking);
        }
    }

    private void OpenIdentityPicker(bool recoverAccountWithoutAsking)
    {
        if (_signInProcessStarted)
        {
            Log.Breadcrumb($"[{GetType().Name}][SignIn] Sign In Process already started");
            return;
        }
        _signInProcessStarted = true;
        if (_identityPicker.IsAlive())
            _identityPicker.Object.Destroy();
        var picker = new IdentityPicker(provider, lastUsedName: StoredSignIn.Email, onNamePicked: name => RequestIdentity(name, recoverAccountWithoutAsking),
            onCancelled: () => CancelSignIn());
        _identityPicker = Object.AddScreen(picker, sortOrder: SortOrders.Checkout);
        _identityPicker.ShowScreen(true);
    }

    private void RequestIdentity(string name, bool recoverAccountWithoutAsking)
    {
        // If this window is already closed when the result arrives, the player has cancelled the sign-in, so ignore the result. By then, the player may
        // have opened another window.
        var window = _identityPicker;
        FakeIdentityProvider.SignIn(AccountConnectAPI.GetProviderName(provider), name, OnSignedIn, OnRefused);

        void OnSignedIn(string id, string token)
        {
            if (!TryCloseWindow(window))
                return;
            StoredSignIn.ConnectAccount(id, name, token, authorizationCode: "");
            APIManager.AccountConnectAPI.ConnectAccount(provider, recoverAccountWithoutAsking);
        }

        void OnRefused()
        {
            if (TryCloseWindow(window))
                ShowOfflineMessage();
        }
    }

    public void ShowOfflineMessage()
    {
        var dialog = PopUpsManager.Instance?.simpleDialog;
        if (dialog is null)
        {
            // While the game loads, there is no PopUpsManager yet.
            _loadingDialog ??= Object.AddScreen(new SimpleDialog());
            dialog = _loadingDialog;
        }
        dialog.SetSimpleDialog(E_SimpleDialogType.no_internet_connection);
        dialog.ShowScreen(true);
    }

    /// <returns>Whether a sign-in window was open.</returns>
    public bool CancelSignIn() => TryCloseWindow(_identityPicker);

    /// <returns>Whether the window was open.</returns>
    private static bool TryCloseWindow(IdentityPicker? window)
    {
        if (window is not { isScreenOpen: true })
            return false;
        window.ShowScreen(false);
        _signInProcessStarted = false;
        return true;
    }

    /// <summary>Signs the player out. The account stays linked to the provider.</summary>
    public void SignOut()
    {
        StoredSignIn.RemoveUserId();
        OnPlayerHasLoggedOut.Raise();
    }

    /// <summary>Unlinks the account from the provider.</summary>
    public void Disconnect()
    {
        StoredSignIn.DeleteData();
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

    public void SignInWithGoogle(bool recoverAccountWithoutAsking, bool checkConnectionFirst) => SignIn(recoverAccountWithoutAsking, checkConnectionFirst);
}

public sealed class SignInWithAppleManager() : SignInManager(E_AccountConnectProvider.Apple)
{
    public static SignInWithAppleManager Instance { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        base.OnCreated();
    }

    public void SignInWithApple(bool recoverAccountWithoutAsking, bool checkConnectionFirst) => SignIn(recoverAccountWithoutAsking, checkConnectionFirst);
}
