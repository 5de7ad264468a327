// What only a service knows of a workspace's folders, beside what the desktop's own list says: who else sees them, and
// which are published.
import { json } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { readersOf } from '../sharing/shared-folders.ts';
import type { Workspace } from './sample-workspaces.ts';

export function withFolderFacts(workspace: Workspace, drive: RouteTable): RouteTable {
  const { id, kind, roles } = workspace;
  const route = `GET /workspaces/${id}/folders`;
  return {
    ...drive,
    async [route](call, rest) {
      const list = JSON.parse(String((await drive[route]!(call, rest))?.body));
      for (const folder of list.myDrive) {
        const memberCount = new Set([...Object.keys(roles), ...readersOf(workspace, folder.slug)]).size;
        Object.assign(folder, {
          memberCount,
          hasOtherMembers: memberCount > 1,
          accessScope: kind === 'PERSONAL' ? 'PRIVATE' : 'OPEN',
          lastPublishedAt: sitesOf(workspace).siteOf(folder.slug)?.publishedAt ?? null,
        });
      }
      return json(200, list);
    },
  };
}
