// A folder goes to the person's downloads as one zip file. How far it is shows as a notice.
import { PARTLY_HEADER } from '#shared/files/folder-export.ts';
import { saveDownload } from '../../core/host/save-download.ts';
import { showToast, type ToastKind } from '../../core/kit/notices/notices.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { saveFirst } from '../open-page/saving/save-first.ts';

const DONE_STAYS_MS = 3000;
const FAILED_STAYS_MS = 4000;
const LEFT_OUT_STAYS_MS = 10_000;

/** Several folders may be on their way at once: each has its own notice. */
export async function handleExportZip(folderPath: string, name: string): Promise<void> {
  // Holds the notice of this call only, which is why two folders don't close each other's.
  let exportProgress: { dismiss(): void } | null = null;
  const hide = () => exportProgress?.dismiss();
  const tell = (key: string, kind: ToastKind, durationMs?: number, count = ''): void => {
    // The old notice goes before the new one comes, so a folder shows one at a time.
    hide();
    exportProgress = showToast(t(key, { name, count }), { kind, durationMs });
  };
  tell('export.zipping', 'loading');
  try {
    // The service makes the zip from what it holds, so open changes must be saved first. If that
    // is refused, the notice goes and no export starts.
    if (!(await saveFirst(folderPath))) return hide();
    // The whole path is one segment of the route: `ws/Plans` becomes `ws%2FPlans`.
    const address = apiUrl(`/workspaces/_/folders/${encodeURIComponent(folderPath)}/export`);
    const answer = await fetch(address, { headers: credentialHeaders(), credentials: 'include' });
    if (!answer.ok) return tell('export.failed', 'error', FAILED_STAYS_MS);
    tell('export.downloading', 'loading');
    // The file is read completely before it is saved. A connection that breaks on the way lands in
    // the catch, and no partial zip is saved.
    saveDownload(await answer.blob(), `${name}.zip`);
    const leftOut = answer.headers.get(PARTLY_HEADER);
    // The header's value goes into the notice as the count. Without the header the export counts
    // as complete.
    if (leftOut) tell('export.doneInPart', 'info', LEFT_OUT_STAYS_MS, leftOut);
    else tell('export.done', 'success', DONE_STAYS_MS);
  } catch {
    tell('export.failed', 'error', FAILED_STAYS_MS);
  }
}
