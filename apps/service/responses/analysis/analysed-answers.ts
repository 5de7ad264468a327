// The answers that an analysis is about: those of a page, of a folder's pages or of a whole workspace, as the person has filtered
// them.
import { isInside } from '#shared/files/drive-path.ts';
import type { PageDataset } from '#shared/responses/page-forms.ts';
import { pagesOf } from '../../../desktop/main/data/local-datasets.ts';
import { dateRange, listIn, queryIn } from '../../../desktop/main/data/responses/request-options.ts';
import { viewRows } from '../../../desktop/main/data/responses/table-rows.ts';
import { openDatasets } from '../../forms/form-datasets.ts';
import type { PersonsCall, Route, Routes } from '../../serving/area.ts';
import { readsAnswersAt } from '../../sharing/seen-answers.ts';
import { isGivenAnswers } from '../../sharing/stored-shares.ts';
import { folderOfId } from '../../workspaces/folder-ids.ts';
import { pathOfPageId } from '../../workspaces/page-id.ts';
import type { Workspace } from '../../workspaces/sample-workspaces.ts';
import { markedSet } from '../grading/marked-answers.ts';

export interface AnalysedScope {
  workspace: Workspace;
  /** Below the workspace; empty for all of it. */
  rel: string;
}

const SCOPES = ['pages', 'folders', 'workspaces'] as const;

/** The table for the routes below each kind of scope. */
export function inAllScopes(tableOf: (type: (typeof SCOPES)[number]) => Routes): Routes {
  const tables = SCOPES.map((type) =>
    Object.entries(tableOf(type)).map(([route, answer]): [string, Route] => [
      route.replace(' ', ` /${type}/:scope/responses`),
      answer,
    ]),
  );
  return Object.fromEntries(tables.flat());
}

/** Null where the person may not read the answers. */
export async function scopeOf(
  type: (typeof SCOPES)[number],
  { param, person, workspaces, request }: PersonsCall,
): Promise<AnalysedScope | null> {
  const named = findScope(type, param('scope'), workspaces);
  await named?.workspace.store.followed(named.rel);
  // A folder's id may have followed it only now.
  const found = findScope(type, param('scope'), workspaces);
  if (!found) return null;
  if ((found.workspace.roles[person.id] ?? 'VIEWER') !== 'VIEWER')
    return readsAnswersAt(person.id, found.workspace, found.rel) ? found : null;
  // They may have been shared with a folder, to be read.
  const isReading = request.method === 'GET' || new URL(request.url).pathname.endsWith('/collected-data');
  return isReading && isGivenAnswers(found.workspace, found.rel, person.id) ? found : null;
}

export interface AnalysedAnswers {
  answers: Record<string, unknown>[];
  /** The ids of the datasets that they are from. */
  datasets: string[];
}

export async function answersIn(scope: AnalysedScope, query: URLSearchParams): Promise<AnalysedAnswers> {
  const wanted = listIn(query.get('datasetId'));
  const chosen = (await readSets(scope)).filter(({ id }) => wanted.length === 0 || wanted.includes(id));
  const sets = chosen.map((set) => ({ ...set, fields: [] }));
  const rows = viewRows(sets, dateRange(query), queryIn(query.get('filter')));
  return { answers: rows.map(({ data }) => data), datasets: chosen.map(({ id }) => id) };
}

/** What the pages there have collected, as far as whoever has asked may read it. */
export async function readSets({ workspace, rel }: AnalysedScope): Promise<PageDataset[]> {
  const datasets = openDatasets(workspace);
  const pages = pagesOf(await datasets.withTimes()).filter(({ page }) => !rel || isInside(page, rel));
  const sets = (await Promise.all(pages.map(({ page }) => datasets.forPage(page)))).flat();
  return sets.map((set) => markedSet(workspace, set));
}

/** Whether whoever has asked may still read all that these datasets hold. One that is gone can't be asked about any more. */
export async function readsAll(workspace: Workspace, datasets: readonly string[]): Promise<boolean> {
  const open = new Set((await openDatasets(workspace).entries()).map(({ id }) => id));
  return datasets.every((id) => open.has(id));
}

export function findScope(
  type: (typeof SCOPES)[number],
  id: string,
  workspaces: readonly Workspace[],
): AnalysedScope | null {
  if (type === 'folders') return folderOfId(workspaces, id);
  const path = type === 'pages' ? pathOfPageId(id) : '';
  const workspace = workspaces.find((one) =>
    path ? path.startsWith(`${one.slug}/`) : [one.id, one.slug].includes(id),
  );
  return workspace ? { workspace, rel: path && workspace.store.relOf(path) } : null;
}
