// Whoever was removed by name, or may only read from now on, gets it all back by a link that is still on. Whoever has just taken it
// away is asked whether the link should go, too.
import type { ShareLink } from '#shared/service/sharing.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import type { Translate } from '../../core/words/translate.ts';
import { getShareLink, turnOffShareLink } from '../share-link/link-requests.ts';
import type { PendingChange } from './pending-changes.ts';

/** `changes` are those that were applied to the folder at this path. */
export async function askAboutLink(
  changes: readonly PendingChange[],
  { path, name }: { path: string; name: string },
  t: Translate,
): Promise<void> {
  if (!changes.some((change) => takesAway(change, 'EDITOR'))) return;
  const link = await getShareLink({ path }).catch(() => null);
  if (!link || !changes.some((change) => takesAway(change, link.role))) return;
  const isMeant = await showConfirmOverlay(t('shareDialog.linkOnBody', { name }), {
    title: t('shareDialog.linkOnTitle'),
    confirmLabel: t('shareLink.turnOff'),
    cancelLabel: t('shareDialog.linkOnKeep'),
  });
  if (!isMeant) return;
  await turnOffShareLink(link).catch(() => showToast(t('shareLink.errors.off'), { kind: 'error' }));
}

/** Something that a link with this role gives back. */
function takesAway(change: PendingChange, given: ShareLink['role']): boolean {
  return change.kind === 'remove' || (change.kind === 'role' && change.role === 'VIEWER' && given === 'EDITOR');
}
