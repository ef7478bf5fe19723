namespace Toybox.UiKit;

public enum GroupFlow { None, Row, Column }

/// <summary>
/// Elements that are moved, faded and hidden together. They remain children of the component that contains the group. A row or column also
/// arranges its members one after another and skips hidden ones.
/// </summary>
public sealed class UiGroup : UiObject
{
    private bool needsLayout = true;
    /// <summary>True while the group itself arranges or moves its members, so that their changes don't make it arrange them again.</summary>
    private bool isArranging;
    private GroupFlow _flow;
    private float _gap, alignX, alignY = .5f;
    // True once the width or height was set from outside. Until then, the group is as large as its members.
    private bool hasFixedWidth, hasFixedHeight;

    internal List<UiObject> Members { get; } = [];

    public GroupFlow Flow { get => _flow; set { _flow = value; MemberChanged(); } }
    public float Gap { get => _gap; set { _gap = value; MemberChanged(); } }
    /// <summary>The alignment of the members when there is more space than they need: 0 = left, .5 = middle, 1 = right.</summary>
    public float Align { get => alignX; set { alignX = value; MemberChanged(); } }
    public float VerticalAlign { get => alignY; set { alignY = value; MemberChanged(); } }

    /// <summary>Called when a member was moved, resized, shown or hidden.</summary>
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
        hasFixedWidth |= dw != 0;
        hasFixedHeight |= dh != 0;
        // The members of a resized group follow their anchors, like the children of a resized component.
        if (_flow == GroupFlow.None)
            for (int i = 0; i < Members.Count; i++) Members[i].FollowParent(dw, dh);
        MemberChanged();
    }

    protected override void EnsureSize() => Arrange();

    /// <summary>Calculates the group's size and, in a row or column, the members' positions, if anything has changed.</summary>
    public void Arrange()
    {
        // An outer group moves this one, so it is arranged first.
        Group?.Arrange();
        if (!needsLayout || isArranging) return;
        isArranging = true;
        needsLayout = false;
        if (_flow == GroupFlow.None) FitToMembers();
        else ArrangeInLine();
        isArranging = false;
    }

    private void FitToMembers()
    {
        var box = RawBox;
        float right = 0, bottom = 0;
        foreach (var member in Members)
        {
            right = Math.Max(right, member.x + member.width - box.Left);
            bottom = Math.Max(bottom, member.y + member.height - box.Top);
        }
        SetCalculatedSize(hasFixedWidth ? box.Width : right, hasFixedHeight ? box.Height : bottom);
    }

    private void ArrangeInLine()
    {
        bool isRow = _flow == GroupFlow.Row;
        var shown = Members.FindAll(static member => member.IsShownInGroup);
        // The size of all members together, and the largest size in the other direction.
        float length = 0, breadth = 0;
        foreach (var member in shown)
        {
            length += (isRow ? member.width : member.height) + (length > 0 ? _gap : 0);
            breadth = Math.Max(breadth, isRow ? member.height : member.width);
        }
        var (neededWidth, neededHeight) = isRow ? (length, breadth) : (breadth, length);
        SetCalculatedSize(hasFixedWidth ? RawBox.Width : neededWidth, hasFixedHeight ? RawBox.Height : neededHeight);
        var box = RawBox;
        float next = isRow ? box.Left + (box.Width - length) * alignX : box.Top + (box.Height - length) * alignY;
        foreach (var member in shown)
        {
            if (isRow) member.PlaceInGroup(next, box.Top + (box.Height - member.height) * alignY);
            else member.PlaceInGroup(box.Left + (box.Width - member.width) * alignX, next);
            next += (isRow ? member.width : member.height) + _gap;
        }
    }
}
