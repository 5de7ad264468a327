/*
 * Checks how a list of connections is split into a team's clients and a person's firms, from
 * connections written as short lines.
 */
import { expect, test } from 'vitest';
import type { Connection } from '../../thread/connections/connections-client.ts';
import { outsideOf } from './firms.tsx';

/** "firm a ACTIVE team-1": how a connection is seen, its id, its status and the firm's team. */
function connections(...lines: string[]): Connection[] {
  // Words after the fourth are ignored, but the whole line becomes the firm's name. That shows
  // which of two connections with the id `d` was kept: the first.
  return lines.map((line) => {
    const [side, id, status, workspaceId] = line.split(' ');
    return { id, side, status, firm: { workspaceId, name: line } } as Connection;
  });
}

test('a team’s clients are those that weren’t sent away, and each active firm is there once', () => {
  const list = connections(
    'firm a PENDING team-1',
    'firm b REVOKED team-1',
    'firm c ACTIVE team-2',
    'client d ACTIVE team-3',
    'client d ACTIVE team-3 again',
    'client e EXPIRED team-4',
  );
  const ids = (of: Connection[]) => of.map(({ firm }) => firm.name);
  const { clients, firms } = outsideOf(list, 'team-1');
  expect([ids(clients), ids(firms)]).toEqual([['firm a PENDING team-1'], ['client d ACTIVE team-3']]);
  expect(outsideOf(list, null).clients).toEqual([]);
});
