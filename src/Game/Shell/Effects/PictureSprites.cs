using System.Collections;

namespace Morvane.Game;

/// <summary>Pictures that are looked up whenever they are drawn. Effects can therefore be created before the pictures are loaded.</summary>
internal sealed class PictureSprites(params Picture[] pictures) : IReadOnlyList<Sprite?>
{
    public int Count => pictures.Length;
    public Sprite? this[int index] => PictureAtlases.GetSprite(pictures[index]);
    public IEnumerator<Sprite?> GetEnumerator() => pictures.Select(PictureAtlases.GetSprite).GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
