using Toybox.Client;

namespace Main;

/// <summary>Shows what the player has won.</summary>
public partial class RewardUI
{
    private const int MaxInView = 5;
    // Where there are more, the last one in view is cut in half, which tells that the row goes on.
    private const float GapWhenMore = 18;

    public List<HttpResultItem> rewardList = [];

    private SceneObjectHost? titleEffect, holdEffect;

    public void onOpened(List<HttpResultItem> rewards)
    {
        rewardList = rewards;
        rewardList.RemoveAll(static line => line.count < 1);
        bool scrolls = rewardList.Count > MaxInView;
        m_rewardList.ColumnGap = scrolls ? GapWhenMore : 0;
        m_rewardList.Show<heroItemCell, HttpResultItem>(rewardList, ShowReward);
        m_rewardList.scrollPane!.IsDraggable = scrolls;
        m_title.Play(UiAnimation.Drop);
        showVfx().Forget();
    }

    private static void ShowReward(heroItemCell cell, HttpResultItem line)
    {
        cell.m_ground.SelectedPage = "night";
        cell.init(heroItemListController.ToReward(line));
    }

    /// <summary>A burst and a glow around the title, where content has them.</summary>
    public async Task showVfx()
    {
        await GameTask.NextFrame();
        if (IsDisposed) return;
        if (AssetCatalog.Current.HasTemplate("Eff_UIKuangBurst"))
            UIMgr.Ins.CreateVFX("Eff_UIKuangBurst", m_bgVfx, Vector3.One, m_bgVfx.Size / 2, 1000).Forget();
        titleEffect = await Effects.Play("Eff_UIWord", m_titleVfx, titleEffect);
        if (!IsDisposed) holdEffect = await Effects.Play("Eff_UIAwardHold", m_bgVfx, holdEffect);
    }
}
