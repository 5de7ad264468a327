// An account may have been made with somebody else's address, or been a guest's of whom a link has come. Once its person is there, it is
// theirs alone.
import type { World } from '../serving/area.ts';
import type { Person } from './people.ts';
import type { Session } from './sessions.ts';

/**
 * Whatever let others into the account is good for nothing any more; the session from which its person asks may stay. Who was let into
 * its workspaces stays there, since these may be their colleagues: they are told of them.
 */
export function claimAccount(
  { people, sessions, workspaces, notices }: Pick<World, 'people' | 'sessions' | 'workspaces' | 'notices'>,
  person: Person,
  stays?: Session | null,
): void {
  sessions.endAllOf(person, stays);
  people.claim(person);
  for (const { id, slug, name, roles } of workspaces) {
    if (roles[person.id] !== 'OWNER') continue;
    for (const other of Object.keys(roles)
      .filter((one) => one !== person.id)
      .slice(0, MOST_TOLD)) {
      notices.tell(person.id, {
        type: 'workspace_person',
        workspaceId: id,
        resourceId: other,
        deepLink: `/app/${encodeURIComponent(slug)}?wsSettings=members`,
        data: { actor: people.find('id', other)?.displayName ?? '', workspace: name, page: name },
      });
    }
  }
}

const MOST_TOLD = 10;
