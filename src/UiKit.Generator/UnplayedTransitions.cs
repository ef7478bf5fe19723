using System.Collections.Concurrent;
using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Toybox.UiKit.Generator
{
    /// <summary>Reports transitions that neither play automatically nor are used in code, so that nothing would ever move.</summary>
    [DiagnosticAnalyzer(LanguageNames.CSharp)]
    public sealed class UnplayedTransitions : DiagnosticAnalyzer
    {
        private static readonly DiagnosticDescriptor Unplayed = new DiagnosticDescriptor("UI002", "Nothing plays a transition",
            "Nothing plays {0}.{1}: give the transition auto=\"true\", call {1}.Play(), or remove it",
            "Layout", DiagnosticSeverity.Warning, true, customTags: WellKnownDiagnosticTags.CompilationEnd);

        public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Unplayed);

        public override void Initialize(AnalysisContext context)
        {
            context.EnableConcurrentExecution();
            context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.Analyze | GeneratedCodeAnalysisFlags.ReportDiagnostics);
            context.RegisterCompilationStartAction(Start);
        }

        private static void Start(CompilationStartAnalysisContext context)
        {
            var waiting = new ConcurrentBag<IFieldSymbol>();
            var used = new ConcurrentDictionary<ISymbol, bool>(SymbolEqualityComparer.Default);
            context.RegisterSymbolAction(found =>
            {
                if (found.Symbol.GetAttributes().Any(attribute => attribute.AttributeClass?.Name == "PlayedByCodeAttribute"))
                    waiting.Add((IFieldSymbol)found.Symbol);
            }, SymbolKind.Field);
            context.RegisterOperationAction(found =>
            {
                var reference = (IFieldReferenceOperation)found.Operation;
                if (reference.Field.Type.Name == "Transition" && MayPlay(reference)) used[reference.Field] = true;
            }, OperationKind.FieldReference);
            context.RegisterCompilationEndAction(end =>
            {
                foreach (var field in waiting.Where(field => !used.ContainsKey(field)))
                    end.ReportDiagnostic(Diagnostic.Create(Unplayed, Location.None, field.ContainingType.Name, field.Name));
            });
        }

        private static bool MayPlay(IFieldReferenceOperation reference) => reference.Parent switch
        {
            ISimpleAssignmentOperation assignment => assignment.Target != reference,
            IInvocationOperation call => call.TargetMethod.Name == "Play",
            IPropertyReferenceOperation => false,
            _ => true,
        };
    }
}
