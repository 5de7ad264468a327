// What an ask for one file has named that the best one does or doesn't show. Where several fit equally well, that is all there
// is to say.
import type { CueQuestion } from '#shared/teammate/records/mine.ts';
import { fold } from '#shared/text/fold.ts';
import type { FoundFile } from '../agent-core.ts';
import { wantedKinds } from './narrowed.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

/** More of them are a list, and no choice. */
const MOST_ALIKE = 9;
const NEAR = 0.98;

export function cueQuestion(ask: UnderstoodAsk, rows: readonly FoundFile[]): CueQuestion | null {
  const { times, people, breadth } = ask;
  const kinds = wantedKinds(ask);
  const [best] = rows;
  if (!best || breadth === 'many') return null;
  const cues: [cue: string, isShown: boolean][] = [];
  const says = (text = '') => people.some((name) => fold(text).includes(name));
  const isInFolder = says(best.folder);
  if (people.length > 0) cues.push(['who', isInFolder || says(`${best.name} ${best.holder} ${best.snippet}`)]);
  if (times.length > 0) cues.push(['when', !best.checks]);
  if (kinds.length > 0) cues.push(['kind', kinds.includes(best.kind ?? '')]);
  const named = (isShown: boolean) => cues.flatMap(([cue, one]) => (one === isShown ? [cue] : []));
  const missing = named(false);
  if (missing.length > 0) return { missing, met: named(true), ...(isInFolder && { whoVia: 'path' }) };
  const least = (best.score ?? 0) * NEAR;
  const n = rows.filter(({ score = 0 }) => score >= least).length;
  return n > 1 && n <= MOST_ALIKE ? { kind: 'which', n } : null;
}
