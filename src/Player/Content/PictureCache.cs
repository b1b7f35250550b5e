using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Pictures of the content network, kept in memory and as PNG files in a folder: each is downloaded once.</summary>
internal sealed class PictureCache(string folder)
{
    private readonly Dictionary<string, Sprite> _sprites = [];

    /// <summary>What is to come, and who waits for it. When the game starts again, the tasks are gone.</summary>
    private readonly Dictionary<string, (GameTask Task, List<(Action<Sprite>? Success, Action<string>? Fail)> Waiting)> _orders = [];

    public bool Has(string name) => _sprites.ContainsKey(name) || IsName(name) && SaveLoadManager.FileExists(name + ".png", folder);

    /// <summary>What is in memory or on disk.</summary>
    public Sprite? Find(string name, float pixelsPerUnit = 100)
    {
        if (_sprites.TryGetValue(name, out var known) || !IsName(name))
            return known;
        try
        {
            return SaveLoadManager.LoadImage(name + ".png", folder) is { } picture ? Keep(name, picture, pixelsPerUnit) : null;
        }
        catch (InvalidDataException)
        {
            // A damaged file is replaced by the next download.
            return null;
        }
    }

    /// <param name="name">That of the picture and its file.</param>
    /// <param name="path">Where the content network has it.</param>
    /// <param name="success">Called with the picture, at once if it is there. Without it nobody looks at it yet: it only has to be on disk.</param>
    /// <param name="fail">Called with what went wrong.</param>
    /// <param name="pixelsPerUnit">Only the first request for a picture decides it.</param>
    public void Get(string name, string path, Action<Sprite>? success, Action<string>? fail, float pixelsPerUnit = 100)
    {
        if (success is null && Has(name))
            return;
        if (Find(name, pixelsPerUnit) is { } sprite)
            success?.Invoke(sprite);
        else if (_orders.GetValueOrDefault(name) is { Task.Running: true } known)
            known.Waiting.Add((success, fail));
        else if (IsName(name))
        {
            List<(Action<Sprite>?, Action<string>?)> waiting = [(success, fail)];
            // On a slow line many at once would all come too late, and keep the game's own words from the server.
            _orders[name] = (MorvaneGame.App.Tasks.RunSingle(folder, () => Download(waiting, name, path, pixelsPerUnit), Busy.Wait), waiting);
        }
        else
            fail?.Invoke($"\"{name}\" can't be the name of a picture");
    }

    private IEnumerator<Wait> Download(List<(Action<Sprite>? Success, Action<string>? Fail)> waiting, string name, string path, float pixelsPerUnit)
    {
        var settings = MorvaneGame.Settings;
        var network = settings.ContentNetwork.Length > 0 ? settings.ContentNetwork : settings.WebServer;
        var address = network.Length > 0 ? $"{network.TrimEnd('/')}/{path}" : Http.OwnFiles + path;
        var request = MorvaneGame.App.Http.GetPicture(address);
        yield return Wait.Until(() => request.Done);
        _orders.Remove(name);
        if (request.Picture is not { } picture)
        {
            foreach (var one in waiting)
                one.Fail?.Invoke($"{request.Message}. URL: {address}");
            yield break;
        }
        var sprite = Keep(name, picture, pixelsPerUnit);
        SaveLoadManager.SaveImage(picture, name + ".png", folder, request.Bytes);
        yield return Wait.Frame;
        foreach (var one in waiting)
            one.Success?.Invoke(sprite);
    }

    private Sprite Keep(string name, Texture picture, float pixelsPerUnit) => _sprites[name] = Sprite.Of(name, picture, pixelsPerUnit);

    public void Clear() => _sprites.Clear();

    /// <summary>Names may hold a word of the server, which must not lead to another place.</summary>
    private static bool IsName(string name) => name.Length > 0 && name.All(sign => char.IsAsciiLetterOrDigit(sign) || sign is '_' or '-');
}
