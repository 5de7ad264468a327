// The fonts that every bar offers: the program's own, and those that most computers have.
import { TYPEFACES } from '#shared/page/typefaces.ts';

export interface FontEntry {
  /** The empty value is the page's own font. */
  value: string;
  label: string;
  /** What the page's style gets. */
  stack: string;
}

export interface FontGroup {
  labelKey: string;
  fonts: readonly FontEntry[];
}

export const FONT_GROUPS: readonly FontGroup[] = [
  { labelKey: 'fontPicker.group.page', fonts: [{ value: '', label: 'Page font', stack: '' }] },
  {
    labelKey: 'fontPicker.group.sans',
    fonts: [
      font('Inter', 'sans-serif'),
      font('Arial', 'Helvetica', 'Liberation Sans', 'sans-serif'),
      font('Calibri', 'Carlito', 'sans-serif'),
      font('Helvetica Neue', 'Helvetica', 'Arial', 'sans-serif'),
      font('Segoe UI', 'system-ui', 'sans-serif'),
      font('Space Grotesk', 'sans-serif'),
      font('Trebuchet MS', 'Fira Sans', 'sans-serif'),
      font('Verdana', 'DejaVu Sans', 'sans-serif'),
    ],
  },
  {
    labelKey: 'fontPicker.group.serif',
    fonts: [
      font('Baskerville', 'Libre Baskerville', 'Georgia', 'serif'),
      font('Cambria', 'Caladea', 'serif'),
      font('Fraunces', 'serif'),
      font('Garamond', 'EB Garamond', 'Georgia', 'serif'),
      font('Georgia', 'Gelasio', 'serif'),
      font('Palatino', 'Palatino Linotype', 'Book Antiqua', 'serif'),
      font('Source Serif 4', 'serif'),
      font('Times New Roman', 'Times', 'Liberation Serif', 'serif'),
    ],
  },
  {
    labelKey: 'fontPicker.group.fixed',
    fonts: [
      font('JetBrains Mono', 'monospace'),
      font('Consolas', 'Menlo', 'monospace'),
      font('Courier New', 'Courier', 'Liberation Mono', 'monospace'),
    ],
  },
  {
    labelKey: 'fontPicker.group.hand',
    fonts: [font('Caveat', 'cursive'), font('Comic Sans MS', 'Comic Neue', 'cursive')],
  },
];

export const FONT_FAMILIES: readonly FontEntry[] = FONT_GROUPS.flatMap(({ fonts }) => fonts);

/** They come with the program, and every page that it serves has them. */
export const SHIPPED_FAMILIES: ReadonlySet<string> = new Set(
  Object.keys(TYPEFACES).map((family) => family.toLowerCase()),
);

export const GENERIC_FAMILIES: ReadonlySet<string> = new Set([
  'serif',
  'sans-serif',
  'monospace',
  'cursive',
  'fantasy',
  'system-ui',
  'ui-serif',
  'ui-sans-serif',
  'ui-monospace',
  'ui-rounded',
  'math',
  'emoji',
  'fangsong',
]);

/** The value of the offered font that a computed font family means; empty for the page's own. */
export function matchFontFamily(family: string): string {
  const named = FONT_FAMILIES.filter(({ value }) => value);
  const exact = named.find(({ stack }) => stack === family.trim());
  if (exact) return exact.value;
  const [head] = familiesOf(family);
  if (!head || head === 'inherit') return '';
  const isSame = (stack: string) => familiesOf(stack)[0]!.toLowerCase() === head.toLowerCase();
  return named.find(({ stack }) => isSame(stack))?.value ?? '';
}

/** The names in a stack, without their quotes. */
export function familiesOf(stack: string): string[] {
  return stack.split(',').flatMap((part) => part.trim().replace(/^["']|["']$/g, '') || []);
}

function font(label: string, ...others: string[]): FontEntry {
  const stack = [label, ...others].map((name) => (/^[a-z-]+$/i.test(name) ? name : `"${name}"`)).join(', ');
  return { value: label.toLowerCase().replaceAll(' ', '-'), label, stack };
}
