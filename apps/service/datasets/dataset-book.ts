// The datasets of a workspace under ids that last, with the people who may use them beside those who work there. What forms
// collect and what can be booked are kept apart; whoever lists them sees both.
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { DatasetSummary } from '#shared/responses/dataset-summary.ts';
import type { DatasetRole, DatasetScope } from '#shared/service/datasets.ts';
import { datasetSummaries } from '../../desktop/main/data/answer-routes.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import { bookingsOf } from '../booking/bookings.ts';
import { datasetsOf } from '../forms/form-datasets.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

export interface Sharing {
  accessScope: DatasetScope;
  /** By the person's id. */
  roles: Record<string, DatasetRole>;
}

export interface NamedDataset {
  workspace: Workspace;
  kind: 'form' | 'booking';
  /** As the workspace itself knows it. */
  own: string;
}

export function lastingId({ id }: Workspace, dataset: string): string {
  const digits = createHash('sha1').update(`${id} ${dataset}`).digest('hex');
  return digits.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*$/, '$1-$2-5$3-8$4-$5');
}

/** A form's page is the one that shows what it has collected. */
export async function listedDatasets(workspace: Workspace): Promise<DatasetSummary[]> {
  const { id: workspaceId, store } = workspace;
  const place = { workspaceId, pageIdOf: (rel: string) => pageIdOf(store.keyOf(rel)) };
  const forms = await datasetSummaries(store, datasetsOf(workspace), place);
  return [
    ...forms.map((form) => ({
      ...form,
      id: lastingId(workspace, form.id),
      ...(!form.sourcePage?.deleted && { rawViewPageId: form.createdFromPageId }),
    })),
    ...bookingsOf(workspace).datasets.map(({ id, name, taken }) => ({
      ...{ id, name, kind: 'booking', workspaceId, _count: { rows: taken.length } },
    })),
  ];
}

export async function namedDataset(
  workspaces: readonly Workspace[],
  id: string,
): Promise<NamedDataset | undefined> {
  for (const workspace of workspaces) {
    if (bookingsOf(workspace).dataset(id)) return { workspace, kind: 'booking', own: id };
    const entries = await datasetsOf(workspace).entries();
    const form = entries.find((entry) => lastingId(workspace, entry.id) === id);
    if (form) return { workspace, kind: 'form', own: form.id };
  }
  return undefined;
}

export function sharingOf(workspace: Workspace, id: string): Sharing {
  return sharedIn(workspace)[id] ?? { accessScope: 'WORKSPACE', roles: {} };
}

/** Null forgets whom it was shared with. */
export function keepSharing(workspace: Workspace, id: string, sharing: Sharing | null): void {
  const all = sharedIn(workspace);
  if (sharing) all[id] = sharing;
  else delete all[id];
  mkdirSync(join(workspace.store.root, APP_DIR), { recursive: true });
  writeFileSync(fileOf(workspace), JSON.stringify(all));
}

const opened = new WeakMap<Workspace, Record<string, Sharing>>();

function sharedIn(workspace: Workspace): Record<string, Sharing> {
  const known = opened.get(workspace) ?? read(workspace);
  opened.set(workspace, known);
  return known;
}

function fileOf({ store }: Workspace): string {
  return join(store.root, APP_DIR, 'dataset-people.json');
}

function read(workspace: Workspace): Record<string, Sharing> {
  try {
    return JSON.parse(readFileSync(fileOf(workspace), 'utf8'));
  } catch {
    return {};
  }
}
