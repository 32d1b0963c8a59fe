using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.Levels.Story;

/// <summary>The side of the screen on which a character stands.</summary>
public enum NarrativeCharacterPosition { LEFT, RIGHT }

/// <summary>The kind of question that the player is asked during a story.</summary>
public enum FeedbackType { NONE, STAR_RATING, BINARY_RATING }

/// <summary>All characters of the stories.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class NarrativeCharacterData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    [JsonProperty("characters")] public List<Character>? Characters { get; set; }
}

public class Character
{
    [JsonProperty("characterId")] public string? CharacterId { get; set; }

    /// <summary>The path of the template that shows them.</summary>
    [JsonProperty("characterPrefab")] public string? PrefabPath { get; set; }

    [JsonProperty("position")] public NarrativeCharacterPosition NarrativeCharacterPosition { get; set; }

    /// <summary>The path of the picture of their speech box.</summary>
    [JsonProperty("textPrefab")] public string? TextSpritePath { get; set; }

    /// <summary>The pitch of the sound that is played with each of their lines; 1 is as recorded.</summary>
    [JsonProperty("voicePitch")] public float VoicePitch { get; set; } = 1;
}

/// <summary>A story: its lines in order, and its questions.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class NarrativeConfigData : IModel
{
    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>The story's background, by its name in <see cref="StoryPlaces"/>; null for the candle witch's room.</summary>
    [JsonProperty("place")] public string? Place { get; set; }

    [JsonProperty("elements")] public List<NarrativeElementParameters>? NarrativeElementParameters { get; set; }

    [JsonProperty("feedback")] public List<Feedback>? Feedbacks { get; set; }
}

/// <summary>A line of a story.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class NarrativeElementParameters
{
    [JsonProperty("locKey")] public string? LocKey { get; set; }

    [JsonProperty("characterId")] public string? CharacterId { get; set; }

    /// <summary>The frame of the line. Lines with the same number are shown together.</summary>
    [JsonProperty("frame")] public int Frame { get; set; }

    /// <summary>Whether the background of the story is hidden while the line is shown, so that the screen behind it is visible.</summary>
    [JsonProperty("disableScrim")] public bool DisableScrim { get; set; }
}

/// <summary>A question and where it is asked.</summary>
[JsonObject(MemberSerialization.OptIn)]
public struct Feedback
{
    [JsonProperty("type")] public FeedbackType FeedbackType { get; set; }

    /// <summary>Identifies the question in analytics.</summary>
    [JsonProperty("key")] public string? FeedbackKey { get; set; }

    [JsonProperty("frame")] public int Frame { get; set; }
}
