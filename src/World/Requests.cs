namespace Morvane.World;

/// <summary>All that a game can ask for. Each feature adds its requests here, beside their kin.</summary>
internal static class Requests
{
    /// <summary>Things that happened to the player. His game sends them until they are answered, so an answer may be asked for twice.</summary>
    private static readonly Dictionary<string, Action<Call>> _told = new()
    {
        ["recoverable_account_used"] = Accounts.LeaveForFoundAccount,
        ["settings_update"] = PlayerSettings.Update,
        ["level_start"] = Progress.Start,
        ["level_complete"] = Progress.Complete,
        ["golden_match"] = Ledger.GoldenMatch,
        ["booster_use"] = Ledger.UseBooster,
        ["level_revive"] = Ledger.Revive,
    };

    /// <summary>Questions: what is to be shown now.</summary>
    private static readonly Dictionary<string, Action<Call>> _asked = new()
    {
        ["hello"] = _ => { },
        ["user_reload"] = Reload.Answer,
    };

    /// <returns>None if the visit is to end.</returns>
    public static string? Answer(GameWorld world, Visit visit, Envelope request, HomeCopy? home)
    {
        if (request.Request == "user_register")
            return Answer(world, visit, request, Accounts.Register);
        if (request.Request == "user_auth")
            return Accounts.MayEnter(world, visit, request) ? Answer(world, visit, request, Accounts.LogIn) : null;
        if (visit.Player == 0)
            return null;
        if (_asked.TryGetValue(request.Request, out var question))
            return Answer(world, visit, request, question, home);
        if (visit.Replays && world.Store.AnswerTo(visit.Player, request.Signature) is { } before)
            return before;
        // A request without an answer would be sent again at each login, so also one that nobody knows gets one.
        return Answer(world, visit, request, call =>
        {
            _told.GetValueOrDefault(request.Request)?.Invoke(call);
            world.Store.NoteAnswer(call.Player.id, request.Signature, call.Player.logins, call.Answer);
        });
    }

    private static string Answer(GameWorld world, Visit visit, Envelope request, Action<Call> work, HomeCopy? home = null)
    {
        var call = new Call(world, visit, request, home);
        return world.Do(() => work(call)) ? call.Answer : new Call(world, visit, request, null).Answer;
    }
}
