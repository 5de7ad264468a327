// A line that begins with ":::" names an element to insert, as in "::: chart sales by month {dataset="Sales"}". A model
// names kinds and data that there aren't.
import type { ElementKind } from '#shared/page/making/element-kinds.ts';

export type KindLookup = (word: string) => Pick<ElementKind, 'kind'> | undefined;

/** Without lines of an unknown or a declined kind; a dataset that nobody has is not named. */
export function checkSpecialLines(
  text: string,
  datasets: readonly string[],
  kindOf: KindLookup,
  declined: readonly string[] = [],
): string {
  if (!text.includes(':::')) return text;
  const known = new Map(datasets.map((name) => [name.trim().toLowerCase(), name]));
  return text
    .split('\n')
    .flatMap((line) => {
      const [, kind] = /^\s*:::\s*([a-z][a-z-]*)/i.exec(line) ?? [];
      if (!/^\s*:::/.test(line)) return line;
      const found = kind && kindOf(kind.toLowerCase());
      if (!found || declined.includes(found.kind)) return [];
      return line
        .replace(/\s*\bdataset\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s}]+))/gi, (setting, a, b, c) =>
          known.has(
            String(a ?? b ?? c)
              .trim()
              .toLowerCase(),
          )
            ? setting
            : '',
        )
        .replace(/\s*\{\s*\}/g, '');
    })
    .join('\n');
}
