using Toybox.Client;

namespace Main;

// What differs between the modes.
public partial class MapRewardUI
{
    private void ReadOutcome()
    {
        mode = BattleModes.Ins.Find(m_ResultType) as IBattleOutcome;
        if (m_ResultType == E_BATTLE_STAGE.Story) outcome = new(NetworkMgr.inst.m_HttpStageReward ?? []);
        else if (mode != null) outcome = mode.TakeOutcome();
        // Only logged: the screen opens without rewards, so that the player can leave it.
        else Log.Error($"Fights of the mode {m_ResultType} have no result.");
    }

    private void setLevel()
    {
        m_paidBefore.visible = m_ResultType is E_BATTLE_STAGE.Story or E_BATTLE_STAGE.Tower && outcome.rewards.Count == 0;
        m_levelName.text = m_ResultType switch
        {
            E_BATTLE_STAGE.Stuff => StuffBattle.NameOf((StuffType)outcome.Type),
            E_BATTLE_STAGE.Tower => $"无尽塔 {outcome.Level}",
            E_BATTLE_STAGE.Phantom => $"{NetworkPhantom.NameOf(outcome.Type)} 第{outcome.Level}层",
            _ => "",
        };
        if (m_ResultType == E_BATTLE_STAGE.Phantom)
            m_title.text = outcome.rewards.Count > 0 ? "恭喜通关，快来领取奖励吧" : "加油，你一定可以的，大量奖励正等着你";
        if (m_ResultType == E_BATTLE_STAGE.Story) ShowStage(StoryBattle.Fought);
    }

    private void ShowStage(MapCfg stage)
    {
        m_levelID.text = "【探险】" + stage.num;
        m_levelName.text = stage.name;
        bool isWon = m_resultState.SelectedPage == "win";
        int feature = CfgMgr.inst.FindSystemNext(stage.id);
        if (feature <= 0)
        {
            m_storyGuideText.text = isWon && stage == JsonManager.mapCfgs[^1] ? "你已经走完了全部旅程" : "";
            return;
        }
        var next = UsefulStuff.toSystemCfg(feature);
        string prize = UsefulStuff.StrInColor($"【{next.name}】", "#FFFF00");
        // openValue is the stage that the player must have reached, so the one to win is the stage before it.
        bool isJustWon = isWon && next.openValue - 1 == stage.id;
        m_storyGuideText.text = isJustWon ? prize + "已解锁" : $"通关{CfgMgr.inst.mapCfg.getItem(next.openValue - 1).num}即可解锁{prize}";
    }

    private void SetBossDamage()
    {
        long damage = (long)outcome.Damage;
        Show(damage, m_damageValue, m_damageCompany);
        Show(BossRules.HonourFor(damage), m_honorValue, m_honorCompany);
        m_bossMessage.visible = outcome.IsKiller;
    }

    private static void Show(long number, UiText value, UiText unit)
    {
        // "8902" is shorter and more exact than "0.89万".
        string?[] parts = number < 10_000 ? [$"{number}", ""] : PubUtils.SimplifyNum(number);
        (value.text, unit.text) = (parts[0] ?? "", parts[1] ?? "");
    }
}
