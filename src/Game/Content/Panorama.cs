using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>A background for wide windows. It is painted on demand, because packs only contain the portrait version.</summary>
public sealed class Panorama(string name, Texture texture) : IDisposable
{
    /// <summary>Aspect ratio of the window above which a panorama is used, because the portrait version would have to be enlarged too much.</summary>
    private const float MinAspectRatio = 0.6f;

    public Sprite Sprite { get; } = Sprite.Create(name, texture);

    public static bool IsSuitableFor(Camera camera) => camera.AspectRatio > MinAspectRatio;

    /// <param name="path">Path of the background's portrait version. Only the file name is used: it identifies the scenery to paint.</param>
    public static Panorama Load(string path)
    {
        var name = Path.GetFileNameWithoutExtension(path);
        return new Panorama(name, new Texture(Scenery.Paint(name, isWide: true)));
    }

    public void Dispose() => Sprite.Texture.Dispose();
}
