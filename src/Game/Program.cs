using Morvane.Engine;
using Morvane.Game;

var home = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), MorvaneGame.Options.Name);
return DesktopHost.Run(MorvaneGame.Options with { Home = home }, MorvaneGame.Start);
