using Toybox.Client;

namespace Main;

/// <summary>Asks before a hero leaves his resonance slot.</summary>
public partial class SyncUnwieldDLG : ICostlyDialog
{
    /// <summary>The number of the slot.</summary>
    private int pos;

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
    public UiObject CostlyButton => m_okBtn;

    public override void onStart()
    {
        m_cancelBtn.onClick.Add(close);
        m_okBtn.onClick.Add(okBtnOnClick);
    }

    public void onOpened(HttpSyncCell slot)
    {
        PubUtils.openDialog(this, onClose: close);
        pos = slot.pos;
        var hero = Roster.Find(slot.sync_hero_id);
        // On the left the hero as he is now, with the resonance level. On the right with his own level, which he will have afterwards.
        m_leftHeroCell.init(hero.heroId, ResonanceState.Info.sync_lv, hero.star);
        m_rightHeroCell.init(hero.heroId, hero.level, hero.star);
        m_cdTip.text = $"移出伙伴后，共鸣位将冷却{CfgMgr.inst.GetSyncCooldown() / TimeSpan.SecondsPerHour}小时";
    }

    private void okBtnOnClick()
    {
        NetworkMgr.inst.removeSyncCellHero(pos).Forget("leaving the resonance");
        close();
    }
}
