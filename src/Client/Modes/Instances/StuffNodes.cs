using Toybox.Client;

namespace Main;

/// <summary>One of the four material instances ("stuff") on the carousel.</summary>
public partial class StuffListNode
{
    /// <summary>
    /// The asset keys of both pictures, in the order of <see cref="StuffType"/>, which counts from 1. In spite of the types' names, Coin gives gear,
    /// Hero gold, and Equip hero experience.
    /// </summary>
    private static readonly (string Guard, string Prize)[] Pictures =
        [("bandit_draw", "equip_weapon4"), ("golem_draw", "item_gold"), ("soldier_draw", "item_heroexp"), ("ghost_dark_draw", "rune4")];

    public void Init(StuffType type)
    {
        (m_guard.Url, m_prize.Url) = Pictures[(int)type - 1];
        // The pages have the names of the types.
        m_status.SelectedPage = $"{type}";
        m_isLock.SelectedPage = UsefulStuff.checkOpen((int)NetworkInstance.FeatureOf(type)) ? "NO" : "YES";
        m_title.text = StuffBattle.NameOf(type);
    }

    /// <summary>Plays the animation for turning the carousel by one instance.</summary>
    public void OnPlayMove(bool turnLeft)
    {
        m_turnLeft.Stop();
        m_turnRight.Stop();
        (turnLeft ? m_turnLeft : m_turnRight).Play();
    }
}

/// <summary>
/// The card of a stage: locked ("OFF"), ready to fight ("Challenge"), or ready to sweep, which gives the rewards without a fight ("Sweep").
/// </summary>
public partial class StuffNode
{
    private StuffInfo stuffInfo = null!;

    public override void onStart()
    {
        m_btn.onClick.Add(OnChallengeClick);
        // The button ignores accidental taps, because a sweep uses an attempt without asking first.
        m_btn.IsCostly = true;
    }

    public void Init(StuffInfo stuffInfo, StuffInstanceInfo instanceInfo)
    {
        this.stuffInfo = stuffInfo;
        m_level.text = $"{stuffInfo.lv}";
        m_power.text = $"{stuffInfo.power_limit}";
        if (instanceInfo.unlocked == 0) m_status.SelectedPage = "OFF";
        else m_status.SelectedPage = instanceInfo.passed == 0 ? "Challenge" : "Sweep";
        m_btn.visible = UsefulStuff.checkOpen((int)NetworkInstance.FeatureOf(stuffInfo.Type));
        // "moreItem" would add empty places to the rewards.
        var rewards = UsefulStuff.toRewardBoxCfg(stuffInfo.reward).rewards(moreItem: 0);
        m_rewardList.Show<itemCell, rewardItem>(rewards, static (cell, reward) => cell.init(reward));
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
