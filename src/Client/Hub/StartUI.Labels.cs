using Toybox.Client;

namespace Main;

// The labels over the houses.
public partial class StartUI
{
    // In pixels: the distances that labels keep from the screen's edge, from its edge with a column of buttons, and from its top.
    private const float EdgeMargin = 18, ButtonsMargin = 104, TopMargin = 146;

    // In pixels: the height of a label, the length of its tail, and the tail's smallest distance from the label's ends.
    private const float LabelHeight = 54, TailLength = 15, TailMargin = 34;

    /// <summary>The height of a present, which stands in the place of a locked house, in units of the scene.</summary>
    private const float PresentHeight = 2.6f;

    private const double FadeSeconds = .3;

    /// <summary>On which side of its tail a label is placed, so that it doesn't cover the house. The value is the direction on the screen.</summary>
    private enum LabelSide { Left = -1, None = 0, Right = 1 }

    /// <summary>The size of the music stand's label, which moves with the music.</summary>
    private float beat = 1;

    // Summons, shop, hero hall, beasts, arena, tower, adventures and resonance.
    private cityBtn[] Labels => [m_zh, m_sd, m_yxcz, m_sqgf, m_jjc, m_wjjq, m_mxtz, m_wg];

    /// <summary>Labels pass touches on to the town: a tap opens the house, a swipe moves the camera.</summary>
    private void BindLabels()
    {
        foreach (var label in Labels)
        {
            label.Fit();
            label.TouchStarted.Add(BlockOnTouchBegin);
            label.TouchMoved.Add(BlockOnTouchMove);
            label.TouchEnded.Add(BlockOnTouchEnd);
            label.onClick.Add(blockOnClick);
        }
    }

    // Nothing calls these two.
    public void showAllUIBtn() => ShowLabels(true);
    public void hideAllUIBtn() => ShowLabels(false);

    private void ShowLabels(bool shown)
    {
        float alpha = shown ? 1 : 0;
        UiObject[] all = [.. Labels, m_bgmTitle];
        foreach (var label in all)
        {
            Tween.KillAll(label);
            if (label.alpha != alpha) label.AnimateAlpha(alpha, FadeSeconds);
        }
    }

