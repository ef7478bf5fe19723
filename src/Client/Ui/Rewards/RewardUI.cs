using Toybox.Client;

namespace Main;

/// <summary>Shows what the player has won.</summary>
public partial class RewardUI
{
    private const int MaxInView = 5;
    // If there are more rewards, only half of the last visible one is shown, to indicate that the list can be scrolled.
    private const float GapWhenMore = 18;

    public List<HttpResultItem> rewardList = [];

    private SceneObjectHost? titleEffect, holdEffect;

    public void onOpened(List<HttpResultItem> rewards)
    {
        rewardList = rewards;
        // Also changes the caller's list, which then has only what is shown.
        rewardList.RemoveAll(static line => line.count < 1);
        bool scrolls = rewardList.Count > MaxInView;
        m_rewardList.ColumnGap = scrolls ? GapWhenMore : 0;
        m_rewardList.Show<heroItemCell, HttpResultItem>(rewardList, ShowReward);
        m_rewardList.scrollPane!.IsDraggable = scrolls;
        // A few rewards leave places free beside them. A tap there closes the panel, as its hint says.
        m_rewardList.opaque = scrolls;
        m_title.Play(UiAnimation.Drop);
        showVfx().Forget();
    }

    private static void ShowReward(heroItemCell cell, HttpResultItem line)
    {
        cell.m_ground.SelectedPage = "night";
        cell.init(heroItemListController.ToReward(line));
    }

    /// <summary>Plays a burst and a glow around the title, if these effects exist.</summary>
    public async Task showVfx()
    {
        await GameTask.NextFrame();
        if (IsDisposed) return;
        if (AssetCatalog.Current.HasTemplate("Eff_UIKuangBurst"))
            UIMgr.Ins.CreateVFX("Eff_UIKuangBurst", m_bgVfx, Vector3.One, m_bgVfx.Size / 2, time: 1000).Forget();
        titleEffect = await Effects.Play("Eff_UIWord", m_titleVfx, titleEffect);
        if (!IsDisposed) holdEffect = await Effects.Play("Eff_UIAwardHold", m_bgVfx, holdEffect);
    }
}
