using System.Numerics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The formation editor: layouts, moving heroes, and saving for one mode or for all of them.</summary>
public sealed class HeroFormationScene : HouseScene<HeroFormationUI>
{
    /// <summary>The ids of the heroes in the line-up that should be saved.</summary>
    private string[] expected = [];
    private string resonantHero = "";

    /// <summary>The ids of the heroes in a mode's saved line-up.</summary>
    private static string[] Saved(E_BATTLE_STAGE mode) => Net.getFormation((int)mode).Result.heros;

    /// <summary>Where the screen shows a position of the line-up. The selected layout decides on which of the field's seats it is.</summary>
    private static Vector2 PlaceOf(int position)
    {
        int seatNumber = Config.FieldPlan.formPool[Screen.selectFormId][position];
        var seat = BattleControl.Inst.teams[0].seats[seatNumber - 1];
        return BattleControl.Inst.battleCameraControl.ToCanvas(seat.Object.WorldPosition);
    }

    protected override void Steps()
    {
        Step("opened from the heroes' page", () =>
        {
            Player.Stage(30).Team(level: 30).Change(static account => account.Profile.level = 25);
            foreach (int hero in (int[])[10502, 10601, 20601, 30601, 40601, 40602, 30501]) Player.Hero(hero);
            resonantHero = Player.Hero(10403, star: 10);
            Player.Change(account =>
            {
                account.Hero(resonantHero).sync = 1;
                account.Part<Server.Resonance>().cells[0].sync_hero_id = resonantHero;
            });
            OpenHub();
            TapAndWait("StartUI.m_heroBtn");
            Tap("StartUI.m_heroUI.m_formBtn");
            WaitFor(IsOpen<HeroFormationUI>);
            Wait(1500);
        });
        Step("a locked layout", () =>
        {
            TapAndWait("HeroFormationUI.m_formSelect.m_formBtn");
            Tap(Screen.m_formSelect.m_form6);
        });
        Step("the second layout", () => Tap(Screen.m_formSelect.m_form2));
        Step("two heroes change places", () =>
        {
            expected = [.. Screen.selectUids];
            (expected[0], expected[4]) = (expected[4], expected[0]);
            Finger.Drag(PlaceOf(0), PlaceOf(4) - PlaceOf(0));
        });
        Step("save", () => Tap(Screen.m_saveBtn));
        Until("a mode without its own line-up gets the same one",
            () => Saved(E_BATTLE_STAGE.Story).SequenceEqual(expected) && Saved(E_BATTLE_STAGE.Tower).SequenceEqual(expected));
        Step("an empty line-up for the arena's defence", () =>
        {
            Tap(Screen.m_defence);
            // The five heroes of the line-up come first in the list. A tap takes each of them out.
            for (int i = 0; i < 5; i++) Tap(Screen.m_heroSelect.m_herolist1.ChildAt(i));
            Tap(Screen.m_saveBtn);
        });
        Until("an empty line-up isn't saved", () => Screen.isEmptyForm() && Saved(E_BATTLE_STAGE.PVP_D).SequenceEqual(expected));
        Step("the same line-up for all modes", () =>
        {
            Tap(Screen.m_heroSelect.m_herolist1.ChildAt(6));
            expected = [.. Screen.selectUids];
            Tap(Screen.m_synchroBtn);
        });
        Step("read again from the server", () =>
        {
            Net.m_HttpFormationData!.Clear();
            Player.Await(Net.GetAllFormation);
            Tap(Screen.m_boss);
        });
        Until("the boss has the line-up too",
            () => Screen.selectUids.SequenceEqual(expected) && Screen.selectFormId == 1 && Net.m_HttpFormationData!.Count == 6);
        Step("the strongest heroes, one of whom is strong only by resonance", () =>
        {
            Tap(Screen.m_okformBtn);
            Assert.Contains(resonantHero, Screen.selectUids);
        });
        Step("back", () => Tap(Screen.m_returnBtn));
        Until("nothing is saved by leaving", () => IsOpen<StartUI>() && Saved(E_BATTLE_STAGE.Boss).SequenceEqual(expected));
    }
}
