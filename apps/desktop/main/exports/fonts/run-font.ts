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

const OFFICE_SAFE_FONTS: ReadonlySet<string> = new Set([
  'arial',
  'arial black',
  'calibri',
  'cambria',
  'candara',
  'comic sans ms',
  'consolas',
  'constantia',
  'corbel',
  'courier new',
  'georgia',
  'impact',
  'segoe ui',
  'tahoma',
  'times new roman',
  'trebuchet ms',
  'verdana',
]);
