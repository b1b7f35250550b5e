using Morvane.Game;

Cultures.MayBeMissing();
return DesktopHost.Run(GameStart.Options with { Arguments = args, Home = GameSettings.HomeFor(GameStart.Options) }, GameStart.Start);
