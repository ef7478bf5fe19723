namespace Toybox.Config;

/// <summary>A row of a table. Members are filled by exact name; a member without a cell keeps its default.</summary>
public abstract class ConfigData
{
    public int id;
}

/// <summary>A row of a table whose rows are also looked up by group.</summary>
public abstract class ConfigGroupData : ConfigData
{
    public int groupId;
}
