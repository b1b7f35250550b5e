using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World;

/// <summary>Who a game speaks for.</summary>
internal static class Accounts
{
    /// <summary>Below all numbers of simulated people.</summary>
    public const int FirstPlayer = 100001;

    /// <summary>The player may think about it, and the line may break when he has made up his mind.</summary>
    private static readonly TimeSpan _offerLasts = TimeSpan.FromDays(1);

    public static void Register(Call call)
    {
        var (device, store) = (DeviceOf(call), call.Store);
        var found = device is null ? 0 : store.PlayerOn(device);
        var token = NewToken();
        var player = new Player
        {
            id = store.NextPlayer(FirstPlayer), diary = new() { began = call.Now },
            settings = PlayerSettings.OfNewPlayer(Texts.Cleaned(call["language"], 2)),
        };
        store.AddPlayer(player, Digest(token), device, call.Now);
        call.Tell("user_id", $"{player.id}").Tell("access_token", token);
        TellBelongings(call, found);
        if (found != 0)
        {
            // Whoever only names the device gets a key that opens once.
            var offer = NewToken();
            store.Offer(found, Digest(offer), call.Now + _offerLasts);
            var name = Face.Of(call.World, found, reader: call.World.Player(found)!).Name;
            call.Tell("recoverable_account", new FoundAccount($"{found}", offer, name, store.LastWin(found) + 1));
        }
    }

    /// <summary>What a game that goes on with an account can't find in the player's data.</summary>
    /// <param name="account">0 for none.</param>
    internal static void TellBelongings(Call call, int account) =>
        call.Tell("ab_tests", TestGroups.Of(call.World.Player(account))).Tell("daily_challenges", call.Store.WonDays(account));

    private sealed record FoundAccount(string user_id, string access_token, string username, int max_level);

    /// <summary>
    /// A player whom the world doesn't know, or a token that was never his, ends the visit and nothing else: told of an
    /// authentication_failure, the game would delete all that it has. At home the world is the one that has lost him, and takes him in.
    /// </summary>
    public static bool MayEnter(GameWorld world, Visit visit, Envelope request)
    {
        if (!int.TryParse(request["user_id"], out var id) || id <= 0)
            return false;
        world.LogOut(visit);
        var (store, token) = (world.Store, Digest(request["access_token"]));
        if (store.TokensOf(id) is not { } known)
        {
            if (!world.Settings.AtHome)
                return store.HasEnded(id, token);
            store.AddPlayer(new Player { id = id, diary = new() { began = world.Now }, settings = PlayerSettings.OfNewPlayer("") }, token, null, world.Now);
        }
        else if (known.Offer == token && world.Now >= known.OfferEnds && known.Seen > known.OfferEnds - _offerLasts)
            // Somebody plays with the account: who comes so late begins anew, and is asked again.
            return true;
        else if (known.Offer == token)
            store.ReplaceToken(id, token);
        else if (known.Token != token)
            return store.HasEnded(id, token);
        store.SetPageKey(id, Digest(request["access_token"].Split('-')[^1]));
        world.LogIn(visit, id);
        return true;
    }

    public static void LogIn(Call call)
    {
        var settings = call.World.Settings;
        if (call.Visit.Player == 0)
            // Only an account with a sign-in can come back by one.
            call.Tell("elsewhere", call.Store.HasIdentity(call.Int("user_id")) ? 1 : 0).Refuse(Errors.AuthenticationFailure);
        else if (IsBefore(call["app_version"], settings.OldestVersion))
            call.Refuse(Errors.AppNeedsUpdate);
        else
        {
            call.Store.ForgetTooMany(call.Player.id);
            call.Store.Seen(call.Player.id, call.Now);
            // As long as somebody new comes back, he may still say that he is no newcomer.
            call.Store.RenewOffer(call.Player.id, call.Now + _offerLasts);
            // Older games don't say where they run.
            if (DeviceOf(call) is { } device)
                call.Store.MoveTo(call.Player.id, device, call.Player.diary.began);
            // No zone is further away: a clock that is days off tells nothing.
            call.Visit.Ahead = call.Told - call.Now is { TotalHours: > -26 and < 26 } ahead ? ahead : TimeSpan.Zero;
            call.Tell("update_available", IsBefore(call["app_version"], settings.NewestVersion) ? 1 : 0)
                .Tell("cmp", settings.AsksConsent ? 1 : 0).Tell("cmp_personalized", settings.AsksConsent ? 1 : 0)
                .Tell("anrtool", settings.WatchesGames ? 1 : 0).Tell("simulated_people", settings.People ? 1 : 0)
                .Tell("sign_in", call.World.IdentityTokens.CanVouch && !call.Visit.IsStranger ? 1 : 0);
            if (!settings.AtHome)
                call.Tell("last_told", call.Player.lastTold);
            if (call.Store.DeletionOf(call.Player.id) is { } day)
                call.Tell("deletion_planned", day.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture));
        }
    }

    /// <summary>The player has planned its deletion, and thought again.</summary>
    public static void Keep(Call call) => call.Store.CancelDeletion(call.Player.id);

    /// <summary>The game goes on with the account that was found, and the new one has no use any more.</summary>
    public static void LeaveForFoundAccount(Call call)
    {
        // However long ago that was.
        call.Store.RenewOffer(call.Player.id, call.Now + _offerLasts);
        Delete(call.World, call.Player.id);
        call.World.LogOut(call.Visit);
    }

    internal static void Delete(GameWorld world, int id)
    {
        if (world.Player(id) is { } player)
            ClubRequests.Forget(world, player);
        Friends.Forget(world, id);
        world.Store.DeletePlayer(id);
    }

    /// <summary>Ends all keys to an account but the new one, which is for the device of whoever asks.</summary>
    public static string NewKey(Call call, int player)
    {
        var token = NewToken();
        call.Store.ReplaceToken(player, Digest(token));
        // His former game may come back with requests that it got no answer for.
        call.Store.HoldAnswers(player, call.Now);
        call.Store.MoveToDeviceOf(player, call.Player.id);
        return token;
    }

    private static bool IsBefore(string version, string other) =>
        Version.TryParse(other, out var limit) && Version.TryParse(version, out var own) && own < limit;

    /// <summary>Only ids that nobody can guess say which device it is.</summary>
    private static string? DeviceOf(Call call) => call["device_id"] is { Length: 32 } id && id.All(char.IsAsciiHexDigit) ? Digest(id) : null;

    /// <summary>The third part opens pages in the browser, the whole one the game.</summary>
    private static string NewToken() => string.Join('-', Enumerable.Range(0, 3).Select(_ => RandomNumberGenerator.GetHexString(32, lowercase: true)));
    internal static string Digest(string secret) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));
}
