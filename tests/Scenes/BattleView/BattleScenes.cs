using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// Plays a fight of the story: from the formation screen through the fight, which is won, back to the hub. The server can't be reached, so the
/// result can't be reported.
/// </summary>
public sealed class FightScene : GalleryScene
{
    // Times to wait for a step at most.
    private const int OneMinuteMs = 60_000, FiveMinutesMs = 300_000;

    // The list of camps begins with all heroes.
    private const int AllCamps = 0, Mortals = 3;

    private static ReadyUI Ready => UIMgr.Ins.getView<ReadyUI>()!;
    private static BattleControl Field => BattleControl.Inst;

    /// <summary>The overview of all fighters' buffs, if it is open.</summary>
    private static BuffViewExt? BuffView() => BattleControl.battleUIExt!.FindChild("BuffView") as BuffViewExt;

    /// <summary>The first icon of a buff in the overview.</summary>
    private static UiObject? FirstBuff()
    {
        var view = BuffView()!;
        var fighters = view.m_ownList._children.Concat(view.m_otherList._children).Cast<BuffHeroListExt>();
        return fighters.SelectMany(static row => row.m_buffList._children.Concat(row.m_debuffList._children)).FirstOrDefault();
    }

    /// <summary>The explanation of a buff, if it is open.</summary>
    private static BuffInfoNodeExt? Explanation() => BuffView()?._children.OfType<BuffInfoNodeExt>().FirstOrDefault();

    /// <summary>Seven heroes, so that some are left outside the line-up. The player has 10002 twice, but only one of them may fight.</summary>
    public override void Prepare() => OfflineGame.Prepare(stage: 3, [.. ReferenceTeam.Starters, 10002, 40401]);

    protected override void Steps()
    {
        Step("enter", () => StartMgr.inst.LoadBattleScene(OfflineGame.SceneKey, E_BATTLE_STAGE.Story));
        Until("the formation screen", () => UIMgr.Ins.isOpen<ReadyUI>() && !UiRoot.Ins.IsBlocked);
        Step("formations", () => Tap(Ready.m_formSelect.m_formBtn));
        Step("choose the third", () => Tap(Ready.m_formSelect.m_form3));
        Until("the heroes are on its seats", () => Ready.selectFormId == 2
            && Field.teams[0].Roles.Select(role => role.Seat.seatId).SequenceEqual(FieldPlan.formPool[2].Select(number => number - 1)));
        Step("which camp beats which", () => Tap(Ready.m_raceStrongerBtn));
        Step("close the window", () => Tap(UIMgr.Ins.getView<RaceStrongerUI>()!.m_close));
        Step("beasts", () => Tap(Ready.m_beastSelect.m_beastSelectBtn));
        Step("only mortals", () => Tap(Ready.m_heroSelect.m_chooseRace.m_raceList.ChildAt(Mortals)));
        Step("all heroes", () => Tap(Ready.m_heroSelect.m_chooseRace.m_raceList.ChildAt(AllCamps)));
        Step("take a hero out", () => Tap(Ready.m_heroSelect.m_herolist1.ChildAt(0)));
        Until("his seat is free", () => Field.teams[0].Roles.Count() == 4);
        Step("fill the line-up", () => Tap(Ready.m_okformBtn));
        Until("five heroes again", () => Field.teams[0].Roles.Count() == 5);
        Step("fight", () => Tap(Ready.m_fightBtn));
        Until("the first damage", () => Field.Roles.Any(role => role.prop is { } fighter && fighter.Totals.Taken > 0));
        Step("faster", () => BattleControl.battleUIExt!.m_spdBtn.SimulateClick());
        Until("an ultimate", () => BattleControl.battleUIExt!.m_draw.visible);
        Step("buffs", () => BattleControl.battleUIExt!.m_buffBtn.SimulateClick());
        Until("a fighter has a buff", () => FirstBuff() != null, OneMinuteMs);
        Step("explain the buff", () => Tap(FirstBuff()!));
        Step("close the explanation", () => Tap(Explanation()!.m_closeButton));
        Until("the explanation is closed", () => Explanation() == null);
        Until("the fight is won, and the buffs are closed", () => Field.Fight!.Result is { IsWin: true } && BuffView() == null, FiveMinutesMs);
        Until("the report has failed", () => UIMgr.Ins.isOpen<FightOverUI>(), OneMinuteMs);
        Step("leave", () => Tap(UIMgr.Ins.getView<FightOverUI>()!.m_leave));
        Until("the hub is open", () => BattleControl.Current == null && !UIMgr.Ins.isOpen<BattleUI>() && UIMgr.Ins.isOpen<StartUI>());
    }
}
