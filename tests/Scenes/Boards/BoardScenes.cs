/*
 * Opens the leaderboards of a player on stage 50 one after another, and then the prizes of the
 * summoning race. Most boards go through Show, which closes the last board before it opens the
 * next. The like must follow the story's board, because it is given and counted there.
 */
using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The overview of the leaderboards, single boards, and the prizes of a race.</summary>
public sealed class LeaderboardScene : PlayerScene<RankInfoUI>
{
    protected override void Steps()
    {
        Step("all boards, after three days", () =>
        {
            Server.Advance(TimeSpan.FromDays(3));
            Player.Stage(50).Team(level: 30);
            Open<RankUI>();
        });
        Step("the story's board", () => Show(() => Tap("RankUI.m_list[0].m_list[1]")));
        // The first place is in the middle of the podium.
        Step("like the first player", () => Tap("RankInfoUI.m_header[1].m_goodBtn"));
        Until("the like is counted", () => Find<RankInfoNode>("RankInfoUI.m_header[1]").m_goodBtn.m_goodCount.text == "1");
        Step("a camp's board", () => Show(() => RankInfoUI.Open(Board.FirstCamp)));
        Step("a phantom's board, without the player", () => Show(() => RankInfoUI.Open(Board.FirstPhantom)));
        Step("prizes", () => UIMgr.Ins.OpenView<RankRewardUI>().Init(CfgMgr.inst.rankingCfg.getGroup(Board.SummonRace)!));
    }

    private void Show(Action open)
    {
        // Without this, the board of the step before would still be open.
        UIMgr.Ins.CloseView<RankInfoUI>();
        open();
        Wait(2000);
    }
}
