using Main;

namespace Toybox.Client;

/// <summary>The chapter that the globe has shown last, and the number of its city. The city of chapter 0 is city 1.</summary>
public sealed record CityInfos(int chapter, int cityIndex);

// The chapters on the globe: the labels with their names, and the animation that leads to a new chapter.
public sealed partial class EarthControl
{
    /// <summary>For <see cref="CheckChapter"/>: the chapter that the player has reached.</summary>
    public const int ReachedChapter = -1;

    /// <summary>
    /// For a new chapter: the globe turns to its city; there, a burst begins; a moment later, the name lights up. The burst is removed when it has
    /// ended.
    /// </summary>
    private const double TurnMs = 2000, BurstToNameMs = 300, BurstSeconds = 3;

    /// <summary>How long other things wait until the player has seen all this.</summary>
    public const int NewChapterMs = 3000;

    /// <summary>Degrees of rotation for each pixel that the finger moves.</summary>
    public float rotateRatio = .075f;

    /// <summary>Names within this angle of the view's centre are fully visible.</summary>
    public float titleShowAngle = 30;

    /// <summary>The stage that the player has reached.</summary>
    public MapCfg? curCity;

    /// <summary>Null until the globe has shown a chapter.</summary>
    public CityInfos? cityInfos;
    /// <summary>The name labels, by chapter.</summary>
    public readonly Dictionary<int, CityTitleUI> titleNodes = [];

    /// <summary>Creates a name label for each city; the caller adds them to the screen.</summary>
    public List<CityTitleUI> CreateCityTitle()
    {
        titleNodes.Clear();
        foreach (var (number, city) in cityNodes.OrderBy(static entry => entry.Key))
        {
            var title = titleNodes[number] = CityTitleUI.CreateInstance();
            title.Init(this, city);
        }
        CheckChapter(ReachedChapter, isTween: false);
        return [.. titleNodes.Values];
    }

    public void UpdateCityTitle()
    {
        foreach (var title in titleNodes.Values) title.OnUpdateTitle();
    }

    /// <summary>Whether the globe will play its animation for a new chapter when it shows this one.</summary>
    public bool IsNew(int chapter) => cityInfos is { } shown && shown.chapter != chapter;

    /// <summary>
    /// Marks the player's chapter on the path through the cities. For a new
    /// chapter, the globe turns to its city, which appears with a burst.
    /// </summary>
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
        string pathClip = $"MapTarget_{before.cityIndex}to{now.cityIndex}";
        // Clips exist only from each city to the next. A player who has also played on another computer may be several chapters further.
        targetPathAni?.Play(targetPathAni.Has(pathClip) ? pathClip : $"MapTarget_{now.cityIndex}");
        CheckChapter(chapter, isTween: true);
        await GameTask.Delay(TurnMs);
        if (cityNodes.GetValueOrDefault(now.cityIndex) is not { } city) return;
        var burst = await ResourceManager.inst.instantiateObject("Eff_UISphereBurst");
        burst.DestroyAfter(BurstSeconds);
        if (this.IsNullOrDestroyed() || title is not { IsDisposed: false }) return;
        burst.SetParent(city.city, keepLocalPose: true);
        title.ShowCity(shown: true);
        await GameTask.Delay(BurstToNameMs);
        if (!title.IsDisposed) await title.SettTitleEffect();
    }
}
