using Toybox.Client;

namespace Main;

// The parts of the result screen that differ between the modes.
public partial class MapRewardUI
{
    /// <summary>Numbers from this one on are shown with a unit. For lower ones this would be longer: "0.89万" and not "8902".</summary>
    private const int FirstWithUnit = 10_000;

    private void ReadOutcome()
    {
        mode = BattleModes.Ins.Find(m_ResultType) as IBattleOutcome;
        if (m_ResultType == E_BATTLE_STAGE.Story) outcome = new(NetworkMgr.inst.m_HttpStageReward ?? []);
        else if (mode != null) outcome = mode.TakeOutcome();
        // Only logged: the screen opens without rewards, so that the player can leave it.
        else Log.Error($"Fights of the mode {m_ResultType} have no result.");
    }

    /// <summary>Shows the name of the stage, and a hint for the player.</summary>
    private void setLevel()
    {
        // A stage of the story and a floor of the tower give their rewards only once. The layout shows this hint only after a victory.
        bool givesRewardsOnce = m_ResultType is E_BATTLE_STAGE.Story or E_BATTLE_STAGE.Tower;
        m_paidBefore.visible = givesRewardsOnce && outcome.rewards.Count == 0;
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

    /// <summary>Shows a stage of the story, and which feature of the game the player has unlocked or unlocks next.</summary>
    private void ShowStage(MapCfg stage)
    {
        m_levelID.text = "【探险】" + stage.num;
        m_levelName.text = stage.name;
        bool isWon = m_resultState.SelectedPage == "win";
        int nextFeature = CfgMgr.inst.FindSystemNext(stage.id);
        if (nextFeature <= 0)
        {
            bool isLastStage = stage == JsonManager.mapCfgs[^1];
            m_storyGuideText.text = isWon && isLastStage ? "你已经走完了全部旅程" : "";
            return;
        }
        var feature = UsefulStuff.toSystemCfg(nextFeature);
        string featureName = UsefulStuff.StrInColor($"【{feature.name}】", "#FFFF00");
        // openValue is the stage that the player must have reached, so he must win the stage before it.
        int stageToWin = feature.openValue - 1;
        bool isUnlockedNow = isWon && stageToWin == stage.id;
        m_storyGuideText.text = isUnlockedNow
            ? featureName + "已解锁"
            : $"通关{CfgMgr.inst.mapCfg.getItem(stageToWin).num}即可解锁{featureName}";
    }

    /// <summary>Shows the damage to the world boss, and the honour points that the player gets for it.</summary>
    private void SetBossDamage()
    {
        long damage = (long)outcome.Damage;
        Show(damage, m_damageValue, m_damageCompany);
        Show(BossRules.HonourFor(damage), m_honorValue, m_honorCompany);
        m_bossMessage.visible = outcome.IsKiller;
    }

    private static void Show(long number, UiText value, UiText unit)
    {
        string?[] numberAndUnit = number < FirstWithUnit ? [$"{number}", ""] : PubUtils.SimplifyNum(number);
        value.text = numberAndUnit[0] ?? "";
        unit.text = numberAndUnit[1] ?? "";
    }
}
