// Joins the AI's jobs on pages to the local API. Their code is loaded with the first request for one of them.
import { ELEMENT_CREATE_ROUTE } from '#shared/page/making/element-job.ts';
import { PAGE_EDIT_ROUTE } from '#shared/page/making/page-edit-job.ts';
import type { LocalDatasets } from '../data/local-datasets.ts';
import type { LocalApiDependencies, ServiceRoute } from '../local-api/local-api.ts';
import type { LocalPageEdit, LocalPageEditOptions } from './page-edit/local-page-edit.ts';

export interface PageWritingOptions extends LocalPageEditOptions {
  /** Where the quizzes and forms that are made keep their answers. */
  datasets: LocalDatasets;
}

export function installPageWriting(
  options: PageWritingOptions,
): Required<Pick<LocalApiDependencies, 'services' | 'saveFence'>> {
  let edits: LocalPageEdit | undefined;
  const pageEdit = loadedFor(PAGE_EDIT_ROUTE, async () => {
    const { LocalPageEdit } = await import('./page-edit/local-page-edit.ts');
    edits = new LocalPageEdit(options);
    return edits;
  });
  const elementCreate = loadedFor(ELEMENT_CREATE_ROUTE, async () => {
    const { LocalElementCreate } = await import('./elements/local-element-create.ts');
    return new LocalElementCreate(options);
  });
  return {
    services: [pageEdit, elementCreate],
    saveFence: (rel, jobId) => edits?.saveFence(rel, jobId) ?? null,
  };
}

function loadedFor(path: string, load: () => Promise<{ route: ServiceRoute }>): ServiceRoute {
  let loading: ReturnType<typeof load> | undefined;
  return async (call) => {
    if (!call.path.startsWith(path)) return null;
    loading ??= load();
    return (await loading).route(call);
  };
}
