// What the person's answers to others say of their files: which one was right for whom. The next list for the same people
// begins with what was right before. It changes no more than the order in which files are shown: what goes by itself is chosen
// without it. No word of an ask is kept, and nothing leaves this computer.
import { dirname } from 'node:path';
import type { LearnedChoice, LearnSummary } from '#shared/teammate/learning/learned.ts';
import { inLearnedOrder, leanOf, type Tally } from '#shared/teammate/learning/learned-order.ts';
import type { ReviewLog } from '#shared/teammate/learning/review-log.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type { AgentCore } from '../agent-core.ts';

export interface Reviews {
  /** Puts a list in order, and remembers for whom it is. */
  order(offer: OfferPlaintext, ask: ReceivedAsk): Promise<void>;
  /** False when nothing was learned from it: nothing was offered for it here, it says nothing, or its scope is paused. */
  learn(review: ReviewLog): Promise<boolean>;
  /** Takes back what was learned from that ask. Said twice in a row of the same people, nothing is learned of them any more. */
  wrong(targetId: string): boolean;
  resume(scope: string): boolean;
  summary(): LearnSummary;
  forget(): Promise<void>;
}

interface Kept {
  /** What is counted of whom, the newest last. */
  counted: (Tally & { scope: string; of: string })[];
  /** Lists that wait for an answer. */
  offered: Offered[];
  choices: Choice[];
  paused: LearnSummary['paused'];
  /** How often it was wrong since it was last right, by scope. */
  wrongsInRow: Record<string, number>;
  /** How often it was wrong in all. */
  wrongs: number;
  reviews: number;
  chosen: number;
  right: number;
  rightUnlearned: number;
}

interface Offered {
  targetId: string;
  scope: string;
  /** The first one as it was shown. */
  first: string | null;
  /** All of them, as they would stand if nothing had been learned. */
  refs: string[];
}

interface Choice extends LearnedChoice {
  yes: string[];
  no: string[];
  /** It stood first. */
  wasFirst?: boolean;
  /** It would have stood first without learning. */
  wasFirstUnlearned?: boolean;
}

const MOST_COUNTED = 2000;
const MOST_OFFERED = 100;
const MOST_CHOICES = 8;
const WRONGS_TO_PAUSE = 2;

type Uses = Pick<AgentCore, 'person' | 'store' | 'log' | 'search'>;

