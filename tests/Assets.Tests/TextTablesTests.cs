namespace Morvane.Assets.Tests;

public sealed class TextTablesTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("words-").FullName;

    public TextTablesTests()
    {
        CreateTable("English", """ "ok_upper": "OK" """, """ "zen_upper": "ZEN" """, """ "shop_upper": "SHOP" """);
        CreateTable("French", """ "ok_upper": "OK" """, """ "zen_upper": "«\u00a0ZEN\u00a0»" """, """ "shop_upper": "BOUTIQUE" """);
        CreateTable("notes", """ "ok_upper": "Button." """, """ "zen_upper": "Title." """, """ "shop_upper": "Title." """);
        CreateTable("limits", """ "ok_upper": 14 """, """ "zen_upper": 20 """, """ "shop_upper": 20 """);
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private void CreateTable(string table, params string[] lines) =>
        File.WriteAllText($"{_folder}/{table}.json", $"{{\n{string.Join(",\n", lines.Select(line => $" {line.Trim()}"))}\n}}");

    private string Read(string table) => File.ReadAllText($"{_folder}/{table}.json");

    private void Write(string key, params (string Table, string Text)[] texts) =>
        new TextTables(_folder).Write(key, texts.ToDictionary(text => text.Table, text => text.Text));

    [Fact]
    public void A_new_text_is_added_to_every_table_next_to_related_keys()
    {
        Write("zen_free_upper", ("English", "\"FREE\""), ("notes", "Head of a lane."), ("limits", "14"));
        Assert.Equal("{\n \"ok_upper\": \"OK\",\n \"zen_upper\": \"ZEN\",\n \"zen_free_upper\": \"\\\"FREE\\\"\",\n \"shop_upper\": \"SHOP\"\n}",
            Read("English"));
        Assert.Contains("\n \"zen_upper\": \"«\\u00a0ZEN\\u00a0»\",\n \"zen_free_upper\": \"\\\"FREE\\\"\",\n", Read("French"));
        Assert.Contains("\n \"zen_free_upper\": 14,\n", Read("limits"));

        var english = Read("English");
        Write("zen_free_upper", ("French", "GRATUIT"));
        Assert.Equal(english, Read("English"));
        Assert.Contains("\n \"zen_free_upper\": \"GRATUIT\",\n", Read("French"));
    }

    [Theory]
    [InlineData("zen_upper", "Klingon", "ZEN")]
    [InlineData("zen_upper", "limits", "short")]
    [InlineData("zen_free_upper", "English", "FREE")]
    public void A_rejected_text_leaves_all_tables_unchanged(string key, string table, string text)
    {
        var before = (Read("English"), Read("limits"));
        Assert.Throws<AssetException>(() => Write(key, (table, text)));
        Assert.Equal(before, (Read("English"), Read("limits")));
    }
}
