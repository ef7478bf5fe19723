namespace Toybox.Engine;

/// <summary>A component whose own material takes values by name. Names that its shader doesn't know are ignored.</summary>
public interface IShaderValues
{
    void SetFloat(string name, float value);
}