export async function openReviews(core: Uses): Promise<Reviews> {
  const kept = await core.store<Kept>('reviews', none());
  const keep = (): void =>
    void kept.keep().catch(() => core.log.warn('[learn] what was answered is not kept', {}));
  const isPaused = (scope: string) => kept.value.paused.some((one) => one.scope === scope);

  /** What is counted of each file: itself, its folder, and the kind of paper that it is. */
  async function traitsOf(refs: readonly string[]): Promise<Map<string, { name: string; traits: string[] }>> {
    const files = await core.search.own.about(refs, []);
    return new Map(
      files.map(({ ref, name, path, family }) => [
        ref,
        { name, traits: [`file:${ref}`, `folder:${dirname(path)}`, ...(family ? [`family:${family}`] : [])] },
      ]),
    );
  }

  function count(scope: string, of: string, change: Partial<Tally>): void {
    const { counted } = kept.value;
    const at = counted.findIndex((one) => one.scope === scope && one.of === of);
    const { yes, no } = counted[at] ?? { yes: 0, no: 0 };
    if (at >= 0) counted.splice(at, 1);
    const next = { yes: yes + (change.yes ?? 0), no: no + (change.no ?? 0) };
    if (next.yes > 0 || next.no > 0) counted.push({ scope, of, ...next });
    counted.splice(0, counted.length - MOST_COUNTED);
  }

  return {
    async order(offer, ask) {
      const { targetId, candidates } = offer;
      const scope = scopeOf(ask, core.person.userId);
      const refs = candidates.map(({ ref }) => ref);
      const tallies = Map.groupBy(
        kept.value.counted.filter((one) => one.scope === scope),
        ({ of }) => of,
      );
      if (tallies.size > 0 && !isPaused(scope) && (await wantsBest(core, offer, ask))) {
        const files = await traitsOf(refs);
        offer.candidates = inLearnedOrder(candidates, ({ ref }) =>
          leanOf((files.get(ref)?.traits ?? []).flatMap((trait) => tallies.get(trait) ?? [])),
        );
      }
      const others = kept.value.offered.filter((one) => one.targetId !== targetId);
      const first = offer.candidates[0]?.ref ?? null;
      kept.value.offered = [...others, { targetId, scope, first, refs }].slice(-MOST_OFFERED);
      keep();
    },
    async learn({ targetId, cards }) {
      const list = kept.value.offered.find((one) => one.targetId === targetId);
      if (!list || isPaused(list.scope)) return false;
      const { scope, first, refs } = list;
      const answered = cards.filter(({ ref, answer }) => refs.includes(ref) && /^(?:yes|no)$/.test(answer));
      const chosen = answered.find(({ answer }) => answer === 'yes')?.ref;
      if (answered.length === 0) return false;
      const files = await traitsOf(answered.map(({ ref }) => ref));
      // Two windows may have told the same.
      if (!kept.value.offered.includes(list)) return false;
      const yes = (chosen && files.get(chosen)?.traits) || [];
      const refused = answered.flatMap(({ ref }) => (ref === chosen ? [] : (files.get(ref)?.traits ?? [])));
      // What the right file and a wrong one have in common tells them not apart.
      const no = [...new Set(refused)].filter((trait) => !yes.includes(trait));
      for (const trait of yes) count(scope, trait, { yes: 1 });
      for (const trait of no) count(scope, trait, { no: 1 });
      const { value } = kept;
      value.offered = value.offered.filter((one) => one !== list);
      value.reviews++;
      if (chosen) {
        value.chosen++;
        const wasFirst = chosen === first;
        const wasFirstUnlearned = chosen === refs[0];
        if (wasFirstUnlearned) value.rightUnlearned++;
        if (wasFirst) {
          value.right++;
          delete value.wrongsInRow[scope];
        }
        const name = files.get(chosen)?.name ?? '';
        const at = new Date().toISOString();
        const choice = { targetId, name, scope, at, yes, no, wasFirst, wasFirstUnlearned };
        value.choices = [...value.choices, choice].slice(-MOST_CHOICES);
      }
      keep();
      return true;
    },
    wrong(targetId) {
      const { value } = kept;
      const choice = value.choices.find((one) => one.targetId === targetId);
      if (!choice) return false;
      const { scope, yes, no } = choice;
      if (choice.wasFirst) value.right--;
      if (choice.wasFirstUnlearned) value.rightUnlearned--;
      value.choices = value.choices.filter((one) => one !== choice);
      for (const trait of yes) count(scope, trait, { yes: -1 });
      for (const trait of no) count(scope, trait, { no: -1 });
      const inRow = (value.wrongsInRow[scope] ?? 0) + 1;
      value.wrongsInRow[scope] = inRow;
      value.wrongs++;
      if (inRow >= WRONGS_TO_PAUSE && !isPaused(scope))
        value.paused.push({ scope, since: new Date().toISOString() });
      keep();
      return true;
    },
    resume(scope) {
      if (!isPaused(scope)) return false;
      kept.value.paused = kept.value.paused.filter((one) => one.scope !== scope);
      delete kept.value.wrongsInRow[scope];
      keep();
      return true;
    },
    summary() {
      const { paused, reviews, chosen, right, rightUnlearned, wrongs, choices } = kept.value;
      return {
        paused,
        reviews,
        firstRight: { right, of: chosen },
        firstRightBase: { right: rightUnlearned, of: chosen },
        wrongs,
        choices: choices.map(({ targetId, name, scope, at }) => ({ targetId, name, scope, at })).toReversed(),
      };
    },
    async forget() {
      kept.value = none();
      await kept.keep();
    },
  };
}

function none(): Kept {
  return {
    counted: [],
    offered: [],
    choices: [],
    paused: [],
    wrongsInRow: {},
    wrongs: 0,
    reviews: 0,
    chosen: 0,
    right: 0,
    rightUnlearned: 0,
  };
}

function scopeOf({ via, connection, requester }: ReceivedAsk, own: string): string {
  if (via === 'connection' && connection) return `firm:${connection.id}`;
  return requester.userId === own ? 'self' : `person:${requester.userId}`;
}

/** One file is wanted, and no order is asked for: "the newest invoice" stays the newest. */
async function wantsBest(
  { search }: Uses,
  { candidates, fieldAsk, decision }: OfferPlaintext,
  { text, createdAt }: ReceivedAsk,
): Promise<boolean> {
  if (candidates.length < 2 || fieldAsk || decision === 'set') return false;
  const { shape, parts, wantsLatest, asked } = await search.understand(text, createdAt);
  return shape === 'file' && !parts && !wantsLatest && !asked.order.sort && !asked.order.stepBack;
}
