// Joins the AI's jobs on pages to the local API. Their code is loaded with the first request for one of them.
import { PAGE_EDIT_ROUTE } from '#shared/page/making/page-edit-job.ts';
import type { LocalApiDependencies, ServiceRoute } from '../local-api/local-api.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { LocalPageEdit } from './page-edit/local-page-edit.ts';

export interface PageWritingOptions {
  store: LocalStore;
  log: (line: string) => void;
}

export function installPageWriting(
  options: PageWritingOptions,
): Required<Pick<LocalApiDependencies, 'services' | 'saveFence'>> {
  let edits: LocalPageEdit | undefined;
  const pageEdit: ServiceRoute = async (call) => {
    if (!call.path.startsWith(PAGE_EDIT_ROUTE)) return null;
    if (!edits) {
      const { LocalPageEdit } = await import('./page-edit/local-page-edit.ts');
      edits ??= new LocalPageEdit(options);
    }
    return edits.route(call);
  };
  return {
    services: [pageEdit],
    saveFence: (rel, jobId) => edits?.saveFence(rel, jobId) ?? null,
  };
}
