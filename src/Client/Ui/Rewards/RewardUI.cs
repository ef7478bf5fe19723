using Toybox.Client;

namespace Main;

/// <summary>Shows what the player has won.</summary>
public partial class RewardUI
{
    private const int Scrolls = 4;
    private const float Middle = 370, ItemHalf = 80, OtherHalf = 60, FromLeft = 47;

    public List<HttpResultItem> rewardList = [];

    private GoWrapper? titleEffect, holdEffect;

    public void onOpened(List<HttpResultItem> rewards)
    {
        rewardList = rewards;
        rewardList.RemoveAll(static line => line.count < 1);
        _ = new heroItemListController(m_rewardList, rewardList);
        bool scrolls = rewardList.Count >= Scrolls;
        m_rewardList.scrollPane!.touchEffect = scrolls;
        m_rewardList.x = scrolls ? FromLeft : Middle - rewardList.Sum(static line => line.itemType == (int)rewardItem.RewardType.道具1 ? ItemHalf : OtherHalf);
        m_title.Play(Flourish.Drop);
        showVfx().Forget();
    }

    /// <summary>A burst and a glow around the title, where content has them.</summary>
    public async Task showVfx()
    {
        await GameTask.NextFrame();
        if (isDisposed) return;
        if (AssetCatalog.Current.HasTemplate("Eff_UIKuangBurst"))
            UIMgr.Ins.CreateVFX("Eff_UIKuangBurst", m_bgVfx, Vector3.One, m_bgVfx.size / 2, 1000).Forget();
        titleEffect = await Effects.Play("Eff_UIWord", m_titleVfx, titleEffect);
        if (!isDisposed) holdEffect = await Effects.Play("Eff_UIAwardHold", m_bgVfx, holdEffect);
    }
}
