using Main;
using Shop.Model;
using Toybox.Client;

namespace Shop;

/// <summary>The points of the seven days, on a bar with four boxes.</summary>
public partial class QiRiFuLiJinDu
{
    private const int Full = 100;
    private const double FillSeconds = .4;

    private (JieDuanJiangLi_Yuan Circle, QiRiJiFenXiangMu Gift)[] tiers = [];

    /// <summary>Scales each section of the bar separately, so that it reaches a circle exactly at that circle's points.</summary>
    public int Progress
    {
        get;
        set
        {
            var (fromPoints, fromShare) = (0, 0.0);
            foreach (var (circle, _) in tiers)
            {
                int points = PubUtils.ToInt(circle.title);
                double share = Math.Ceiling(Along(circle) * Full / Along(m_circle100));
                if (fromPoints <= value && value < points)
                {
                    m_activeProg.value = double.Lerp(fromShare, share, (double)(value - fromPoints) / (points - fromPoints));
                    field = value;
                    return;
                }
                (fromPoints, fromShare) = (points, share);
            }
            field = Math.Clamp(value, 0, Full);
            m_activeProg.AnimateValue(field, FillSeconds);
        }
    }

    public override void onStart()
    {
        tiers = [(m_circle20, m_gift20), (m_circle40, m_gift40), (m_circle60, m_gift60), (m_circle100, m_gift100)];
        m_icon.onClick.Add(tipOnClick);
    }

    public void tipOnClick() => UIMgr.Ins.openDialog<itemWindow>(static view => view.onOpened(new rewardItem(1, SevenDayActivity.PointsItem, 1, 0)));

    public void Refresh()
    {
        SetCircles();
        SetProgress(QiRiFuLiModel0.boxData?.progress ?? 0);
    }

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

    private double Along(UiObject circle) => circle.x + circle.width / 2 - m_activeProg.x;
}
