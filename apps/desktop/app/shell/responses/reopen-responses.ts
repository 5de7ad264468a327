// The address says which answers are shown. A reload, a link and Forward come back to them.
import { addressQuery } from '../../core/address/address-bar.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { filePathOfPage } from '../../drive/files/path-by-now.ts';
import { addressedScope, type ResponsesScope } from '../../responses/screen/scope.ts';
import { openFile } from '../open-page/open-file.ts';
import { openResponsesView } from './open-responses.ts';
import { responsesOverlay, showResponses } from './responses-view.ts';

/** False when the address names no scope. */
export function openAddressedResponses(): boolean {
  const scope = addressQuery().has('responses') ? addressedScope() : null;
  if (scope) showScope(scope);
  return scope !== null;
}

export function showScope({ type, id }: ResponsesScope): void {
  const now = responsesOverlay.get();
  if (now?.type === type && now.id === id) return;
  showResponses(type === 'folder' ? { type, id, folderPath: '' } : { type, id });
  if (type === 'page') void findFile(id);
}

/** Works until the function that it answers is called. */
export function followAddressedResponses(): () => void {
  let stop = reopen();
  const follow = (): void => {
    stop();
    stop = responsesOverlay.get() ? () => {} : reopen();
  };
  window.addEventListener('popstate', follow);
  return () => {
    stop();
    window.removeEventListener('popstate', follow);
  };
}

function reopen(): () => void {
  const address = addressQuery();
  // The data place opens its own.
  if (!address.has('responses') || address.get('view') === 'data') return () => {};
  if (!responsesOverlay.hasScreen()) return () => {};
  if (openAddressedResponses()) return () => {};
  // The answers of the page that the address leads to, once it is there.
  const open = (): void => {
    if (!openFile.get() || !activeWorkspace.get()) return;
    stop();
    void openResponsesView();
  };
  const stop = openFile.subscribe(open);
  open();
  return stop;
}

/** What can be done with the page itself needs its path. */
async function findFile(id: string): Promise<void> {
  const filePath = await filePathOfPage(id).catch(() => null);
  const now = responsesOverlay.get();
  if (filePath && now?.type === 'page' && now.id === id) responsesOverlay.open({ ...now, filePath });
}
