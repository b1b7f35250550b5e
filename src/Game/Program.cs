using Morvane.Engine;
using Morvane.Game;

Cultures.MayBeMissing();
return DesktopHost.Run(GameStart.Options, GameStart.Start);
