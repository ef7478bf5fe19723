using Toybox.Client;

namespace Main;

// The labels over the houses.
public partial class StartUI
{
    private const float Margin = 18, BesideButtons = 104, TailTip = 15, TailRoom = 34, BelowBars = 146, PresentHeight = 2.6f;
    private const double FadeSeconds = .3;

    /// <summary>On which side of its tail a label is placed, so that it doesn't cover the house.</summary>
    private enum LabelSide { Left = -1, None, Right }

    private float beat = 1;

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

    public void showAllUIBtn() => ShowLabels(true);
    public void hideAllUIBtn() => ShowLabels(false);

    private void ShowLabels(bool shown)
    {
        foreach (UiObject label in (UiObject[])[.. Labels, m_bgmTitle])
        {
            Tween.KillAll(label);
            if (label.alpha != (shown ? 1 : 0)) label.AnimateAlpha(shown ? 1 : 0, FadeSeconds);
        }
    }

    public override void OnUpdate()
    {
        checkGuide();
        checkPopWindow();
        if (m_pageState.selectedIndex != 0 || sm.mainCamera is not { } camera || camera.IsNullOrDestroyed()) return;
        FollowCall();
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
        PinTune(camera);
    }

    private void PlaceLabel(cityBtn label, SceneObject? anchor, Camera camera, E_SYSTEM_TYPE feature, SceneObject? house = null, LabelSide side = LabelSide.None)
    {
        label.m_openstate.selectedIndex = UsefulStuff.checkOpen((int)feature) ? 1 : 0;
        // While the camera moves, labels don't receive taps; the town below does. During a swipe this isn't changed.
        if (touchID < 0) label.touchable = targetArea == 0 && IsCameraIn(Area(curSceneID));
        // A locked house is replaced by a present, which is lower, so its label is placed lower too.
        float tail = house is { Active: false, IsDestroyed: false }
            ? PlaceAt(label, house.WorldPosition + new Vector3(0, PresentHeight, 0), camera, TailTip)
            : PlaceAt(label, anchor?.WorldPosition, camera, TailTip, side);
        if (label.visible) label.Point(tail);
    }

    /// <summary>
    /// Puts an element above a point in the world. Returns the distance of that point from the element's
    /// centre. The element avoids the edges and the side buttons as long as it still touches its point.
    /// </summary>
    private float PlaceAt(UiObject label, Vector3? place, Camera camera, float above, LabelSide side = LabelSide.None)
    {
        label.visible = false;
        if (place is not { } at) return 0;
        var seen = camera.WorldToScreen(at);
        float x = seen.X, y = Math.Max(BelowBars, GameScreen.Current.Height - seen.Y - above - label.height), half = label.width / 2;
        if (seen.Z <= 0 || x < -half || x > width + half) return 0;
        label.visible = true;
        float left = Room(m_leftRoot, y), right = Room(m_rightRoot, y), reach = Math.Max(0, half - TailRoom);
        float shift = Math.Clamp(Math.Clamp(x + (int)side * reach, left + half, Math.Max(left + half, width - right - half)) - x, -reach, reach);
        // Whole pixels, so that a resting label needs no drawing.
        label.SetPosition(MathF.Round(x + shift - half), MathF.Round(y));
        return -shift;
    }

    private float Room(UiObject buttons, float y) =>
        buttons.IsShown && y < buttons.y + buttons.height && y + 54 > buttons.y && buttons.height > 0 ? BesideButtons : Margin;

    private void PinTune(Camera camera)
    {
        m_bgmTitle.m_bgmName.text = Tunes[bgmIndex].Title;
        PlaceAt(m_bgmTitle, sm.bgmBtn?.WorldPosition, camera, 0);
        // The label grows at once with each beat and shrinks slowly. The size changes in steps, because each change is drawn again.
        float loud = Math.Clamp(1 + sm.MaxDB / 50, 0, 1);
        beat = Math.Max(1 + .2f * loud, beat - (float)GameClock.Current.FrameSeconds * .4f);
        float size = MathF.Round(beat * 50) / 50;
        m_bgmTitle.SetScale(size, size);
    }
}
