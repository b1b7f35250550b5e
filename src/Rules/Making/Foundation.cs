namespace Morvane.Rules.Making;

/// <summary>What can lie under a storey unseen and still carry all of it: as few tiles as it takes, or more.</summary>
internal sealed class Foundation
{
    private readonly Storey _all;
    private readonly int _most;

    /// <summary>Those that can be missing, one after the other, every second first.</summary>
    private readonly List<(int X, int Y)> _spare = [];

    public Foundation(Storey storey)
    {
        var inset = storey.Inset();
        _all = inset | (storey - inset.Near);
        var left = _all;
        foreach (var place in _all.Places.OrderBy(place => (Math.Abs(place.X) / 2 + (place.Y + 20) / 2) % 2).ThenBy(place => place.Y).ThenBy(place => Math.Abs(place.X)))
        {
            var less = left - Storey.Of(place);
            if (!(storey - less.Near).IsEmpty)
                continue;
            left = less;
            _spare.Add(place);
        }
        _most = _all.Count;
    }

    public bool CanHave(int count) => count <= _most && count >= _most - _spare.Count;

    public Storey Of(int count) => _all - Storey.Of(_spare.Take(_most - count));
}
