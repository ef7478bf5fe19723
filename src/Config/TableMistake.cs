namespace Toybox.Config;

/// <summary>A cell that the game can't use: its position, its value, and the reason.</summary>
public sealed record TableMistake(string Table, string Row, string Column, string Value, string Reason)
{
    public override string ToString() => $"{Table}, row {Row}, {Column}: \"{Value}\" {Reason}";
}
