namespace Morvane.Bench;
internal static class Crowds { public static void Measure() { } }
