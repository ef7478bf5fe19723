using Toybox.Client;

namespace Main;

/// <summary>The health bar of a world boss.</summary>
public partial class BossBattleName
{
    private BattleProperties? boss;

    public void Init(BattleProperties boss)
    {
        this.boss = boss;
        m_head.url = boss.build.Info?.cfg.icon ?? "";
        m_nameIcon.text = boss.Name;
        m_bossLv.text = $"Lv {boss.level}";
        m_hpProgress.trails = true;
        OnUpdate();
    }

    public override void OnUpdate()
    {
        if (boss == null) return;
        (m_hpProgress.max, m_hpProgress.value) = (boss[PropType.MaxHp], boss.isDead ? 0 : boss.prop[PropType.Hp]);
        m_hpValue.text = $"{UsefulStuff.ToUnit((long)m_hpProgress.value)} / {UsefulStuff.ToUnit((long)m_hpProgress.max)}";
    }
}
