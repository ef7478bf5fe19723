using Toybox.Client;

namespace Main;

/// <summary>The twelve points of a camp's tree. The layout gives their places; the lines follow the table's preceding points.</summary>
public partial class awakeTree
{
    public treePoint PointAt(int index) => GetElement<treePoint>($"point{index + 1}");

    /// <param name="rows">The points of the hero's camp, in their order.</param>
    public void Show(HttpRoleInfo hero, RoleCamp camp, List<AwakePropCfg> rows)
    {
        m_campState.selectedIndex = (int)camp;
        for (int i = 0; i < rows.Count; i++)
        {
            var (row, point) = (rows[i], PointAt(i));
            int level = hero.getPointLv(row.pointID);
            point.visible = level > 0 || row.frontID == 0 || hero.getPointLv(row.frontID) > 0;
            point.Show(row, level);
            if (i > 0) Join(GetElement<treeLine>($"line{i}"), row.frontID > 0 ? PointAt(row.frontID - 1) : point, point, level);
        }
        if (!PointAt(m_c1.selectedIndex).visible) m_c1.selectedIndex = 0;
    }

    private static void Join(treeLine line, treePoint front, treePoint point, int level)
    {
        var way = point.Position - front.Position;
        line.Position = front.Position;
        line.width = way.Length();
        line.Rotation = float.RadiansToDegrees(MathF.Atan2(way.Y, way.X));
        line.m_c1.SelectedPage = !point.visible ? "hidden" : level > 0 ? "lit" : "open";
    }
}

public partial class treePoint
{
    public void Show(AwakePropCfg row, int level)
    {
        bool isSkill = row.isSkill > 0;
        m_size.SelectedPage = isSkill ? "skill" : "stat";
        m_color.SelectedPage = level > 0 ? "lit" : "dark";
        m_picture.Url = UsefulStuff.toKitUrl(isSkill ? "crystalball" : UsefulStuff.toPropCfg(UsefulStuff.toCfgInt(row.propID, 0, ':')).icon);
        m_level.text = $"{level}/{row.MaxLevel}";
    }
}
