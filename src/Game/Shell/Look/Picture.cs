using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// A picture of the game by its name, which is that of its file in assets/pictures. All have a member here: <c>Picture.coin</c>.
/// </summary>
/// <param name="Atlas">The folder it lies in: all pictures of one are loaded together.</param>
public sealed partial record Picture(string Name, string Atlas, float Width, float Height)
{
    private static Dictionary<string, Picture>? _byName;

    public Vector2 Size => new(Width, Height);

    /// <summary>For names that are put together, such as those of flags. None if there is no such picture.</summary>
    public static Picture? Find(string name) => (_byName ??= _all.ToDictionary(picture => picture.Name)).GetValueOrDefault(name);
}
