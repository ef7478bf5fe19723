using Toybox.Client;

namespace Main;

/// <summary>
/// The list for picking a piece of equipment or a rune for a hero's slot, or copies of a piece as material. For a slot, the button in the row
/// (<see cref="equipLine"/>) puts the gear on, and this screen only closes.
/// </summary>
public partial class SelectEquipUI
{
    /// <summary>The number of equipment slots. Higher positions are rune slots.</summary>
    public const int EquipSlots = 4;

    public List<HttpEquipInfo> m_equipData = [];
    public List<RuneInfo> m_runeData = [];
    /// <summary>The hero's slot: 1 to 4 for equipment, 5 and 6 for runes.</summary>
    public int curPos;
    public RoleInfo? m_roleinfo;
    /// <summary>True when gear is picked for a slot, false when copies are picked as material.</summary>
    public bool isEquipMode;
    /// <summary>How many copies are needed as material.</summary>
    public int m_needCount;
    /// <summary>The rows picked as material, in the order of picking.</summary>
    public readonly List<int> selectItems = [];

    private static IEnumerable<HttpEquipInfo> FreePieces =>
        (NetworkMgr.inst.m_httpEquipInfo ?? []).Where(static piece => string.IsNullOrEmpty(piece.heroId));
    private bool IsRuneSlot => isEquipMode && curPos > EquipSlots;

    public override void onStart()
    {
        m_block.onClick.Add(close);
        m_closeBtn.onClick.Add(closeBtnOnClick);
    }

    /// <summary>Opens the list for a hero's slot: 1 to 4 for equipment, 5 and 6 for runes.</summary>
    /// <param name="hero">When null, every rune is listed, and the choice is sent as the event <c>Exchange_Rune</c>.</param>
    public void onOpened(int position, RoleInfo? hero)
    {
        (isEquipMode, curPos, m_roleinfo) = (true, position, hero);
        if (IsRuneSlot) m_runeData = Runes();
        else m_equipData = [.. FreePieces.Where(piece => piece.position == position)
            .OrderByDescending(piece => GearChoice.PowerWith(hero!.m_httpInfo!, piece))];
        initList();
    }

    /// <summary>Opens the list of copies of a piece. The close callback always receives a list with one record for each picked copy.</summary>
    public void onOpened(EquipInfo target, int copies)
    {
        (isEquipMode, m_needCount) = (false, copies);
        selectItems.Clear();
        m_equipData = CopiesOf(target.m_httpInfo);
        initList();
    }

    public void initList()
    {
        m_titleState.SelectedPage = IsRuneSlot ? "rune" : "equip";
        m_equipList.FillRow = IsRuneSlot ? RenderRune : RenderPiece;
        m_equipList.numItems = IsRuneSlot ? m_runeData.Count : m_equipData.Sum(static piece => piece.count);
        m_empty.visible = m_equipList.numItems == 0;
        m_hint.text = isEquipMode ? "越靠前的越好" : $"已选 {selectItems.Count}/{m_needCount}";
        m_hint.visible = !isEquipMode || !m_empty.visible;
    }

    /// <summary>Called by the button in a row.</summary>
    public void equipBtnOnClick(int row)
    {
        if (isEquipMode)
        {
            close();
            return;
        }
        // A second tap on a row removes the copy again.
        bool wasPicked = selectItems.Remove(row);
        if (!wasPicked && NeedsMore()) selectItems.Add(row);
        if (NeedsMore()) initList();
        else close();
    }

    public void equipRuneBtnOnClick() => close();
    public void closeBtnOnClick() => close();

    public override void onClosed()
    {
        // The close callback receives "deadMsg".
        if (!isEquipMode) deadMsg = selectItems.ConvertAll(row => PieceAt(row).WithCount(1));
    }

    private bool NeedsMore() => selectItems.Count < m_needCount;

    private void RenderPiece(int row, UiObject item)
    {
        if (item is not equipLine line) return;
        if (isEquipMode) line.init(PieceAt(row), m_roleinfo);
        else
        {
            line.initSelect(PieceAt(row));
            line.HasRoom = NeedsMore;
            line.IsChosen = selectItems.Contains(row);
        }
        // "init" and "initSelect" have replaced all handlers of the button by the row's own, which runs first.
        line.m_equipBtn.onClick.Add(() => equipBtnOnClick(row));
    }

    private void RenderRune(int row, UiObject item)
    {
        if (item is not equipLine line) return;
        line.init(m_runeData[row], m_roleinfo, curPos);
        line.m_equipBtn.onClick.Add(equipRuneBtnOnClick);
    }

    /// <summary>A stack has one row for each piece in it.</summary>
    private HttpEquipInfo PieceAt(int row)
    {
        int nextRow = 0;
        foreach (var piece in m_equipData)
        {
            nextRow += piece.count;
            if (row < nextRow) return piece;
        }
        return m_equipData[^1];
    }

    /// <summary>For a hero's slot: the runes that nobody wears, the best for him first. Without a hero: all runes.</summary>
    private List<RuneInfo> Runes()
    {
        var bestFirst = (NetworkMgr.inst.m_httpRuneInfo ?? []).Select(static rune => new RuneInfo(rune))
            .OrderByDescending(static rune => rune.m_httpInfo.runeId)
            .ThenByDescending(static rune => rune.calCE());
        if (m_roleinfo?.m_httpInfo is not { } hero) return [.. bestFirst];

        int runeSlot = curPos - EquipSlots;
        return
        [
            .. bestFirst.Where(static rune => string.IsNullOrEmpty(rune.m_httpInfo.heroId))
                .OrderByDescending(rune => GearChoice.PowerWith(hero, rune.m_httpInfo, runeSlot)),
        ];
    }

    private static List<HttpEquipInfo> CopiesOf(HttpEquipInfo target) =>
        [.. GearFood.FreePieces(target).Where(piece => piece.IsCopyOf(target) && piece.count > 0)];
}
