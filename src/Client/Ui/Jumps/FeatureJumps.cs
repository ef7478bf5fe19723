using System.Reflection;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Client;

/// <summary>Collects how each feature is opened, from the classes and methods with a <see cref="FeatureAttribute"/>.</summary>
internal static class FeatureJumps
{
    // The classes can't change while the program runs.
    private static readonly Lazy<Dictionary<int, Action<E_SYSTEM_TYPE>>> Openers = new(Collect);

    /// <summary>The action that opens a feature. Null if nothing is marked with this feature.</summary>
    public static Action<E_SYSTEM_TYPE>? Find(int system) => Openers.Value.GetValueOrDefault(system);

    /// <summary>The id of the feature that must be unlocked before the jump; 0 where the screen checks that itself.</summary>
    public static int GateOf(int system) => (int)((E_SYSTEM_TYPE)system switch
    {
        (>= Story and <= Customs) or (>= E_SYSTEM_TYPE.Shop and <= Shop8) or (>= E_SYSTEM_TYPE.Hero and <= HeroLimit) or Club => None,
        >= Summon and <= CampSummon => Summon,
        >= HeroDelete and <= HeroRevive => HeroDelete,
        >= Stuff and <= Stuff4 => Stuff,
        var feature => feature,
    });

    private static Dictionary<int, Action<E_SYSTEM_TYPE>> Collect()
    {
        Dictionary<int, Action<E_SYSTEM_TYPE>> openers = [];
        void Add(FeatureAttribute mark, Action<E_SYSTEM_TYPE> open)
        {
            foreach (var feature in mark.Features)
            {
                if (!openers.TryAdd((int)feature, open))
                    throw new InvalidOperationException($"Two classes or methods are marked with the feature {feature}.");
            }
        }
        foreach (var type in AppDomain.CurrentDomain.GetAssemblies().Where(IsClient).SelectMany(static assembly => assembly.GetTypes()))
        {
            if (type.GetCustomAttribute<FeatureAttribute>(inherit: false) is { } onClass)
                Add(onClass, _ => OpenWithoutData(type, onClass.IsDialog));
            foreach (var method in type.GetMethods(BindingFlags.Public | BindingFlags.Static | BindingFlags.DeclaredOnly))
                if (method.GetCustomAttribute<FeatureAttribute>(inherit: false) is { } onMethod)
                    Add(onMethod, method.CreateDelegate<Action<E_SYSTEM_TYPE>>());
        }
        return openers;
    }

    /// <summary>Calls <see cref="Open"/> with a class that is known only while the program runs.</summary>
    private static void OpenWithoutData(Type view, bool isDialog)
    {
        var open = typeof(FeatureJumps).GetMethod(nameof(Open), BindingFlags.NonPublic | BindingFlags.Static)!.MakeGenericMethod(view);
        open.Invoke(obj: null, BindingFlags.DoNotWrapExceptions, binder: null, [isDialog], culture: null);
    }

    private static T Open<T>(bool isDialog) where T : UiComponent => isDialog ? UIMgr.Ins.openDialog<T>() : UIMgr.Ins.OpenView<T>();

    /// <summary>Also true for the client's tests, which mark classes of their own.</summary>
    private static bool IsClient(Assembly assembly) => assembly.GetName().Name?.StartsWith("Toybox.Client", StringComparison.Ordinal) == true;
}