    public override void OnUpdate()
    {
        checkGuide();
        checkPopWindow();
        if (m_pageState.SelectedPage != "town" || sm.mainCamera is not { } camera || camera.IsNullOrDestroyed()) return;
        MoveToTargetArea();
        PlaceLabel(m_jjc, sm.jjcBtn, camera, E_SYSTEM_TYPE.JJC, sm.JJC, LabelSide.Right);
        PlaceLabel(m_mxtz, sm.mxtzBtn, camera, E_SYSTEM_TYPE.Adventure, sm.Ballon);
        PlaceLabel(m_sd, sm.sdBtn, camera, E_SYSTEM_TYPE.Shop, sm.Shop);
        PlaceLabel(m_sqgf, sm.sqgfBtn, camera, E_SYSTEM_TYPE.Beast, sm.WorkShop);
        PlaceLabel(m_wg, sm.wgBtn, camera, E_SYSTEM_TYPE.Sync, sm.Sync);
        PlaceLabel(m_wjjq, sm.wjjqBtn, camera, E_SYSTEM_TYPE.Tower, sm.Tower, LabelSide.Left);
        PlaceLabel(m_yxcz, sm.yxczBtn, camera, E_SYSTEM_TYPE.Hero);
        // The hall is visible from the start, but its function is unlocked later.
        m_yxcz.m_closed.visible = !UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.HeroDelete);
        PlaceLabel(m_zh, sm.zhBtn, camera, E_SYSTEM_TYPE.Summon);
        PlaceTuneTitle(camera);
    }

    /// <param name="anchor">The object in the scene above which the label is shown.</param>
    /// <param name="house">The house, if it is hidden until its feature is unlocked.</param>
    private void PlaceLabel(cityBtn label, SceneObject? anchor, Camera camera, E_SYSTEM_TYPE feature,
        SceneObject? house = null, LabelSide side = LabelSide.None)
    {
        label.m_openstate.SelectedPage = UsefulStuff.checkOpen((int)feature) ? "open" : "locked";
        // While the camera moves, labels don't receive taps; the town below does. During a swipe this isn't changed.
        if (touchID < 0) label.touchable = targetArea == 0 && IsCameraIn(RestingState(curSceneID));
        // A locked house is replaced by a present, which is lower, so its label is placed lower too.
        float tailOffset = house is { Active: false, IsDestroyed: false }
            ? PlaceAt(label, house.WorldPosition + new Vector3(0, PresentHeight, 0), camera, TailLength)
            : PlaceAt(label, anchor?.WorldPosition, camera, TailLength, side);
        if (label.visible) label.Point(tailOffset);
    }

    /// <summary>
    /// Puts a label above a point in the world, or hides it if the point can't be seen. Returns how far that point is to the right of
    /// the label's centre, in pixels. The label avoids the edges and the side buttons as long as its tail can still point at the place.
    /// </summary>
    private float PlaceAt(UiObject label, Vector3? worldPoint, Camera camera, float gap, LabelSide side = LabelSide.None)
    {
        label.visible = false;
        if (worldPoint is not { } point) return 0;
        // Z is the distance in front of the camera, and Y counts from the lower edge of the screen.
        var onScreen = camera.WorldToScreen(point);
        float x = onScreen.X, halfWidth = label.width / 2;
        if (onScreen.Z <= 0 || x < -halfWidth || x > width + halfWidth) return 0;
        label.visible = true;
        float top = Math.Max(TopMargin, GameScreen.Current.Height - onScreen.Y - gap - label.height);

        // First the wanted place, then moved away from the edges, then back as far as the tail needs.
        float maxShift = Math.Max(0, halfWidth - TailMargin);
        float minCentre = MarginBeside(m_leftRoot, top) + halfWidth;
        float maxCentre = Math.Max(minCentre, width - MarginBeside(m_rightRoot, top) - halfWidth);
        float centre = Math.Clamp(x + (int)side * maxShift, minCentre, maxCentre);
        float shift = Math.Clamp(centre - x, -maxShift, maxShift);
        // Whole pixels, so that a resting label needs no drawing.
        label.SetPosition(MathF.Round(x + shift - halfWidth), MathF.Round(top));
        return -shift;
    }

    /// <summary>The distance that a label must keep from the edge with this column of buttons.</summary>
    private float MarginBeside(UiObject buttons, float labelTop)
    {
        bool areBesideLabel = buttons.IsShown && buttons.height > 0
            && labelTop < buttons.y + buttons.height && labelTop + LabelHeight > buttons.y;
        return areBesideLabel ? ButtonsMargin : EdgeMargin;
    }

    /// <summary>Shows the title of the current tune above the music stand.</summary>
    private void PlaceTuneTitle(Camera camera)
    {
        m_bgmTitle.m_bgmName.text = Tunes[bgmIndex].Title;
        PlaceAt(m_bgmTitle, sm.bgmBtn?.WorldPosition, camera, gap: 0);
        // The label grows at once with each beat and shrinks slowly. The size changes in steps, because each change is drawn again.
        const float MaxGrowth = .2f, ShrinkPerSecond = .4f, StepsPerUnit = 50, AudibleDecibels = 50;
        // The level is 0 dB at its loudest, and negative below.
        float loudness = Math.Clamp(1 + sm.MaxDB / AudibleDecibels, 0, 1);
        beat = Math.Max(1 + MaxGrowth * loudness, beat - (float)GameClock.Current.FrameSeconds * ShrinkPerSecond);
        float size = MathF.Round(beat * StepsPerUnit) / StepsPerUnit;
        m_bgmTitle.SetScale(size, size);
    }
}
