using Morvane.Base;
using Morvane.Game;

Cultures.AllowMissingIcu();
AppBundle.RedirectBaseDirectory();
return DesktopHost.Run(GameStart.Options with { Arguments = args, Home = GameSettings.GetHomeFolder(GameStart.Options) }, GameStart.Start);
