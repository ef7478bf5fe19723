using System.Collections.Concurrent;
using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Toybox.UiKit.Generator
{
    /// <summary>Warns about transitions of layouts that neither play automatically nor are played by code.</summary>
    [DiagnosticAnalyzer(LanguageNames.CSharp)]
    public sealed class UnplayedTransitions : DiagnosticAnalyzer
    {
        private static readonly DiagnosticDescriptor Unplayed = new DiagnosticDescriptor("UI002", "Nothing plays a transition",
            "Nothing plays {0}.{1}: give the transition auto=\"true\", call {1}.Play(), or remove it",
            "Layout", DiagnosticSeverity.Warning, isEnabledByDefault: true, customTags: WellKnownDiagnosticTags.CompilationEnd);

        public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Unplayed);

        public override void Initialize(AnalysisContext context)
        {
            context.EnableConcurrentExecution();
            context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.Analyze | GeneratedCodeAnalysisFlags.ReportDiagnostics);
            context.RegisterCompilationStartAction(Start);
        }

        private static void Start(CompilationStartAnalysisContext context)
        {
            // The generated classes mark the transitions that the layout itself doesn't play.
            var mustBePlayed = new ConcurrentBag<IFieldSymbol>();
            // A set; the values have no meaning.
            var played = new ConcurrentDictionary<ISymbol, bool>(SymbolEqualityComparer.Default);
            context.RegisterSymbolAction(found =>
            {
                if (found.Symbol.GetAttributes().Any(attribute => attribute.AttributeClass?.Name == "PlayedByCodeAttribute"))
                    mustBePlayed.Add((IFieldSymbol)found.Symbol);
            }, SymbolKind.Field);
            context.RegisterOperationAction(found =>
            {
                var reference = (IFieldReferenceOperation)found.Operation;
                if (reference.Field.Type.Name == "Transition" && MayPlay(reference)) played[reference.Field] = true;
            }, OperationKind.FieldReference);
            context.RegisterCompilationEndAction(end =>
            {
                foreach (var field in mustBePlayed.Where(field => !played.ContainsKey(field)))
                    end.ReportDiagnostic(Diagnostic.Create(Unplayed, Location.None, field.ContainingType.Name, field.Name));
            });
        }

        /// <summary>Whether the code that uses the transition's field may play it.</summary>
        private static bool MayPlay(IFieldReferenceOperation reference) => reference.Parent switch
        {
            // "m_show = ..." only binds the member, but "other = m_show" passes it to code that may play it.
            ISimpleAssignmentOperation assignment => assignment.Target != reference,
            IInvocationOperation call => call.TargetMethod.Name == "Play",
            // Reading "m_show.IsPlaying" doesn't play it.
            IPropertyReferenceOperation => false,
            _ => true,
        };
    }
}
