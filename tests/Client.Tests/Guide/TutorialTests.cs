using System.Numerics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The real program, with a new player who does nothing but what the hand of the forced guide
/// shows. The texts are lines of a play script; "hand" does what the guide asks for.
/// </summary>
public abstract class TutorialGame : IDisposable
{
    /// <summary>From the login to the hub.</summary>
    private const string EnterHub = "until LoadingUI.m_start\nwait 500\ntap LoadingUI.m_start\nuntil StartUI";

    protected TutorialGame() => Script.Play("start --seed 7 --user 头一回来的小满\n" + EnterHub);

    protected PlayScript Script { get; } = new("tutorial", pictures: null, static options => new(options));

    protected T Game<T>(Func<T> read) => Script.Program.Host.Run(read);

    /// <summary>The number of heroes in the story's line-up.</summary>
    protected int SeatedHeroes =>
        Game(static () => NetworkMgr.inst.m_HttpFormationData![E_BATTLE_STAGE.Story].heros.Count(static uid => uid.Length > 0));

    protected void Restart() => Script.Play("restart\n" + EnterHub);

    /// <summary>Follows the hand to the end of the guide.</summary>
    /// <param name="playNewStep">Called in place of "hand" when a step is shown for the first time.</param>
    protected void Follow(Action<(int Node, int Step)> playNewStep)
    {
        HashSet<(int, int)> seen = [];
        for (int actions = 0; ; actions++)
        {
            Assert.True(actions < 400, "The guide leads in a circle.");
            Script.Program.Until(static () => !GuideManager.inst.isGuideForced || GuideFinger.NextAction() != null, 180_000,
                $"something to do after {seen.LastOrDefault()}");
            var guide = Game(static () => GuideManager.inst);
            if (!guide.isGuideForced) break;
            var step = (guide.guideNodeIndex, guide.guideDetailsIndex);
            if (Game(static () => GuideFinger.Overlay != null) && seen.Add(step)) playNewStep(step);
            else Script.Play("hand");
        }
        // The player has four heroes, and stands before the fifth stage.
        Assert.Equal((4, 5), Game(static () => (NetworkMgr.inst.m_httpRoleInfo!.Count, NetworkMgr.inst.m_HttpAfkCheck!.stageId)));
        Restart();
        Script.Play("wait 1000");
        Assert.False(Game(static () => GuideManager.inst.isGuideForced || GuideManager.inst.IsLeading));
    }

    public void Dispose() => Script.Dispose();
}

public sealed class TutorialRestartTests : TutorialGame
{
    [Fact]
    public void The_guide_can_be_completed_with_a_restart_after_each_step()
    {
        Follow(_ =>
        {
            Script.Play("hand");
            Restart();
        });
        Assert.Equal(4, SeatedHeroes);
    }
}

public sealed class TutorialServerTests : TutorialGame
{
    [Fact]
    public void The_guide_can_be_completed_although_the_server_is_away_during_each_step() =>
        Follow(_ => Script.Play("server stop\nhand\nserver start\nwait 4000"));
}

public sealed class TutorialDefeatTests : TutorialGame
{
    [Fact]
    public void After_a_lost_fight_the_guide_repeats_it()
    {
        int defeats = 0;
        Follow(step =>
        {
            // The steps that start the first four fights.
            bool startsFight = step is (ForcedGuide.FirstFight, 3) or (ForcedGuide.SecondFight, 4) or (ForcedGuide.ThirdFight, 2)
                or (ForcedGuide.FourthFight, 3);
            if (!startsFight)
            {
                Script.Play("hand");
                return;
            }
            defeats++;
            LoseFight();
        });
        Assert.Equal((4, 4), (defeats, SeatedHeroes));
    }

    /// <summary>For this one fight the enemies are those of a far later stage. The table's own row is changed, and restored.</summary>
    private void LoseFight()
    {
        var stage = Game(static () => CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId));
        var usualEnemies = stage.enemy_info;
        stage.enemy_info = Game(static () => CfgMgr.inst.mapCfg.getItem(60).enemy_info);
        Script.Program.Host.Run(static () => BattleControl.Inst.InitEnemyFormation());
        Script.Play("hand\nthrough GuidePlotUI MapRewardUI");
        stage.enemy_info = usualEnemies;
        Assert.Equal("loss", Game(static () => UIMgr.Ins.getView<MapRewardUI>()!.m_resultState.SelectedPage));
    }
}

public sealed class FirstDefeatTests : TutorialGame
{
    /// <summary>The first stage that can't be won in the places where the guide left the heroes, and at their levels.</summary>
    private const int LostStage = 8;

    [Fact]
    public void The_first_lost_fight_can_be_won_by_moving_one_hero()
    {
        const int frontSeat = 2, freeSeat = 8;
        Follow(_ => Script.Play("hand"));
        Script.Play($"stage {LostStage}\nfight\nuntil ReadyUI\ngone LoadingUI\nwait 1000");
        Assert.InRange(Game(ShareOfWins), 0, .2);

        var finger = new TouchSimulator(Script.Program.Pass);
        Script.Program.Host.Run(() => finger.Drag(Place(frontSeat), Place(freeSeat) - Place(frontSeat), 400));
        Script.Play("wait 500");
        Assert.InRange(Game(ShareOfWins), .9, 1);
    }

    private static Vector2 Place(int seat) =>
        BattleControl.Inst.battleCameraControl.ToCanvas(BattleControl.Inst.teams[0].seats[seat].Object.WorldPosition + new Vector3(0, .2f, 0));

    /// <summary>How many of some fights the line-up on the screen wins, from 0 to 1.</summary>
    private static double ShareOfWins()
    {
        var cfg = CfgMgr.inst;
        var heroes = UIMgr.Ins.getView<ReadyUI>()!.selectUids.Select(static uid => NetworkMgr.inst.m_httpRoleInfo!.Find(hero => hero.id == uid));
        var setup = new FightSetup
        {
            Tables = new(cfg),
            OwnSide = LineUpOnField.ByPosition([.. heroes.Select(static hero => hero is null ? null : FighterBuild.Of(new(hero)))], formation: 0),
            Waves = EnemyWaves.Of(cfg, cfg.mapCfg[LostStage].enemy_info),
            MaxRound = BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Story),
        };
        return Enumerable.Range(1, 40).Average(seed =>
        {
            var fight = new Fight(setup with { Seed = (ulong)seed });
            fight.Start();
            return fight.RunToEnd()!.IsWin ? 1.0 : 0;
        });
    }
}
