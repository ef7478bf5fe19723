using Main;
using Shop.Model;
using Toybox.Client;

namespace Shop;

/// <summary>
/// The progress (进度, "JinDu") of the seven-day event: the player's points on a bar, with four boxes. Each box opens at a number of points, which
/// stands in the circle below it.
/// </summary>
public partial class QiRiFuLiJinDu
{
    /// <summary>The value of a full bar.</summary>
    private const int Full = 100;
    private const double FillSeconds = .4;

    /// <summary>The four steps of the bar.</summary>
    private (JieDuanJiangLi_Yuan Circle, QiRiJiFenXiangMu Gift)[] tiers = [];

    /// <summary>
    /// The player's points. The circles stand at equal distances, but not at equal numbers of points. So each section of the bar has its own scale,
    /// and the bar reaches a circle exactly at that circle's points.
    /// </summary>
    public int Progress
    {
        get;
        set
        {
            int sectionStart = 0;
            double barAtStart = 0;
            foreach (var (circle, _) in tiers)
            {
                int sectionEnd = PubUtils.ToInt(circle.title);
                // In whole percent, and never short of the circle.
                double barAtEnd = Math.Ceiling(DistanceTo(circle) * Full / DistanceTo(m_circle100));
                if (sectionStart <= value && value < sectionEnd)
                {
                    double shareOfSection = (double)(value - sectionStart) / (sectionEnd - sectionStart);
                    m_activeProg.value = double.Lerp(barAtStart, barAtEnd, shareOfSection);
                    field = value;
                    return;
                }
                sectionStart = sectionEnd;
                barAtStart = barAtEnd;
            }
            // All circles are reached. The last one stands at the end of the bar, at 100 points.
            field = Math.Clamp(value, 0, Full);
            m_activeProg.AnimateValue(field, FillSeconds);
        }
    }

    public override void onStart()
    {
        tiers = [(m_circle20, m_gift20), (m_circle40, m_gift40), (m_circle60, m_gift60), (m_circle100, m_gift100)];
        m_icon.onClick.Add(tipOnClick);
    }

    /// <summary>Shows what the points are.</summary>
    public void tipOnClick()
    {
        var points = new rewardItem((int)rewardItem.RewardType.道具1, SevenDayActivity.PointsItem, _count: 1, _value: 0);
        UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(points));
    }

    public void Refresh()
    {
        SetCircles();
        SetProgress(QiRiFuLiModel0.boxData?.progress ?? 0);
    }

    /// <summary>Shows the boxes, and at how many points each opens.</summary>
    public void SetCircles()
    {
        var boxes = QiRiFuLiModel0.boxData?.rewardBox;
        foreach (var (i, (circle, gift)) in tiers.Index())
        {
            var box = boxes?.ElementAtOrDefault(i);
            if (boxes != null) circle.title = $"{box?.medalCount ?? 0}";
            gift.visible = box is { rewards.Count: > 0 };
            if (gift.visible) RenderItem(gift, box!);
        }
    }

    public void SetProgress(int value)
    {
        m_activeValue.text = $"积分：{value}";
        foreach (var (circle, _) in tiers) circle.selected = value >= PubUtils.ToInt(circle.title);
        Progress = value;
    }

    public void RenderItem(QiRiJiFenXiangMu gift, RewardBox box)
    {
        bool isClaimable = box is { taskCompleted: true, rewarded: false };
        gift.m_cell.m_item.init(box.rewards[0]);
        gift.m_cell.m_item.showTip = !isClaimable;
        gift.m_collectCtrl.SelectedPage = box.rewarded ? "opened" : "closed";
        gift.m_ready.SelectedPage = isClaimable ? "yes" : "no";
        gift.m_wiggle.Repeat(isClaimable);
        gift.onClick.Set(() => isClaimable ? OpenRewardBox(box) : Task.CompletedTask);
    }

    public async Task OpenRewardBox(RewardBox box)
    {
        if (await QiRiFuLiModel.OpenSevenDayRewardBox([box.medalCount]) is not { Length: > 0 }) return;
        box.rewarded = true;
        if (!IsDisposed) Refresh();
    }

    /// <summary>The distance from the start of the bar to the centre of a circle.</summary>
    private double DistanceTo(UiObject circle) => circle.x + circle.width / 2 - m_activeProg.x;
}
