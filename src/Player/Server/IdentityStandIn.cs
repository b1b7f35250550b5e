using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Stands in for the sign-in services of Apple and Google. The game server creates a signed identity for any name, if it is configured to do so.
/// </summary>
public static class IdentityStandIn
{
    /// <param name="provider">Name of the replaced service: "apple" or "google".</param>
    /// <param name="name">The name that the player has entered.</param>
    /// <param name="done">Called with the identity's id and the signed token, which "account_connect" and "account_recover" need.</param>
    public static void SignIn(string provider, string name, Action<string, string> done, Action refused)
    {
        if (MorvaneGame.Settings.WebServer is { Length: > 0 } server)
            MorvaneGame.App.Tasks.Run(Ask($"{server}/identity?provider={provider}&name={Uri.EscapeDataString(name)}", done, refused));
        else
            APIManager.AskWorld(world => world.SignIn(provider, name), identity =>
            {
                if (identity is var (subject, token))
                    done(subject, token);
                else
                    refused();
            });
    }

    private static IEnumerator<Wait> Ask(string address, Action<string, string> done, Action refused)
    {
        var answer = MorvaneGame.App.Http.Get(address, patience: 5);
        yield return Wait.Until(() => answer.Done);
        if (answer.Result == HttpResult.Success && JsonData.TryParse(answer.Text, out var identity) && identity["token"].Text.Length > 0)
            done(identity["id"].Text, identity["token"].Text);
        else
            refused();
    }
}
