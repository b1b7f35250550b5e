using System.Globalization;
using System.Text;
using Morvane.Base;
using Morvane.World.Clubs;

namespace Morvane.World;

/// <summary>Button that the player has pressed on the page for deleting the account.</summary>
public enum PageAction { None, Delete, Keep }

/// <summary>Web pages for the owner of an account. One page shows the stored data, and the other lets the player delete the account.</summary>
internal static class PlayerPages
{
    private static readonly TimeSpan _deletionDelay = TimeSpan.FromDays(7), _deletionRetryDelay = TimeSpan.FromHours(1);

    /// <param name="name">"data/" or "delete/", followed by the token that identifies the player.</param>
    /// <returns>Null for any other page, and for invalid tokens.</returns>
    public static string? RenderPage(GameWorld world, string name, string language, string homeFolder, PageAction action)
    {
        if (name.IndexOf('/') is not (> 0 and var end) || name[..end] is not ("data" or "delete")
            || FindPlayerIdByToken(world, name[(end + 1)..]) is not { } playerId)
            return null;
        string GetText(string key) => world.LocalizedTexts.GetText(language, key);
        if (name[..end] == "data")
            return PageRenderer.RenderPage(language, GetText("page_data_title"),
                PageRenderer.RenderParagraph(GetText("page_data_desc")) + RenderPlayerDataTable(world, playerId, language));
        if (homeFolder.Length > 0)
            return PageRenderer.RenderPage(language, GetText("delete_account"),
                PageRenderer.RenderParagraph(GetText("page_delete_home"))
                + PageRenderer.RenderParagraph(GetText("page_folder").Replace("{folder}", homeFolder)));
        if (action == PageAction.Delete)
            world.Database.ScheduleDeletion(playerId, world.Now + _deletionDelay);
        else if (action == PageAction.Keep)
            world.Database.CancelDeletion(playerId);
        return PageRenderer.RenderPage(language, GetText("delete_account"), world.Database.FindDeletionTime(playerId) is { } deletionTime
            ? PageRenderer.RenderParagraph(GetText("page_delete_planned").Replace("{date}", LocalizedTexts.FormatDate(language, deletionTime)))
                + Button("cancel_upper", PageAction.Keep)
            : PageRenderer.RenderParagraph(GetText("page_delete_server")) + Button("delete_account", PageAction.Delete));

        string Button(string text, PageAction action) =>
            $"<form method=\"post\" action=\"?lang={Uri.EscapeDataString(language)}&amp;answer={action}\"><button>{
                PageRenderer.EncodeHtml(GetText(text))}</button></form>";
    }

    /// <summary>
    /// Deletes one account whose deletion is due. Called once a second. If hundreds of accounts were deleted at once, all players would have to wait.
    /// </summary>
    /// <returns>
    /// False if no deletion is due, or if the data file can't be written. In the second case, don't try again at once, as all players have to wait
    /// during each attempt.
    /// </returns>
    public static bool TryRunDueAccountDeletion(GameWorld world)
    {
        var id = 0;
        var error = world.RunTransaction(() =>
        {
            id = world.Database.FindPlayerIdToDelete(world.Now);
            // Plan the next attempt before this one, so that a failing deletion doesn't block those of other accounts.
            if (id > 0)
                world.Database.PostponeDeletion(id, world.Now + _deletionRetryDelay);
        });
        if (id == 0 || error is not null)
            return false;
        world.RunTransaction(() =>
        {
            Accounts.Delete(world, id);
            world.RemovePlayer(id);
        });
        return true;
    }

    /// <summary>
    /// Finds the player to whom a page's token belongs. The token consists of the player's id, and the part of their access token that is only valid
    /// for web pages.
    /// </summary>
    private static int? FindPlayerIdByToken(GameWorld world, string token)
    {
        var bytes = new byte[300];
        if (!Convert.TryFromBase64String(Uri.UnescapeDataString(token), bytes, out var length))
            return null;
        return Encoding.UTF8.GetString(bytes, 0, length).Split('-') is ["MV", { Length: > 0 } key, var number] && int.TryParse(number, out var id)
            && world.Database.IsWebAccessKeyValid(id, Accounts.ComputeDigest(key)) ? id : null;
    }

    private static string RenderPlayerDataTable(GameWorld world, int playerId, string language)
    {
        var rows = new StringBuilder("<table>");
        _ = JsonData.TryParse(world.Database.FindPlayerState(playerId), out var state);
        AppendValue("", state);
        if (ClubRepository.Find(world, state["club"].Int) is { } club && club.FindMember(playerId, world.Now) is { } member)
        {
            AppendRow("club name", club.name);
            AppendRow("club since", FormatTime(member.joined, language));
            // The leader writes the club's description, so it doesn't belong to the data of other members.
            AppendRow("club description", club.IsLedBy(playerId, world.Now) ? club.description : "");
        }
        AppendRow("messages", string.Join('\n', from clubId in world.Database.GetClubIdsWithMessagesFrom(playerId)
                                          from note in ClubRepository.Find(world, clubId)?.notes ?? []
                                          where note.player == playerId && note.text.Length > 0
                                          orderby note.at
                                          select $"{FormatTime(note.at, language)}: {note.text}"));
        foreach (var (name, values) in world.Database.GetPlayerData(playerId))
            AppendRow(name, string.Join(", ", values));
        return rows.Append("</table>").ToString();

        void AppendRow(string name, string value)
        {
            if (value.Length > 0)
                rows.Append($"<tr><th>{PageRenderer.EncodeHtml(SeparateWords(name))}<td>{PageRenderer.EncodeHtml(value)}\n");
        }

        void AppendValue(string name, JsonData value)
        {
            if (!value.IsObject)
                AppendRow(name, FormatValue(value, language));
            foreach (var (part, inner) in value.Members)
                AppendValue(name.Length > 0 ? $"{name} {part}" : part, inner);
        }
    }

    /// <summary>Formats a value for the reader. Each object in a list gets its own line, and times are written in the reader's language.</summary>
    private static string FormatValue(JsonData value, string language) =>
        value.IsObject ? string.Join(", ", value.Members.Select(part => (part.Name, Text: FormatValue(part.Value, language)))
            .Where(static part => part.Text.Length > 0).Select(static part => $"{SeparateWords(part.Name)}: {part.Text}"))
        : value.IsList ? string.Join(value.Any(static part => part.IsObject) ? "\n" : ", ", value.Select(part => FormatValue(part, language)))
        : !DateTime.TryParseExact(value.Text, "O", CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind, out var moment) ? value.Text
        : moment == default ? "" : FormatTime(moment, language);

    private static string FormatTime(DateTime moment, string language) =>
        $"{LocalizedTexts.FormatDate(language, moment)}, {moment:HH:mm}{(moment.Kind == DateTimeKind.Utc ? " UTC" : "")}";

    /// <summary>Converts a name to words: push_notifications to "push notifications", and zenSilver to "zen silver".</summary>
    private static string SeparateWords(string name) =>
        string.Concat(name.Select(static sign => sign == '_' ? " " : char.IsAsciiLetterUpper(sign) ? $" {char.ToLowerInvariant(sign)}" : $"{sign}"));
}
