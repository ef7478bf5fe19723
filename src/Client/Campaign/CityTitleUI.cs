using Toybox.Client;

namespace Main;

/// <summary>The label with the name of a chapter, below its city on the globe.</summary>
public partial class CityTitleUI
{
    /// <summary>Labels far from the centre of the view fade out within this angle, in degrees, and shrink to this scale.</summary>
    private const float FadeAngle = 10, FarScale = .5f;
    /// <summary>
    /// The height of the buttons at the bottom of the page, in pixels: at the right edge, within <see cref="RightButtonsWidth"/>, they reach
    /// higher. Labels fade out before they are covered by the buttons.
    /// </summary>
    private const float ButtonsHeight = 500, RightButtonsHeight = 570, RightButtonsWidth = 160, FadeDistance = 40;

    private EarthControl? globe;
    private CityNode? cityNode;

    public int chapter { get; private set; }

    /// <summary>The small model of the city, if it has one.</summary>
    public SceneObject? littleCity { get; private set; }

    public void Init(EarthControl globe, CityNode cityNode)
    {
        (this.globe, this.cityNode) = (globe, cityNode);
        littleCity = cityNode.city.Children.FirstOrDefault();
        // The scene names each city by the number of its chapter.
        chapter = PubUtils.ToInt(cityNode.city.Name);
        title = $"第{chapter}章";
        OnUpdateTitle();
    }

    /// <summary>Shows how many stages of the chapter the player has reached. The label of his current chapter also updates the globe.</summary>
    public void OnUpdateTitle()
    {
        var reachedStage = CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId);
        if (globe == null || !CfgMgr.inst.mapDictionary.TryGetValue(chapter, out var stages)) return;
        if (chapter == reachedStage.chapter)
        {
            m_sort.text = $"{stages.IndexOf(reachedStage) + 1}/{stages.Count}";
            globe.curCity = reachedStage;
            ShowCurrentChapter(globe);
            return;
        }
        bool isPassed = chapter < reachedStage.chapter;
        m_sort.text = $"{(isPassed ? stages.Count : 0)}/{stages.Count}";
        // "Unlock" is the page for a chapter that is still locked.
        m_status.SelectedPage = isPassed ? "Passed" : "Unlock";
        ShowCity(isPassed);
    }

    private void ShowCurrentChapter(EarthControl globe)
    {
        bool isNew = globe.IsNew(chapter);
        string status = NetworkMgr.inst.m_HttpAfkCheck!.finished ? "Passed" : "Attack";
        // The city of a new chapter appears only after the globe's animation.
        m_status.SelectedPage = isNew ? "Unlock" : status;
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
        if (globe.IsNullOrDestroyed() || cityNode == null || Parent == null) return;
        if (globe.earthCamera is not { } camera || globe.cameraCenter is not { } center) return;

        // 1 for a city near the centre of the view, 0 for one that is too far away.
        float angleBeyond = AngleBetween(cityNode.city.WorldPosition, center.WorldPosition) - globe.titleShowAngle;
        float nearness = 1 - Math.Clamp(angleBeyond / FadeAngle, 0, 1);
        alpha = nearness;
        if (angleBeyond > FadeAngle) return;
        float size = FarScale + (1 - FarScale) * nearness;
        SetScale(size, size);

        // The camera measures from the lower left corner, elements from the upper left one.
        var screenPoint = camera.WorldToScreen(cityNode.city.WorldPosition);
        var place = Parent.FromCanvas(new(screenPoint.X, GameScreen.Current.Height - screenPoint.Y));
        SetPosition(place.X - width / 2, place.Y);

        float distanceToRightButtons = Parent.width - RightButtonsWidth - place.X;
        float buttonsHeight = float.Lerp(RightButtonsHeight, ButtonsHeight, Math.Clamp(distanceToRightButtons / FadeDistance, 0, 1));
        float distanceToButtons = Parent.height - buttonsHeight - place.Y;
        alpha *= Math.Clamp(distanceToButtons / FadeDistance, 0, 1);
    }

    /// <summary>Plays a light effect on the name of the player's current chapter.</summary>
    public async Task SettTitleEffect()
    {
        var light = await ResourceManager.inst.instantiateObject("Eff_UISphereBurst3");
        light.DestroyAfter(seconds: 3);
        if (IsDisposed) return;
        m_status.SelectedPage = "Attack";
        new SceneObjectHost(m_warpper).Content = light;
    }

    /// <summary>In degrees, seen from the centre of the globe, which is the origin of the world.</summary>
    private static float AngleBetween(Vector3 a, Vector3 b) =>
        MathF.Acos(Math.Clamp(Vector3.Dot(Vector3.Normalize(a), Vector3.Normalize(b)), -1, 1)) * 180 / MathF.PI;
}
