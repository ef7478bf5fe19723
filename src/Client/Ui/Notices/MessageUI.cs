using Toybox.Client;
using Toybox.UiKit.Drawing;

namespace Main;

/// <summary>The content of a floating message.</summary>
public sealed class MessageInfo
{
    /// <summary>The URL of a picture; null for a plain message.</summary>
    public string? icon;
    public string describe = "";
    public string header = "恭喜获得";
}

/// <summary>
/// Messages that float above all screens and disappear automatically:
/// <c>MessageUI.Ins.AddMessage("…")</c>. The newest one appears in the middle and moves the others up.
/// </summary>
public partial class MessageUI
{
    private const int AboveScreens = 90_000;

    /// <summary>Where a new message appears. Calculated each time, because the window may have been resized.</summary>
    public float MessageStartY => height * .5f + 6;

    public readonly List<MessageNode> IdleNodeList = [];
    /// <summary>The visible messages, newest first.</summary>
    public readonly List<MessageNode> usingList = [];

    public static MessageUI Ins => GameContext.Current.Find<MessageUI>() is { IsDisposed: false } layer ? layer : Create();

    private static MessageUI Create()
    {
        var layer = GameContext.Current.Set(CreateInstance());
        layer.CoverCanvas();
        layer.DrawOrder = AboveScreens;
        layer.touchable = false;
        UiRoot.Ins.AddChild(layer);
        return layer;
    }

    public void AddMessage(string msg) => AddMessage(new MessageInfo { describe = msg, header = "" });

    public void AddMessage(HttpResultItem reward)
    {
        var look = ItemLook.Of(reward);
        var kind = (rewardItem.RewardType)reward.itemType;
        // Boxes and runes only get a picture in the overload for rewardItem.
        bool hasIcon = kind is rewardItem.RewardType.道具1 or rewardItem.RewardType.英雄2 or rewardItem.RewardType.装备3;
        AddMessage(new MessageInfo
        {
            icon = hasIcon ? look.Icon : null,
            describe = $"{RichText.Plain(reward.itemName ?? look.Name)} +{reward.count}"
        });
    }

    /// <summary>Adds messages one after another, so that they rise as a column.</summary>
    public async Task AddMessages(IEnumerable<HttpResultItem> rewards)
    {
        const double gapMs = 50;
        foreach (var reward in rewards)
        {
            AddMessage(reward);
            await GameTask.Delay(gapMs);
        }
    }

    public void AddMessage(rewardItem reward)
    {
        var look = ItemLook.Of(reward);
        // A reward of an unknown kind has no name; the message then only says that something was won.
        AddMessage(look.Name.Length == 0
            ? new MessageInfo()
            : new MessageInfo { icon = look.Icon, describe = $"{RichText.Plain(look.Name)} +{reward.count}" });
    }

    public void AddMessage(MessageInfo info)
    {
        var node = IdleNodeList.Count > 0 ? IdleNodeList[0] : MessageNode.CreateInstance();
        IdleNodeList.Remove(node);
        AddChild(node);
        node.Init(info);
        usingList.Insert(0, node);
        for (int i = 0; i < usingList.Count; i++) usingList[i].ResetY(i);
    }

    /// <summary>Removes a message from the screen, and keeps its node for a later message.</summary>
    public void Recover(MessageNode node)
    {
        if (!usingList.Remove(node)) return;
        RemoveChild(node);
        IdleNodeList.Add(node);
    }
}
