// The samples that are on the web from the first day.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { sitesOf } from './published-sites.ts';

/** By the workspace's id. */
const SAMPLE_SITES: Readonly<Record<string, readonly string[]>> = {
  'ws-ada': ['Reading list', 'Book evening'],
  'ws-ben': ['Class 7b/Life on the coast'],
  'ws-harbour': ['Open day'],
};
const PUBLISHED_AT = '2026-03-02T09:00:00.000Z';

/** To be called once the workspaces have their files. What people publish or take back later stays as they left it. */
export async function publishSamples(workspaces: readonly Workspace[]): Promise<void> {
  await Promise.all(
    workspaces.map(async (workspace) => {
      const sites = sitesOf(workspace);
      for (const folder of sites.isNew ? (SAMPLE_SITES[workspace.id] ?? []) : []) {
        if (!existsSync(join(workspace.store.root, folder))) continue;
        await sites.publishFolder(folder, {
          visibility: 'public',
          feedListed: true,
          publishedAt: PUBLISHED_AT,
        });
      }
    }),
  );
}
