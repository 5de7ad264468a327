// Everything that the shell does around an open page for as long as the window is open.
import { installCommands } from '../commands/install-commands.ts';
import { installPageEdits } from './changes/page-copy.ts';
import { installPageIdentity } from './changes/page-identity.ts';
import { installComments } from './comments/install-comments.ts';
import { installPreviewEnd } from './preview/preview-end.ts';
import { installSaving } from './saving/install-saving.ts';
import { installPageRoom } from './together/install-page-room.ts';

export function installOpenPage(): void {
  installPageRoom();
  installPageEdits();
  installPageIdentity();
  installComments();
  installSaving();
  installPreviewEnd();
  installCommands();
}
