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
    /// <param name="name">"data/" or "delete/", followed by the token that identifies the player.</param>
    /// <param name="action">Schedules or cancels the deletion of the account before the page is rendered.</param>
    /// <returns>Null for any other page, and for invalid tokens.</returns>
    public static string? RenderPage(GameWorld world, string name, string language, string homeFolder, PageAction action)
    {
        var parts = name.Split('/', 2);
        if (parts is not ["data" or "delete", var token] || FindPlayerIdByToken(world, token) is not { } playerId)
            return null;
        if (parts[0] == "data")
            return RenderDataPage(world, playerId, language);
        if (homeFolder.Length > 0)
            return RenderDeletionPageOfBuiltInServer(world, language, homeFolder);
        // Errors needn't be handled here: the page is rendered from the saved data, so it shows that nothing has changed.
        if (action == PageAction.Delete)
            world.RunTransaction(() => AccountDeletion.Schedule(world, playerId));
        else if (action == PageAction.Keep)
            world.RunTransaction(() => world.Database.PlannedDeletions.Cancel(playerId));
        return RenderDeletionPage(world, playerId, language);
    }

    private static string RenderDataPage(GameWorld world, int playerId, string language)
    {
        var title = world.LocalizedTexts.GetText(language, "page_data_title");
        var description = world.LocalizedTexts.GetText(language, "page_data_desc");
        return PageRenderer.RenderPage(language, title, PageRenderer.RenderParagraph(description) + RenderPlayerDataTable(world, playerId, language));
    }

    /// <summary>Tells players without a remote server that they can delete all data themselves, and where it is.</summary>
    private static string RenderDeletionPageOfBuiltInServer(GameWorld world, string language, string homeFolder)
    {
        var title = world.LocalizedTexts.GetText(language, "delete_account");
        var description = world.LocalizedTexts.GetText(language, "page_delete_home");
        var folder = world.LocalizedTexts.GetText(language, "page_folder").Replace("{folder}", homeFolder);
        return PageRenderer.RenderPage(language, title, PageRenderer.RenderParagraph(description) + PageRenderer.RenderParagraph(folder));
    }

    /// <summary>Page with a button to delete the account, or to cancel the deletion if it is already planned.</summary>
    private static string RenderDeletionPage(GameWorld world, int playerId, string language)
    {
        var title = GetText("delete_account");
        if (world.Database.PlannedDeletions.FindTime(playerId) is not { } deletionTime)
            return PageRenderer.RenderPage(language, title,
                PageRenderer.RenderParagraph(GetText("page_delete_server")) + RenderButton("delete_account", PageAction.Delete));
        var description = GetText("page_delete_planned").Replace("{date}", LocalizedTexts.FormatDate(language, deletionTime));
        return PageRenderer.RenderPage(language, title, PageRenderer.RenderParagraph(description) + RenderButton("cancel_upper", PageAction.Keep));

        string GetText(string key) => world.LocalizedTexts.GetText(language, key);

        string RenderButton(string textKey, PageAction action)
        {
            var address = $"?lang={Uri.EscapeDataString(language)}&amp;answer={action}";
            return $"<form method=\"post\" action=\"{address}\"><button>{PageRenderer.EncodeHtml(GetText(textKey))}</button></form>";
        }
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
        var parts = Encoding.UTF8.GetString(bytes, 0, length).Split('-');
        if (parts is not ["MV", { Length: > 0 } key, var idText] || !int.TryParse(idText, out var id))
            return null;
        return world.Database.Accounts.IsWebAccessKeyValid(id, Accounts.ComputeDigest(key)) ? id : null;
    }

    private static string RenderPlayerDataTable(GameWorld world, int playerId, string language)
    {
        var rows = new StringBuilder("<table>");
        _ = JsonData.TryParse(world.Database.Accounts.FindState(playerId), out var state);
        AppendValue("", state);
        AppendClub();
        AppendRow("messages", string.Join('\n', GetChatMessages(world, playerId, language)));
        foreach (var (name, values) in world.Database.PlayerDataQueries.Run(playerId))
            AppendRow(name, string.Join(", ", values));
        return rows.Append("</table>").ToString();

        // Appends a row for each member of an object, and of the objects in it.
        void AppendValue(string name, JsonData value)
        {
            if (!value.IsObject)
                AppendRow(name, FormatValue(value, language));
            foreach (var (memberName, memberValue) in value.Members)
                AppendValue(name.Length > 0 ? $"{name} {memberName}" : memberName, memberValue);
        }

        void AppendClub()
        {
            var club = ClubRepository.Find(world, state["club"].Int);
            var member = club?.FindMember(playerId, world.Now);
            if (club is null || member is null)
                return;
            AppendRow("club name", club.name);
            AppendRow("club since", FormatTime(member.joined, language));
            // The leader writes the club's description, so it doesn't belong to the data of other members.
            if (club.IsLedBy(playerId, world.Now))
                AppendRow("club description", club.description);
        }

        void AppendRow(string name, string value)
        {
            if (value.Length > 0)
                rows.Append($"<tr><th>{PageRenderer.EncodeHtml(SeparateWords(name))}<td>{PageRenderer.EncodeHtml(value)}\n");
        }
    }

    /// <summary>The player's chat messages in all clubs, each with its time.</summary>
    private static IEnumerable<string> GetChatMessages(GameWorld world, int playerId, string language) =>
        from clubId in world.Database.Clubs.GetIdsWithMessagesFrom(playerId)
        from note in ClubRepository.Find(world, clubId)?.notes ?? []
        where note.player == playerId && note.text.Length > 0
        orderby note.at
        select $"{FormatTime(note.at, language)}: {note.text}";

    /// <summary>Formats a value for the reader. Each object in a list gets its own line, and times are written in the reader's language.</summary>
    private static string FormatValue(JsonData value, string language)
    {
        if (value.IsObject)
            return FormatObject(value, language);
        if (value.IsList)
        {
            var separator = value.Any(static item => item.IsObject) ? "\n" : ", ";
            return string.Join(separator, value.Select(item => FormatValue(item, language)));
        }
        if (!DateTime.TryParseExact(value.Text, "O", CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind, out var time))
            return value.Text;
        return time == default ? "" : FormatTime(time, language);
    }

    private static string FormatObject(JsonData value, string language)
    {
        var parts = new List<string>();
        foreach (var (name, memberValue) in value.Members)
        {
            var text = FormatValue(memberValue, language);
            if (text.Length > 0)
                parts.Add($"{SeparateWords(name)}: {text}");
        }
        return string.Join(", ", parts);
    }

    private static string FormatTime(DateTime time, string language)
    {
        var timeZone = time.Kind == DateTimeKind.Utc ? " UTC" : "";
        return $"{LocalizedTexts.FormatDate(language, time)}, {time:HH:mm}{timeZone}";
    }

    /// <summary>Converts a name to words: push_notifications to "push notifications", and zenSilver to "zen silver".</summary>
    private static string SeparateWords(string name)
    {
        var words = new StringBuilder();
        foreach (var character in name)
        {
            if (char.IsAsciiLetterUpper(character))
                words.Append(' ').Append(char.ToLowerInvariant(character));
            else
                words.Append(character == '_' ? ' ' : character);
        }
        return words.ToString();
    }
}
