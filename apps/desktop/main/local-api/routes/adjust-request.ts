// What a request to adjust a picture must look like before anything is drawn by it.
import { z } from 'zod';
import {
  type AdjustRecipe,
  FILTER_IDS,
  LABEL_COLORS,
  LABEL_STYLES,
  MOST_SIDE_PX,
  SLIDER_IDS,
} from '#shared/service/image-routes.ts';

/** A frame that was dragged to an edge may lie a rounding error beyond it. */
const fraction = z
  .number()
  .min(-1e-6)
  .max(1 + 1e-6);
const side = z.int().min(1).max(MOST_SIDE_PX);

const RECIPE: z.ZodType<AdjustRecipe> = z.object({
  rotate: z.number().multipleOf(90),
  flipH: z.boolean(),
  flipV: z.boolean(),
  crop: z.object({ x: fraction, y: fraction, w: fraction, h: fraction }).nullable(),
  size: z.object({ width: side, height: side }).nullable().default(null),
  adjust: z.record(z.enum(SLIDER_IDS), z.number()),
  filter: z.enum(FILTER_IDS),
  texts: z.array(
    z.object({
      id: z.string(),
      text: z.string(),
      x: fraction,
      y: fraction,
      size: fraction,
      style: z.enum(LABEL_STYLES),
      color: z.enum(LABEL_COLORS),
    }),
  ),
});

export const ADJUST_REQUEST = z.object({
  key: z.string(),
  recipe: RECIPE,
  saveAs: z.enum(['copy', 'replace']),
  /** What the file held goes to the trash. */
  keepVersion: z.boolean().default(false),
});
