using Toybox.Client;

namespace Main;

/// <summary>The name of a chapter, below its city on the globe.</summary>
public partial class CityTitleUI
{
    private const float FadeAngle = 10, FarScale = .5f;
    // Names fade before they slide under the buttons at the foot of the page, which reach higher at the right edge.
    private const float Foot = 500, FootFade = 40, SideFoot = 570, SideWidth = 160;

    private EarthControl? globe;
    private CityNode? cityNode;

    public int chapter { get; private set; }

    /// <summary>The small model of the city, if it has one.</summary>
    public SceneObject? littleCity { get; private set; }

    public void Init(EarthControl globe, CityNode cityNode)
    {
        (this.globe, this.cityNode) = (globe, cityNode);
        littleCity = cityNode.city.Children.FirstOrDefault();
        chapter = PubUtils.ToInt(cityNode.city.Name);
        title = $"第{chapter}章";
        OnUpdateTitle();
    }

    public void OnUpdateTitle()
    {
        var here = CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);
        if (globe == null || !CfgMgr.inst.mapDictionary.TryGetValue(chapter, out var stages)) return;
        int reached = chapter < here.chapter ? stages.Count : chapter > here.chapter ? 0 : stages.IndexOf(here) + 1;
        m_sort.text = $"{reached}/{stages.Count}";
        if (chapter != here.chapter)
        {
            m_status.SelectedPage = chapter < here.chapter ? "Passed" : "Unlock";
            ShowCity(chapter < here.chapter);
            return;
        }
        globe.curCity = here;
        bool isNew = globe.cityInfos is { } shown && shown.chapter != chapter;
        // The city of a new chapter appears only after the globe's animation.
        m_status.SelectedPage = isNew ? "Unlock" : NetworkMgr.inst.m_HttpAfkCheck!.finished ? "Passed" : "Attack";
        ShowCity(!isNew);
        globe.CheckCityInfos(chapter).Forget("the chapter on the globe");
    }

    public void ShowCity(bool shown)
    {
        if (!littleCity.IsNullOrDestroyed()) littleCity.Active = shown;
        // A city without a model has a glowing spot instead.
        else if (globe!.effNodes.GetValueOrDefault(chapter) is { IsDestroyed: false } place) place.Active = shown;
    }

    public override void OnUpdate()
    {
        if (globe.IsNullOrDestroyed() || cityNode == null || Parent == null || globe.earthCamera is not { } eye || globe.cameraCenter is not { } middle) return;
        float beyond = AngleBetween(cityNode.city.WorldPosition, middle.WorldPosition) - globe.titleShowAngle;
        float near = 1 - Math.Clamp(beyond / FadeAngle, 0, 1);
        alpha = near;
        if (beyond > FadeAngle) return;
        float size = FarScale + (1 - FarScale) * near;
        SetScale(size, size);
        var seen = eye.WorldToScreen(cityNode.city.WorldPosition);
        var at = Parent.FromCanvas(new(seen.X, GameScreen.Current.Height - seen.Y));
        SetPosition(at.X - width / 2, at.Y);
        float foot = float.Lerp(SideFoot, Foot, Math.Clamp((Parent.width - SideWidth - at.X) / FootFade, 0, 1));
        alpha *= Math.Clamp((Parent.height - foot - at.Y) / FootFade, 0, 1);
    }

    /// <summary>Plays a light effect on the name of the player's current chapter.</summary>
    public async Task SettTitleEffect()
    {
        var light = await ResourceManager.inst.instantiateObject("Eff_UISphereBurst3");
        light.DestroyAfter(3);
        if (IsDisposed) return;
        m_status.SelectedPage = "Attack";
        new SceneObjectHost(m_warpper).Content = light;
    }

    private static float AngleBetween(Vector3 a, Vector3 b) =>
        MathF.Acos(Math.Clamp(Vector3.Dot(Vector3.Normalize(a), Vector3.Normalize(b)), -1, 1)) * 180 / MathF.PI;
}
