using Toybox.Client;

namespace Main;

/// <summary>Shows the contents of a chest until the next tap anywhere.</summary>
public partial class TaskRewardNode
{
    private const int AboveScreens = 1000, Margin = 8, CellWidth = 100;
    // Chests with this index or a higher one are in the right half of their row, where the popup must reach to the left.
    private const int FirstOnRight = 3;

    /// <summary>Opens the popup at a point of the tapped chest.</summary>
    public static TaskRewardNode ShowAt(UiObject chest, Vector2 point, Action<TaskRewardNode> fill)
    {
        var node = CreateInstance();
        fill(node);
        UiRoot.Ins.AddChild(node);
        node.Position = chest.ToCanvas(point);
        node.x = Math.Min(node.x, UiRoot.Ins.width - Margin - node.m_ground.x - node.m_ground.width);
        return node;
    }

    /// <param name="index">The chest's place in its row, from the left.</param>
    public void Init(int index, List<HttpResultItem> rewards) => Init(index, rewards.ConvertAll(ItemLook.Of));
    public void Init(int index, List<rewardItem> rewards) => Init(index, rewards.ConvertAll(ItemLook.Of));

    private void Init(int index, List<ItemLook> rewards)
    {
        TaskItemCell[] cells = [m_item0, m_item1, m_item2, m_item3];
        for (int i = 0; i < cells.Length; i++)
        {
            cells[i].visible = i < rewards.Count;
            if (i < rewards.Count) cells[i].m_item.init(rewards[i]);
        }
        int shown = Math.Min(rewards.Count, cells.Length);
        // The rewards begin a little to the left of the chest's lock, or end to its right: the more there are, the further.
        m_itemBox.x = index < FirstOnRight ? -38 : 48 - 85 * shown;
        const int MarginLeft = 14, MarginRight = 9;
        m_ground.SetPosition(m_itemBox.x - MarginLeft, 0);
        m_ground.width = MarginLeft + shown * CellWidth + MarginRight;
        DrawOrder = AboveScreens;
        m_start.Play(() => UiRoot.Ins.TouchStarted.Add(Leave));
    }

    private void Leave()
    {
        UiRoot.Ins.TouchStarted.Remove(Leave);
        m_end.Play(Dispose);
    }
}
