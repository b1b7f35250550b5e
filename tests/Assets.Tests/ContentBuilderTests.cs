using Morvane.Engine;
using SkiaSharp;

namespace Morvane.Assets.Tests;

/// <summary>Builds a few pictures in a temporary folder.</summary>
public sealed class ContentBuilderTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("assets-").FullName;

    public ContentBuilderTests()
    {
        Write("pictures/pictures.json", """{ "Borders": { "pill_*": [4, 5, 4, 5] } }""");
        Write("pictures/garden/leaf.svg", CreateSquareSvg("0 0 20 20", 10));
        Write("pictures/garden/flowers/rose.svg", CreateSquareSvg("0 0 20 20", 20));
        Write("pictures/shop/pill_red.svg", CreateSquareSvg("-6 -6 32 22", 20, 10));
        Write("network/pictures.json", "{}");
        Write("tilesets/previews.json", "{}");
        Write("sounds/volumes.json", "{}");
        Write("words/English.json", "{}");
    }

    public void Dispose() => Directory.Delete(_home, recursive: true);

    private static string CreateSquareSvg(string viewBox, int width, int? height = null) => $"""
        <svg xmlns="http://www.w3.org/2000/svg" viewBox="{viewBox}"><rect width="{width}" height="{height ?? width}" fill="#E03030"/></svg>
        """;

    private string SourceFolder => Path.Combine(_home, "assets");

    private void Write(string file, string text)
    {
        var path = Path.Combine(SourceFolder, file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }

    private string GetOutputPath(string file) => Path.Combine(_home, "built", file);
    private void Build() => new ContentBuilder(SourceFolder, GetOutputPath("")).Build();

    [Fact]
    public void Margins_around_a_drawing_do_not_count_towards_the_picture_size()
    {
        Build();
        using var file = File.OpenRead(GetOutputPath("content/pictures/shop.atlas"));
        using var atlas = Atlas.Load(file);
        var pill = atlas["pill_red"]!;
        Assert.Equal((20, 10), (pill.Size.X, pill.Size.Y), (a, b) => Math.Abs(a.Item1 - b.Item1) + Math.Abs(a.Item2 - b.Item2) < 0.01f);
        Assert.InRange(pill.Overhang.Left, 0, 1);
        Assert.Equal(4 + pill.Overhang.Left, pill.SliceBorders.Left);
        Assert.Contains("Picture pill_red = new(\"pill_red\", \"shop\", 20f, 10f)", File.ReadAllText(GetOutputPath("Picture.g.cs")));
    }

    [Theory]
    [InlineData("0 0 100 100", 0, 0, 125, 125)]
    [InlineData("-20 -40 140 180", 25, 50, 150, 175)]
    public void Downloadable_pictures_show_the_whole_viewBox(string viewBox, int left, int top, int right, int bottom)
    {
        Write("network/crowns/crown.svg", CreateSquareSvg(viewBox, 100));
        Build();
        using var picture = SKBitmap.Decode(GetOutputPath("network/crowns/crown.png"));
        Assert.Equal((left + right, top + bottom), (picture.Width, picture.Height));
        var drawn = Enumerable.Range(0, picture.Width * picture.Height).Select(i => (X: i % picture.Width, Y: i / picture.Width))
            .Where(pixel => picture.GetPixel(pixel.X, pixel.Y).Alpha > 0).ToList();
        Assert.Equal((left, top, right - 1, bottom - 1),
            (drawn.Min(pixel => pixel.X), drawn.Min(pixel => pixel.Y), drawn.Max(pixel => pixel.X), drawn.Max(pixel => pixel.Y)));
    }

    [Fact]
    public void Only_atlases_with_changed_pictures_are_rebuilt()
    {
        Build();
        var garden = GetOutputPath("content/pictures/garden.atlas");
        var shop = GetOutputPath("content/pictures/shop.atlas");
        var before = File.ReadAllBytes(garden);
        var longAgo = new DateTime(2020, 1, 1);
        File.SetLastWriteTime(garden, longAgo);
        File.SetLastWriteTime(shop, longAgo);
        Write("pictures/garden/leaf.svg", CreateSquareSvg("0 0 20 20", 15));
        Build();
        Assert.Equal(longAgo, File.GetLastWriteTime(shop));
        Assert.NotEqual(before, File.ReadAllBytes(garden));
        Write("pictures/garden/leaf.svg", CreateSquareSvg("0 0 20 20", 10));
        Build();
        Assert.Equal(before, File.ReadAllBytes(garden));

        Directory.Delete(Path.Combine(SourceFolder, "pictures/shop"), recursive: true);
        Build();
        Assert.False(File.Exists(shop));
    }

    [Theory]
    [InlineData("tools/Assets/Drawn/SvgDrawing.cs", "Draw();", true)]
    [InlineData("src/Engine/Draw/Texture.cs", "CreateHalfSizePage();", true)]
    [InlineData("src/Engine/Draw/ImageExtensions.cs", "Encode();", true)]
    [InlineData("src/Engine/Draw/Texture.cs", "// Creates the half-size page.", false)]
    [InlineData("src/Engine/Draw/Camera.cs", "Move();", false)]
    public void Pictures_are_rebuilt_only_if_the_code_that_creates_them_changes(string file, string code, bool isRebuilt)
    {
        Build();
        var atlas = GetOutputPath("content/pictures/garden.atlas");
        var longAgo = new DateTime(2020, 1, 1);
        File.SetLastWriteTime(atlas, longAgo);
        Write($"../{file}", code);
        Build();
        Assert.Equal(isRebuilt, File.GetLastWriteTime(atlas) != longAgo);
    }

    [Theory]
    [InlineData("pictures/garden/broken.svg", "<svg viewBox=\"0 0 5 5\"><rect")]
    [InlineData("pictures/garden/nowhere.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\"/>")]
    [InlineData("pictures/garden/frame.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 5 5\"><image href=\"lost.svg\"/></svg>")]
    [InlineData("pictures/shop/rose.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 5 5\"/>")]
    [InlineData("sounds/hum.ogg", "hum")]
    [InlineData("sounds/volumes.json", "{ \"hum\": loud }")]
    [InlineData("words/English.json", "{ \"yes\": \"YES\" \"no\": \"NO\" }")]
    [InlineData("pictures/pictures.json", "{ Borders }")]
    public void Build_errors_name_the_faulty_file_in_every_build(string file, string text)
    {
        Build();
        Write(file, text);
        for (var i = 0; i < 2; i++)
            Assert.Contains(Path.GetFileName(file) + " : error : ", Assert.Throws<AssetException>(Build).Message);
    }
}
