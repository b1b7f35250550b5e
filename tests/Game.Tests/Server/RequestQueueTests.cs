namespace Morvane.Game.Tests.Server;

public sealed class RequestQueueTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(_ => { });

    public void Dispose() => _pilot.Dispose();

    private string FileText
    {
        get => File.ReadAllText(Requests.GetQueuePath(_pilot));
        set
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Requests.GetQueuePath(_pilot))!);
            File.WriteAllText(Requests.GetQueuePath(_pilot), value);
        }
    }

    private static string RequestNames => string.Join(' ', Requests.Queued.Select(record => record.request_id + record.request));

    [Fact]
    public void Changes_to_the_queue_are_appended_to_its_file_at_the_end_of_the_frame()
    {
        var before = "";
        for (var i = 1; i <= 20; i++)
        {
            APIManager.QueueRequestAndSend("request_" + i);
            _pilot.RunFrame();
            Assert.StartsWith(before, FileText);
            Assert.InRange(FileText.Length - before.Length, 300, 600);
            before = FileText;
        }
        Assert.Equal("request_7", APIManager.DequeueRequest(7));
        Assert.Equal("", APIManager.DequeueRequest(7));
        _pilot.RunFrame();
        Assert.StartsWith(before, FileText);
        Assert.Equal(19, Requests.Queued.Count);
        Assert.DoesNotContain("request", FileText);

        _pilot.Restart();
        _pilot.App.Tasks.Run(APIManager.LoadQueue());
        APIManager.QueueRequestAndSend("next");
        Assert.Equal("21next", RequestNames.Split(' ')[^1]);
        for (var id = 1; id <= 21; id++)
            APIManager.DequeueRequest(id);
        _pilot.RunFrame();
        Assert.False(File.Exists(Requests.GetQueuePath(_pilot)));
    }

    [Theory]
    [InlineData("""{"requests":[7a,3b,5c]}""", "3b 5c 7a 8new")]
    [InlineData("""{"requests":[7a,3b!,5c]}""", "5c 7a 8new")]
    [InlineData("{}", "1new")]
    [InlineData("", "1new")]
    [InlineData("""{"requests":[7a""", "1new")]
    [InlineData("""{"requests":[null]}""", "1new")]
    [InlineData("{\"requests\":[7a]}\ndamaged\n{\"requests\":[9b]}", "7a 9b 10new")]
    public void An_unencrypted_queue_file_is_read_and_then_encrypted(string file, string names)
    {
        // In the test data, 5c stands for a request named c with the id 5, and ! marks an answered request.
        FileText = System.Text.RegularExpressions.Regex.Replace(file, @"(\d+)(\w)(!?)", match =>
            $$"""{"request":"{{match.Groups[2]}}","request_id":{{match.Groups[1]}},"request_message":"m","is_processed":{{(match.Groups[3].Length > 0 ? "true" : "false")}}}""");
        APIManager.QueueRequestAndSend("new");
        _pilot.RunFrame();
        Assert.Equal(names, RequestNames);
        Assert.All(FileText.Trim().Split('\n'), line => Assert.True(Secrets.IsProtected(line)));
    }

    [Fact]
    public void The_queue_starts_empty_if_its_encryption_key_is_lost()
    {
        APIManager.QueueRequestAndSend("lost");
        _pilot.RunFrame();
        var lost = FileText;
        File.Delete($"{_pilot.App.Storage.Home}/key");
        File.Delete($"{_pilot.App.Storage.Home}/key.copy");
        _pilot.Restart();
        Assert.Empty(Requests.Queued);
        APIManager.QueueRequestAndSend("new");
        _pilot.RunFrame();
        Assert.Equal("1new", RequestNames);
        Assert.DoesNotContain(lost, FileText);
    }

    [Fact]
    public void Queued_requests_of_one_player_are_never_sent_for_another()
    {
        APIManager.QueueRequestAndSend("mine");
        DataManager.Instance.AccountRecovered("78", "token");
        APIManager.QueueRequestAndSend("theirs");
        Assert.Equal("2theirs", RequestNames);
        DataManager.Instance.DeleteAllLocalData();
        _pilot.RunFrame();
        Assert.Empty(Requests.Queued);
    }

    [Theory]
    [InlineData("78", "79")]
    [InlineData("ann/1", "ben/1")]
    public void Archived_requests_are_restored_only_for_the_same_player(string player, string otherPlayer)
    {
        APIManager.QueueRequestAndSend("mine");
        APIManager.QueuedRequests.ArchiveFor(player);
        APIManager.RestoreQueue(otherPlayer);
        Assert.Empty(Requests.Queued);
        APIManager.RestoreQueue(player);
        Assert.Equal("1mine", RequestNames);
    }
}
