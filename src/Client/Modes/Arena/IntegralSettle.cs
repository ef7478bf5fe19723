using Toybox.Client;

namespace Main;

/// <summary>The result of an arena fight, with the changes in rank and points ("integral", 积分).</summary>
public partial class IntegralSettle
{
    public override void onStart() => m_confirm.onClick.Add(OnConfirm);

    public void onOpened(ChallengeCallBack answer, ChallengePlayerInfo challenged)
    {
        PubUtils.OpenMaxDialog(this);
        m_status.SelectedPage = answer.success ? "Win" : "Lose";
        m_outOfRounds.visible = BattleControl.IsLostByRounds;
        m_rank.text = $"{answer.newRank}";
        m_integral.text = $"{answer.newPoint}";
        Log.Info($"排名变动：{answer.rankChange}");
        // A lower rank number is better, so a negative change is a gain.
        ShowChange(m_rankChange, -answer.rankChange);
        ShowChange(m_integralChange, answer.pointChange);
        ShowPlayer(NetworkIntegral.inst.selfChallengeInfo, m_owner, m_ownerName, m_ownerPower);
        ShowPlayer(challenged, m_other, m_otherName, m_otherPower);
        m_rewardList.Show<itemCell, HttpResultItem>(answer.rewards, static (cell, reward) => cell.init(reward));
        m_sign.Play(UiAnimation.Drop);
        // The fight also belongs in the history, and has changed the leaderboard.
        NetworkIntegral.inst.Reload().Forget("the arena after a fight");
    }

    private static void ShowChange(ChangeValue arrow, int gain)
    {
        arrow.visible = gain != 0;
        arrow.title = $"{Math.Abs(gain)}";
        arrow.m_status.SelectedPage = gain > 0 ? "Up" : "Down";
    }

    private static void ShowPlayer(ChallengePlayerInfo player, headIcon head, UiText name, UiText power)
    {
        head.init(player.avatarUrl, player.level);
        name.text = player.displayName;
        power.text = $"{player.CE}";
    }

    private void OnConfirm()
    {
        close();
        ChallengeBattle.Of<ArenaBattle>().Leave(opensOtherScreen: false);
    }
}
