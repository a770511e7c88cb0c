namespace Talveria.Client.World;

/// <summary>Finds a model's bones for weapons, wings and effects. Their names differ between models.</summary>
public sealed class BoneStorage : Component
{
    // Names of the hand bones in different creature models; some swap left and right. The first pair found is used.
    static readonly (string Left, string Right)[] s_hands =
    [
        ("hand_bofdgne01", "knife_gdf"), ("right_bone01", "left_bone"), ("bone_right", "Bone_left"), ("hand_bone01", "knife_bone"), ("shield", "knife"),
        ("attack01", "attack02"), ("sword01", "sword02"), ("Lift Hand", "Right Hand"), ("Bone02", "Bone01"), ("Bone03", "Bone04"), ("Bone22", "Bone05"),
    ];

    static readonly string[] s_armL = ["Bip01 L Hand", "Bip01 L UpperArm", "Bip01 L Forearm"];
    static readonly string[] s_armR = ["Bip01 R Hand", "Bip01 R UpperArm", "Bip01 R Forearm"];

    (Node? Left, Node? Right)? _hands;

    /// <summary>The name of the bone for sheathed weapons.</summary>
    public string WeaponRest { get; set; } = "";

    /// <summary>The names of the bones for special effects.</summary>
    public List<string> Special { get; set; } = [];

    /// <summary>The names of the bones for the glows of upgraded gear.</summary>
    public List<string> LevelPoints { get; set; } = [];

    public Node? BoneHandLeft => Hands.Left;
    public Node? BoneHandRight => Hands.Right;
    public Node? BoneWings => Find("Bip01 Spine1");

    /// <summary>The shoulder, for small pets.</summary>
    public Node? BoneHelper => Find("Bip01 L UpperArm");

    /// <summary>The game also uses the shoulder bone for chest effects.</summary>
    public Node? BoneChest => Find("Bip01 L UpperArm");
    public Node? BoneRest => Find(WeaponRest);

    /// <summary>Hand, upper arm and forearm, without those that the model lacks.</summary>
    public List<Node> ArmL => FindAll(s_armL);
    public List<Node> ArmR => FindAll(s_armR);

    public Node? GetSpecialBone(int id) => Find(Special, id);
    public Node? GetLevelBone(int id) => Find(LevelPoints, id);

    /// <summary>A node that moves with the bone of this name.</summary>
    public Node? Find(string name) => name == "" ? null : Node.Get<Model>()?.Bone(name);

    Node? Find(List<string> names, int id) => (uint)id < (uint)names.Count ? Find(names[id]) : null;
    List<Node> FindAll(string[] names) => [.. names.Select(Find).OfType<Node>()];

    (Node? Left, Node? Right) Hands => _hands ??= s_hands.Select(names => (Left: Find(names.Left), Right: Find(names.Right)))
        .FirstOrDefault(static hands => hands.Left is not null || hands.Right is not null);
}
