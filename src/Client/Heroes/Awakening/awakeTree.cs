using Toybox.Client;

namespace Main;

/// <summary>
/// The awakening tree of a camp, with twelve points. The layout says where the points are. The lines between them follow the table, which
/// names for each point the one before it. The controller <c>m_c1</c> holds the selected point.
/// </summary>
public partial class awakeTree
{
    /// <param name="index">Counted from 0.</param>
    public treePoint PointAt(int index) => GetElement<treePoint>($"point{index + 1}");

    /// <param name="rows">The points of the hero's camp, in their order.</param>
    public void Show(HttpRoleInfo hero, RoleCamp camp, List<AwakePropCfg> rows)
    {
        m_campState.selectedIndex = (int)camp;
        for (int i = 0; i < rows.Count; i++)
        {
            var row = rows[i];
            var point = PointAt(i);
            int level = hero.getPointLv(row.pointID);
            bool isReachable = row.frontID == 0 || hero.getPointLv(row.frontID) > 0;
            point.visible = level > 0 || isReachable;
            point.Show(row, level);
            // No line leads to the first point.
            if (i == 0) continue;
            // Without a point before it, the line has no length.
            var start = row.frontID > 0 ? PointAt(row.frontID - 1) : point;
            DrawLine(GetElement<treeLine>($"line{i}"), start, point, level);
        }
        if (!PointAt(m_c1.selectedIndex).visible) m_c1.selectedIndex = 0;
    }

    /// <summary>Draws the line that leads to a point. The line is bright once the point has a level.</summary>
    private static void DrawLine(treeLine line, treePoint start, treePoint point, int level)
    {
        var offset = point.Position - start.Position;
        line.Position = start.Position;
        line.width = offset.Length();
        line.Rotation = float.RadiansToDegrees(MathF.Atan2(offset.Y, offset.X));
        line.m_c1.SelectedPage = !point.visible ? "hidden" : level > 0 ? "lit" : "open";
    }
}

/// <summary>A point of the awakening tree, with the picture of what it improves.</summary>
public partial class treePoint
{
    public void Show(AwakePropCfg row, int level)
    {
        bool isSkill = row.isSkill > 0;
        m_size.SelectedPage = isSkill ? "skill" : "stat";
        m_color.SelectedPage = level > 0 ? "lit" : "dark";
        int firstStat = UsefulStuff.toCfgInt(row.propID, 0, ':');
        m_picture.Url = UsefulStuff.toKitUrl(isSkill ? "crystalball" : UsefulStuff.toPropCfg(firstStat).icon);
        m_level.text = $"{level}/{row.MaxLevel}";
    }
}
