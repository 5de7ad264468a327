// A guest has logged in to an account that they have. Their pages lie in its workspace now, and the app begins there
// afresh, on the same page: all that this window holds belongs to the guest.
import type { SlugRename } from '../../../core/account/announcements.ts';
import { markRealAuth } from '../../../core/account/prior-session.ts';
import { itemAddress } from '../../../core/address/workspace-address.ts';
import { type CurrentUser, session } from '../../../core/session/session.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { draftsStored } from '../../../drive/files/drafts/page-draft.ts';
import { giveUpPages, livePage } from '../../open-page/live-page.ts';
import { draftNow } from '../../open-page/saving/autosave.ts';
import { holdWrites } from '../../open-page/saving/write-page.ts';
import { noteMovedWork } from '../../workspaces/former-addresses.ts';
import { forgetLastSession, keepUser } from '../last-session.ts';
import { noteSignedIn } from '../sign-in.ts';
import { onConverted } from './became-account.ts';
import { guestSave } from './guest-save.ts';
import { notePagesMoved } from './pages-moved.ts';
import { passDrafts } from './pass-drafts.ts';
import { passTicketDrafts } from './pass-ticket-drafts.ts';

/** `openPage`: the path that was open when the request was sent. By now, the service may have taken the page away. */
export async function logGuestIn(
  user: CurrentUser,
  renames: readonly SlugRename[],
  next = '/app',
  openPage: string | null = null,
): Promise<void> {
  if (user.id === session.get().user?.id) return onConverted(user, null, renames);
  guestSave.rememberRenames(renames);
  const page = livePage();
  // The last letters may not be in a draft yet.
  draftNow();
  // Nothing goes to the old path any more; what isn't in the file is a draft.
  if (page) holdWrites(page);
  giveUpPages();
  const guest = session.get().user?.id ?? '';
  noteMovedWork({ guest, renames });
  passDrafts(guest, user.id, guestSave.repoint);
  // What is typed until this window begins afresh is a draft there, too.
  if (page) page.filePath = guestSave.repoint(page.filePath);
  noteSignedIn();
  forgetLastSession();
  markRealAuth(user.email);
  keepUser(user);
  notePagesMoved();
  await Promise.all([draftsStored(), passTicketDrafts(guest, user.id)]);
  const workspace = activeWorkspace.get();
  const movedTo = renames[0]?.newSlug.split('/')[0];
  if (workspace && openPage) location.assign(itemAddress(workspace, guestSave.repoint(openPage)));
  else if (movedTo && next === '/app') location.assign(`/app/${encodeURIComponent(movedTo)}/?view=files`);
  else location.assign(next);
}
