using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class PhantomCallTests : IDisposable
{
    private readonly ServerFixture server = new(settings => settings with
    {
        SessionLife = TimeSpan.FromDays(9),
        ClockOffset = settings.ClockOffset + TimeSpan.FromDays(1),
    });

    private readonly Caller player;

    public PhantomCallTests() => player = server.Login();

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    private string Tell(string call, int stageId, int wave = 0) =>
        player.Refusal("samsaraChallenge." + call, new PhantomTypes { stageId = stageId, wave = wave });

    private string Open(int stageId, params List<int> waves) =>
        player.Refusal("samsaraChallenge.ReceiveReward", new PhantomTypes { stageId = stageId, waves = waves });

    private List<HttpPhantomInfo> Fight(int stageId, int endWave, params int[] reported)
    {
        Assert.Equal("", Tell("StartFight", stageId));
        Assert.All(reported, wave => Assert.Equal("", Tell("FinishWave", stageId, wave)));
        return player.Call<List<HttpPhantomInfo>>("samsaraChallenge.FinishFight", new PhantomTypes { stageId = stageId, wave = endWave });
    }

    [Fact]
    public void A_loss_counts_the_waves_before_it_and_only_a_full_clear_pays_and_opens_the_next_stage()
    {
        long gold = player.Items(E_ITEM_EASY.gold);
        var lost = Fight(1, endWave: 8, 3, 6);
        Assert.Equal((7, false, 0, false), (lost[0].maxWave, lost[0].passed, lost[0].rewards!.Count, lost[1].preStagePassed));
        Assert.Equal(7, Fight(1, endWave: 2)[0].maxWave);
        Assert.Equal(["还没有打到这一波", "这个宝箱已经打开了", "没有这个宝箱", "没有这个宝箱", "", "这个宝箱已经打开了"],
            new[] { Open(1, 6, 9), Open(1, 6, 6), Open(1, 7), Open(1), Open(1, 6), Open(1, 6) });

        var lostInTheLast = Fight(1, endWave: 12, 3, 6, 9)[0];
        Assert.Equal((11, false), (lostInTheLast.maxWave, lostInTheLast.passed));
        Assert.Equal("请先通过上一层", Tell("StartFight", 2));

        var won = Fight(1, endWave: 12, 3, 9, 12, 12);
        Assert.Equal((12, true, 100, true), (won[0].maxWave, won[0].passed, won[0].rewards!.Single().count, won[1].preStagePassed));
        Assert.Equal("这一层已经通关了", Tell("StartFight", 1));
        Assert.Equal(gold + 6 + 100, player.Items(E_ITEM_EASY.gold));
        Assert.Equal(Leaderboards.PhantomScore(1, 12), server.World.People[player.Uid].scores[Board.FirstPhantom]);
    }

    [Fact]
    public void Reports_belong_to_a_fight_that_has_begun()
    {
        Assert.Equal("这场战斗没有开始", Tell("FinishWave", 1, 12));
        Assert.Equal("没有这一层幻境", Tell("StartFight", -1));
        Tell("StartFight", 1);
        Assert.Equal("这场战斗没有开始", Tell("FinishWave", 2, 12));
        Assert.All([-3, 0, 4, 15, int.MaxValue], wave => Assert.Equal("波数不正确", Tell("FinishWave", 1, wave)));
        Assert.Equal(["波数不正确", "", "这场战斗没有开始"], new[] { 13, 1, 1 }.Select(wave => Tell("FinishFight", 1, wave)));
    }

    [Fact]
    public void Each_day_opens_another_camps_realm_and_a_fight_may_outlast_it()
    {
        int FirstOfToday() => 1 + 3 * player.Call<int[]>("samsaraChallenge.OpenChallenge")[1];
        int first = FirstOfToday();
        Assert.Equal("", Tell("StartFight", first));
        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal("", Tell("FinishFight", first, 7));
        Assert.Equal(["这座幻境今天没有开放", ""], new[] { first, FirstOfToday() }.Select(stage => Tell("StartFight", stage)));
    }

    [Fact]
    public void The_realms_of_the_camps_have_a_lock_of_their_own()
    {
        using var real = new ServerFixture(tables: TableSet.Load(GameTables.Text));
        using var newcomer = real.Login();
        int camp = newcomer.Call<int[]>("samsaraChallenge.OpenChallenge")[1];
        bool MayStart(int realm) => newcomer.Refusal("samsaraChallenge.StartFight", new PhantomTypes { stageId = 1001 + 100 * realm }) == "";

        Assert.False(MayStart(0));
        real.Change(newcomer.Uid, account => account.SetStage(real.World.Tables.systemCfg[(int)E_SYSTEM_TYPE.Phantom].openValue));
        Assert.Equal((true, false), (MayStart(0), MayStart(camp)));
    }
}
