// Writes a captured page as a Word file, with the typefaces that it was drawn with.
import type { DocxBlock, DocxModel, DocxRun } from '#shared/exports/docx-model.ts';
import { EXPORT_BADGE_TEXT } from '../badge.ts';
import { addFontDemand, type FamilyNames, type FontDemand, normalizeFamily } from '../fonts/font-demand.ts';
import { webSafeFont } from '../fonts/run-font.ts';
import { type EmbeddedFace, embeddableFontsFor, type FontDependencies } from '../fonts/select-faces.ts';
import { withoutMathTokens } from '../math/math-tokens.ts';
import type { ExportLog } from '../window/export-log.ts';
import type { ExportWindowHandle } from '../window/export-window.ts';
import { buildDocx } from './build-docx.ts';
import { cssColorToHex } from './colors.ts';
import { changeRuns, runsOf } from './each-run.ts';
import type { DocxPaper } from './measures.ts';

export interface WriteOptions {
  /** What the page has loaded. */
  fonts: Awaited<ReturnType<ExportWindowHandle['fonts']>>;
  /**
   * Passed on only when given, so that the font selection otherwise sees no such key.
   */
  missingFonts?: FontDependencies['missing'];
  fallbackTitle?: string;
  badge: boolean;
  qrImage?: Uint8Array;
  paper?: DocxPaper;
  log: ExportLog;
}

/**
 * Faces are chosen before the blocks are normalized, because the font name written for a run
 * depends on which families are embedded.
 */
export async function writeDocx(model: DocxModel, options: WriteOptions): Promise<Uint8Array> {
  const { fonts, missingFonts, log, badge, qrImage, paper } = options;
  const dependencies = { log, ...(missingFonts && { missing: missingFonts }) };
  const faces = await docxEmbeddableFonts(fonts.files, model.blocks, fonts.urls, dependencies);
  // Keys are normalized for lookup, while the faces handed to buildDocx keep the family names as
  // they were.
  const families = new Set(faces.map(({ family }) => normalizeFamily(family)));
  if (faces.length) {
    const names = new Set(faces.map(({ family }) => family));
    log.log(`[page-export] embedding ${faces.length} font face(s): ${[...names].join(', ')}`);
  }
  // Undefined for a colour that can't be converted; the spread below then leaves the key out
  // altogether.
  const paperColor = cssColorToHex(model.paperColor);
  const watermark = model.watermark && writable(model.watermark);
  return buildDocx({
    fonts: faces.map(({ family, ...face }) => ({ name: family, ...face })),
    title: writable(model.title || options.fallbackTitle || 'Document'),
    lang: model.lang,
    blocks: normalizeDocxBlocks(model.blocks, families),
    rasters: model.rasters,
    badge,
    badgeText: EXPORT_BADGE_TEXT,
    ...(qrImage && { qrImage }),
    ...(paper && { paper }),
    ...(paperColor && { paperColor }),
    ...(watermark && { watermark }),
  });
}

/**
 * Gathers which text is set in which font stack over all runs, then has the faces picked from the
 * loaded files by that demand. Runs without a font stack ask for nothing.
 */
export async function docxEmbeddableFonts(
  files: readonly Uint8Array[],
  blocks: readonly DocxBlock[],
  urls: readonly string[],
  dependencies: FontDependencies,
): Promise<EmbeddedFace[]> {
  // Both maps are handed to every addFontDemand call and are complete only after the loop, so the
  // selection must come last.
  const demand: FontDemand = new Map();
  const names: FamilyNames = new Map();
  for (const { fontStack, text, code } of runsOf(blocks)) {
    // Code is written in a typeface that office programs have.
    if (fontStack && !code) addFontDemand(demand, fontStack, text, names);
  }
  return embeddableFontsFor(files, demand, names, urls, dependencies);
}

/** With the fonts, colours and words that a file can hold. `families` are the keys of the embedded ones. */
export function normalizeDocxBlocks(blocks: readonly DocxBlock[], families: ReadonlySet<string>): DocxBlock[] {
  // Two passes: the first changes what belongs to runs, the second the colours that belong to
  // blocks, borders, cells and tables.
  const written = changeRuns(blocks, (run) => normalRun(run, families));
  return colored(written);
}

function normalRun(run: DocxRun, families: ReadonlySet<string>): DocxRun {
  // Colours and font are taken out of `rest`, so that a CSS value that can't be converted
  // disappears instead of slipping through to the file. The font is worked out anew from the
  // stack, whatever the run had.
  const { color, shade, font: _, ...rest } = run;
  const font = run.fontStack && webSafeFont(run.fontStack, families);
  const [ink, behind] = [cssColorToHex(color), cssColorToHex(shade)];
  return {
    ...rest,
    text: writable(run.text),
    ...(run.alt && { alt: writable(run.alt) }),
    ...(font && { font }),
    ...(ink && { color: ink }),
    ...(behind && { shade: behind }),
  };
}

/**
 * Goes down into the blocks of cells and into the headers and footers of sections, and returns new
 * objects without changing the model.
 */
function colored(blocks: readonly DocxBlock[]): DocxBlock[] {
  return blocks.map((block): DocxBlock => {
    if (block.kind === 'paragraph') {
      const { border } = block;
      // The border is an object with a colour of its own, so it is converted first and the
      // paragraph's fill after it.
      return withColor(border ? { ...block, border: withColor(border, 'color') } : block, 'fill');
    }
    if (block.kind === 'section') {
      const { heads } = block;
      if (!heads) return block;
      return { ...block, heads: { ...heads, header: colored(heads.header), footer: colored(heads.footer) } };
    }
    // Rows are rebuilt from their cells alone: any further field given to a row would have to be
    // copied here to survive.
    const rows = block.rows.map(({ cells }) => ({
      cells: cells.map((cell) =>
        withColor(withColor(cell.blocks ? { ...cell, blocks: colored(cell.blocks) } : cell, 'fill'), 'line'),
      ),
    }));
    return withColor({ ...block, rows }, 'lines');
  });
}

/**
 * Replaces the CSS colour under `key` with its hex form, or removes the key if there is none.
 * Removing matters, since buildTable takes any `fill` or `line` that isn't undefined as the sign
 * of a box. With 'transparent' as fill, the cell comes out with no fill.
 */
function withColor<Key extends string, Thing extends { [key in Key]?: string }>(thing: Thing, key: Key): Thing {
  const { [key]: written, ...rest } = thing;
  const color = cssColorToHex(written as string | undefined);
  return { ...rest, ...(color && { [key]: color }) } as Thing;
}

/** Without the characters that the file format forbids, and without words that would be taken for an equation. */
function writable(text: string): string {
  // Tab, line feed and carriage return stay. With the `u` flag only lone surrogates match, so an
  // emoji, which is a whole pair, is kept. Characters go first, so that a token interrupted by one
  // of them is already joined when the tokens are looked for.
  return withoutMathTokens(text.replace(/[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]|\p{Surrogate}/gu, ''));
}
