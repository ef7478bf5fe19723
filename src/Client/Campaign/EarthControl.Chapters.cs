using Main;

namespace Toybox.Client;

/// <summary>The chapter that the globe has shown last.</summary>
public sealed record CityInfos(int chapter, int cityIndex);

// Chapters on the globe: their names, and the way to a new one.
public sealed partial class EarthControl
{
    private const double TurnMs = 2000, BurstMs = 300, BurstSeconds = 3;

    /// <summary>Degrees for a pixel of the player's finger.</summary>
    public float rotateRatio = .075f;

    /// <summary>Up to this angle from the middle of the view the names are fully seen.</summary>
    public float titleShowAngle = 30;

    /// <summary>The stage that the player has reached.</summary>
    public MapCfg? curCity;

    public CityInfos? cityInfos;
    public readonly Dictionary<int, CityTitleUI> titleNodes = [];

    /// <summary>A name for each city; the caller puts them on the screen.</summary>
    public List<CityTitleUI> CreateCityTitle()
    {
        titleNodes.Clear();
        foreach (var (number, city) in cityNodes.OrderBy(static entry => entry.Key))
        {
            var title = titleNodes[number] = CityTitleUI.CreateInstance();
            title.Init(this, city);
        }
        CheckChapter(-1, false);
        return [.. titleNodes.Values];
    }

    public void UpdateCityTitle()
    {
        foreach (var title in titleNodes.Values) title.OnUpdateTitle();
    }

    /// <summary>Marks the chapter on the way through the cities. A new one is travelled to, and opens with a burst.</summary>
    public async Task CheckCityInfos(int chapter)
    {
        var before = cityInfos;
        var now = cityInfos = new(chapter, Math.Max(1, chapter));
        if (before == null || before.cityIndex == now.cityIndex)
        {
            targetPathAni?.Play($"MapTarget_{now.cityIndex}");
            return;
        }
        var title = titleNodes.GetValueOrDefault(now.cityIndex);
        using var block = UiRoot.Ins.BlockTouches("the way to a new chapter");
        string way = $"MapTarget_{before.cityIndex}to{now.cityIndex}";
        // Ways lead from each city to the next. Who has played elsewhere may come back several chapters later.
        targetPathAni?.Play(targetPathAni.Has(way) ? way : $"MapTarget_{now.cityIndex}");
        CheckChapter(chapter, true);
        await GameTask.Delay(TurnMs);
        if (cityNodes.GetValueOrDefault(now.cityIndex) is not { } city) return;
        var burst = await ResourceManager.inst.instantiateObject("Eff_UISphereBurst");
        burst.DestroyAfter(BurstSeconds);
        if (this.IsGone() || title is not { IsDisposed: false }) return;
        burst.SetParent(city.city, keepLocalPose: true);
        title.ShowCity(true);
        await GameTask.Delay(BurstMs);
        if (!title.IsDisposed) await title.SettTitleEffect();
    }
}
