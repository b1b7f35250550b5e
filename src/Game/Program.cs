using Morvane.Engine;
using Morvane.Game;

return DesktopHost.Run(MorvaneGame.Options, MorvaneGame.Start);
