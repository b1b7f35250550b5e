namespace Morvane.Game;

/// <summary>Factor for the minimum price of an ad slot. Each failed request lowers it by one step.</summary>
/// <param name="getSteps">Returns the factors, from the highest to the lowest. Always returns the same number of them.</param>
internal sealed class PriceFloorFactor(Func<float[]> getSteps)
{
    private int _step;

    public float Value => getSteps()[_step];

    /// <summary>Starts at the highest factor again.</summary>
    public void Reset() => _step = 0;

    /// <returns>False if the factor was already the lowest.</returns>
    public bool TryLower()
    {
        if (_step == getSteps().Length - 1)
            return false;
        _step++;
        return true;
    }
}
