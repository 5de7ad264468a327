// What an empty conversation offers to begin with, and which few of it a person is shown today. The same seed and the same
// person give the same choice in the same order.
import type { OutputTypeId } from '#shared/page/making/output-types.ts';
import { seededRandom } from '#shared/values/seeded-random.ts';
import type { TriedKind, TriedKinds } from './tried.ts';

export type ChipAction =
  /** `message` is the key of the text that is sent. */
  | { type: 'send'; message: string }
  | { type: 'say'; text: string }
  /** The text goes along with the files that the person then picks. */
  | { type: 'attach'; message: string }
  | { type: 'save' }
  | { type: 'resend' };

/** Something to press in place of writing. */
export interface ChatChip {
  id: string;
  /** The key of its words. Empty for a chip with a text of its own. */
  label: string;
  text?: string;
  icon?: string;
  action: ChipAction;
  /** What it leads to. */
  kind?: TriedKind;
  /** Only offered where this can be had. */
  needs?: 'video';
}

/** The order is also the one in which chosen starters stand. */
export const STARTERS: readonly ChatChip[] = [
  starter('quiz', 'quiz', 'page'),
  starter('slides', 'slides', 'page'),
  {
    id: 'fromFile',
    label: 'chat.start.fromFile',
    icon: 'upload',
    kind: 'upload',
    action: { type: 'attach', message: 'chat.start.fromFileMsg' },
  },
  starter('letter', 'letter', 'doc'),
  starter('form', 'form', 'page'),
  starter('picture', 'picture', 'image'),
  starter('plan', 'plan', 'plan'),
  starter('gradebook', 'sheet', 'sheet'),
  starter('site', 'site', 'page'),
  starter('exitTicket', 'quiz', 'page'),
  starter('worksheet', 'worksheet', 'page'),
  starter('reviewGame', 'game', 'page'),
  starter('rubric', 'rubric', 'doc'),
  starter('flashcards', 'cards', 'page'),
  starter('newsletter', 'news', 'doc'),
  { ...starter('video', 'video', 'video'), needs: 'video' },
];

/** A first conversation begins with one of these. */
export const FIRST_STARTERS: readonly string[] = [
  ...['quiz', 'slides', 'fromFile', 'letter', 'plan', 'gradebook', 'site'],
];

export interface StarterWishes {
  max?: number;
  seed: number;
  /** What can be had here beyond the usual. */
  available?: readonly string[];
  /** Ids of starters that are not offered. */
  exclude?: readonly string[];
  /** It is the person's first conversation. */
  first?: boolean;
  tried?: TriedKinds;
  /** What has become possible lately. One starter that leads to it stands first. */
  newKinds?: readonly string[];
}

export function pickStarters(wishes: StarterWishes): ChatChip[] {
  const { max = 4, seed, available = [], exclude = [], first = false, tried = {}, newKinds = [] } = wishes;
  const offered = STARTERS.filter(
    ({ id, needs }) => (!needs || available.includes(needs)) && !exclude.includes(id),
  );
  const pool = shuffled(first ? offered.filter(({ id }) => FIRST_STARTERS.includes(id)) : offered, seed);
  const isTried = ({ kind }: ChatChip) => kind !== undefined && tried[kind] !== undefined;
  const fresh = pool.filter((one) => !isTried(one));
  const made = pool.filter(isTried);

  const featured = offered.find(({ kind }) => kind && newKinds.includes(kind));
  const picked = featured ? [featured] : [];
  const add = (from: ChatChip[], mostOfKind: number) => {
    for (const one of from) {
      if (picked.length >= max) return;
      const asksForFiles =
        one.action.type === 'attach' && picked.some(({ action }) => action.type === 'attach');
      const ofKind = one.kind ? picked.filter(({ kind }) => kind === one.kind).length : 0;
      if (!picked.includes(one) && !asksForFiles && ofKind < mostOfKind) picked.push(one);
    }
  };
  const mostOfKind = first ? 1 : 2;
  for (const from of [fresh, made]) {
    add(from, mostOfKind);
    add(from, Number.POSITIVE_INFINITY);
  }
  const others = STARTERS.filter((one) => one !== featured && picked.includes(one));
  return featured ? [featured, ...others] : others;
}

/** The starters that lead to something that can't be made here, as `exclude` of `pickStarters`. */
export function startersBeyond(makes: readonly OutputTypeId[]): string[] {
  const needed: Partial<Record<TriedKind, OutputTypeId>> = {
    ...({ page: 'webpage', doc: 'doc', sheet: 'sheet', image: 'image' } as const),
  };
  return STARTERS.filter(({ id, kind }) => {
    const type = id === 'slides' ? 'presentation' : kind && needed[kind];
    return type && !makes.includes(type);
  }).map(({ id }) => id);
}

/** New starters every day, the same ones all day. */
export function seedOfDay(now = new Date()): number {
  return (now.getFullYear() * 12 + now.getMonth()) * 31 + now.getDate();
}

function starter(id: string, icon: string, kind: TriedKind): ChatChip {
  return {
    id,
    label: `chat.start.${id}`,
    icon,
    action: { type: 'send', message: `chat.start.${id}Msg` },
    kind,
  };
}

function shuffled<T>(list: readonly T[], seed: number): T[] {
  const random = seededRandom(seed);
  return list
    .map((one) => ({ one, key: random() }))
    .sort((a, b) => a.key - b.key)
    .map(({ one }) => one);
}
