using Xunit.Abstractions;
using Xunit.Sdk;

[assembly: TestCaseOrderer("Talveria.Tests.Lanes", "Talveria.Tests")]

namespace Talveria.Tests;

/// <summary>
/// The game's state is static, so tests run side by side only in several processes. Each is told its lane, as "2/6" in TEST_LANE, and
/// runs its share of the cases.
/// </summary>
public sealed class Lanes(IMessageSink sink) : ITestCaseOrderer
{
    static readonly int[] s_lane = [.. (Environment.GetEnvironmentVariable("TEST_LANE") ?? "1/1").Split('/').Select(int.Parse)];

    /// <summary>
    /// Picks the lane's share of one class. The letters of the class's name shift the count, or all classes of one case would fall to the
    /// first lane.
    /// </summary>
    public IEnumerable<T> OrderTestCases<T>(IEnumerable<T> cases) where T : ITestCase =>
        new DefaultTestCaseOrderer(sink).OrderTestCases(cases).Where(static (test, place) =>
            (place + test.TestMethod.TestClass.Class.Name.Sum(static letter => letter)) % s_lane[1] == s_lane[0] - 1);
}
