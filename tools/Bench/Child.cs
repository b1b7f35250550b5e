namespace Morvane.Bench;
internal static class Child { public static void Measure(float m) { } public static int Run(float s) => 0; }
