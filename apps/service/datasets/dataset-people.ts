// Whom a dataset is shared with, beside those who work in its workspace: "The people above" of the app. Who may read what it
// holds is said by `sharing/seen-answers.ts`.
import { createHash } from 'node:crypto';
import type { DatasetRole, DatasetScope } from '#shared/service/datasets.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

export interface Sharing {
  accessScope: DatasetScope;
  /** By the person's id. */
  roles: Record<string, DatasetRole>;
}

/** The id under which what a form collects is listed and shared. Bookings have such an id themselves. */
export function lastingId({ id }: Workspace, dataset: string): string {
  const digits = createHash('sha1').update(`${id} ${dataset}`).digest('hex');
  return digits.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*$/, '$1-$2-5$3-8$4-$5');
}

/** By its lasting id. */
export function sharingOf(workspace: Workspace, id: string): Sharing {
  return people.of(workspace)[id] ?? { accessScope: 'WORKSPACE', roles: {} };
}

/** Whether what a form has collected is for some people alone. `own` is the dataset's id in its workspace. */
export function isForSome(workspace: Workspace, own: string): boolean {
  return sharingOf(workspace, lastingId(workspace, own)).accessScope === 'MEMBERS';
}

/** Whether any dataset of the workspace is shared with them. Answers it without a look at what there is. */
export function isAddedThere(workspace: Workspace, person: string): boolean {
  return Object.values(people.of(workspace)).some(({ roles }) => Object.hasOwn(roles, person));
}

/** Null forgets whom it was shared with. */
export function keepSharing(workspace: Workspace, id: string, sharing: Sharing | null): void {
  const all = people.of(workspace);
  if (sharing) all[id] = sharing;
  else delete all[id];
  people.keep(workspace);
}

/** Nobody keeps an owner or an admin off a dataset. */
export function runs({ roles }: Workspace, person: string): boolean {
  return roles[person] === 'OWNER' || roles[person] === 'ADMIN';
}

/** Somebody has left the workspace, and its datasets with it. */
export function leaveDatasets(workspace: Workspace, person: string): void {
  for (const [id, sharing] of Object.entries(people.of(workspace))) {
    if (!Object.hasOwn(sharing.roles, person)) continue;
    delete sharing.roles[person];
    keepSharing(workspace, id, sharing);
  }
}

const people = keptRecord<Record<string, Sharing>>('dataset-people.json', () => ({}));
