using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World;

/// <summary>Registration, login and deletion of accounts.</summary>
internal static class Accounts
{
    /// <summary>Id of the first real player. The ids of simulated players start at <see cref="Person.FirstNumber"/>.</summary>
    public const int FirstPlayer = 100001;

    /// <summary>
    /// How long a new player can switch to an earlier account that was found for the same device. They need time to decide, and may have to
    /// reconnect afterwards.
    /// </summary>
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
            // A device id is weak proof of ownership. So offer a temporary token, and keep the account's own token valid until the temporary one is
            // used.
            var offer = NewToken();
            store.Offer(found, Digest(offer), call.Now + _offerLasts);
            var name = Face.Of(call.World, found, reader: call.World.Player(found)!).Name;
            call.Tell("recoverable_account", new FoundAccount($"{found}", offer, name, store.LastWin(found) + 1));
        }
    }

    /// <summary>Adds data that a game needs to continue with an account, and doesn't get in the response to "user_reload".</summary>
    /// <param name="account">Id of the account; 0 if there is none.</param>
    internal static void TellBelongings(Call call, int account) =>
        call.Tell("ab_tests", TestGroups.Of(call.World.Player(account))).Tell("daily_challenges", call.Store.WonDays(account));

    private sealed record FoundAccount(string user_id, string access_token, string username, int max_level);

    /// <summary>
    /// Logs the player in if their access token is valid. The built-in server also adds an unknown player, as it must have lost its file.
    /// </summary>
    /// <returns>
    /// False for an unknown player, or for a token that was never valid: the connection is closed. True for a valid or a revoked token. With a
    /// revoked one, nobody is logged in, and <see cref="LogIn"/> responds with an authentication_failure, at which the game deletes all of its data.
    /// </returns>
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
            // The offer has expired, and the account was used after the offer was made. Treat the token as revoked, so that the game registers a new
            // player and gets a new offer.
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
            // The token was revoked. Tell the game whether the player can recover the account by a sign-in.
            call.Tell("elsewhere", call.Store.HasIdentity(call.Int("user_id")) ? 1 : 0).Refuse(Errors.AuthenticationFailure);
        else if (IsBefore(call["app_version"], settings.OldestVersion))
            call.Refuse(Errors.AppNeedsUpdate);
        else
        {
            call.Store.ForgetTooMany(call.Player.id);
            call.Store.Seen(call.Player.id, call.Now);
            // If an earlier account was offered to this player, extend the offer at each login.
            call.Store.RenewOffer(call.Player.id, call.Now + _offerLasts);
            // Older versions of the game don't send a device id.
            if (DeviceOf(call) is { } device)
                call.Store.MoveTo(call.Player.id, device, call.Player.diary.began);
            // A difference of 26 hours or more isn't due to time zones, but to a wrong clock. Ignore it.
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

    /// <summary>Cancels the planned deletion of the account.</summary>
    public static void Keep(Call call) => call.Store.CancelDeletion(call.Player.id);

    /// <summary>Deletes the new account, because the player continues with the earlier one that was offered.</summary>
    public static void LeaveForFoundAccount(Call call)
    {
        // The offer may have expired in the meantime. Extend it, as the game is about to log in with it.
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

    /// <summary>Replaces all access tokens of an account by a new one, and assigns the account to the requesting player's device.</summary>
    public static string NewKey(Call call, int player)
    {
        var token = NewToken();
        call.Store.ReplaceToken(player, Digest(token));
        // Keep the stored responses. If the player returns to the previous device, its game repeats the requests that were unanswered.
        call.Store.HoldAnswers(player, call.Now);
        call.Store.MoveToDeviceOf(player, call.Player.id);
        return token;
    }

    private static bool IsBefore(string version, string other) =>
        Version.TryParse(other, out var limit) && Version.TryParse(version, out var own) && own < limit;

    /// <summary>
    /// Digest of the device id in the request. Null unless the id consists of 32 hexadecimal digits, as other ids may be easy to guess.
    /// </summary>
    private static string? DeviceOf(Call call) => call["device_id"] is { Length: 32 } id && id.All(char.IsAsciiHexDigit) ? Digest(id) : null;

    /// <summary>
    /// Creates an access token of three parts. The last part alone gives access to the player's web pages, but not to the account.
    /// </summary>
    private static string NewToken() => string.Join('-', Enumerable.Range(0, 3).Select(_ => RandomNumberGenerator.GetHexString(32, lowercase: true)));
    internal static string Digest(string secret) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));
}
