namespace Toybox.Config;

/// <summary>A cell that the game can't use: where it stands, what it holds, and why it is refused.</summary>
public sealed record TableMistake(string Table, string Row, string Column, string Value, string Reason)
{
    public override string ToString() => $"{Table}, row {Row}, {Column}: \"{Value}\" {Reason}";
}
