// Reads what a model says of a game: pairs to remember, quick questions, things for bins, or steps in their order.
import { COUNT, FULL_PAIRS, LEN } from './limits.ts';
import {
  clip,
  type Group,
  groupsOf,
  head,
  list,
  type PlayedHead,
  rec,
  sameKey,
  strings,
  typeOf,
} from './read-entries.ts';

export interface GamePair {
  a: string;
  b: string;
}

export interface Round {
  prompt: string;
  answer: string;
  wrong: string[];
}

export type PairsSpec = PlayedHead & { type: 'pairs'; pairs: GamePair[] };
export type QuickfireSpec = PlayedHead & { type: 'quickfire'; rounds: Round[] };
export type BinsSpec = PlayedHead & { type: 'bins'; bins: Group[] };
export type OrderSpec = PlayedHead & { type: 'order'; items: string[] };
export type GameSpec = PairsSpec | QuickfireSpec | BinsSpec | OrderSpec;

/** Nothing when the answer names no game, or holds too little for one. */
export function readGameSpec(value: unknown): GameSpec | undefined {
  const answer = rec(value);
  if (!answer) return undefined;
  const type = typeOf(answer);
  switch (type) {
    case 'pairs': {
      const pairs = list(answer.pairs, COUNT.gamePairs[1], readPair, ({ a, b }) => [a, b], true);
      const bins = pairs.length < FULL_PAIRS ? pairsAsBins(answer.pairs, head(answer)) : undefined;
      return bins ?? (pairs.length < COUNT.gamePairs[0] ? undefined : { type, ...head(answer), pairs });
    }
    case 'quickfire': {
      const rounds = list(answer.rounds, COUNT.rounds[1], readRound, ({ prompt }) => [prompt]);
      return rounds.length < COUNT.rounds[0] ? undefined : { type, ...head(answer), rounds };
    }
    case 'bins': {
      const bins = readBins(answer.bins);
      while (bins && totalOf(bins) > COUNT.binTotal[1]) fullestOf(bins).items.pop();
      return bins && totalOf(bins) >= COUNT.binTotal[0] ? { type, ...head(answer), bins } : undefined;
    }
    case 'order': {
      const items = strings(answer.items, COUNT.order[1], LEN.step);
      return items.length < COUNT.order[0] ? undefined : { type, ...head(answer), items };
    }
    default:
      return undefined;
  }
}

/** Several things that belong to one answer are no pairs to remember, but things to sort. */
export function pairsAsBins(value: unknown, fields: PlayedHead): BinsSpec | undefined {
  const groups = new Map<string, Group>();
  for (const raw of Array.isArray(value) ? value : []) {
    const entry = rec(raw);
    if (!entry) continue;
    const [item, name] = [clip(entry.a, LEN.binItem), clip(entry.b, LEN.bin)];
    const group = groups.get(sameKey(name)) ?? { name, items: [] };
    groups.set(sameKey(name), group);
    group.items.push(item);
  }
  if (![...groups.values()].some(({ items }) => items.length > 1)) return undefined;
  const bins = readBins([...groups.values()]);
  const total = bins ? totalOf(bins) : 0;
  if (!bins || total < COUNT.binTotal[0] || total > COUNT.binTotal[1]) return undefined;
  // How pairs are played doesn't tell how things are sorted.
  return { type: 'bins', ...fields, howTo: '', bins };
}

function readPair(value: unknown): GamePair | undefined {
  const entry = rec(value);
  const [a, b] = [clip(entry?.a, LEN.a), clip(entry?.b, LEN.b)];
  return a && b ? { a, b } : undefined;
}

function readRound(value: unknown): Round | undefined {
  const entry = rec(value);
  const [prompt, answer] = [clip(entry?.prompt, LEN.prompt), clip(entry?.answer, LEN.answer)];
  if (!prompt || !answer) return undefined;
  // An answer that is offered twice, or that is also a wrong one, would make the round unfair.
  const met = new Set([sameKey(answer)]);
  const wrong = strings(entry?.wrong, 10, LEN.answer).filter((text) => {
    const isNew = !met.has(sameKey(text));
    met.add(sameKey(text));
    return isNew;
  });
  return wrong.length < COUNT.wrong[0] ? undefined : { prompt, answer, wrong: wrong.slice(0, COUNT.wrong[1]) };
}

function readBins(value: unknown): Group[] | undefined {
  return groupsOf(value, COUNT.bins, COUNT.binItems, LEN.bin, LEN.binItem);
}

function totalOf(bins: Group[]): number {
  return bins.reduce((total, { items }) => total + items.length, 0);
}

function fullestOf(bins: Group[]): Group {
  return bins.reduce((fullest, bin) => (bin.items.length > fullest.items.length ? bin : fullest));
}
