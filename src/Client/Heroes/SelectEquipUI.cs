using Toybox.Client;

namespace Main;

/// <summary>Picks a piece of equipment or a rune for a slot, or copies of a piece as material. For a slot, the button in the row puts the gear on.</summary>
public partial class SelectEquipUI
{
    /// <summary>The number of equipment slots. Higher positions are rune slots.</summary>
    public const int EquipSlots = 4;

    public List<HttpEquipInfo> m_equipData = [];
    public List<RuneInfo> m_runeData = [];
    public int curPos;
    public RoleInfo? m_roleinfo;
    /// <summary>False while material is picked.</summary>
    public bool isEquipMode;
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

    /// <summary>Opens the list of copies of a piece. However the list is closed, its close callback receives a list with one record for each copy.</summary>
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

    public void equipBtnOnClick(int row)
    {
        if (isEquipMode)
        {
            close();
            return;
        }
        if (!selectItems.Remove(row) && HasRoom()) selectItems.Add(row);
        if (HasRoom()) initList();
        else close();
    }

    public void equipRuneBtnOnClick() => close();
    public void closeBtnOnClick() => close();

    public override void onClosed()
    {
        if (!isEquipMode) deadMsg = selectItems.ConvertAll(row => PieceAt(row).WithCount(1));
    }

    private bool HasRoom() => selectItems.Count < m_needCount;

    private void RenderPiece(int row, UiObject item)
    {
        if (item is not equipLine line) return;
        if (isEquipMode) line.init(PieceAt(row), m_roleinfo);
        else
        {
            line.initSelect(PieceAt(row));
            line.HasRoom = HasRoom;
            line.IsChosen = selectItems.Contains(row);
        }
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
        foreach (var piece in m_equipData)
        {
            row -= piece.count;
            if (row < 0) return piece;
        }
        return m_equipData[^1];
    }

    private List<RuneInfo> Runes() =>
    [
        .. (NetworkMgr.inst.m_httpRuneInfo ?? [])
            .Where(rune => m_roleinfo == null || string.IsNullOrEmpty(rune.heroId))
            .Select(static rune => new RuneInfo(rune))
            .OrderByDescending(rune => m_roleinfo == null ? 0 : GearChoice.PowerWith(m_roleinfo.m_httpInfo!, rune.m_httpInfo, curPos - EquipSlots))
            .ThenByDescending(static rune => rune.m_httpInfo.runeId)
            .ThenByDescending(static rune => rune.calCE()),
    ];

    private static List<HttpEquipInfo> CopiesOf(HttpEquipInfo target) =>
        [.. GearFood.FreePieces(target).Where(piece => piece.IsCopyOf(target) && piece.count > 0)];
}
