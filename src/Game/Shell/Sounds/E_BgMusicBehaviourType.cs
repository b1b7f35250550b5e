namespace Morvane.Game;

/// <summary>What the background music is to do.</summary>
public enum E_BgMusicBehaviourType { MoveToDashboard, MoveToGameLevel, MoveToResultScreen, MoveToNextSubchapter, FadeAll }
