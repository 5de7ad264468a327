// The companion's titles in words: a key below "teammate.w3.menubar.live.", and what goes into its text.
import { toBcp47 } from '../../../core/words/locales.ts';
import type { CompanionTitle } from './view.ts';

export interface TitleWords {
  key: string;
  params: Record<string, string>;
}

const MOST_ASKS = 99;

/**
 * Picks the text by what is known: a null time or share takes the Start variant and a null name
 * the Anon one, so that no text has to be filled with a missing value.
 */
export function companionTitleKey(
  title: CompanionTitle,
  seconds: (ms: number) => string = plainSeconds,
): TitleWords {
  switch (title.kind) {
    case 'asking-many':
      return words('askingMany', { count: clamped(Math.floor(title.count), MOST_ASKS) });
    case 'looking':
      return title.ms === null ? words('lookingStart') : words('looking', { s: seconds(title.ms) });
    case 'sending':
      return title.pct === null
        ? words('sendingStart')
        : words('sending', { pct: clamped(Math.round(title.pct), 100) });
    default:
      // The kinds that end up here, asking, sent and from, are keys themselves: from without a
      // name becomes fromAnon.
      return title.who === null ? words(`${title.kind}Anon`) : words(title.kind, { who: title.who });
  }
}

/** Tenths below ten seconds, whole ones from then on, in the locale's digits. */
export function companionSeconds(locale: string): (ms: number) => string {
  // Intl throws a RangeError for a tag that it can't parse, and plain digits then take over. Both
  // formatters are built once, outside the function that is returned, so that later calls have
  // nothing to do but format.
  try {
    const [tenths, whole] = [1, 0].map(
      (digits) =>
        new Intl.NumberFormat(toBcp47(locale), {
          useGrouping: false,
          minimumFractionDigits: digits,
          maximumFractionDigits: digits,
        }),
    );
    return (ms) => (ms < 10_000 ? tenths!.format(tenthsOf(ms)) : whole!.format(Math.floor(ms / 1000)));
  } catch {
    return plainSeconds;
  }
}

function plainSeconds(ms: number): string {
  return ms < 10_000 ? tenthsOf(ms).toFixed(1) : String(Math.floor(ms / 1000));
}

/**
 * Cut, not rounded: 9,999 ms give 9.9, where rounding would say 10.0 just before the whole seconds
 * begin.
 */
const tenthsOf = (ms: number): number => Math.floor(ms / 100) / 10;

const words = (key: string, params: TitleWords['params'] = {}): TitleWords => ({ key, params });

const clamped = (value: number, most: number): string => String(Math.min(most, Math.max(0, value)));
