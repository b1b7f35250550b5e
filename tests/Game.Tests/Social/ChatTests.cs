/*
 * Checks the chat and club data without opening their screens. ReceiveMessage passes JSON to the
 * handler for server messages, and ShownMessages condenses the resulting chat into one line for
 * comparison. Other tests call the chat, the club or the text conversion directly. Chat, club and
 * inventory are shared state, so within a test each step builds on the previous ones.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.Social;

public sealed class ChatTests : StoreTest
{
    /// <summary>
    /// Builds a message of club 7. A missing online count is written as JSON null, which stands for
    /// servers that don't send it.
    /// </summary>
    private static void ReceiveMessage(string id, string kind, string player, string text = "", int? onlineCount = null) => APIManager.MessageReceivedHandler(
        $$"""
        {"response":"club_activity","chat_id":"{{id}}","chat_type":"{{kind}}","user_id":"{{player}}","username":"Lumi","online_count":{{onlineCount?.ToString() ?? "null"}},
        "data":{"data":"{{text}}","club_id":7,"club_name":"Owls"} }
        """);

    /// <summary>
    /// Lists type and id of each message in order, such as "text11". Messages that the server has
    /// not confirmed have the id -1 and appear as "text-1".
    /// </summary>
    private static string ShownMessages => string.Join(' ', Chat.Chats.Select(message => $"{message.chat_type}{message.chat_id}"));

    /// <summary>
    /// The replacement ignores the context, so even the time 10:00 gets a face. In ":((" both
    /// brackets must be consumed; if ":(" were replaced first, a bracket would be left over.
    /// </summary>
    [Theory]
    [InlineData("Hello :)", "Hello <sprite name=\"smile\">")]
    [InlineData("10:00", "10<sprite name=\"surprised\">0")]
    [InlineData(">:(", "><sprite name=\"crying\">")]
    [InlineData(":((", "<sprite name=\"crying\">")]
    [InlineData("B-) I-| ;) :P '^^ :# :@",
        "<sprite name=\"glasses\"> <sprite name=\"sleepy\"> <sprite name=\"wink\"> <sprite name=\"tongue\"> "
        + "<sprite name=\"sweating\"> <sprite name=\"whisper\"> <sprite name=\"angry\">")]
    public void Emoticons_are_shown_as_faces(string written, string shown) => Assert.Equal(shown, EmojisSO.ReplaceEmoticonsBySprites(written));

    [Fact]
    public void Markup_in_chat_messages_is_shown_as_plain_text()
    {
        // The leading closing tag would end a surrounding noparse section, and the tags after it
        // would take effect. The text left after removing real tags must therefore equal the
        // input.
        const string written = "</noparse><size=900%>BIG</size><sprite name=\"coin\">";
        Assert.Equal(written, Markup.RemoveTags(EmojisSO.ReplaceEmoticonsBySprites(written)));
    }

    [Theory]
    [InlineData("😀😀", ":):)")]
    [InlineData("\u263A and 😭", ":) and :'(")]
    [InlineData("  #1 © 🌵 ", "#1")]
    [InlineData("🌵", "")]
    public void Emoji_are_sent_as_emoticons_or_not_at_all(string typed, string sent) => Assert.Equal(sent, ChatTabController.FormatMessage(typed));

    /// <summary>
    /// 𝒜 takes two UTF-16 units, so the first one would lead from 199 to 201. A length of 200 would
    /// mean that it was cut in half.
    /// </summary>
    [Fact]
    public void Long_chat_messages_end_at_a_whole_character() =>
        Assert.Equal(199, ChatTabController.FormatMessage(new string('a', 199) + "𝒜𝒜").Length);

    [Fact]
    public void The_servers_copy_of_a_sent_chat_message_replaces_the_local_one()
    {
        Chat.SendMessage("one");
        Chat.SendHelpRequest();
        Chat.SendMessage("two");
        ReceiveMessage("11", "text", DataManager.Instance.UserId, "one");
        // Only the local copy with the same text is removed, and the confirmed message goes to the
        // end. The help request and "two" keep waiting with the id -1.
        Assert.Equal("help-1 text-1 text11", ShownMessages);
        ReceiveMessage("12", "text", "5", "Hi");
        ReceiveMessage("13", "text", DataManager.Instance.UserId, "two");
        // The same id arrives twice and must be shown once.
        ReceiveMessage("13", "text", DataManager.Instance.UserId, "two");
        ReceiveMessage("14", "help", DataManager.Instance.UserId);
        Assert.Equal("text11 text12 text13 help14", ShownMessages);
        // A second help request moves the existing one to the end of the chat, and keeps the help that it has received.
        Chat.Chats[^1].data.received = 3;
        Chat.SendMessage("three");
        Chat.SendHelpRequest();
        Assert.Equal(("text11 text12 text13 text-1 help-1", 3), (ShownMessages, Chat.Chats[^1].data.received));
    }

    [Fact]
    public void A_message_that_the_server_drops_does_not_duplicate_later_ones()
    {
        Chat.SendMessage("left out");
        Chat.SendMessage("taken");
        ReceiveMessage("11", "text", DataManager.Instance.UserId, "taken");
        // The server confirms only the second message. It has to be matched by its text: taking
        // the oldest unconfirmed one would remove "left out" and show "taken" twice.
        Assert.Equal(["left out", "taken"], Chat.Chats.Select(static message => message.data.data));
    }

    /// <summary>The coins fly for 0.65 seconds. If the server responds later than that, the displayed balance is updated at once.</summary>
    [Theory]
    [InlineData(0.3f, 0)]
    [InlineData(2, 1)]
    public void Coins_of_a_help_request_are_credited_at_once_and_displayed_when_they_arrive(float responseDelay, int immediateUpdateCount)
    {
        TestSocket.Start();
        var before = Inventory.Coins;
        var updateCount = 0;
        PlayerInventorySO.PlayerCoinsUpdated.Add(() => updateCount++);
        APIManager.ClubChatAPI.ClubHelpCollect();
        Pilot.Wait(responseDelay);
        APIManager.MessageReceivedHandler("""{"response":"club_help_collect"}""");
        // After 0.3 seconds the coins are still flying: the balance has risen, but the display is
        // not notified yet. After 2 seconds the animation is over, so both happen at once.
        Assert.Equal((before + CoinRewards.CompletedHelpRequest, immediateUpdateCount), (Inventory.Coins, updateCount));
        Pilot.Wait(0.4f);
        // In the fast case 0.7 seconds have passed by now, and the coins have arrived at 0.65. In
        // the slow case no second update may follow.
        Assert.Equal(1, updateCount);
    }

    [Fact]
    public void Join_and_kick_messages_about_other_members_do_not_change_the_players_own_club()
    {
        ReceiveMessage("1", "join", "5");
        Assert.False(Club.IsPlayerInAClub);
        ReceiveMessage("2", "join", DataManager.Instance.UserId);
        Assert.Equal("Owls", Club.PlayersClubData.name);
        ReceiveMessage("3", "kick", "5");
        // The player's own join leads into the club but is not listed as a message; those of other
        // members are.
        Assert.Equal("join1 kick3", ShownMessages);
        ReceiveMessage("4", "kick", DataManager.Instance.UserId);
        Assert.Equal((false, true), (Club.IsPlayerInAClub, Club.NotifyPlayerWasKicked));
    }

    [Fact]
    public void The_number_of_online_members_stays_right_if_a_new_member_only_comes_online_later()
    {
        // Older servers don't send the number.
        ReceiveMessage("1", "join", "5");
        // Without a number from the server, the member count still grows with the join.
        Assert.Equal((1, 1), (Chat.OnlineCount, Chat.MemberCount));
        ReceiveMessage("2", "join", "6", onlineCount: 1);
        Assert.Equal((1, 2), (Chat.OnlineCount, Chat.MemberCount));
        // Member 6 joined while offline, so the online count stayed at 1. An ordinary text message
        // carries the new number, too.
        ReceiveMessage("3", "text", "6", "Hello", onlineCount: 2);
        Assert.Equal((2, 2), (Chat.OnlineCount, Chat.MemberCount));
        ReceiveMessage("4", "kick", "6", onlineCount: 1);
        Assert.Equal((1, 1), (Chat.OnlineCount, Chat.MemberCount));
    }

    [Fact]
    public void Messages_of_a_former_club_do_not_appear_in_the_next_one()
    {
        Club.UpdateClub(7, "Owls", 0, 0);
        ReceiveMessage("11", "text", "5", "Hi");
        // The id decides, not the name: a renamed club keeps its chat, while id 8 or leaving
        // empties it.
        Club.UpdateClub(7, "Wise Owls", 0, 0);
        Assert.Equal("text11", ShownMessages);
        Club.UpdateClub(8, "Foxes", 0, 0);
        Assert.Equal("", ShownMessages);
        ReceiveMessage("12", "text", "5", "Hi");
        Club.ProcessClubLeave();
        Assert.Equal("", ShownMessages);
    }

    [Theory]
    [InlineData("leave")]
    [InlineData("kick")]
    public void Help_requests_of_members_disappear_when_they_leave_the_club(string how)
    {
        ReceiveMessage("11", "help", "5");
        ReceiveMessage("12", "help", "6");
        ReceiveMessage("13", "text", "5", "Bye");
        ReceiveMessage("14", how, "5");
        // Only the help request of player 5 is removed. Their text stays, and so does the request
        // of player 6.
        Assert.Equal($"help12 text13 {how}14", ShownMessages);
    }

    [Fact]
    public void Help_requests_that_need_no_more_help_are_hidden()
    {
        Chat.UpdateChatData("""
            {"chats":[{"chat_id":"1","chat_type":"help","user_id":"5","data":{"received":5}},
            {"chat_id":"2","chat_type":"help","user_id":"6","data":{"already_helped":true}},
            {"chat_id":"3","chat_type":"help","user_id":"7","data":{"received":4}},
            {"chat_id":"4","chat_type":"help","self":true,"data":{"received":5}}],"help_request_wait":60}
            """);
        // Requests 1 and 2 are hidden, as they have 5 helpers or were already answered by the
        // player. The player's own request stays in spite of its 5 helpers, because its reward can
        // still be collected.
        Assert.Equal(("help3 help4", 60), (ShownMessages, Chat.HelpRequestAvailableTimeLeft));
        Chat.ProvideHelp("7");
        Assert.Equal("club_help user_id=7", Requests.LastQueued);
        Chat.ProvideHelp("7");
        Chat.CollectHelpRequest("4");
        // The second attempt to help player 7 sends nothing, so just one help and one collect
        // request are queued.
        Assert.Equal(("", "club_help_collect", 2), (ShownMessages, Requests.LastQueued, Requests.Queued.Count));
    }
}
