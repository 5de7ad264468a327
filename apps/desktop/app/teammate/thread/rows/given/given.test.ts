/*
 * Checks the two plain functions behind these rows without drawing anything: pastAsksFor, which
 * picks earlier answers for a rule, and teamAskLine. envOf builds just the part of the state that
 * pastAsksFor reads.
 */
import { expect, test } from 'vitest';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { FIRST_STATE } from '../../../model/model-state.ts';
import { ago, candidate, opened, receivedAsk, WORKSPACE } from '../../scripted/records.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import { teamAskLine } from './ask-in.tsx';
import { pastAsksFor } from './past-asks.ts';

const folder = (folderRoot: string) => ({ remember: { folder: 'Invoices', folderRoot, team: true } });

/** Each sent so many minutes ago. */
function envOf(sent: Record<string, { minutes: number; row: OfferCandidate }>): Pick<ThreadEnv, 'tm'> {
  const asks = Object.entries(sent).map(([id, { minutes }]) =>
    receivedAsk(id, id, { createdAt: ago(minutes), target: { status: 'SENT' } }),
  );
  // Offers are keyed by the target's id, not the ask's, because pastAsksFor looks them up that
  // way.
  const offers = Object.fromEntries(asks.map((ask) => [ask.target.id, opened(ask, [sent[ask.id]!.row])]));
  return { tm: { state: { ...FIRST_STATE, received: asks, offers } } as unknown as ThreadEnv['tm'] };
}

test('earlier answers from the same folder speak for a rule, the latest first', () => {
  const row = (name: string, root = '/invoices') => candidate(name, name, folder(root));
  // The entries stand out of time order, so the expected order can't come from the input.
  const env = envOf({
    old: { minutes: 50, row: row('Invoice 2024-01.pdf') },
    elsewhere: { minutes: 5, row: row('Invoice 2024-05.pdf', '/plans') },
    this: { minutes: 1, row: row('Invoice 2024-06.pdf') },
    plan: { minutes: 20, row: row('Floor plan.pdf') },
    new: { minutes: 10, row: row('Invoice 2024-04.pdf') },
    again: { minutes: 17, row: row('Invoice 2024-04.pdf') },
    older: { minutes: 90, row: row('Invoice 2023-12.pdf') },
  });
  const titles = (more: object) =>
    pastAsksFor(env, 'this-target', { folderRoot: '/invoices', ...more }).map(({ title }) => title);
  // "this" is the excluded target and "elsewhere" has another root. "again" (17 minutes) folds
  // into "new" (10), then come "plan" (20) and "old" (50); "older" (90) would be the fourth, past
  // the limit of three.
  expect(titles({})).toEqual(['Invoice 2024-04.pdf', 'Floor plan.pdf', 'Invoice 2024-01.pdf']);
  // Without the floor plan a place is free, and the one from 90 minutes ago moves up.
  expect(titles({ family: 'invoice' })).toEqual([
    'Invoice 2024-04.pdf',
    'Invoice 2024-01.pdf',
    'Invoice 2023-12.pdf',
  ]);
  expect(titles({ userId: 'chiara' })).toEqual([]);
  // For the latest one, another file went than the one that was found first.
  const record = (id: string) =>
    /^(?:new|again)-/.test(id) ? { targetId: id, name: 'Lease.pdf', at: 0 } : null;
  const like = { folderRoot: '/invoices', family: 'invoice' };
  expect(pastAsksFor({ ...env, sentRecord: record }, 'this-target', like)[0]!.title).toBe(
    'Invoice 2024-01.pdf',
  );
});

test('who asks everybody says so, with the team’s name where it is one', () => {
  // Joins the key and its values, so the result shows both the chosen text and what was put into
  // it.
  const t = (key: string, more?: object): string => [key, ...Object.values(more ?? {})].join(' ');
  const lineIn = (kind: 'STANDARD' | 'PERSONAL') => {
    const workspaces = [{ id: WORKSPACE, name: 'Harbour Studio', kind, enabled: true }];
    const tm = { state: { ...FIRST_STATE, workspaces, workspaceId: WORKSPACE } } as unknown as ThreadEnv['tm'];
    return teamAskLine({ t, tm }, 'Ben Okafor');
  };
  expect(lineIn('STANDARD')).toBe('teammate.main.askedEveryone Ben Harbour Studio');
  expect(lineIn('PERSONAL')).toBe('teammate.main.askedEveryoneAny Ben');
});
