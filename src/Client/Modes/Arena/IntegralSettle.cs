using Toybox.Client;

namespace Main;

/// <summary>The result of an arena fight, with the changes in rank and points.</summary>
public partial class IntegralSettle
{
    public override void onStart() => m_confirm.onClick.Add(OnConfirm);

    public void onOpened(ChallengeCallBack answer, ChallengePlayerInfo challenged)
    {
        PubUtils.OpenMaxDialog(this);
        m_status.SelectedPage = answer.success ? "Win" : "Lose";
        m_outOfRounds.visible = BattleControl.IsLostByRounds;
        (m_rank.text, m_integral.text) = ($"{answer.newRank}", $"{answer.newPoint}");
        Log.Info($"排名变动：{answer.rankChange}");
        // A smaller place is a better one.
        ShowChange(m_rankChange, -answer.rankChange);
        ShowChange(m_integralChange, answer.pointChange);
        ShowSide(NetworkIntegral.inst.selfChallengeInfo, m_owner, m_ownerName, m_ownerPower);
        ShowSide(challenged, m_other, m_otherName, m_otherPower);
        m_rewardList.Show<itemCell, HttpResultItem>(answer.rewards, static (cell, line) => cell.init(line));
        m_sign.Play(UiAnimation.Drop);
        NetworkIntegral.inst.Reload().Forget("the arena after a fight");
    }

    private static void ShowChange(ChangeValue arrow, int gain)
    {
        arrow.visible = gain != 0;
        arrow.title = $"{Math.Abs(gain)}";
        arrow.m_status.SelectedPage = gain > 0 ? "Up" : "Down";
    }

    private static void ShowSide(ChallengePlayerInfo side, headIcon head, UiText name, UiText power)
    {
        head.init(side.avatarUrl, side.level);
        (name.text, power.text) = (side.displayName, $"{side.CE}");
    }

    private void OnConfirm()
    {
        close();
        ChallengeBattle.Of<ArenaBattle>().Leave(opensOtherScreen: false);
    }
}
