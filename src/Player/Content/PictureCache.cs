using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Pictures from the content delivery network, cached in memory and as PNG files.</summary>
internal sealed class PictureCache(string folder)
{
    private readonly Dictionary<string, Sprite> _sprites = [];

    /// <summary>
    /// Pictures being loaded, with the callbacks that wait for them. A restart of the game stops the tasks, but their entries remain.
    /// </summary>
    private readonly Dictionary<string, (GameTask Task, List<(Action<Sprite>? Success, Action<string>? Fail)> Callbacks)> _pendingLoads = [];

    public bool Contains(string name) => _sprites.ContainsKey(name) || IsValidName(name) && SaveLoadManager.FileExists(name + ".png", folder);

    /// <summary>Returns a picture from memory or disk; null if it is in neither.</summary>
    public Sprite? Find(string name, float pixelsPerUnit = 100)
    {
        if (_sprites.TryGetValue(name, out var known) || !IsValidName(name))
            return known;
        try
        {
            return SaveLoadManager.LoadImage(name + ".png", folder) is { } picture ? AddSprite(name, picture, pixelsPerUnit) : null;
        }
        catch (InvalidDataException)
        {
            // The file is damaged. The next download replaces it.
            return null;
        }
    }

    /// <param name="name">Name of the picture. Its file has the same name.</param>
    /// <param name="path">Path on the content delivery network.</param>
    /// <param name="onSuccess">Called with the picture, immediately if it is in memory. If this parameter is null, the picture is only saved to
    /// disk.</param>
    /// <param name="onError">Called with an error message.</param>
    /// <param name="pixelsPerUnit">Scale of the sprite. Only used by the first request for a picture, as later ones share its sprite.</param>
    public void Load(string name, string path, Action<Sprite>? onSuccess, Action<string>? onError, float pixelsPerUnit = 100)
    {
        if (onSuccess is null && Contains(name))
            return;
        if (_sprites.TryGetValue(name, out var sprite))
            onSuccess?.Invoke(sprite);
        else if (_pendingLoads.GetValueOrDefault(name) is { Task.IsRunning: true } known)
            known.Callbacks.Add((onSuccess, onError));
        else if (IsValidName(name))
        {
            List<(Action<Sprite>?, Action<string>?)> callbacks = [(onSuccess, onError)];
            _pendingLoads[name] = (MorvaneGame.App.Tasks.Run(LoadOrDownload(callbacks, name, path, pixelsPerUnit)), callbacks);
        }
        else
            onError?.Invoke($"\"{name}\" can't be the name of a picture");
    }

    /// <summary>Loads a picture from disk, or downloads it if there is no valid file.</summary>
    private IEnumerator<Wait> LoadOrDownload(List<(Action<Sprite>? Success, Action<string>? Fail)> callbacks, string name, string path, float pixelsPerUnit)
    {
        if (Contains(name))
        {
            var done = false;
            var picture = default(Texture);
            SaveLoadManager.LoadImage(name + ".png", folder, read => (done, picture) = (true, read));
            yield return Wait.Until(() => done);
            if (picture is not null)
            {
                CompleteLoad(picture, callbacks, name, pixelsPerUnit);
                yield break;
            }
        }
        // Download one picture at a time. On a slow connection, parallel downloads would all time out and delay messages to the server.
        yield return Wait.For(MorvaneGame.App.Tasks.RunSingle(folder, () => Download(callbacks, name, path, pixelsPerUnit), OverlapMode.Wait));
    }

    private IEnumerator<Wait> Download(List<(Action<Sprite>? Success, Action<string>? Fail)> callbacks, string name, string path, float pixelsPerUnit)
    {
        var settings = MorvaneGame.Settings;
        var network = settings.ContentNetwork.Length > 0 ? settings.ContentNetwork : settings.WebServerAddress;
        var address = network.Length > 0 ? $"{network.TrimEnd('/')}/{path}" : Http.LocalFilePrefix + path;
        var request = MorvaneGame.App.Http.GetPicture(address);
        yield return Wait.Until(() => request.IsDone);
        if (request.Picture is not { } picture)
        {
            _pendingLoads.Remove(name);
            foreach (var callback in callbacks)
                callback.Fail?.Invoke($"{request.StatusMessage}. URL: {address}");
            yield break;
        }
        SaveLoadManager.SaveImage(picture, name + ".png", folder, request.Body);
        yield return Wait.NextFrame;
        CompleteLoad(picture, callbacks, name, pixelsPerUnit);
    }

    private void CompleteLoad(Texture picture, List<(Action<Sprite>? Success, Action<string>? Fail)> callbacks, string name, float pixelsPerUnit)
    {
        _pendingLoads.Remove(name);
        if (callbacks.TrueForAll(static callback => callback.Success is null))
            return;
        var sprite = AddSprite(name, picture, pixelsPerUnit);
        foreach (var callback in callbacks)
            callback.Success?.Invoke(sprite);
    }

    private Sprite AddSprite(string name, Texture picture, float pixelsPerUnit)
    {
        SaveLoadManager.FreeWhenUnused(picture, name + ".png", folder);
        return _sprites[name] = Sprite.Create(name, picture, pixelsPerUnit);
    }

    public void Clear() => _sprites.Clear();

    /// <summary>
    /// Whether the name can be used for a file. Names may come from the server, and a path separator could make them point to another folder.
    /// </summary>
    private static bool IsValidName(string name) => name.Length > 0 && name.All(character => char.IsAsciiLetterOrDigit(character) || character is '_' or '-');
}
