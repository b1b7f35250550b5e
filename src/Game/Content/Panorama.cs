using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>A background for wide windows. It is painted on demand and never stored, because the pack only contains the portrait version.</summary>
public sealed class Panorama(string name, Texture texture) : IDisposable
{
    /// <summary>Aspect ratio of the window above which the portrait version would be enlarged too much.</summary>
    private const float MinAspect = 0.6f;

    public Sprite Sprite { get; } = Sprite.Create(name, texture);

    public static bool IsSuitableFor(Camera camera) => camera.AspectRatio > MinAspect;

    /// <param name="path">File of the portrait version. Only its name is used, to select the picture to paint.</param>
    public static Panorama Load(string path)
    {
        var name = Path.GetFileNameWithoutExtension(path);
        return new Panorama(name, new Texture(Scenery.Paint(name, isWide: true)));
    }

    public void Dispose() => Sprite.Texture.Dispose();
}
