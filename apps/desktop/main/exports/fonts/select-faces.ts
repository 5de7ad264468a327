// The typefaces that travel in an exported file: of those that the page was drawn with, at most a regular, a bold, an italic
// and a bold italic face for each family, cut down to what the document needs. Nothing here fails an export.
import { type ExportLog, errLine } from '../window/export-log.ts';
import { cmapCoverage } from './cmap.ts';
import { embeddingRight, isVariable, sfntFamilyName, sfntStyle, sfntWeight } from './face-names.ts';
import { type FamilyNames, type FontDemand, normalizeFamily } from './font-demand.ts';
import { mergeSubsets } from './merge.ts';
import { subsetFont } from './subset.ts';
import { toSfnt } from './woff.ts';

export interface EmbeddedFace {
  /** As the face itself spells it. */
  family: string;
  /** A TrueType or OpenType file. */
  data: Uint8Array;
  bold: boolean;
  italic: boolean;
}

export interface FontDependencies {
  log: Pick<ExportLog, 'warn'>;
  /** Finds font files for families that the page didn't load, by their names and the addresses of what it loaded. */
  missing?: (families: string[], urls: string[]) => Promise<Uint8Array[]>;
}

/** `files` are font files of any format, in the order in which the page loaded them, `urls` their addresses. */
export async function embeddableFontsFor(
  files: readonly Uint8Array[],
  demand: FontDemand,
  names: FamilyNames,
  urls: Iterable<string>,
  { log, missing }: FontDependencies,
): Promise<EmbeddedFace[]> {
  if (!demand.size) return [];
  const faces = await selectEmbeddableFonts(files, demand).catch((error: unknown) => {
    log.warn(errLine(error, '[page-export] font embedding skipped'));
    return [];
  });
  const found = new Set(faces.map(({ family }) => normalizeFamily(family)));
  const lacking = new Map([...demand].filter(([key]) => !found.has(key)));
  if (!lacking.size || !missing) return faces;
  try {
    const fetched = await missing(
      [...lacking.keys()].map((key) => names.get(key) ?? key),
      [...urls],
    );
    return [...faces, ...(await selectEmbeddableFonts(fetched, lacking))];
  } catch (error) {
    log.warn(errLine(error, '[page-export] static font fetch skipped'));
    return faces;
  }
}

const MAX_FONT_BYTES = 20 * 1024 * 1024;
const MAX_EMBEDDED_FONTS = 16;
/** The share of its family's characters that a face must draw. */
const MIN_COVERAGE = 0.9;

export async function selectEmbeddableFonts(
  files: readonly Uint8Array[],
  demand: FontDemand,
  limit = MAX_EMBEDDED_FONTS,
): Promise<EmbeddedFace[]> {
  if (!demand.size) return [];
  const families = new Map<string, EmbeddedFace[]>();
  const groups = await groupsOf(files, demand);
  for (const { key, candidates } of slotsOf(groups)) {
    const drawn = drawnBy(groups, key, demand.get(key)!);
    if (!drawn.size) continue;
    for (const group of candidates) {
      const face = embeddableFace(group, isBold(group), drawn);
      if (!face) continue;
      families.set(key, [...(families.get(key) ?? []), face]);
      break;
    }
  }
  // Bold words alone in their own typeface would look like a mistake.
  return [...families.values()]
    .filter((faces) => faces.some(({ bold, italic }) => !bold && !italic))
    .flat()
    .slice(0, limit);
}

/** The files of one face, each for a range of characters. */
export interface FaceGroup {
  family: string;
  weight: number;
  italic: boolean;
  files: Uint8Array[];
}

async function groupsOf(files: readonly Uint8Array[], demand: FontDemand): Promise<FaceGroup[]> {
  const groups = new Map<string, FaceGroup>();
  for (const file of files) {
    const font = file.length && file.length <= MAX_FONT_BYTES ? await toSfnt(file) : undefined;
    const family = font && sfntFamilyName(font);
    if (!family || !demand.has(normalizeFamily(family))) continue;
    const { italic } = sfntStyle(font);
    const weight = sfntWeight(font);
    // It would be drawn in its own weight: a whole document in hairlines.
    if (isVariable(font) && fromIdeal({ weight }) > 100) continue;
    const key = `${normalizeFamily(family)}|${weight}|${italic ? 'i' : ''}`;
    const group = groups.get(key);
    if (group) group.files.push(font);
    else groups.set(key, { family, weight, italic, files: [font] });
  }
  return [...groups.values()];
}

