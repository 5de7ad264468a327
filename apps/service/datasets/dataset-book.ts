// The datasets of a workspace under ids that last, with the people who may use them beside those who work there. What forms
// collect and what can be booked are kept apart; whoever lists them sees both.
import { isInside } from '#shared/files/drive-path.ts';
import type { DatasetSummary } from '#shared/responses/dataset-summary.ts';
import { datasetSummaries } from '../../desktop/main/data/answer-routes.ts';
import { separateCopiedForms } from '../../desktop/main/data/copied-forms.ts';
import { bookingsOf, seenBookings } from '../booking/bookings.ts';
import { datasetsOf, openDatasets } from '../forms/form-datasets.ts';
import { areAnswersOpen, readsAnswers, worksIn } from '../sharing/seen-answers.ts';
import { whoLooks } from '../sharing/seen-store.ts';
import type { Place, WorkspaceBelonging } from '../workspaces/belongings.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { keepSharing, lastingId, runs, type Sharing, sharingOf } from './dataset-people.ts';

export interface NamedDataset {
  workspace: Workspace;
  kind: 'form' | 'booking';
  /** As the workspace itself knows it. */
  own: string;
}

/** A form's page is the one that shows what it has collected. */
export async function listedDatasets(workspace: Workspace): Promise<DatasetSummary[]> {
  const { id: workspaceId, store } = workspace;
  const place = { workspaceId, pageIdOf: (rel: string) => pageIdOf(store.keyOf(rel)) };
  const forms = await datasetSummaries(store, openDatasets(workspace), place);
  return [
    ...forms.map((form) => ({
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
    if (form && !areAnswersOpen(workspace, form)) return undefined;
    if (form) return { workspace, kind: 'form', own: form.id };
  }
  return undefined;
}

/**
 * Whether somebody who may read what a dataset holds may also change and delete it, by its lasting id. Who works in the workspace, but
 * was only let in to read what is for some people alone, leaves it as it is.
 */
export function decides(person: string, workspace: Workspace, id: string): boolean {
  const { accessScope, roles } = sharingOf(workspace, id);
  const isOpen = accessScope === 'WORKSPACE' || roles[person] === 'EDITOR' || runs(workspace, person);
  return isOpen && worksIn(workspace, person);
}

/** Whether somebody may read all that the forms and bookings at a place have collected, which goes where the place goes. */
export async function readsAllAt(person: string, { workspace, rel }: Place): Promise<boolean> {
  const forms = (await datasetsOf(workspace).entries()).filter(({ page }) => isInside(page, rel));
  const booked = bookingsOf(workspace).datasets.filter(({ folder }) => folder && isInside(folder, rel));
  return [...forms, ...booked].every((one) => readsAnswers(person, workspace, one));
}

/** What whoever may not is told. */
export const HOLDS_CLOSED_ANSWERS =
  'It holds answers or bookings that you may not read, and they would go along. Ask somebody who may.';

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
        const { accessScope, roles } = sharingOf(workspace, before);
        if (accessScope === 'WORKSPACE' && Object.keys(roles).length === 0) continue;
        const all = { ...Object.fromEntries(ran.map((one) => [one, 'EDITOR' as const])), ...roles };
        keepSharing(other, now, { accessScope, roles: all });
        keepSharing(workspace, before, null);
      }
    },
  };
}
