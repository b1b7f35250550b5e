namespace Morvane.Game;

/// <summary>Keeps atlases loaded while it runs, for a screen that wants all its pictures there before it opens.</summary>
public sealed class HeldArt(params string[] atlases) : Behaviour
{
    public bool Ready => Array.TrueForAll(atlases, Art.Has);

    protected override void OnEnabled() => Array.ForEach(atlases, Art.Take);
    protected override void OnDisabled() => Array.ForEach(atlases, Art.Return);
}
