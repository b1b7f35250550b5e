namespace Morvane.Game;

/// <summary>
/// Loads atlases of pictures, and keeps them loaded while this behaviour is enabled. For screens that need all their pictures before they open.
/// </summary>
public sealed class AtlasHolder(params string[] atlasNames) : Behaviour
{
    public bool Ready => Array.TrueForAll(atlasNames, PictureAtlases.IsLoaded);

    protected override void OnEnabled() => Array.ForEach(atlasNames, PictureAtlases.Acquire);
    protected override void OnDisabled() => Array.ForEach(atlasNames, PictureAtlases.Release);
}
