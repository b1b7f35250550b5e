Console.WriteLine("Morvane");
