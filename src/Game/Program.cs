using Morvane.Engine;
using Morvane.Game;

return DesktopHost.Run(GameStart.Options, GameStart.Start);
