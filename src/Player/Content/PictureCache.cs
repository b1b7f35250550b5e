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
    /// <param name="success">Called with the picture, at once if it is in memory. Without it nobody looks at it yet: it only has to be on disk.</param>
    /// <param name="fail">Called with what went wrong.</param>
    /// <param name="pixelsPerUnit">Only the first request for a picture decides it.</param>
    public void Get(string name, string path, Action<Sprite>? success, Action<string>? fail, float pixelsPerUnit = 100)
    {
        if (success is null && Has(name))
            return;
        if (_sprites.TryGetValue(name, out var sprite))
            success?.Invoke(sprite);
        else if (_orders.GetValueOrDefault(name) is { Task.Running: true } known)
            known.Waiting.Add((success, fail));
        else if (IsName(name))
        {
            List<(Action<Sprite>?, Action<string>?)> waiting = [(success, fail)];
            _orders[name] = (MorvaneGame.App.Tasks.Run(Read(waiting, name, path, pixelsPerUnit)), waiting);
        }
        else
            fail?.Invoke($"\"{name}\" can't be the name of a picture");
    }

    /// <summary>What is on disk comes from there. A damaged file is replaced.</summary>
    private IEnumerator<Wait> Read(List<(Action<Sprite>? Success, Action<string>? Fail)> waiting, string name, string path, float pixelsPerUnit)
    {
        if (Has(name))
        {
            var (done, picture) = (false, default(Texture));
            SaveLoadManager.LoadImage(name + ".png", folder, read => (done, picture) = (true, read));
            yield return Wait.Until(() => done);
            if (picture is not null)
            {
                Hand(picture, waiting, name, pixelsPerUnit);
                yield break;
            }
        }
        // On a slow line many at once would all come too late, and keep the game's own words from the server.
        yield return Wait.For(MorvaneGame.App.Tasks.RunSingle(folder, () => Download(waiting, name, path, pixelsPerUnit), Busy.Wait));
    }

    private IEnumerator<Wait> Download(List<(Action<Sprite>? Success, Action<string>? Fail)> waiting, string name, string path, float pixelsPerUnit)
    {
        var settings = MorvaneGame.Settings;
        var network = settings.ContentNetwork.Length > 0 ? settings.ContentNetwork : settings.WebServer;
        var address = network.Length > 0 ? $"{network.TrimEnd('/')}/{path}" : Http.OwnFiles + path;
        var request = MorvaneGame.App.Http.GetPicture(address);
        yield return Wait.Until(() => request.Done);
        if (request.Picture is not { } picture)
        {
            _orders.Remove(name);
            foreach (var one in waiting)
                one.Fail?.Invoke($"{request.Message}. URL: {address}");
            yield break;
        }
        SaveLoadManager.SaveImage(picture, name + ".png", folder, request.Bytes);
        yield return Wait.Frame;
        Hand(picture, waiting, name, pixelsPerUnit);
    }

    private void Hand(Texture picture, List<(Action<Sprite>? Success, Action<string>? Fail)> waiting, string name, float pixelsPerUnit)
    {
        _orders.Remove(name);
        if (waiting.TrueForAll(static one => one.Success is null))
            return;
        var sprite = Keep(name, picture, pixelsPerUnit);
        foreach (var one in waiting)
            one.Success?.Invoke(sprite);
    }

    private Sprite Keep(string name, Texture picture, float pixelsPerUnit)
    {
        SaveLoadManager.Watch(picture, name + ".png", folder);
        return _sprites[name] = Sprite.Of(name, picture, pixelsPerUnit);
    }

    public void Clear() => _sprites.Clear();

    /// <summary>Names may hold a word of the server, which must not lead to another place.</summary>
    private static bool IsName(string name) => name.Length > 0 && name.All(sign => char.IsAsciiLetterOrDigit(sign) || sign is '_' or '-');
}
