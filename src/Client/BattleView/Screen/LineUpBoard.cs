using Main;

namespace Toybox.Client;

/// <summary>
/// Connects the player's side of the battlefield with the list of heroes (the picker) and the list of formations (the strip) below it. A change
/// in one place is shown in the others.
/// </summary>
public sealed class LineUpBoard
{
    private readonly HeroPicker picker;
    private readonly formSelect strip;

    public LineUpBoard(HeroPicker picker, formSelect strip)
    {
        (this.picker, this.strip) = (picker, strip);
        picker.Changed = InitBattle;
        strip.Chosen = setFormID;
    }

    /// <summary>The number of the formation, from 0.</summary>
    public int selectFormId { get; private set; }

    /// <summary>Called when the player touches the field, so that open lists over it can close.</summary>
    public Action? Touched { get; set; }

    /// <summary>Called when other heroes or another formation are on the field, but not when heroes only swap their seats.</summary>
    public Action? Changed { get; set; }

    /// <summary>Shows the board and lets the player move heroes on the field.</summary>
    public void Open()
    {
        strip.initBtn();
        BattleControl.Inst.LineUp = this;
    }

    public void Close()
    {
        if (BattleControl.Current is { } field && field.LineUp == this) field.LineUp = null;
    }

    /// <summary>Shows the line-up that is stored for a mode.</summary>
    public async Task Load(E_BATTLE_STAGE mode)
    {
        var stored = await NetworkMgr.inst.getFormation((int)mode);
        picker.setFormation(stored.heros);
        setFormID(stored.formationId - 1); // Stored formations count from 1.
    }

    /// <summary>Changes the formation.</summary>
    /// <param name="formID">From 0.</param>
    public void setFormID(int formID)
    {
        selectFormId = Math.Clamp(formID, 0, FieldPlan.formPool.Length - 1);
        strip.Show(selectFormId);
        InitBattle();
    }

    /// <summary>Puts the picked heroes on the field.</summary>
    public void InitBattle()
    {
        BattleControl.Inst.CreateTeam(TeamSide.OwnSide, Team().Seats, selectFormId);
        Changed?.Invoke();
    }

    /// <summary>The line-up for a fight.</summary>
    public LineUpOnField Team() => LineUpOnField.ByPosition([.. picker.selectUids.Select(Build)], selectFormId);

    /// <summary>Swaps two heroes, or moves one to a free seat.</summary>
    public void ExchangeSeat(SeatControl from, SeatControl to)
    {
        int fromPosition = PositionOf(from), toPosition = PositionOf(to);
        if (fromPosition < 0 || toPosition < 0) return;
        // Changes the picker's own array, without setFormation: that would build all models again, and Exchange moves these two.
        string[] heroes = picker.selectUids;
        (heroes[fromPosition], heroes[toPosition]) = (heroes[toPosition], heroes[fromPosition]);
        from.Exchange(to);
    }

    /// <summary>Takes the hero on a seat out of the line-up.</summary>
    public void RemoveHero(SeatControl seat)
    {
        int position = PositionOf(seat);
        if (position < 0) return;
        string[] heroes = [.. picker.selectUids];
        heroes[position] = "";
        picker.setFormation(heroes);
        InitBattle();
    }

    /// <summary>Closes the lists that are open over the field.</summary>
    public void CloseStrips()
    {
        strip.closeForms();
        Touched?.Invoke();
    }

    private FighterBuild? Build(string uid)
    {
        if (picker.Find(uid) is not { } hero) return null;
        var build = FighterBuild.Of(new RoleInfo(hero, NetworkMgr.inst));
        // The stored health is scaled to the hero's current maximum.
        if (picker.Roster?.StatusOf(uid) is { } status) build.Hp = build.Stats[PropType.MaxHp] * (status.Hp / status.MaxHp);
        return build;
    }

    /// <summary>The line-up position of a seat, whose numbers the formation counts from 1; -1 if the formation doesn't use the seat.</summary>
    private int PositionOf(SeatControl seat) => Array.IndexOf(FieldPlan.formPool[selectFormId], seat.seatId + 1);
}
