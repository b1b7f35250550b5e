namespace Morvane.Game.Tests;

public class ArtTests
{
    [Fact]
    public void An_atlas_is_loaded_for_its_first_visible_picture_and_released_after_the_last()
    {
        Image first = null!, second = null!;
        using var pilot = TestGame.StartPart(page =>
        {
            first = page.AddPicture(Picture.trophy_3).At(0, 0);
            second = page.AddPicture(Picture.trophy_4).At(0, 500);
        });
        Assert.Equal(Picture.trophy_3.Size, first.Rect.Size);
        pilot.Execute("wait 0.1");
        Assert.Equal(("trophy_3", "trophy_4"), (first.Sprite?.Name, second.Sprite?.Name));

        first.Object.Destroy();
        second.Show(Picture.coin);
        Assert.Equal("coin", second.Sprite?.Name);
        Assert.True(PictureAtlases.IsLoaded("trophies"));
        pilot.Execute("wait 25");
        Assert.False(PictureAtlases.IsLoaded("trophies"));
    }

    [Fact]
    public void Pictures_and_particles_stay_invisible_until_their_atlas_is_loaded()
    {
        using var pilot = TestGame.StartPart(page =>
        {
            page.AddPicture(Picture.trophy_3).Fill();
            page.AddEffect(Emissions.Twinkle).Emit(100);
        });
        Assert.Equal(1, CountColors());
        pilot.Wait(0.3f);
        Assert.True(CountColors() > 100);

        int CountColors()
        {
            using var picture = pilot.TakeScreenshot();
            return picture.PeekPixels().GetPixelSpan<uint>().ToArray().Distinct().Count();
        }
    }

    [Fact]
    public void A_label_shows_the_icons_in_its_text_as_soon_as_they_are_loaded()
    {
        Label price = null!;
        using var pilot = TestGame.StartPart(page => price = page.AddLabel("25 <sprite name=\"coinIcon\">").At(0, 0));
        var without = price.Measure().X;
        pilot.Execute("wait 0.1");
        Assert.True(price.Measure().X > without);
    }

    [Fact]
    public void Every_sound_file_belongs_to_an_audio_clip_type()
    {
        using var pilot = TestGame.StartPart(_ => { });
        var files = Directory.GetFiles(Path.GetDirectoryName(pilot.App.Content.FindFile("sounds/volumes.json"))!, "*.ogg");
        Assert.Equal(files.Length, SoundData.LoadAll(pilot.App).Count);
    }
}
