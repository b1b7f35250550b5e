using System.Numerics;

namespace Morvane.Base.Tests;

public class JsonTests
{
    public enum Colour { Red, Green }

    public class Thing
    {
        public int first = 1;
        public string? Name { get; set; }
        public Colour colour = Colour.Green;
        public List<int> numbers = [1, 2];
        public Vector3 place = new(1, 2, 3);
        public Part part = Part.Usual;
        public bool last;
        internal int hidden = 5;
        public int Twice => first * 2;
    }

    public class Part
    {
        public static readonly Part Usual = new() { size = 0.5f };
        public float size;
        public Part[] parts = [];
        public int? limit;
    }

    private const string Defaults = """
        {"first":1,"Name":"","colour":1,"numbers":[1,2],"place":{"x":1,"y":2,"z":3},"part":{"size":0.5,"parts":[],"limit":null},"last":false}
        """;

    [Fact]
    public void JSON_members_are_written_in_the_order_of_their_declaration() => Assert.Equal(Defaults, Json.Write(new Thing()));

    [Theory]
    [InlineData("{}", Defaults)]
    [InlineData("""{"other":{"a":[1]},"Name":null,"part":{"parts":[{"size":2}]}}""", """
        {"first":1,"Name":"","colour":1,"numbers":[1,2],"place":{"x":1,"y":2,"z":3},"part":{"size":0.5,"parts":[{"size":2,"parts":[],"limit":null}],"limit":null},"last":false}
        """)]
    [InlineData("""{"last":true,"numbers":[7],"place":{"y":-1.5},"colour":0,"first":-3,"Name":"é\"\n"}""", """
        {"first":-3,"Name":"é\"\n","colour":0,"numbers":[7],"place":{"x":1,"y":-1.5,"z":3},"part":{"size":0.5,"parts":[],"limit":null},"last":true}
        """)]
    public void Members_missing_from_the_JSON_keep_their_default_values(string text, string whole) =>
        Assert.Equal(whole, Json.Write(Json.Read<Thing>(text)));

    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("null")]
    [InlineData("[]")]
    [InlineData("""{"first":""")]
    [InlineData("""{"first":"a"}""")]
    [InlineData("""{"first":5000000000}""")]
    [InlineData("""{"numbers":[null]}""")]
    [InlineData("""{"part":{"parts":[null]}}""")]
    [InlineData("""{"numbers":{}}""")]
    [InlineData("{} {}")]
    public void Malformed_JSON_and_values_of_the_wrong_type_are_rejected(string? text) => Assert.False(Json.TryRead<Thing>(text, out _));

    [Fact]
    public void Indented_JSON_can_be_read_back()
    {
        var text = Json.Write(new Part { parts = [new Part { size = float.NaN }] }, isIndented: true);
        Assert.Equal("""
            {
                "size": 0,
                "parts": [
                    {
                        "size": null,
                        "parts": [],
                        "limit": null
                    }
                ],
                "limit": null
            }
            """, text);
        Assert.Equal(0, Json.Read<Part>(text).parts[0].size);
    }

    [Fact]
    public void WriteMap_keeps_the_order_and_escapes_only_where_necessary() => Assert.Equal(
        """{"b":"클럽 <é> 😀 / '+","a":"\"\\\t\n\r\f\b\u0001\u0085\u2028\u2029","c":null}""",
        Json.WriteMap([new("b", "클럽 <é> 😀 / '+"), new("a", "\"\\\t\n\r\f\b\u0001\u0085\u2028\u2029"), new("c", null)]));

    [Fact]
    public void JsonData_converts_types_and_returns_defaults_for_missing_members()
    {
        Assert.True(JsonData.TryParse("""{"id":"12","name":7,"list":[1,"2.9",null,true],"big":1e12,"on":"true","none":null}""", out var data));
        Assert.Equal((12, "7", int.MaxValue, true, null), (data["id"].Int, data["name"].Text, data["big"].Int, data["on"].Bool, data["none"].TextOrNull));
        Assert.Equal([1, 2, 0, 1], data["list"].Select(item => item.Int));
        Assert.Equal(["id", "name", "list", "big", "on", "none"], data.Members.Select(member => member.Name));
        var nothing = data["list"][9]["a"]["b"];
        Assert.Equal((false, 0, "", 0f, false), (nothing.Exists, nothing.Int, nothing.Text, nothing.Float, nothing.Any()));
        Assert.False(JsonData.TryParse("{", out data) || data.Exists);
    }

    [Theory]
    [InlineData(@"Lumi\ud83d", "Lumi\uFFFD")]
    [InlineData(@"\uDE00\uD83D\uDE00\ud83d\ud83d\n", "\uFFFD\uD83D\uDE00\uFFFD\uFFFD\n")]
    [InlineData(@"C:\\ud83d", @"C:\ud83d")]
    public void Unpaired_surrogates_are_replaced_and_the_rest_is_still_read(string sent, string read)
    {
        Assert.True(JsonData.TryParse($"{{\"{sent}\":\"{sent}\",\"coins\":5}}", out var data));
        Assert.Equal([(read, read), ("coins", "5")], data.Members.Select(member => (member.Name, member.Value.Text)));
        Assert.Equal(5, data["coins"].Int);
    }

    [Theory]
    [InlineData("", "da39a3ee5e6b4b0d3255bfef95601890afd80709")]
    [InlineData("é", "bf15be717ac1b080b4f1c456692825891ff5073d")]
    public void SHA1_hashes_are_written_in_lowercase_hex(string text, string digest) => Assert.Equal(digest, Sha1.ComputeHex(text));
}
