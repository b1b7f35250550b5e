using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>A background as broad windows see it. It is painted when it is shown, and never stored: the upright one is in the pack.</summary>
public sealed class Panorama(string name, Texture texture) : IDisposable
{
    /// <summary>Width by height from which the upright picture would have to be blown up.</summary>
    private const float From = 0.6f;

    public Sprite Sprite { get; } = Sprite.Of(name, texture);

    public static bool Suits(Camera camera) => camera.Aspect > From;

    /// <param name="path">Of the upright picture, which has the name that both are painted after.</param>
    public static Panorama Load(string path)
    {
        var name = Path.GetFileNameWithoutExtension(path);
        return new Panorama(name, new Texture(Scenery.Paint(name, wide: true)));
    }

    public void Dispose() => Sprite.Texture.Dispose();
}
