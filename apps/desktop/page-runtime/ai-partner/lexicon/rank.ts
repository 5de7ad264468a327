/** Which word comes next: what the page says in this place counts most, then what it says at all, then the language. */
import { lowerOf } from './tokens.ts';
import { prefixRange, type Row, type WordModel } from './word-model.ts';

export interface RankOptions {
  /** The least that the page's own words weigh against those of the language. */
  ownFloor: number;
  /** How often the page must have said something in this place to weigh as much as the language. */
  baseTrust: number;
  /** How often a place must have been seen to be trusted by half. */
  alpha: number;
}

export const RANKING: RankOptions = { ownFloor: 0.3, baseTrust: 4, alpha: 1 };

export interface RankedWord {
  w: string;
  p: number;
  /** How often it was seen in this place. */
  evidence: number;
}

export interface Scores {
  raw: number[];
  evidence: number[];
  /** How often the place itself was seen. */
  n: number;
}

/** An estimate for each candidate, from the words before it backwards. */
export function score(model: WordModel, previous: readonly string[], candidates: readonly string[]): Scores {
  const [before, last] = [previous.at(-2), previous.at(-1)].map((word) => word && lowerOf(word));
  const pairs = stats(last ? model.bi.get(last) : undefined);
  const triples = stats(before && last ? model.tri.get(`${before} ${last}`) : undefined);
  const all = model.mass + 0.5 * Math.max(1, model.uni.size);
  const raw: number[] = [];
  const evidence: number[] = [];
  for (const word of candidates) {
    const alone = ((model.uni.get(word) ?? 0) + 0.5) / all;
    raw.push(estimate(triples, word, estimate(pairs, word, alone)));
    evidence.push(Math.max(triples.m?.get(word) ?? 0, pairs.m?.get(word) ?? 0));
  }
  return { raw, evidence, n: triples.n || pairs.n };
}

export function rank(
  model: WordModel,
  previous: readonly string[],
  candidates: readonly string[],
  { ownFloor, baseTrust, alpha }: RankOptions = RANKING,
): RankedWord[] {
  const own = score(model, previous, candidates);
  const base = model.base && score(model.base, previous, candidates);
  const [ownSum, baseSum] = [sum(own.raw) || 1, sum(base?.raw ?? []) || 1];
  const trust = base ? Math.max(ownFloor, own.n / (own.n + baseTrust)) : 1;
  const seen = own.n + (base?.n ?? 0);
  const shrink = seen ? seen / (seen + alpha) : 1;
  return candidates
    .map((w, at) => {
      const evidence = Math.max(own.evidence[at]!, base?.evidence[at] ?? 0);
      const ofBase = base ? ((1 - trust) * base.raw[at]!) / baseSum : 0;
      const p = (trust * own.raw[at]!) / ownSum + ofBase;
      return { w, p: evidence > 0 ? p * shrink : p, evidence };
    })
    .sort((a, b) => b.p - a.p);
}

/** Whether a word is whole as it stands, rather than the beginning of one that is used more. */
export function wordDone(model: WordModel | null | undefined, token: string): boolean {
  const word = lowerOf(token.normalize('NFC'));
  if (!model || word.length < 2) return false;
  const count = (of: string) => (model.uni.get(of) ?? 0) + (model.base?.uni.get(of) ?? 0);
  const own = count(word);
  if (own <= 0) return false;
  const longer = [...prefixRange(model, word), ...(model.base ? prefixRange(model.base, word) : [])];
  return longer.every((other) => other === word || count(other) <= own);
}

interface Stats {
  m: Row | undefined;
  n: number;
  /** The weight that is left to the estimate from fewer words: how many different ones have followed. */
  u: number;
}

function stats(m: Row | undefined): Stats {
  return { m, n: m ? sum([...m.values()]) : 0, u: m?.size ?? 0 };
}

function estimate({ m, n, u }: Stats, word: string, lower: number): number {
  return n > 0 ? ((m!.get(word) ?? 0) + u * lower) / (n + u) : lower;
}

function sum(values: readonly number[]): number {
  return values.reduce((all, value) => all + value, 0);
}
