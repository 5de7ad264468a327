// How many of the hits are shown at once: all of a set, or those that are about as good as the best.

import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import { askBreadth } from '#shared/asks/results/breadth.ts';
import { type Breadth, type CutTuning, confidentCut } from '#shared/asks/results/cut.ts';
import type { PhoneHit } from '../native/photo-records.ts';

export interface PhoneCut {
  shown: number;
  /** "closest": none is surely an answer. */
  how: 'confident' | 'closest';
  /** The person wants to see the others, too. */
  all?: true;
}

/** The phone's scores of pictures lie close together. */
const TUNING: Partial<CutTuning> = { picDrop: 0.01, manyPicDrop: 0.03, picLive: 0.015 };
const SCORE_TUNING: Partial<CutTuning> = { scoreDrop: 0.2, manyScoreDrop: 0.45, scoreLive: 0.5 };
const SURE = { pic: 0.015, score: 0.85 };
const SET_REASONS: readonly string[] = ['date', 'kind', 'place'];

export function phoneCut(
  hits: readonly PhoneHit[],
  query: string,
  meaningReady: boolean,
  showAll: boolean,
): PhoneCut {
  const [top] = hits;
  if (!top) return { shown: 0, how: 'confident' };
  const isSet = isSetAnswer(hits);
  const scale = meaningReady && hits.some(({ why }) => why.includes('seen')) ? 'pic' : 'score';
  const has = (...reasons: string[]): boolean => reasons.some((reason) => top.why.includes(reason));
  const topSure = isSet || has('text', 'said') || (has('seen', 'heard') && top.score >= SURE[scale]);
  const { shown, how } = confidentCut(
    hits.map(({ score }) => (scale === 'pic' ? { pic: score, score: Number.NaN } : { score })),
    { breadth: isSet ? 'many' : breadthOf(query), topSure, tune: scale === 'pic' ? TUNING : SCORE_TUNING },
  );
  return { shown, how, ...(showAll && { all: true }) };
}

/** Each was found by what it is, when or where: none fits better than another. */
export function isSetAnswer(hits: readonly PhoneHit[]): boolean {
  return (
    hits.length > 0 &&
    hits.every(({ why }) => why.length > 0 && why.every((reason) => SET_REASONS.includes(reason)))
  );
}

function breadthOf(query: string): Breadth {
  try {
    return askBreadth(query, parseRequestV2(query));
  } catch {
    return 'any';
  }
}
