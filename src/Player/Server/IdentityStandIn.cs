using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Stands in for the services at which players sign in: the server vouches for whoever gives a name, where it is allowed to.</summary>
public static class IdentityStandIn
{
    /// <param name="provider">"apple" or "google".</param>
    /// <param name="name">What the player calls himself there.</param>
    /// <param name="done">Takes his id and the signed word for it, which "account_connect" and "account_recover" send; none if nobody vouches.</param>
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
