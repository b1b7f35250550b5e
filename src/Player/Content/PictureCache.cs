using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Pictures from the content delivery network, cached in memory and as PNG files.</summary>
internal sealed class PictureCache(string folder)
{
    private readonly Dictionary<string, Sprite> _sprites = [];

    /// <summary>Pictures being loaded. A restart of the game stops their tasks, but these entries remain.</summary>
    private readonly Dictionary<string, PendingPicture> _pendingPictures = [];

    /// <param name="path">Path on the content delivery network.</param>
    private sealed class PendingPicture(string name, string path, float pixelsPerUnit)
    {
        public string Name => name;
        public string Path => path;
        public float PixelsPerUnit => pixelsPerUnit;
        public GameTask? Task;

        /// <summary>Callbacks of all who wait for the picture.</summary>
        public List<(Action<Sprite>? OnSuccess, Action<string>? OnError)> Callbacks { get; } = [];
    }

    public bool Contains(string name) => _sprites.ContainsKey(name) || IsValidName(name) && SaveLoadManager.FileExists(name + ".png", folder);

    /// <summary>Returns a picture from memory or disk; null if it is in neither.</summary>
    public Sprite? Find(string name, float pixelsPerUnit = 100)
    {
        if (_sprites.TryGetValue(name, out var known))
            return known;
        if (!IsValidName(name))
            return null;
        try
        {
            var picture = SaveLoadManager.LoadImage(name + ".png", folder);
            return picture is null ? null : AddSprite(name, picture, pixelsPerUnit);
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
        if (_sprites.TryGetValue(name, out var sprite))
        {
            onSuccess?.Invoke(sprite);
            return;
        }
        if (!IsValidName(name))
        {
            onError?.Invoke($"\"{name}\" can't be the name of a picture");
            return;
        }
        var pending = _pendingPictures.GetValueOrDefault(name);
        if (pending is { Task.IsRunning: true })
            pending.Callbacks.Add((onSuccess, onError));
        else
        {
            pending = new PendingPicture(name, path, pixelsPerUnit);
            pending.Callbacks.Add((onSuccess, onError));
            _pendingPictures[name] = pending;
            pending.Task = MorvaneGame.App.Tasks.Run(LoadOrDownload(pending));
        }
    }

    /// <summary>Loads a picture from disk, or downloads it if there is no valid file.</summary>
    private IEnumerator<Wait> LoadOrDownload(PendingPicture pending)
    {
        if (Contains(pending.Name))
        {
            var isLoading = true;
            var picture = default(Texture);
            SaveLoadManager.LoadImage(pending.Name + ".png", folder, onLoaded: loaded =>
            {
                picture = loaded;
                isLoading = false;
            });
            yield return Wait.Until(() => !isLoading);
            if (picture is not null)
            {
                CompleteLoad(pending, picture);
                yield break;
            }
        }
        // Download one picture at a time. On a slow connection, parallel downloads would all time out and delay messages to the server.
        yield return Wait.For(MorvaneGame.App.Tasks.RunSingle(folder, () => Download(pending), OverlapMode.Wait));
    }

    private IEnumerator<Wait> Download(PendingPicture pending)
    {
        var address = GetAddress(pending.Path);
        var request = MorvaneGame.App.Http.GetPicture(address);
        yield return Wait.Until(() => request.IsDone);
        if (request.Picture is null)
        {
            _pendingPictures.Remove(pending.Name);
            foreach (var (_, onError) in pending.Callbacks)
                onError?.Invoke($"{request.StatusMessage}. URL: {address}");
            yield break;
        }
        SaveLoadManager.SaveImage(request.Picture, pending.Name + ".png", folder, request.Body);
        yield return Wait.NextFrame;
        CompleteLoad(pending, request.Picture);
    }

    /// <summary>Pictures come from the content delivery network in the settings, else from the game server, else from the game's own files.</summary>
    private static string GetAddress(string path)
    {
        var settings = MorvaneGame.Settings;
        var network = settings.ContentNetwork.Length > 0 ? settings.ContentNetwork : settings.WebServerAddress;
        return network.Length > 0 ? $"{network.TrimEnd('/')}/{path}" : Http.LocalFilePrefix + path;
    }

    private void CompleteLoad(PendingPicture pending, Texture picture)
    {
        _pendingPictures.Remove(pending.Name);
        var isSpriteNeeded = pending.Callbacks.Exists(static callback => callback.OnSuccess is not null);
        if (!isSpriteNeeded)
        {
            picture.Dispose();
            return;
        }
        var sprite = AddSprite(pending.Name, picture, pending.PixelsPerUnit);
        foreach (var (onSuccess, _) in pending.Callbacks)
            onSuccess?.Invoke(sprite);
    }

    private Sprite AddSprite(string name, Texture picture, float pixelsPerUnit)
    {
        SaveLoadManager.FreeWhenUnused(picture, name + ".png", folder);
        var sprite = Sprite.Create(name, picture, pixelsPerUnit);
        _sprites[name] = sprite;
        return sprite;
    }

    public void Clear() => _sprites.Clear();

    /// <summary>
    /// Whether the name can be used for a file. Names may come from the server, and a path separator could make them point to another folder.
    /// </summary>
    private static bool IsValidName(string name) => name.Length > 0 && name.All(character => char.IsAsciiLetterOrDigit(character) || character is '_' or '-');
}
