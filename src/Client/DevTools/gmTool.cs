using Toybox.Client;

namespace Main;

/// <summary>The developer's command box. The server decides whether a command is allowed.</summary>
public partial class gmTool
{
    public override void onStart()
    {
        m_duangBtn.onClick.Add(duangBtnOnClick);
        m_gmKeyText.Submitted.Add(duangBtnOnClick);
    }

    public void duangBtnOnClick()
    {
        string command = m_gmKeyText.text;
        Log.Info(command);
        if (string.IsNullOrEmpty(command)) UIMgr.Ins.OpenView<formTool>();
        else RunAndTell(command).Forget();
    }

    private static async Task RunAndTell(string command)
    {
        try
        {
            if (await Run(command) is { } outcome) UIMgr.Ins.showToast(outcome);
        }
        catch (Exception e) when (e is FormatException or OverflowException or ServerError)
        {
            Log.Warning($"The command has failed: {e.Message}");
            UIMgr.Ins.showToast(e is ServerError ? e.Message : "参数必须是整数");
        }
    }

    /// <summary>The first keyword found anywhere in the text decides. Returns the result text of a grant.</summary>
    private static async Task<string?> Run(string command)
    {
        var net = NetworkMgr.inst;
        string[] words = command.Split(' ');
        if (Has("additem")) return await net.addItem(Number(1), Number(2));
        if (Has("addhero")) return await net.addRole(Number(1));
        if (Has("addequip")) return await net.addEquip(Number(1), Number(2));
        if (Has("addreward")) return await net.addRewardPool(Number(1));
        if (Has("rpcTest") && command.Split('~') is [_, var call, var payload, ..]) await net.rpcData(call, payload);
        return null;

        bool Has(string keyword) => command.Contains(keyword, StringComparison.Ordinal);
        int Number(int place) => place < words.Length ? PubUtils.ToInt(words[place]) : 1;
    }
}
