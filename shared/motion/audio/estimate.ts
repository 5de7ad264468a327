// How long it takes to read something aloud, before anybody has.
import type { AudioTurn } from './audio-project.ts';

/** Words in a second; in languages that are written without spaces, characters. */
const RATES = new Map(
  Object.entries({
    ar: 1.9,
    de: 2.2,
    en: 2.5,
    es: 2.7,
    fi: 1.7,
    fr: 2.7,
    it: 2.6,
    ko: 1.8,
    nl: 2.4,
    pl: 2,
    pt: 2.6,
    ru: 2,
    sv: 2.4,
    tr: 1.9,
    uk: 2,
    ja: 6.2,
    km: 9,
    lo: 9,
    my: 9,
    th: 9.5,
    zh: 4.3,
  }),
);
const USUAL_RATE = 2.4;
const IN_CHARACTERS = new Set(['ja', 'km', 'lo', 'my', 'th', 'zh']);
const BETWEEN_TURNS = 0.35;

/** In whole seconds; null when nothing would be spoken. */
export function estimateSeconds(turns: readonly AudioTurn[], lang = ''): number | null {
  const base = lang.split('-')[0]!.toLowerCase();
  const countIn = (text: string) =>
    IN_CHARACTERS.has(base) ? text.replace(/[\s\p{P}]/gu, '').length : text.split(/\s+/).filter(Boolean).length;
  let [units, spoken, silence] = [0, 0, 0];
  for (const turn of turns) {
    const count = 'text' in turn ? countIn(turn.text) : 0;
    if ('pause' in turn) silence += turn.pause;
    else if (count > 0) spoken++;
    units += count;
  }
  if (units === 0) return null;
  return Math.round(units / (RATES.get(base) ?? USUAL_RATE) + silence + BETWEEN_TURNS * (spoken - 1));
}
