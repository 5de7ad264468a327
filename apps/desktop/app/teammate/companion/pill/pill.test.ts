/*
 * Checks the pill's words and the tab's icon as plain functions, without a page. Each row of the
 * table changes a resting input in a few fields and names the kind, text and mark that must come
 * of it. Several rows set more than one field at once, to fix which of them wins.
 */
import { expect, test } from 'vitest';
import { badgedFavicon } from './favicon.ts';
import { type PillInput, statusPillWords } from './pill-words.ts';

const REST: PillInput = { live: null, waiting: 0, mode: 'tab', connected: true, paused: false };
const sent = { live: { kind: 'sent', who: 'Ben' } } as const;
const looking = { live: { kind: 'looking', ms: 3400 } } as const;

test.for<[Partial<PillInput>, kind: string, words: string, mark: string]>([
  [{}, 'rest', 'pill.idleTab', 'idle'],
  [{ mode: 'installed' }, 'rest', 'pill.idleInstalled', 'idle'],
  [{ paused: true, connected: false, ...sent }, 'rest', 'pill.paused', 'paused'],
  [{ connected: false, ...sent }, 'rest', 'pill.offline', 'paused'],
  [{ ...sent, waiting: 120 }, 'sent', 'live.sent Ben', 'found'],
  [looking, 'looking', 'live.lookingStart', 'looking'],
  [{ live: { kind: 'sending', pct: 4 }, waiting: 1 }, 'sending', 'live.sending 4', 'waiting'],
  [{ waiting: 1 }, 'asking', 'live.askingAnon', 'waiting'],
  [{ waiting: 120 }, 'asking', 'live.askingMany 120', 'waiting'],
])('%o: %s', ([input, kind, words, mark]) => {
  // Gives back the shortened key and the values of its parameters, so `askingMany` with 120
  // becomes "live.askingMany 120" and no row hangs on a real translation.
  const t = (key: string, parameters = {}) =>
    [key.replace('teammate.w3.menubar.', ''), ...Object.values(parameters)].join(' ');
  expect(statusPillWords({ ...REST, ...input }, t, 'en')).toEqual({ kind, text: words, mark });
});

test('the tab’s icon has a dot only while somebody waits', () => {
  // The address is decoded first, so that the dot can be compared as plain SVG, with its colour.
  const icon = (count: number) => decodeURIComponent(badgedFavicon(count).replace('data:image/svg+xml,', ''));
  expect(icon(0)).not.toContain('circle');
  expect(icon(2)).toContain('<circle cx="26" cy="6" r="5" fill="#0f766e"');
});
