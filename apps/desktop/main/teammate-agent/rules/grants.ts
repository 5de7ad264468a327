// Grants as rules of this computer's book: one for each folder, receiver and kind of paper.

import { randomUUID } from 'node:crypto';
import { clampCap } from '#shared/teammate/standing/daily-cap.ts';
import type { EngineGrant, EngineRule, NewGrant } from '#shared/teammate/standing/engine-records.ts';
import type { RuleBook } from './rule-book.ts';

/** The rule that there is already, turned on again, or a new one. `more` is kept with it. */
export async function keepGrant(
  book: RuleBook,
  { words = '', dailyCap, ...grant }: NewGrant,
  more: Partial<EngineRule> = {},
): Promise<EngineRule> {
  const known = ruleOfGrant(book, grant);
  const cap = dailyCap !== undefined && { dailyCap };
  if (known) return (await book.change(known.id, { enabled: true, ...cap, ...more }))!;
  const { to, folder } = grant;
  const people = to.kind === 'person' ? [to.userId] : [];
  const rule: EngineRule = {
    id: randomUUID(),
    effect: 'auto',
    words,
    topics: [],
    families: [],
    folders: [folder],
    fileTypes: [],
    keywords: [],
    people,
    scope: to.kind === 'person' ? { kind: 'people', ids: people } : { kind: 'team', ids: [to.workspaceId] },
    source: 'remembered',
    dailyCap: clampCap(dailyCap),
    enabled: true,
    createdAt: Date.now(),
    grant,
    ...more,
  };
  await book.add([rule]);
  return rule;
}

export function ruleOfGrant(book: RuleBook, grant: EngineGrant): EngineRule | undefined {
  return book.list().find((rule) => rule.grant && saidBy(rule.grant) === saidBy(grant));
}

function saidBy({ deviceId, folder, family, to }: EngineGrant): string {
  const receiver = to.kind === 'person' ? to.userId : '';
  return JSON.stringify([deviceId, folder, family ?? null, to.kind, receiver, to.workspaceId ?? null]);
}
