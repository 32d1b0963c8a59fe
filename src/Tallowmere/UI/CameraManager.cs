/*
 * Adds nothing to BaseManager; the main camera is held by Tallowmere.UI.Elements.CameraManager.
 */
using Tallowmere.App;

namespace Tallowmere.UI;

public class CameraManager : BaseManager;
