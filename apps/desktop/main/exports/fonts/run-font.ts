// The font that a written run asks for: one that travels in the file, or one that every office program has.
import { familiesOf, normalizeFamily } from './font-demand.ts';

/** Undefined for a stack without a first family. `embedded` holds family keys. */
export function webSafeFont(stack: string, embedded: ReadonlySet<string> = new Set()): string | undefined {
  const families = familiesOf(stack);
  const primary = families[0];
  if (!primary) return undefined;
  if (embedded.has(normalizeFamily(primary)) || OFFICE_SAFE_FONTS.has(primary.toLowerCase())) return primary;
  const generic = families
    .map((name) => name.toLowerCase())
    .findLast((name) => /^(?:sans-serif|serif|monospace|cursive|fantasy|system-ui|ui-\w+)$/.test(name));
  const isMono = generic === 'monospace' || (!KEYWORD.test(primary) && /mono/i.test(primary));
  if (isMono) return GENERIC_FALLBACK.mono;
  return generic === 'serif' ? GENERIC_FALLBACK.serif : GENERIC_FALLBACK.sans;
}

const GENERIC_FALLBACK = { sans: 'Arial', serif: 'Times New Roman', mono: 'Courier New' } as const;

/** Names that say a kind of typeface or the system's own, and no family. */
const KEYWORD = /^(?:sans-serif|serif|monospace|cursive|fantasy|system-ui|ui-[a-z\d-]+|-.*|math|emoji)$/i;

/** Those that come with the usual office programs and systems. Where one is missing, the program knows what is like it. */
const OFFICE_SAFE_FONTS: ReadonlySet<string> = new Set([
  'aptos',
  'aptos display',
  'aptos narrow',
  'arial',
  'arial black',
  'arial narrow',
  'book antiqua',
  'bookman old style',
  'caladea',
  'calibri',
  'calibri light',
  'cambria',
  'candara',
  'carlito',
  'century gothic',
  'century schoolbook',
  'comic sans ms',
  'consolas',
  'constantia',
  'corbel',
  'courier',
  'courier new',
  'dejavu sans',
  'dejavu serif',
  'franklin gothic book',
  'franklin gothic medium',
  'garamond',
  'georgia',
  'gill sans mt',
  'helvetica',
  'impact',
  'liberation mono',
  'liberation sans',
  'liberation serif',
  'palatino linotype',
  'rockwell',
  'segoe ui',
  'tahoma',
  'times',
  'times new roman',
  'trebuchet ms',
  'verdana',
]);
