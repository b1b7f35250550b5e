using SkiaSharp;

namespace Morvane.Game.Tests.Data;

public class SaveLoadManagerTests
{
    [Fact]
    public void Files_are_saved_loaded_and_deleted_by_name_and_folder()
    {
        using var pilot = TestGame.StartWithEmptyPage();
        Assert.Equal("", SaveLoadManager.LoadFile("none.json", "Data"));
        Assert.Equal("File none.json doesn't exist", SaveLoadManager.FileSize("none.json", "Data"));
        SaveLoadManager.SaveFile("first", "playerSettings.json", "");
        SaveLoadManager.SaveFile(new string('x', 1536), "playerSettings.json", "");
        SaveLoadManager.SaveFile("deep", "a.qdrz.old", "Data/Deep");
        SaveLoadManager.SaveFile("flat", "b.qdrz", "Data");
        pilot.RunFrame();
        Assert.Equal("1.5 kB", SaveLoadManager.FileSize("playerSettings.json", ""));
        Assert.Equal("deep", File.ReadAllText(pilot.App.Storage.Home + "/files/Data/Deep/a.qdrz"));
        var log = TestGame.ReadLog(pilot.App.Storage.Home + "/logs/morvane.log");
        Assert.Equal(2, log.Split("already saved in this frame").Length);

        SaveLoadManager.DeleteFile("", "Data");
        SaveLoadManager.DeleteDirectory("Data");
        Assert.Equal((false, true), (SaveLoadManager.FileExists("b.qdrz", "Data"), SaveLoadManager.FileExists("a.qdrz", "Data/Deep")));
    }

    [Theory]
    [InlineData("../key.bin", "Data")]
    [InlineData("key.bin", "../..")]
    [InlineData("a/b.json", "Data")]
    [InlineData("nothing", "Data")]
    public void Invalid_file_names_and_paths_outside_the_save_folder_are_rejected(string file, string folder)
    {
        using var pilot = TestGame.StartWithEmptyPage();
        Assert.Throws<ArgumentException>(() => SaveLoadManager.SaveFile("", file, folder));
    }

    [Fact]
    public void Images_are_saved_as_PNG_for_a_lowercase_png_extension_and_as_JPEG_otherwise()
    {
        using var pilot = TestGame.StartWithEmptyPage();
        using var bitmap = new SKBitmap(3, 2);
        using var picture = new Texture(SKImage.FromBitmap(bitmap));
        SaveLoadManager.SaveImage(picture, "pic.png", "Data");
        SaveLoadManager.SaveImage(picture, "pic.PNG", "Other");
        Assert.Equal(0x89, pilot.App.Files.ReadBytes("Data/pic.png")![0]);
        Assert.Equal(0xFF, pilot.App.Files.ReadBytes("Other/pic.PNG")![0]);
        using var loaded = SaveLoadManager.LoadImage("pic.png", "Data");
        Assert.Equal((3, 2), (loaded!.Width, loaded.Height));
        Assert.Null(SaveLoadManager.LoadImage("none.png", "Data"));
    }
}
