using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Stands in for the sign-in services of Apple and Google. The game server creates a signed identity for any name, if it is configured to do so.
/// </summary>
public static class FakeIdentityProvider
{
    /// <param name="provider">Name of the replaced service: "apple" or "google".</param>
    /// <param name="name">The name that the player has entered.</param>
    /// <param name="onSignedIn">Called with the identity's id and the signed token, which "account_connect" and "account_recover" need.</param>
    public static void SignIn(string provider, string name, Action<string, string> onSignedIn, Action onRefused)
    {
        var server = MorvaneGame.Settings.WebServerAddress;
        if (server.Length > 0)
        {
            var address = $"{server}/identity?provider={provider}&name={Uri.EscapeDataString(name)}";
            MorvaneGame.App.Tasks.Run(RequestIdentity(address, onSignedIn, onRefused));
        }
        else
            APIManager.QueryBuiltInServer(world => world.SignIn(provider, name), identity =>
            {
                if (identity is var (subject, token))
                    onSignedIn(subject, token);
                else
                    onRefused();
            });
    }

    private static IEnumerator<Wait> RequestIdentity(string address, Action<string, string> onSignedIn, Action onRefused)
    {
        var response = MorvaneGame.App.Http.Get(address, timeoutSeconds: 5);
        yield return Wait.Until(() => response.IsDone);
        // The result contains no values if the response is invalid.
        JsonData.TryParse(response.BodyText, out var identity);
        var token = identity["token"].Text;
        if (response.Result == HttpResult.Success && token.Length > 0)
            onSignedIn(identity["id"].Text, token);
        else
            onRefused();
    }
}
