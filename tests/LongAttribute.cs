using Xunit.Abstractions;
using Xunit.Sdk;

namespace Talveria.Tests;

/// <summary>Marks a test that is too slow to run after every change: "./test" skips it, "./test --long" runs only these.</summary>
[AttributeUsage(AttributeTargets.Method | AttributeTargets.Class)]
[TraitDiscoverer("Talveria.Tests.LongDiscoverer", "Talveria.Tests")]
public sealed class LongAttribute : Attribute, ITraitAttribute;

public sealed class LongDiscoverer : ITraitDiscoverer
{
    public IEnumerable<KeyValuePair<string, string>> GetTraits(IAttributeInfo traitAttribute) => [new("Category", "Long")];
}
