// The datasets of a workspace under ids that last, with the people who may use them beside those who work there. What forms
// collect and what can be booked are kept apart; whoever lists them sees both.
import { createHash } from 'node:crypto';
import { isInside } from '#shared/files/drive-path.ts';
import type { DatasetSummary } from '#shared/responses/dataset-summary.ts';
import type { DatasetRole, DatasetScope } from '#shared/service/datasets.ts';
import { datasetSummaries } from '../../desktop/main/data/answer-routes.ts';
import { separateCopiedForms } from '../../desktop/main/data/copied-forms.ts';
import type { DatasetTimes } from '../../desktop/main/data/local-datasets.ts';
import { bookingsOf, seenBookings } from '../booking/bookings.ts';
import { datasetsOf } from '../forms/form-datasets.ts';
import { areAnswersSeen } from '../sharing/seen-answers.ts';
import { whoLooks } from '../sharing/seen-store.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
import { pageIdOf, pathOfPageId } from '../workspaces/page-id.ts';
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

/** Whether whoever has asked may read what its page collects. */
export function isOpenDataset(workspace: Workspace, { createdFromPageId }: DatasetSummary): boolean {
  const path = createdFromPageId ? pathOfPageId(createdFromPageId) : '';
  return areAnswersSeen(workspace, path.slice(workspace.slug.length + 1));
}

/** A form's page is the one that shows what it has collected. */
export async function listedDatasets(workspace: Workspace): Promise<DatasetSummary[]> {
  const { id: workspaceId, store } = workspace;
  const place = { workspaceId, pageIdOf: (rel: string) => pageIdOf(store.keyOf(rel)) };
  const forms = await datasetSummaries(store, datasetsOf(workspace), place);
  return [
    ...forms
      .filter((form) => isOpenDataset(workspace, form))
      .map((form) => ({
        ...form,
        id: lastingId(workspace, form.id),
        ...(!form.sourcePage?.deleted && { rawViewPageId: form.createdFromPageId }),
      })),
    ...seenBookings(workspace).map(({ id, name, taken }) => ({
      id,
      name,
      kind: 'booking',
      workspaceId,
      _count: { rows: taken.length },
    })),
  ];
}

/** One whose answers are closed to whoever has asked isn't there. */
export async function namedDataset(
  workspaces: readonly Workspace[],
  id: string,
): Promise<NamedDataset | undefined> {
  for (const workspace of workspaces) {
    if (seenBookings(workspace).some((one) => one.id === id)) return { workspace, kind: 'booking', own: id };
    const entries = await datasetsOf(workspace).entries();
    const form = entries.find((entry) => lastingId(workspace, entry.id) === id);
    if (form && !areAnswersSeen(workspace, form.page)) return undefined;
    if (form) return { workspace, kind: 'form', own: form.id };
  }
  return undefined;
}

export function sharingOf(workspace: Workspace, id: string): Sharing {
  return people.of(workspace)[id] ?? { accessScope: 'WORKSPACE', roles: {} };
}

/** Whether whoever has asked may read what a form has collected, where they read answers at all. `own` is as in `NamedDataset`. */
export function areAnswersOpen(workspace: Workspace, own: string): boolean {
  const person = whoLooks();
  const { accessScope, roles } = sharingOf(workspace, lastingId(workspace, own));
  return (
    accessScope === 'WORKSPACE' || person === null || runs(workspace, person) || Object.hasOwn(roles, person)
  );
}

/** The times of the answers that whoever has asked may read. */
export async function openTimes(workspace: Workspace): Promise<DatasetTimes[]> {
  return (await datasetsOf(workspace).withTimes()).filter(({ id }) => areAnswersOpen(workspace, id));
}

export function runs({ roles }: Workspace, person: string): boolean {
  return roles[person] === 'OWNER' || roles[person] === 'ADMIN';
}

/**
 * The forms of a copied page, or of the pages in a copied folder, collect for themselves. Where only some people read the answers to a
 * form, those to its copy are for the same people, and for whoever has copied it. `from` is the workspace of what was copied: of its
 * people, those who don't belong to the copy's own hear nothing of what the copy collects.
 */
export async function separateForms(
  workspace: Workspace,
  rel: string,
  from = workspace,
  person = whoLooks(),
): Promise<void> {
  const datasets = datasetsOf(workspace);
  const renamed = new Map<string, string>();
  await separateCopiedForms(workspace.store, datasets, rel, datasetsOf(from), renamed);
  for (const [formKey, copyKey] of renamed) {
    const form = await datasetsOf(from).datasetOf(formKey);
    const copy = await datasets.datasetOf(copyKey);
    if (!form || !copy) continue;
    const { accessScope, roles } = sharingOf(from, lastingId(from, form));
    if (accessScope === 'WORKSPACE') continue;
    const own: Sharing['roles'] = person && !runs(workspace, person) ? { [person]: 'EDITOR' } : {};
    const there = Object.entries(roles).filter(([id]) => from === workspace || workspace.roles[id]);
    const sharing = { accessScope, roles: { ...own, ...Object.fromEntries(there) } };
    keepSharing(workspace, lastingId(workspace, copy), sharing);
  }
}

/**
 * What a form or a booking has collected for some people alone is for the same people once it lies in another workspace, and for those
 * who ran this one.
 */
export function followedSharing(workspace: Workspace): WorkspaceBelonging {
  return {
    name: 'people of datasets',
    moved() {},
    /** The forms' datasets have gone ahead. Bookings follow, and keep their ids. */
    async carried(from, { workspace: other, rel }) {
      const forms = (await datasetsOf(other).entries()).filter(({ page }) => isInside(page, rel));
      const booked = bookingsOf(workspace).datasets.filter(({ folder }) => folder && isInside(folder, from));
      const own = [
        ...forms.map(({ id }) => ({ before: lastingId(workspace, id), now: lastingId(other, id) })),
        ...booked.map(({ id }) => ({ before: id, now: id })),
      ];
      const ran = Object.keys(other.roles).filter((id) => runs(workspace, id) && !runs(other, id));
      for (const { before, now } of own) {
        const sharing = people.of(workspace)[before];
        if (!sharing) continue;
        const roles = { ...Object.fromEntries(ran.map((one) => [one, 'EDITOR' as const])), ...sharing.roles };
        keepSharing(other, now, { ...sharing, roles });
        keepSharing(workspace, before, null);
      }
    },
  };
}

/** Somebody has left the workspace, and its datasets with it. */
export function leaveDatasets(workspace: Workspace, person: string): void {
  for (const [id, sharing] of Object.entries(people.of(workspace))) {
    if (!Object.hasOwn(sharing.roles, person)) continue;
    delete sharing.roles[person];
    keepSharing(workspace, id, sharing);
  }
}

/** Null forgets whom it was shared with. */
export function keepSharing(workspace: Workspace, id: string, sharing: Sharing | null): void {
  const all = people.of(workspace);
  if (sharing) all[id] = sharing;
  else delete all[id];
  people.keep(workspace);
}

const people = keptRecord<Record<string, Sharing>>('dataset-people.json', () => ({}));
