using Toybox.Config;
using Toybox.Content;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>
/// The phantom realms (虚空幻境). Each has stages with twelve waves of enemies. Chests are earned with the waves 6, 9 and 12. The realm 0 is
/// always open, and each day one of the realms 1 to 4, which belong to the camps. In TestTables, each realm has three stages.
/// </summary>
public sealed class PhantomCallTests : IDisposable
{
    private readonly ServerFixture server = new(static settings => settings with { SessionLife = TimeSpan.FromDays(9) });

    private readonly Caller player;

    public PhantomCallTests() => player = server.Login();

    public void Dispose()
    {
        player.Dispose();
        server.Dispose();
    }

    /// <summary>Makes a call about a stage. Returns why the server refuses; empty if it doesn't.</summary>
    private string Report(string call, int stageId, int wave = 0) =>
        player.Refusal("samsaraChallenge." + call, new PhantomTypes { stageId = stageId, wave = wave });

    /// <summary>Opens chests of the first stage, which are named by their waves.</summary>
    private string OpenChests(params List<int> waves) =>
        player.Refusal("samsaraChallenge.ReceiveReward", new PhantomTypes { stageId = 1, waves = waves });

    /// <summary>Fights in the first stage, and returns the state of all stages.</summary>
    /// <param name="lastWave">The wave in which the fight ended.</param>
    /// <param name="reportedWaves">The client reports every third wave that the player wins.</param>
    private List<HttpPhantomInfo> Fight(int lastWave, params int[] reportedWaves)
    {
        Assert.Equal("", Report("StartFight", 1));
        Assert.All(reportedWaves, wave => Assert.Equal("", Report("FinishWave", 1, wave)));
        return player.Call<List<HttpPhantomInfo>>("samsaraChallenge.FinishFight", new PhantomTypes { stageId = 1, wave = lastWave });
    }

    [Fact]
    public void Waves_count_even_if_the_fight_is_lost_and_only_a_win_gives_the_reward_and_opens_the_next_stage()
    {
        long gold = player.Items(E_ITEM_EASY.gold);
        var lost = Fight(lastWave: 8, 3, 6);
        Assert.Equal((7, false), (lost[0].maxWave, lost[0].passed));
        Assert.Empty(lost[0].rewards!);
        Assert.False(lost[1].preStagePassed);
        // The best fight counts.
        Assert.Equal(7, Fight(lastWave: 2)[0].maxWave);

        Assert.Equal("还没有打到这一波", OpenChests(6, 9));
        Assert.Equal("这个宝箱已经打开了", OpenChests(6, 6));
        Assert.Equal("没有这个宝箱", OpenChests(7));
        Assert.Equal("没有这个宝箱", OpenChests());
        Assert.Equal("", OpenChests(6));
        Assert.Equal("这个宝箱已经打开了", OpenChests(6));

        // Without a report of the last wave, it was lost.
        var lostInLastWave = Fight(lastWave: 12, 3, 6, 9)[0];
        Assert.Equal((11, false), (lostInLastWave.maxWave, lostInLastWave.passed));
        Assert.Equal("请先通过上一层", Report("StartFight", 2));

        // A repeated report changes nothing.
        var won = Fight(lastWave: 12, 3, 9, 12, 12);
        Assert.Equal((12, true), (won[0].maxWave, won[0].passed));
        Assert.Equal(100, won[0].rewards!.Single().count);
        Assert.True(won[1].preStagePassed);
        Assert.Equal("这一层已经通关了", Report("StartFight", 1));
        // 6 from the chest.
        Assert.Equal(gold + 6 + 100, player.Items(E_ITEM_EASY.gold));
        Assert.Equal(Leaderboards.PhantomScore(1, wave: 12), server.World.People[player.Uid].scores[Board.FirstPhantom]);
    }

    [Fact]
    public void Reports_are_only_accepted_for_the_fight_that_was_started()
    {
        Assert.Equal("这场战斗没有开始", Report("FinishWave", 1, wave: 12));
        Assert.Equal("没有这一层幻境", Report("StartFight", -1));
        Report("StartFight", 1);
        Assert.Equal("这场战斗没有开始", Report("FinishWave", 2, wave: 12));
        Assert.All([-3, 0, 4, 15, int.MaxValue], wave => Assert.Equal("波数不正确", Report("FinishWave", 1, wave)));
        Assert.Equal("波数不正确", Report("FinishFight", 1, wave: 13));
        Assert.Equal("", Report("FinishFight", 1, wave: 1));
        Assert.Equal("这场战斗没有开始", Report("FinishFight", 1, wave: 1));
    }

    [Fact]
    public void Each_day_another_camps_realm_is_open_and_a_fight_that_began_before_midnight_still_counts()
    {
        int stageOfFirstDay = FirstStageOfTodaysCamp();
        Assert.Equal("", Report("StartFight", stageOfFirstDay));
        server.Advance(TimeSpan.FromDays(1));
        Assert.Equal("", Report("FinishFight", stageOfFirstDay, wave: 7));
        Assert.Equal("这座幻境今天没有开放", Report("StartFight", stageOfFirstDay));
        Assert.Equal("", Report("StartFight", FirstStageOfTodaysCamp()));

        int FirstStageOfTodaysCamp() => 1 + 3 * player.Call<int[]>("samsaraChallenge.OpenChallenge")[1];
    }

    [Fact]
    public void The_realms_of_the_camps_are_unlocked_later_than_the_first_realm()
    {
        const int FirstRealm = 0;
        using var realServer = new ServerFixture(tables: TableSet.Load(GameTables.Text));
        using var newcomer = realServer.Login();
        int campOfToday = newcomer.Call<int[]>("samsaraChallenge.OpenChallenge")[1];
        Assert.False(CanStart(FirstRealm));
        int unlockingStage = realServer.World.Tables.systemCfg[(int)E_SYSTEM_TYPE.Phantom].openValue;
        realServer.Change(newcomer.Uid, account => account.SetStage(unlockingStage));
        Assert.True(CanStart(FirstRealm));
        Assert.False(CanStart(campOfToday));

        // In the game's tables, the stages of a realm have the ids from 1001, 1101 and so on.
        bool CanStart(int realm) => newcomer.Refusal("samsaraChallenge.StartFight", new PhantomTypes { stageId = 1001 + 100 * realm }) == "";
    }
}
