using Morvane.Base;
using Morvane.Game;

Cultures.MayBeMissing();
Bundle.Enter();
return DesktopHost.Run(GameStart.Options with { Arguments = args, Home = GameSettings.HomeFor(GameStart.Options) }, GameStart.Start);
