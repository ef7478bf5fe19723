using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class LeaderboardScene : PlayerScene<RankInfoUI>
{
    protected override void Steps()
    {
        Step("the tiles of a world of three days", () =>
        {
            Server.Advance(TimeSpan.FromDays(3));
            Player.Stage(50).Team(30);
            Open<RankUI>();
        });
        Step("the story", () => Show(() => Tap("RankUI.m_list[0].m_list[1]")));
        Step("like the first", () => Tap("RankInfoUI.m_header[1].m_goodBtn"));
        Until("it counts", () => Find<RankInfoNode>("RankInfoUI.m_header[1]").m_goodBtn.m_goodCount.text == "1");
        Step("a camp", () => Show(() => RankInfoUI.Open(Board.FirstCamp)));
        Step("a realm that the player hasn't entered", () => Show(() => RankInfoUI.Open(Board.FirstPhantom)));
        Step("prizes", () => UIMgr.Ins.OpenView<RankRewardUI>().Init(CfgMgr.inst.rankingCfg.getGroup(Board.SummonRace)!));
    }

    private void Show(Action open)
    {
        UIMgr.Ins.CloseView<RankInfoUI>();
        open();
        Wait(2000);
    }
}