/** What none of a family's files has, the page has drawn in another typeface: one Chinese name in an English text. */
function drawnBy(groups: readonly FaceGroup[], key: string, need: ReadonlySet<number>): Set<number> {
  const files = groups.filter(({ family }) => normalizeFamily(family) === key).flatMap((group) => group.files);
  return files.reduce((drawn, file) => drawn.union(need.intersection(cmapCoverage(file))), new Set<number>());
}

/** What can fill each style of a family, the best first. */
function slotsOf(groups: readonly FaceGroup[]): { key: string; candidates: FaceGroup[] }[] {
  const slots = new Map<string, { key: string; candidates: FaceGroup[] }>();
  for (const group of groups) {
    const key = normalizeFamily(group.family);
    const style = `${key}|${isBold(group) ? 'b' : ''}${group.italic ? 'i' : ''}`;
    const slot = slots.get(style);
    if (slot) slot.candidates.push(group);
    else slots.set(style, { key, candidates: [group] });
  }
  for (const { candidates } of slots.values()) candidates.sort((a, b) => fromIdeal(a) - fromIdeal(b));
  return [...slots.values()];
}

function isBold({ weight }: { weight: number }): boolean {
  return weight >= 600;
}

function fromIdeal(face: { weight: number }): number {
  return Math.abs(face.weight - (isBold(face) ? 700 : 400));
}

/** Undefined when the face may not travel in documents, or lacks too many of the needed characters. */
export function embeddableFace(
  { family, italic, files }: FaceGroup,
  bold: boolean,
  need: ReadonlySet<number>,
): EmbeddedFace | undefined {
  const shaped = new Set([...need].filter(needsShaping));
  const shapedBy = shaped.size ? bestCovering(files, shaped) : undefined;
  const face = mergeSubsets(files, shapedBy) ?? bestCovering(files, need);
  if (!embeddingAllowed(face) || coverageOf(face, need) < MIN_COVERAGE) return undefined;
  const subset =
    embeddingRight(face) === 'subset' && !shapedBy
      ? subsetFont(face, new Set([...need, ...editingAlphabet()]))
      : undefined;
  const data = subset && coverageOf(subset, need) >= MIN_COVERAGE ? subset : face;
  return { family, data, bold, italic };
}

function bestCovering(files: readonly Uint8Array[], need: ReadonlySet<number>): Uint8Array {
  const shares = files.map((file) => coverageOf(file, need));
  return files[shares.indexOf(Math.max(...shares))]!;
}

/** The share of the code points that the face draws. */
export function coverageOf(font: Uint8Array, need: ReadonlySet<number>): number {
  return need.size ? need.intersection(cmapCoverage(font)).size / need.size : 1;
}

export function embeddingAllowed(font: Uint8Array): boolean {
  return embeddingRight(font) !== 'none';
}

/** What a person who goes on writing in the file will type: western letters, signs and quotation marks. */
export function editingAlphabet(): Set<number> {
  const codes = [...'–—‘’‚“”„†‡•…‰‹›€™−'].map((sign) => sign.codePointAt(0)!);
  for (let code = 0x20; code <= 0xff; code++) if (code < 0x7f || code >= 0xa0) codes.push(code);
  return new Set(codes);
}

/** Letters that join, stack or change places, as in Arabic, Hindi or Thai: they need all that their font knows. */
function needsShaping(code: number): boolean {
  return SHAPED_SCRIPTS.some(([first, last]) => code >= first && code <= last);
}

const SHAPED_SCRIPTS = [
  [0x0590, 0x109f],
  [0x1700, 0x1c7f],
  [0x1cd0, 0x1cff],
  [0xa800, 0xa95f],
  [0xa980, 0xab2f],
  [0xabc0, 0xabff],
  [0xfb1d, 0xfdff],
  [0xfe70, 0xfefc],
  [0x10a00, 0x11fff],
  [0x1e900, 0x1e95f],
] as const;
