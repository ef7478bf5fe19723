using Toybox.Client;

namespace Main;

/// <summary>
/// The developer's command box ("gm": game master), into which commands such as "additem 2 500" are typed. The server decides whether a command is
/// allowed.
/// </summary>
public partial class gmTool
{
    public override void onStart()
    {
        m_duangBtn.onClick.Add(duangBtnOnClick);
        m_gmKeyText.Submitted.Add(duangBtnOnClick);
    }

    /// <summary>Runs the command. Without a command, it opens the formation checker.</summary>
    public void duangBtnOnClick()
    {
        string command = m_gmKeyText.text;
        Log.Info(command);
        if (string.IsNullOrEmpty(command)) UIMgr.Ins.OpenView<formTool>();
        else RunAndShowResult(command).Forget();
    }

    private static async Task RunAndShowResult(string command)
    {
        try
        {
            if (await Run(command) is { } result) UIMgr.Ins.showToast(result);
        }
        catch (Exception e) when (e is FormatException or OverflowException or ServerError)
        {
            Log.Warning($"The command has failed: {e.Message}");
            UIMgr.Ins.showToast(e is ServerError ? e.Message : "参数必须是整数");
        }
    }

    /// <summary>
    /// Runs the first of these commands whose name occurs anywhere in the text. Returns a message about what the player got; null if there is none.
    /// </summary>
    private static async Task<string?> Run(string command)
    {
        var net = NetworkMgr.inst;
        string[] words = command.Split(' ');
        if (Has("additem")) return await net.addItem(Number(1), Number(2));
        if (Has("addhero")) return await net.addRole(Number(1));
        if (Has("addequip")) return await net.addEquip(Number(1), Number(2));
        if (Has("addreward")) return await net.addRewardPool(Number(1));
        // Makes any call to the server: rpcTest~name~JSON.
        if (Has("rpcTest") && command.Split('~') is [_, var call, var json, ..]) await net.rpcData(call, json);
        return null;

        bool Has(string name) => command.Contains(name, StringComparison.Ordinal);
        // A number that wasn't typed is 1.
        int Number(int wordIndex) => wordIndex < words.Length ? PubUtils.ToInt(words[wordIndex]) : 1;
    }
}
