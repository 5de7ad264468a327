// What a page tells about itself is a stranger's word: only what has the right shape goes into a document, and a wrong item
// loses only itself.
import { z } from 'zod';
import type { DocxBlock, DocxWalk } from '#shared/exports/docx-model.ts';
import { isFileBeside } from '#shared/files/file-beside.ts';
import { isOutsideAddress } from '#shared/files/outside-address.ts';

/**
 * Parses an untyped walk into a `DocxWalk` with zod schemas that nest from runs through
 * paragraphs, cells and tables up to the whole document. Lists built with `listOf` check their
 * items one at a time, so a failure inside an item goes up to the nearest such list and takes that
 * item out. Where `catch` stands, the failure ends at the field itself. Outside these lists a
 * failure makes `readDocxWalk` throw.
 */
const words = z.string().max(1_000_000);
const short = z.string().max(400);
const size = z.number().min(0).max(100_000);
const flag = z.boolean().optional();
const align = z.enum(['left', 'center', 'right', 'justify']).optional();

/**
 * Lazy because `block` is declared further down and itself holds blocks, in notes and cells.
 */
const blocks: z.ZodType<DocxBlock[]> = z.lazy(() => listOf(block));

/**
 * zod drops keys that aren't listed, so a `font` from the page is lost and `fontStack` gets
 * through. A refused link becomes undefined and the run keeps its text, but a null `color` costs
 * the whole run.
 */
const run = z.object({
  text: words,
  bold: flag,
  italics: flag,
  underline: flag,
  strike: flag,
  superScript: flag,
  subScript: flag,
  sizeHalfPt: size.optional(),
  color: short.optional(),
  shade: short.optional(),
  fontStack: z.string().max(2000).optional(),
  code: flag,
  link: z
    .string()
    .max(4000)
    .refine((link) => /^(?:#|$)/.test(link) || isOutsideAddress(link) || isFileBeside(link))
    .optional()
    .catch(undefined),
  imageRef: short.optional(),
  imageW: size.optional(),
  imageH: size.optional(),
  alt: words.optional(),
  float: z.enum(['left', 'right']).optional(),
  bleed: flag,
  field: z.enum(['page', 'pages', 'page-of', 'figure', 'table', 'number-of']).optional(),
  note: blocks.optional(),
  math: z.object({ mathml: words, tex: words.optional() }).optional(),
});

/**
 * A heading of 7 loses the whole paragraph, but a list start of -1 just becomes undefined, and
 * `levelsOf` then counts from 1. Levels up to 4 fit into the nine that it makes.
 */
const paragraph = z.object({
  kind: z.literal('paragraph'),
  runs: listOf(run),
  align,
  rtl: flag,
  code: flag,
  quote: flag,
  rule: flag,
  indent: z
    .object({
      start: size.optional(),
      end: size.optional(),
      firstLine: size.optional(),
      hanging: size.optional(),
    })
    .optional(),
  space: z.object({ before: z.number(), after: z.number() }).optional(),
  line: size.optional(),
  heading: z.int().min(1).max(6).optional(),
  name: z.enum(['title', 'subtitle', 'caption']).optional(),
  contents: z.int().min(1).max(6).optional(),
  list: z
    .object({
      ordered: z.boolean(),
      level: z.int().min(0).max(4),
      id: z.int().optional(),
      start: z.int().min(0).max(1e6).optional().catch(undefined),
      format: short.optional(),
      checked: flag,
    })
    .optional(),
  equation: z.object({ mathml: words, number: short.optional() }).optional(),
  pageBreakBefore: flag,
  columnBreakBefore: flag,
  anchors: z.array(short).optional(),
  fill: short.optional(),
  border: z
    .object({
      sides: z.enum(['box', 'ends', 'top', 'right', 'bottom', 'left']),
      color: short.optional(),
      size: z.int().min(1).max(96),
    })
    .optional()
    .catch(undefined),
});

/**
 * A bad cell leaves its row, so a row can come out shorter than the page told it.
 */
const cell = z.object({
  runs: listOf(run),
  header: flag,
  colSpan: z.int().min(1).max(1000),
  rowSpan: z.int().min(1).optional(),
  widthPct: z.number().min(0).max(100).optional(),
  blocks: blocks.optional(),
  spacer: flag,
  fill: short.optional(),
  line: short.optional(),
  lineHeight: size.optional(),
  align,
});

const table = z.object({
  kind: z.literal('table'),
  rows: listOf(z.object({ cells: listOf(cell) })),
  layout: z.literal('cards').optional(),
  rtl: flag,
  lines: short.optional(),
});

const section = z.object({
  kind: z.literal('section'),
  newPage: flag,
  lineNumbers: z.enum(['page', 'continuous']).optional(),
  heads: z.object({ header: blocks, footer: blocks, footerFromSecondPage: flag }).optional(),
  pageNumbers: z.object({ restart: flag, format: short.optional() }).optional(),
  columns: z.object({ count: z.int().min(2).max(10), gap: size, rule: flag }).optional(),
});

const block: z.ZodType<DocxBlock> = z.discriminatedUnion('kind', [paragraph, table, section]);

/**
 * `rasterRefs` is a plain array: one name with other characters, or with more than 40, fails the
 * whole walk.
 */
const walk: z.ZodType<DocxWalk> = z.object({
  title: words,
  lang: short,
  paperColor: short.optional(),
  watermark: short.optional(),
  blocks,
  rasterRefs: z.array(z.string().regex(/^[\w-]{1,40}$/)),
});

export const readDocxWalk = (told: unknown): DocxWalk => walk.parse(told);

function listOf<T>(one: z.ZodType<T>): z.ZodType<T[]> {
  // A value that isn't an array fails here, and with it whatever holds the list.
  return z.array(z.unknown()).transform((all) =>
    all.flatMap((given) => {
      // `safeParse` reports instead of throwing, and the empty array makes `flatMap` leave the
      // item out.
      const { data, success } = one.safeParse(given);
      return success ? [data] : [];
    }),
  );
}
