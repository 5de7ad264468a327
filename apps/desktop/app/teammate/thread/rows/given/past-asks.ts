// Earlier answers that speak for a standing rule: "You sent these from the same folder before".
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { reliableFamily } from '#shared/teammate/rules/reliable-family.ts';
import { foldSent, type SentFile } from '#shared/teammate/standing/folded-sends.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import { time } from '../../view-model/waiting.ts';

export interface RuleContext {
  /** Only what this person asked for. */
  userId?: string;
  folderRoot: string;
  /** Only papers of this kind. */
  family?: string;
}

export interface PastAsk {
  title: string;
  who: string;
}

const MOST = 3;

/** The latest first, without the target for which the rule is offered. */
export function pastAsksFor(
  { tm, sentRecord }: Pick<ThreadEnv, 'tm'> & Partial<Pick<ThreadEnv, 'sentRecord'>>,
  targetId: string,
  { userId, folderRoot, family }: RuleContext,
): PastAsk[] {
  const { received, offers } = tm.state;
  const isLike = ({ name, snippet, remember }: OfferCandidate): boolean =>
    remember?.folderRoot === folderRoot && (!family || reliableFamily(name, snippet) === family);
  const found: (PastAsk & SentFile)[] = [];
  for (const { target, requester, createdAt } of received) {
    const hasGone = target.status === 'SENT' || target.status === 'APPROVED';
    if (target.id === targetId || !hasGone || (userId && requester.userId !== userId)) continue;
    const slot = offers[target.id];
    // Other files were found for it, too.
    const went = sentRecord?.(target.id)?.name;
    const rows = slot?.state === 'opened' ? slot.offer.candidates : [];
    const row = rows.find((one) => isLike(one) && (!went || one.name === went));
    if (!row) continue;
    const sent = { at: time(createdAt), file: row.name, personId: requester.userId };
    found.push({ title: row.name, who: requester.displayName, ...sent });
  }
  return foldSent(found)
    .slice(0, MOST)
    .map(({ title, who }) => ({ title, who }));
}
