namespace Toybox.UiKit;

public enum GroupFlow { None, Row, Column }

/// <summary>
/// Elements that are moved, faded and hidden together. They remain children of the component that contains the group. A row or column also
/// arranges its members one after another and skips hidden ones.
/// </summary>
public sealed class UiGroup : UiObject
{
    private bool needsLayout = true, isArranging;
    private GroupFlow _flow;
    private float _gap, alignX, alignY = .5f;
    private bool fixedWidth, fixedHeight;

    internal List<UiObject> Members { get; } = [];

    public GroupFlow Flow { get => _flow; set { _flow = value; MemberChanged(); } }
    public float Gap { get => _gap; set { _gap = value; MemberChanged(); } }
    /// <summary>The alignment of the members when there is more space than they need: 0 = left, .5 = middle, 1 = right.</summary>
    public float Align { get => alignX; set { alignX = value; MemberChanged(); } }
    public float VerticalAlign { get => alignY; set { alignY = value; MemberChanged(); } }

    internal void MemberChanged()
    {
        needsLayout = true;
        if (!isArranging) Group?.MemberChanged();
    }

    internal void MoveMembers(float dx, float dy)
    {
        if (isArranging) return;
        isArranging = true;
        foreach (var member in Members) member.Shift(dx, dy);
        isArranging = false;
    }

    protected override void SizeChanged(float dw, float dh)
    {
        fixedWidth |= dw != 0;
        fixedHeight |= dh != 0;
        // When the group is resized, its members follow their anchors, as the group does in the component.
        if (_flow == GroupFlow.None)
            for (int i = 0; i < Members.Count; i++) Members[i].FollowParent(dw, dh);
        MemberChanged();
    }

    protected override void EnsureSize() => Arrange();

    /// <summary>Puts the members in their places, if anything has changed.</summary>
    public void Arrange()
    {
        // An outer group moves this one, so it is arranged first.
        Group?.Arrange();
        if (!needsLayout || isArranging) return;
        isArranging = true;
        needsLayout = false;
        if (_flow == GroupFlow.None) Measure();
        else Line();
        isArranging = false;
    }

    private void Measure()
    {
        var box = RawBox;
        float right = 0, bottom = 0;
        foreach (var member in Members)
        {
            right = Math.Max(right, member.x + member.width - box.Left);
            bottom = Math.Max(bottom, member.y + member.height - box.Top);
        }
        SetMeasured(fixedWidth ? box.Width : right, fixedHeight ? box.Height : bottom);
    }

    private void Line()
    {
        bool isRow = _flow == GroupFlow.Row;
        float along = 0, across = 0;
        var shown = Members.FindAll(static member => member.IsShownInGroup);
        foreach (var member in shown)
        {
            along += (isRow ? member.width : member.height) + (along > 0 ? _gap : 0);
            across = Math.Max(across, isRow ? member.height : member.width);
        }
        var old = RawBox;
        SetMeasured(fixedWidth ? old.Width : isRow ? along : across, fixedHeight ? old.Height : isRow ? across : along);
        var box = RawBox;
        float at = isRow ? box.Left + (box.Width - along) * alignX : box.Top + (fixedHeight ? (box.Height - along) * alignY : 0);
        foreach (var member in shown)
        {
            if (isRow) member.PlaceInGroup(at, box.Top + (box.Height - member.height) * alignY);
            else member.PlaceInGroup(box.Left + (box.Width - member.width) * alignX, at);
            at += (isRow ? member.width : member.height) + _gap;
        }
    }
}
