using Toybox.Client;

namespace Main;

/// <summary>The wide health bar of a world boss, with its name, level and health.</summary>
public partial class BossBattleName
{
    private BattleProperties? bossProperties;

    public void Init(BattleProperties boss)
    {
        bossProperties = boss;
        m_head.Url = boss.build.Info?.cfg.icon ?? "";
        m_nameIcon.text = boss.Name;
        m_bossLv.text = $"Lv {boss.level}";
        m_hpProgress.ShowsLoss = true;
        OnUpdateHp();
    }

    public override void OnUpdate() => OnUpdateHp();

    private void OnUpdateHp()
    {
        if (bossProperties is not { } boss) return;
        // The full health includes buffs. The present health is a plain number that no buff changes.
        m_hpProgress.max = boss[PropType.MaxHp];
        m_hpProgress.value = boss.prop[PropType.Hp];
        m_hpValue.text = $"{(long)m_hpProgress.value}/{(long)m_hpProgress.max}";
    }
}
