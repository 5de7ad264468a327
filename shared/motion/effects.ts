// What a box on a slide can do, and the sounds that go with it. The ids are written into decks.

export type EffectKind = 'entrance' | 'emphasis' | 'exit';

/**
 * Data only: an entry says what an effect is called and does, while its key frames are made
 * elsewhere from the same id.
 */
export interface MotionEffect {
  id: string;
  kind: EffectKind;
  /** What the box must hold for it. */
  needs?: 'text' | 'number' | 'drawing';
  /** What one sees, in words. */
  look: string;
  /**
   * Left out rather than set to false, so isNewEffect compares with true.
   */
  isNew?: true;
}

/**
 * familyOf spells out the same four words in its pattern, so another side has to be added in both
 * places.
 */
const SIDES = ['left', 'right', 'top', 'bottom'] as const;

/**
 * The order counts: MOTION_GROUPS keeps it, and the first side of a family stands for the whole
 * family there.
 */
export const MOTION_EFFECTS: readonly MotionEffect[] = [
  { id: 'appear', kind: 'entrance', look: 'is there at once' },
  { id: 'fade-in', kind: 'entrance', look: 'fades in' },
  { id: 'rise-in', kind: 'entrance', look: 'rises into place' },
  { id: 'zoom-in', kind: 'entrance', look: 'grows into place' },
  { id: 'pop-in', kind: 'entrance', look: 'pops up' },
  { id: 'blur-in', kind: 'entrance', look: 'comes into focus' },
  { id: 'typewriter', kind: 'entrance', needs: 'text', look: 'is typed letter by letter' },
  { id: 'count-up', kind: 'entrance', needs: 'number', look: 'counts up to its number' },
  { id: 'draw-in', kind: 'entrance', needs: 'drawing', look: 'is drawn line by line', isNew: true },
  ...SIDES.map(
    (side): MotionEffect => ({ id: `fly-in-${side}`, kind: 'entrance', look: `flies in from the ${side}` }),
  ),
  ...SIDES.map(
    (side): MotionEffect => ({
      id: `wipe-in-${side}`,
      kind: 'entrance',
      look: `is uncovered from the ${side}`,
    }),
  ),
  { id: 'pulse', kind: 'emphasis', look: 'beats once' },
  { id: 'spin', kind: 'emphasis', look: 'turns round once' },
  { id: 'shake', kind: 'emphasis', look: 'shakes' },
  { id: 'grow', kind: 'emphasis', look: 'grows and stays larger' },
  { id: 'highlight', kind: 'emphasis', look: 'lights up' },
  { id: 'disappear', kind: 'exit', look: 'is gone at once' },
  { id: 'fade-out', kind: 'exit', look: 'fades out' },
  { id: 'zoom-out', kind: 'exit', look: 'shrinks away' },
  ...SIDES.map(
    (side): MotionEffect => ({ id: `fly-out-${side}`, kind: 'exit', look: `flies out to the ${side}` }),
  ),
];

/**
 * Has to stand above MOTION_GROUPS, which calls familyOf while the module loads, and familyOf
 * reads this set.
 */
export const EFFECT_IDS: ReadonlySet<string> = new Set(MOTION_EFFECTS.map(({ id }) => id));

/** The effects as they are offered; of a family only the first. */
export const MOTION_GROUPS: readonly { kind: EffectKind; ids: readonly string[] }[] = (
  ['entrance', 'emphasis', 'exit'] as const
).map((kind) => {
  // A new set for each kind, so a name met in one group can't hide an effect of another.
  const seen = new Set<string>();
  const isFirst = ({ id }: MotionEffect) => {
    const name = familyOf(id) ?? id;
    // Set.add returns the set, which is truthy, so one expression both tests the name and
    // remembers it.
    return !seen.has(name) && Boolean(seen.add(name));
  };
  // The kind is tested first, so names of other kinds are not remembered. For "exit" this gives
  // disappear, fade-out, zoom-out and fly-out-left; the other three sides are dropped.
  return { kind, ids: MOTION_EFFECTS.filter((one) => one.kind === kind && isFirst(one)).map(({ id }) => id) };
});

export const MOTION_SOUNDS = ['whoosh', 'pop', 'click', 'chime'] as const;
export type MotionSound = (typeof MOTION_SOUNDS)[number];

/**
 * Undefined for an unknown id, which effectKindOf passes on and isNewEffect turns into false.
 */
export function motionEffect(id: string): MotionEffect | undefined {
  return MOTION_EFFECTS.find((effect) => effect.id === id);
}

export function isMotionSound(id: string): id is MotionSound {
  // The tuple's own includes would accept only the four literals, so it is widened to take any
  // text.
  return (MOTION_SOUNDS as readonly string[]).includes(id);
}

/** "fly-in" for "fly-in-left": the effects that differ only in their side. */
export function familyOf(id: string): string | undefined {
  // Only listed ids have a family: "wipe-in-top" gives "wipe-in", "rise-in" has no side and gives
  // undefined, and so does an unlisted "jump-left".
  return EFFECT_IDS.has(id) ? /^(.+)-(?:left|right|top|bottom)$/.exec(id)?.[1] : undefined;
}

export function effectKindOf(id: string): EffectKind | undefined {
  return motionEffect(id)?.kind;
}

export function isNewEffect(id: string): boolean {
  return motionEffect(id)?.isNew === true;
}
