using System.Numerics;

namespace Morvane.Game;

/// <summary>A picture from assets/pictures. The build generates a static member for each file, such as <c>Picture.coin</c>.</summary>
/// <param name="Atlas">Folder of the file. All pictures of a folder are loaded together.</param>
public sealed partial record Picture(string Name, string Atlas, float Width, float Height)
{
    private static Dictionary<string, Picture>? _byName;

    public Vector2 Size => new(Width, Height);

    /// <summary>Finds a picture by a name that is only known at runtime, such as that of a flag. Null if there is none.</summary>
    public static Picture? Find(string name)
    {
        _byName ??= _all.ToDictionary(picture => picture.Name);
        return _byName.GetValueOrDefault(name);
    }
}
