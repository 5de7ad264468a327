// A list in the person's language, cut into its items and the words between them, so that each item can be a button.

import { toBcp47 } from './locales.ts';

export type ListPart = { type: 'element'; value: string; index: number } | { type: 'literal'; value: string };

export function listParts(items: readonly string[], locale: string): ListPart[] {
  return localeParts(items, locale) ?? plainParts(items);
}

/** "Ada, Ben, and Chiara". */
export function wordList(items: readonly string[], locale: string): string {
  return listParts(items, locale)
    .map(({ value }) => value)
    .join('');
}

/** Null where the platform has no list formatter, or split or merged an item. */
function localeParts(items: readonly string[], locale: string): ListPart[] | null {
  try {
    const format = new Intl.ListFormat(locale ? toBcp47(locale) : undefined, {
      type: 'conjunction',
      style: 'long',
    });
    let index = 0;
    const parts = format
      .formatToParts(items)
      .map(
        ({ type, value }): ListPart =>
          type === 'element' ? { type, value, index: index++ } : { type: 'literal', value },
      );
    return index === items.length ? parts : null;
  } catch {
    return null;
  }
}

function plainParts(items: readonly string[]): ListPart[] {
  return items.flatMap((value, index): ListPart[] => [
    ...(index > 0 ? [{ type: 'literal', value: ', ' } as const] : []),
    { type: 'element', value, index },
  ]);
}
