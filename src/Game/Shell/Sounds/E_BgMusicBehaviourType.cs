namespace Morvane.Game;

/// <summary>Events that change the background music.</summary>
public enum E_BgMusicBehaviourType { MoveToDashboard, MoveToGameLevel, MoveToResultScreen, MoveToNextSubchapter, FadeAll }
