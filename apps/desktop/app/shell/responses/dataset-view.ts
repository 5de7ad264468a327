// Finds the page that shows a dataset's answers.
import { ask } from '../../core/service/ask.ts';
import { filePathOfPage } from '../../drive/files/path-by-now.ts';
import { bookingViewWords } from '../../publishing/booking/view-words.ts';

/**
 * `value` is a page's id, with or without "pageId:" before it, or "ensure:<workspace id>:<dataset id>" for a view that may
 * have to be made first. Answers the view's drive path, or null. Never fails.
 */
export async function datasetViewFilePath(value: string): Promise<string | null> {
  const named = value.trim();
  try {
    const pageId = named.startsWith('ensure:') ? await ensureView(named) : named.replace(/^pageId:/, '');
    return pageId ? await filePathOfPage(pageId) : null;
  } catch {
    return null;
  }
}

async function ensureView(named: string): Promise<string | undefined> {
  const [, workspace, dataset] = named.split(':');
  if (!workspace || !dataset) return undefined;
  const route = 'POST /workspaces/:workspace/booking-datasets/:dataset/ensure-view';
  const view = await ask(route, { workspace, dataset }, { body: bookingViewWords() });
  return view?.pageId || view?.rawViewPageId;
}
