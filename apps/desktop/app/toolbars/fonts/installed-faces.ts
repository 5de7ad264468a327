// Which fonts this computer can show, and what it shows in place of the others.
import { fold } from '#shared/text/fold.ts';
import { familiesOf, GENERIC_FAMILIES, SHIPPED_FAMILIES } from './font-families.ts';

export interface FaceVerdict {
  installed: boolean;
  /** The family that is drawn instead. */
  shownAs: string | null;
}

const LINE = 'mmmmmmmmmmlli1WQ@#ÄÖ';
const BASES = ['monospace', 'serif', 'sans-serif'];

/** A font that is missing is drawn in the one behind it, and is as wide as that. */
export function isFamilyInstalled(family: string, widthOf: (font: string) => number): boolean {
  if (!family || isGeneric(family)) return true;
  const quoted = `"${family.replaceAll('"', '')}"`;
  return BASES.some((base) => Math.abs(widthOf(`72px ${base}`) - widthOf(`72px ${quoted}, ${base}`)) > 0.5);
}

/** Each family is measured once. */
export function familyInstalled(family: string): boolean {
  // They are there, though the first use of one still has to load it.
  if (SHIPPED_FAMILIES.has(family.toLowerCase())) return true;
  let verdict = known.get(family);
  if (verdict === undefined) {
    verdict = isFamilyInstalled(family, widthOnCanvas);
    known.set(family, verdict);
  }
  return verdict;
}

export function resolveFace(
  stack: string,
  isInstalled: (family: string) => boolean = familyInstalled,
  label?: string,
): FaceVerdict {
  const [first, ...others] = familiesOf(stack);
  if (!first || isGeneric(first) || isInstalled(first)) return { installed: true, shownAs: null };
  for (const family of others) {
    if (isGeneric(family)) break;
    if (!isInstalled(family)) continue;
    // "Fira Sans Book" is Fira Sans under a longer name.
    const isSame = label !== undefined && `${fold(family)} `.startsWith(`${fold(label)} `);
    return isSame ? { installed: true, shownAs: null } : { installed: false, shownAs: family };
  }
  return { installed: false, shownAs: null };
}

const known = new Map<string, boolean>();
let pen: CanvasRenderingContext2D | null | undefined;

/** Without a canvas, every font counts as there. */
function widthOnCanvas(font: string): number {
  pen ??= document.createElement('canvas').getContext('2d');
  if (!pen) return font.includes('"') ? 1 : 0;
  pen.font = font;
  return pen.measureText(LINE).width;
}

function isGeneric(family: string): boolean {
  return GENERIC_FAMILIES.has(family.toLowerCase());
}
