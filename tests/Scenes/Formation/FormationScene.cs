using System.Numerics;
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class HeroFormationScene : HouseScene<HeroFormationUI>
{
    private string[] saved = [];
    private string resonant = "";

    private static string[] Stored(E_BATTLE_STAGE mode) => Net.getFormation((int)mode).Result.heros;

    private static Vector2 Seat(int position) =>
        BattleControl.Inst.battleCameraControl.ToCanvas(BattleControl.Inst.teams[0].seats[Config.FieldPlan.formPool[Screen.selectFormId][position]
            - 1].Object.WorldPosition);

    protected override void Steps()
    {
        Step("from the heroes' page", () =>
        {
            Player.Stage(30).Team(30).Change(static account => account.Profile.level = 25);
            foreach (int hero in (int[])[10502, 10601, 20601, 30601, 40601, 40602, 30501]) Player.Hero(hero);
            resonant = Player.Hero(10403, star: 10);
            Player.Change(account =>
            {
                account.Hero(resonant).sync = 1;
                account.Part<Server.Resonance>().cells[0].sync_hero_id = resonant;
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
        Step("the second", () => Tap(Screen.m_formSelect.m_form2));
        Step("two change places", () =>
        {
            saved = [.. Screen.selectUids];
            (saved[0], saved[4]) = (saved[4], saved[0]);
            Finger.Drag(Seat(0), Seat(4) - Seat(0));
        });
        Step("save", () => Tap(Screen.m_saveBtn));
        Until("a mode without a line-up follows",
            () => Stored(E_BATTLE_STAGE.Story).SequenceEqual(saved) && Stored(E_BATTLE_STAGE.Tower).SequenceEqual(saved));
        Step("nobody defends", () =>
        {
            Tap(Screen.m_defence);
            for (int i = 0; i < 5; i++) Tap(Screen.m_heroSelect.m_herolist1.ChildAt(i));
            Tap(Screen.m_saveBtn);
        });
        Until("is not saved", () => Screen.isEmptyForm() && Stored(E_BATTLE_STAGE.PVP_D).SequenceEqual(saved));
        Step("one for all modes", () =>
        {
            Tap(Screen.m_heroSelect.m_herolist1.ChildAt(6));
            saved = [.. Screen.selectUids];
            Tap(Screen.m_synchroBtn);
        });
        Step("as the server knows it", () =>
        {
            Net.m_HttpFormationData!.Clear();
            Player.Await(Net.GetAllFormation);
            Tap(Screen.m_boss);
        });
        Until("also against a boss", () => Screen.selectUids.SequenceEqual(saved) && Screen.selectFormId == 1 && Net.m_HttpFormationData!.Count == 6);
        Step("one key: the strongest is a hero of level 1 in resonance", () =>
        {
            Tap(Screen.m_okformBtn);
            Assert.Contains(resonant, Screen.selectUids);
        });
        Step("back", () => Tap(Screen.m_returnBtn));
        Until("nothing is saved by leaving", () => IsOpen<StartUI>() && Stored(E_BATTLE_STAGE.Boss).SequenceEqual(saved));
    }
}
