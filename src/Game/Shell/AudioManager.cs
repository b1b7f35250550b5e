using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The music and the sounds of the game, and the player's switches for both.</summary>
public sealed class AudioManager : Behaviour
{
    /// <summary>None outside of a running game.</summary>
    public static AudioManager? Instance { get; private set; }

    public bool IsMusicAllowed
    {
        get => App.Audio.Group("music").Volume > 0;
        set => App.Audio.Group("music").Volume = value ? 1 : 0;
    }

    public bool IsSFXAllowed
    {
        get => App.Audio.Group("effects").Volume > 0;
        set => App.Audio.Group("effects").Volume = value ? 1 : 0;
    }

    public void SwitchMusicBehaviour() => IsMusicAllowed = !IsMusicAllowed;
    public void SwitchSFXBehaviour() => IsSFXAllowed = !IsSFXAllowed;

    protected override void OnCreated() => Instance = this;
}
