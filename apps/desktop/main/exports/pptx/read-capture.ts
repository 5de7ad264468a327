// What a page tells about itself is a stranger's word: its scripts may have changed anything around our own. Only what has
// the right shape goes on, and a single wrong item loses only itself.
import { z } from 'zod';
import type { BoxApart } from '#shared/exports/capture-routines.ts';
import type { Composition, DeckMotion, LiftedItem } from '#shared/exports/deck/composition.ts';
import { isOutsideAddress } from '#shared/files/outside-address.ts';

/**
 * Places may be negative, sizes may not. The limits also keep out NaN and Infinity, which would
 * spoil later arithmetic.
 */
const place = z.number().min(-1e6).max(1e7);
const size = z.number().min(0).max(1e7);
const box = z.object({ x: place, y: place, w: size, h: size });
/**
 * Capital letters only: "2F6F8F" passes, "2f6f8f" does not.
 */
const colour = z.string().regex(/^[\dA-F]{6}$/);
const words = z.string().max(200_000);
const count = z.int().min(0).max(1e6);

const math = z.object({ mathml: words, tex: words.optional() });
/**
 * A link that fails is dropped and its text stays. Any other wrong field fails the run, and with
 * it the paragraph and the whole item.
 */
const run = z.object({
  text: words,
  size: size,
  fontStack: words,
  color: colour.optional(),
  opacity: z.number().min(0).max(1).optional(),
  spacing: place.optional(),
  bold: z.boolean().optional(),
  italic: z.boolean().optional(),
  underline: z.boolean().optional(),
  strike: z.boolean().optional(),
  raised: z.enum(['super', 'sub']).optional(),
  link: z.string().max(4000).refine(isOutsideAddress).optional().catch(undefined),
  math: math.optional(),
});
const bullet = z.object({
  ordered: z.boolean(),
  level: count,
  number: z.int().optional(),
  style: z.string().max(200),
  color: colour.optional(),
});
/**
 * A paragraph without runs is refused, and so is a text without paragraphs, so later code can
 * count on a first one.
 */
const paragraph = z.object({
  runs: z.array(run).min(1),
  align: z.enum(['left', 'center', 'right', 'justify']).optional(),
  rightToLeft: z.boolean().optional(),
  lineHeight: size.optional(),
  spaceBefore: place.optional(),
  indent: place.optional(),
  firstLine: place.optional(),
  bullet: bullet.optional(),
});
/**
 * Plain fields rather than a schema, to be spread into both kinds of item.
 */
const lifted = { id: z.string().max(20), box, rotation: place.optional(), layer: count };
/**
 * `kind` picks the one shape to check against; an unknown kind fails like any wrong item.
 */
const item: z.ZodType<LiftedItem> = z.discriminatedUnion('kind', [
  z.object({
    ...lifted,
    kind: z.literal('text'),
    paragraphs: z.array(paragraph).min(1),
    lines: count,
    heading: count.optional(),
  }),
  z.object({
    ...lifted,
    ...math.shape,
    kind: z.literal('equation'),
    display: z.literal(true).optional(),
    size,
    color: colour.optional(),
  }),
]);

/**
 * The fields up to `breaks` are strict: one wrong value there fails the whole composition. The
 * lists after them lose single entries only. The two of pictures may even be missing, which counts
 * as empty, whereas `items` has to be a list.
 */
const composition: z.ZodType<Composition> = z.object({
  title: words,
  lang: z.string().max(100),
  docWidth: size,
  docHeight: size,
  beyond: size,
  deckBands: z.array(z.object({ top: place, height: size })),
  breaks: z.array(
    z.object({
      y: place,
      afterHeading: z.boolean(),
      betweenSections: z.boolean(),
      nextTag: z.string(),
      depth: count.optional(),
    }),
  ),
  items: listOf(item),
  linkedPictures: listOf(z.object({ link: z.string().max(4000).refine(isOutsideAddress), box })).catch([]),
  describedPictures: listOf(z.object({ says: z.string().max(4000), box })).catch([]),
});

/**
 * Nothing is dropped here: one wrong box fails all of the motion, unlike in the lists of `listOf`.
 */
const motion: z.ZodType<DeckMotion> = z.object({
  slides: z.array(
    z.object({
      top: place,
      transition: words.nullable(),
      boxes: z.array(z.object({ ...box.shape, k: count, anim: words })),
    }),
  ),
  txToBox: z.record(z.string(), count),
});

const boxesApart: z.ZodType<BoxApart[]> = listOf(
  z.object({ ...box.shape, k: count, layer: count, isBlank: z.boolean() }),
);

/**
 * These three throw when the shape as a whole is wrong, so callers have to be ready for that.
 * Fields that no schema names are left out of the answer.
 */
export const readComposition = (told: unknown): Composition => composition.parse(told);
export const readMotion = (told: unknown): DeckMotion => motion.parse(told);
export const readBoxesApart = (told: unknown): BoxApart[] => boxesApart.parse(told);

/**
 * Checks first only that there is a list, then each entry by itself. Of three entries with a wrong
 * second one, the first and third remain, in order; so places in the result need not match those
 * in the input.
 */
function listOf<T>(one: z.ZodType<T>): z.ZodType<T[]> {
  return z.array(z.unknown()).transform((all) =>
    all.flatMap((given) => {
      const { data, success } = one.safeParse(given);
      return success ? [data] : [];
    }),
  );
}
