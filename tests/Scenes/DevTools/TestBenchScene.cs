/*
 * Plays through the test bench from opening to clearing: heroes are chosen, fight, freeze, leave
 * and fight again. Steps lists actions with Step and conditions with Until, and their order
 * matters, because the chosen heroes, the typed speed and the running fight carry over from one to
 * the next. Input goes through the bench's own controls, while most results are read from
 * BattleControl and GameClock.
 */
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The test bench, on which developers let any hero cast any of his skills.</summary>
public sealed class TestBenchScene : GalleryScene
{
    /// <summary>
    /// Looked up at each use, since the view opens only during the steps.
    /// </summary>
    private static TestBattleUI Bench => UIMgr.Ins.getView<TestBattleUI>()!;

    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("open", () =>
        {
            SceneWorld.Current.Load("map2");
            // The scene needs a moment to load.
            Tween.Wait(seconds: .1, () => new TestBench().Init().Forget());
        });
        Until("the test bench is open", () => UIMgr.Ins.isOpen<TestBattleUI>());
        Step("a hero on each side", () =>
        {
            Tap(Bench.m_self.ChildAt(1));
            Tap(Bench.m_other.ChildAt(2));
        });
        Step("start", () => Tap(Bench.m_startBtn));
        // The condition itself taps the skill, so each check tries the cast again until an enemy
        // has lost health.
        Until("the own hero's first skill has hurt an enemy", () =>
        {
            Tap(Bench.m_selfSkillList.ChildAt(0));
            return BattleControl.Inst.Fight!.teams[(int)TeamSide.OtherSide].rolesProp.Any(fighter => fighter.Totals.Taken > 0);
        });
        Step("time stands still, and a half-typed speed changes nothing", () =>
        {
            Type(Bench.m_set_2.m_timeScale.m_input, "0");
            // The beginning of a negative number.
            Type(Bench.m_set_2.m_timeScale.m_input, "-");
            Assert.Equal(0, GameClock.Current.TimeScale);
        });
        Step("end in the middle of the cast", () => Tap(Bench.m_exitBtn));
        // On each side, a hero and two dummies.
        Until("the same heroes are back", () => BattleControl.Inst.Roles.Count() == 6 && Bench.m_selfRole.visible && Bench.touchable);
        Step("start again", () =>
        {
            // The earlier step left the speed at 0, at which no cast would advance.
            Type(Bench.m_set_2.m_timeScale.m_input, "1");
            Tap(Bench.m_startBtn);
        });
        Step("a tap during a cast is ignored", () =>
        {
            var fight = BattleControl.Inst.Fight!;
            int casts = 0;
            fight.Happened += fightEvent =>
            {
                // Passive skills need no tap, so they don't count as casts.
                if (fightEvent is SkillBegan { Skill.Type: not SkillType.Passive }) casts++;
            };
            Tap(Bench.m_otherSkillList.ChildAt(0));
            Tap(Bench.m_selfSkillList.ChildAt(0));
            // Leaves time for a wrongly accepted second tap to begin its cast, which would make
            // the count 2.
            Wait(ms: 5000);
            Assert.Equal(1, casts);
        });
        Step("a side without its hero casts nothing", () =>
        {
            // Removes the hero.
            Tap(Bench.m_selfRole);
            Tap(Bench.m_selfSkillList.ChildAt(0));
            Assert.Null(BattleControl.Inst.Fight!.curActor);
        });
        Step("clearing keeps the battle screen hidden, and leaves the dummies", () =>
        {
            Tap(Bench.m_set_2.m_hideUI);
            Tap(Bench.m_clearBtn);
            Assert.False(BattleControl.battleUIExt!.visible);
            // Of the six fighters only the dummies stay: 6 - 2 heroes = 4.
            Assert.Equal(4, BattleControl.Inst.Roles.Count());
        });
    }
}
