namespace Morvane.Game;

public sealed class ObjetivesPool(Func<SceneObject, ObjectiveCellview> template) : GenericPool<ObjectiveCellview>(template);

public sealed class FlyingItemPool(Func<SceneObject, FlyingItemController> template) : GenericPool<FlyingItemController>(template);

public sealed class ParticleSystemPool(Func<SceneObject, Particles> template) : GenericPool<Particles>(template);

public sealed class QuestionMarkRevealVFXPool(Func<SceneObject, QuestionMarkRevealEffect> template) : GenericPool<QuestionMarkRevealEffect>(template);

public sealed class RectTransformPool(Func<SceneObject, UIRect> template) : GenericPool<UIRect>(template);

public sealed class ScorePopLabelPool(Func<SceneObject, ScorePopLabel> template) : GenericPool<ScorePopLabel>(template);

public sealed class SpritePool(Func<SceneObject, SpriteView> template) : GenericPool<SpriteView>(template);

public sealed class ThunderPool(Func<SceneObject, ThunderAnimation> template) : GenericPool<ThunderAnimation>(template);

public sealed class TileSlotGlowPool(Func<SceneObject, BurstMatchTileYellowGlowEffect> template) : GenericPool<BurstMatchTileYellowGlowEffect>(template);
