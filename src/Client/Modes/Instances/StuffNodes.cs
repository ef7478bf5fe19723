using Toybox.Client;

namespace Main;

/// <summary>An instance on the carousel.</summary>
public partial class StuffListNode
{
    private static readonly (string Guard, string Prize)[] Pictures =
        [("bandit_draw", "equip_weapon4"), ("golem_draw", "item_gold"), ("soldier_draw", "item_heroexp"), ("ghost_dark_draw", "rune4")];

    public void Init(StuffType type)
    {
        (m_guard.Url, m_prize.Url) = Pictures[(int)type - 1];
        m_status.SelectedPage = $"{type}";
        m_isLock.SelectedPage = UsefulStuff.checkOpen((int)NetworkInstance.FeatureOf(type)) ? "NO" : "YES";
        m_title.text = StuffBattle.NameOf(type);
    }

    public void OnPlayMove(bool turnLeft)
    {
        m_turnLeft.Stop();
        m_turnRight.Stop();
        (turnLeft ? m_turnLeft : m_turnRight).Play();
    }
}

/// <summary>The card of a stage: locked, ready to fight, or ready to sweep.</summary>
public partial class StuffNode
{
    private StuffInfo stuffInfo = null!;

    public override void onStart()
    {
        m_btn.onClick.Add(OnChallengeClick);
        m_btn.IsCostly = true;
    }

    public void Init(StuffInfo stuffInfo, StuffInstanceInfo instanceInfo)
    {
        this.stuffInfo = stuffInfo;
        m_level.text = $"{stuffInfo.lv}";
        m_power.text = $"{stuffInfo.power_limit}";
        m_status.SelectedPage = instanceInfo switch { { unlocked: 0 } => "OFF", { passed: 0 } => "Challenge", _ => "Sweep" };
        m_btn.visible = UsefulStuff.checkOpen((int)NetworkInstance.FeatureOf(stuffInfo.Type));
        m_rewardList.Show<itemCell, rewardItem>(UsefulStuff.toRewardBoxCfg(stuffInfo.reward).rewards(0), static (cell, reward) => cell.init(reward));
    }

    private async Task OnChallengeClick()
    {
        var battle = ChallengeBattle.Of<StuffBattle>();
        if (m_status.SelectedPage == "OFF") UIMgr.Ins.showToast("请先通过上一关");
        else if (m_status.SelectedPage == "Challenge") battle.Challenge(stuffInfo);
        else if (NetworkInstance.inst.HasFreeChallenge(stuffInfo.Type)) await battle.Sweep(stuffInfo);
        else MessageUI.Ins.AddMessage("今日已没有免费挑战次数");
    }
}
