// Everything that the shell does around an open page for as long as the window is open.
import { loadWhenOnline } from '../../core/host/lazy-named.ts';
import { followTyping } from '../../editor/reports/last-typing.ts';
import { installCommands } from '../commands/install-commands.ts';
import { installPageEdits } from './changes/page-copy.ts';
import { installPageIdentity } from './changes/page-identity.ts';
import { openFile } from './open-file.ts';
import { pageStands } from './page-stands.ts';
import { installPreviewEnd } from './preview/preview-end.ts';
import { installSaving } from './saving/install-saving.ts';
import { installPageRoom } from './together/install-page-room.ts';

export function installOpenPage(): void {
  installPageRoom();
  installPageEdits();
  installPageIdentity();
  installSaving();
  installPreviewEnd();
  installCommands();
  // From the first letter on: what comes up by itself may get its code only when somebody has long begun to write.
  followTyping();
  const endWaiting = openFile.subscribe(() => {
    endWaiting();
    void beginComments();
  });
}

/** Nobody has anything to say about a page before it can be read. */
async function beginComments(): Promise<void> {
  await pageStands();
  (await loadWhenOnline(() => import('./comments/install-comments.ts')))?.installComments();
}
