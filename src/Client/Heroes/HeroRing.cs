namespace Toybox.Client;

/// <summary>Moves through a list of heroes in a circle, skipping the empty records that fill it up.</summary>
internal static class HeroRing
{
    /// <param name="index">The position of a real hero, so the search ends there at the latest.</param>
    /// <param name="step">1 for the next hero, -1 for the previous one.</param>
    public static int Next(List<HttpRoleInfo> heroes, int index, int step)
    {
        do index = (index + step + heroes.Count) % heroes.Count;
        while (heroes[index].heroId <= 0);
        return index;
    }
}
