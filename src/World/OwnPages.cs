using System.Globalization;
using System.Text;
using Morvane.Base;
using Morvane.World.Clubs;

namespace Morvane.World;

/// <summary>A button that the reader of a page has pressed.</summary>
public enum PageAnswer { None, Delete, Keep }

/// <summary>Web pages about a player's own account: one shows the stored data, the other lets the player delete the account.</summary>
internal static class OwnPages
{
    private static readonly TimeSpan _timeToThinkAgain = TimeSpan.FromDays(7), _untilNextAttempt = TimeSpan.FromHours(1);

    /// <param name="name">"data/" or "delete/", followed by the token that identifies the player.</param>
    /// <returns>Null for any other page, and for invalid tokens.</returns>
    public static string? Write(GameWorld world, string name, string language, string folder, PageAnswer answer)
    {
        if (name.IndexOf('/') is not (> 0 and var end) || name[..end] is not ("data" or "delete") || ReaderOf(world, name[(end + 1)..]) is not { } player)
            return null;
        string Say(string key) => world.Words.Say(language, key);
        if (name[..end] == "data")
            return Pages.Write(language, Say("page_data_title"), Pages.Paragraph(Say("page_data_desc")) + Table(world, player, language));
        if (folder.Length > 0)
            return Pages.Write(language, Say("delete_account"),
                Pages.Paragraph(Say("page_delete_home")) + Pages.Paragraph(Say("page_folder").Replace("{folder}", folder)));
        if (answer == PageAnswer.Delete)
            world.Store.PlanDeletion(player, world.Now + _timeToThinkAgain);
        else if (answer == PageAnswer.Keep)
            world.Store.CancelDeletion(player);
        return Pages.Write(language, Say("delete_account"), world.Store.DeletionOf(player) is { } day
            ? Pages.Paragraph(Say("page_delete_planned").Replace("{date}", Words.Date(language, day))) + Button("cancel_upper", PageAnswer.Keep)
            : Pages.Paragraph(Say("page_delete_server")) + Button("delete_account", PageAnswer.Delete));

        string Button(string text, PageAnswer answer) =>
            $"<form method=\"post\" action=\"?lang={Uri.EscapeDataString(language)}&amp;answer={answer}\"><button>{Pages.Safe(Say(text))}</button></form>";
    }

    /// <summary>
    /// Deletes one account whose deletion is due. Called once a second, as players would have to wait if hundreds were deleted at once.
    /// </summary>
    /// <returns>
    /// False if no account is due, or the data file is locked. Don't try again at once, as all players have to wait during each attempt.
    /// </returns>
    public static bool DeleteNext(GameWorld world)
    {
        var id = 0;
        var error = world.Do(() =>
        {
            id = world.Store.NextToDelete(world.Now);
            // Postpone this deletion before trying it, so that the other accounts get their turn if it fails.
            if (id > 0)
                world.Store.PutOffDeletion(id, world.Now + _untilNextAttempt);
        });
        if (id == 0 || error is not null)
            return false;
        world.Do(() =>
        {
            Accounts.Delete(world, id);
            world.Forget(id);
        });
        return true;
    }

    /// <summary>
    /// Returns the player to whom a page's token belongs. The token consists of the player's id, and the part of their access token that is only
    /// valid for web pages.
    /// </summary>
    private static int? ReaderOf(GameWorld world, string word)
    {
        var bytes = new byte[300];
        if (!Convert.TryFromBase64String(Uri.UnescapeDataString(word), bytes, out var length))
            return null;
        return Encoding.UTF8.GetString(bytes, 0, length).Split('-') is ["MV", { Length: > 0 } key, var number] && int.TryParse(number, out var id)
            && world.Store.HasPageKey(id, Accounts.Digest(key)) ? id : null;
    }

    private static string Table(GameWorld world, int player, string language)
    {
        var rows = new StringBuilder("<table>");
        _ = JsonData.TryParse(world.Store.StateOf(player), out var state);
        Add("", state);
        if (ClubBook.Find(world, state["club"].Int) is { } club && club.Find(player, world.Now) is { } member)
        {
            Row("club name", club.name);
            Row("club since", Moment(member.joined, language));
            // The club's description was written by its leader, so nobody else sees it among their data.
            Row("club description", club.IsLedBy(player, world.Now) ? club.description : "");
        }
        Row("messages", string.Join('\n', from number in world.Store.ClubsThatQuote(player)
                                          from note in ClubBook.Find(world, number)?.notes ?? []
                                          where note.player == player && note.text.Length > 0
                                          orderby note.at
                                          select $"{Moment(note.at, language)}: {note.text}"));
        foreach (var (name, known) in world.Store.RowsOf(player))
            Row(name, string.Join(", ", known));
        return rows.Append("</table>").ToString();

        void Row(string name, string value)
        {
            if (value.Length > 0)
                rows.Append($"<tr><th>{Pages.Safe(AsWords(name))}<td>{Pages.Safe(value)}\n");
        }

        void Add(string name, JsonData value)
        {
            if (!value.IsObject)
                Row(name, Tell(value, language));
            foreach (var (part, inner) in value.Members)
                Add(name.Length > 0 ? $"{name} {part}" : part, inner);
        }
    }

    /// <summary>Formats a value for the reader: objects on lines of their own, and times in the reader's language.</summary>
    private static string Tell(JsonData value, string language) =>
        value.IsObject ? string.Join(", ", value.Members.Select(part => (part.Name, Text: Tell(part.Value, language)))
            .Where(static part => part.Text.Length > 0).Select(static part => $"{AsWords(part.Name)}: {part.Text}"))
        : value.IsList ? string.Join(value.Any(static part => part.IsObject) ? "\n" : ", ", value.Select(part => Tell(part, language)))
        : !DateTime.TryParseExact(value.Text, "O", CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind, out var moment) ? value.Text
        : moment == default ? "" : Moment(moment, language);

    private static string Moment(DateTime moment, string language) =>
        $"{Words.Date(language, moment)}, {moment:HH:mm}{(moment.Kind == DateTimeKind.Utc ? " UTC" : "")}";

    /// <summary>Converts a name to words: push_notifications to "push notifications", and zenSilver to "zen silver".</summary>
    private static string AsWords(string name) =>
        string.Concat(name.Select(static sign => sign == '_' ? " " : char.IsAsciiLetterUpper(sign) ? $" {char.ToLowerInvariant(sign)}" : $"{sign}"));
}
