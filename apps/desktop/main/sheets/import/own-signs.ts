// Excel shows "1.250,00 €" in Germany. The reader of workbooks writes every number as in English.
import type { GridLocale } from '#shared/sheets/formula/values.ts';

/** A number that the reader has written, as it is written there. */
export function inSignsOf({ decimal, group = '.' }: GridLocale, text: string): string {
  if (decimal === '.') return text;
  return text.replace(ONE_NUMBER, (_, before, whole, places = '', after) =>
    [before, whole.replaceAll(',', group), places.replace('.', decimal), after].join(''),
  );
}

const ONE_NUMBER = /^(\D*)(\d+(?:,\d{3})*)(\.\d+)?(\D*)$/;
