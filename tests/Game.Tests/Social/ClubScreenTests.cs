using System.Numerics;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game.Tests;

public sealed class ClubScreenTests : IDisposable
{
    private readonly Pilot _pilot = Play.Game();

    public ClubScreenTests()
    {
        _pilot.Do("wait for GameDashboard 3", "wait 1", "reach 60", "wait 1");
        foreach (var tutorial in TutorialTable.Rows)
            TutorialSO.MarkSeen(tutorial.Id);
        _pilot.Do("restart", "wait for dashboard 5", "wait 1");
    }

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void An_answer_that_never_comes_leaves_nothing_behind()
    {
        _pilot.Do("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "server silent", "tap JoinButton", "wait 3", "tap OK", "wait 0.5");
        Assert.Equal((false, true), (Club.IsPlayerInAClub, MasterCanvasManager.Instance!.IsInteractable));

        _pilot.Do("server on", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        Assert.True(Club.IsPlayerInAClub);

        // Without a connection nobody can leave by accident; with it, no other club is joined.
        _pilot.Do("tap MY CLUB", "wait 1", "server silent", "tap LeaveClubButton", "wait 2", "tap OK", "wait 0.5", "server on", "server frames");
        Assert.True(Club.IsPlayerInAClub);
        _pilot.Do("tap LeaveClubButton", "wait 0.5", "tap YES", "wait for dashboard 2", "wait 2");
        Assert.False(Club.IsPlayerInAClub);
        Assert.DoesNotContain(Requests.Sent, request => request.StartsWith("club_join", StringComparison.Ordinal));
    }

    /// <summary>Taps anywhere, words in any field, the back key, and a server that is there or isn't.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Rough_hands_among_people_break_nothing(int seed)
    {
        var (random, seen) = (new RandomSource(seed), new HashSet<E_ScreenName>());
        for (var i = 0; i < 400; i++)
        {
            seen.Add(ScreensManager.Instance!.currentScreenName);
            if (GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.Instance!.AreAllScreensClosed)
                Tap(_pilot.App.Camera.WorldToScreen(SidebarsManager.Instance!.sidebarBottomGroupController.Object.GetAll<Button>()[random.Range(0, 3)].Object.Position));
            else if (random.Range(0, 12) == 0)
                _pilot.Do("key escape");
            else if (random.Range(0, 40) == 0)
                _pilot.Do($"server {(random.Range(0, 2) == 0 ? "silent" : "on")}");
            else if (random.Range(0, 4) > 0 && Buttons() is { Count: > 0 } buttons)
                Tap(_pilot.App.Camera.WorldToScreen(buttons[random.Range(0, buttons.Count)].Rect.WorldBounds.Centre));
            else
                Tap(new(random.Range(0f, _pilot.App.Camera.Screen.X), random.Range(0f, _pilot.App.Camera.Screen.Y)));
            if (_pilot.App.TextInput.Active)
                _pilot.Do("type Tea :) <b>", "key enter");
            _pilot.Wait(random.Range(0.05f, 0.7f));
        }
        Assert.True(seen.Count > 5, string.Join(' ', seen));
        _pilot.Do("server on");
        for (var i = 0; i < 12 && !(GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.Instance!.AreAllScreensClosed); i++)
            _pilot.Do("wait 3", "key escape");
        _pilot.Do("wait 1");
        Assert.Equal((E_CurrentGameState.dashboard, true), (GameManager.CurrentGameState, MasterCanvasManager.Instance!.IsInteractable));

        static List<Button> Buttons() => (PopUpsManager.Instance!.simpleDialog is { isScreenOpen: true } dialog ? dialog : ScreensManager.Instance!.CurrentScreen)!
            .Object.GetAll<Button>().FindAll(static button => button.Object.ActiveInTree);

        void Tap(Vector2 pixel)
        {
            _pilot.App.Pointer.Press(pixel);
            _pilot.Frame();
            _pilot.App.Pointer.Release(pixel);
        }
    }

    [Fact]
    public void A_long_talk_has_only_the_lines_in_view()
    {
        _pilot.Do("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        for (var i = 0; i < 500; i++)
            Chat.Chats.Add(new ChatMessage { chat_id = $"{i}", chat_type = "text", username = "Lumi", data = new() { data = $"Line {i} :)" } });
        Chat.SendMessage("The last one");
        var tab = ScreensManager.Instance!.CurrentScreen!.Object.GetAll<ChatTabController>()[0];
        tab.Display();
        _pilot.Do("wait 0.1", "wait for The last one 0");
        var list = tab.Object.GetAll<ListView>()[0];
        for (var part = 1.0; part >= 0; part -= 0.01)
        {
            list.Progress = part;
            _pilot.Frame();
            Assert.InRange(list.Cells.Count, 1, 12);
        }
    }
}
