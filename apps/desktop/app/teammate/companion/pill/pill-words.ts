// What the pill says: that it rests, what the teammate does, or that somebody waits.

import type { Translate } from '../../../core/words/translate.ts';
import { companionSeconds, companionTitleKey } from '../status/titles.ts';
import type { CompanionTitle } from '../status/view.ts';

export interface PillInput {
  live: CompanionTitle | null;
  /** How many asks wait. */
  waiting: number;
  /** "installed", or a tab of a browser. */
  mode: string;
  connected: boolean;
  paused: boolean;
}

export type MarkState = 'idle' | 'waiting' | 'looking' | 'found' | 'paused';

export interface PillWords {
  kind: 'rest' | CompanionTitle['kind'];
  text: string;
  mark: MarkState;
}

/**
 * The order decides: paused, then offline, then what goes on, then what waits, then rest. So a
 * paused pill that is also offline says that it is paused, and a title hides the words about
 * waiting asks, though `waiting` can still shape the mark.
 */
export function statusPillWords(
  { live, waiting, mode, connected, paused }: PillInput,
  t: Translate,
  locale: string,
): PillWords {
  if (paused) return { kind: 'rest', text: t('teammate.w3.menubar.pill.paused'), mark: 'paused' };
  if (!connected) return { kind: 'rest', text: t('teammate.w3.menubar.pill.offline'), mark: 'paused' };
  if (live) {
    // Seconds that count would draw the eye.
    const title = live.kind === 'looking' ? { ...live, ms: null } : live;
    // The words get the title without its time, so a search of 3400 ms reads like one that has
    // just begun. Kind and mark are taken from `live` as it came.
    const { key, params } = companionTitleKey(title, companionSeconds(locale));
    return { kind: live.kind, text: t(`teammate.w3.menubar.live.${key}`, params), mark: markOf(live, waiting) };
  }
  // One ask has words without a number. From two on the number is in the text, and it isn't capped
  // there: 120 reads as 120.
  if (waiting > 0) {
    const text =
      waiting === 1
        ? t('teammate.w3.menubar.live.askingAnon')
        : t('teammate.w3.menubar.live.askingMany', { count: String(waiting) });
    return { kind: 'asking', text, mark: 'waiting' };
  }
  return {
    kind: 'rest',
    text: t(
      mode === 'installed' ? 'teammate.w3.menubar.pill.idleInstalled' : 'teammate.w3.menubar.pill.idleTab',
    ),
    mark: 'idle',
  };
}

/**
 * What was found goes before what waits: `sent` with 120 waiting is "found", whereas `sending`
 * with one waiting is "waiting".
 */
function markOf({ kind }: CompanionTitle, waiting: number): MarkState {
  if (kind === 'looking') return 'looking';
  if (kind === 'from' || kind === 'sent') return 'found';
  return waiting > 0 ? 'waiting' : 'idle';
}
