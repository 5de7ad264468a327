// Files that a person chooses for a ticket: pictures for a new one; pictures, films and PDFs for a reply. Each belongs to the
// draft for which it was chosen, also when it is read late.
import { MAX_SCREENSHOTS, TICKET_FILES, ticketFileKind } from '#shared/service/support.ts';
import { dataAddressOf } from '../../core/host/data-address.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import type { Translate } from '../../core/words/translate.ts';
import { compressImageToDataUrl } from '../../drive/files/image-upload.ts';
import { addFiles, draftNow } from './ticket-drafts.ts';

export async function addScreenshots(draft: string, chosen: readonly File[], t: Translate): Promise<void> {
  const pictures = chosen.filter(({ type }) => type.startsWith('image/'));
  const room = MAX_SCREENSHOTS - draftNow(draft).files.length;
  const tellMost = () => tell(t('support.screenshotMax', { n: MAX_SCREENSHOTS }));
  if (!pictures.length) return tell(t('support.screenshotNotImage'));
  if (room <= 0) return tellMost();
  addRead(
    draft,
    await Promise.allSettled(pictures.slice(0, room).map(compressImageToDataUrl)),
    t('bug.errReadFailed'),
  );
  if (pictures.length > room) tellMost();
}

export async function addReplyFiles(draft: string, chosen: readonly File[], t: Translate): Promise<void> {
  const taken: File[] = [];
  for (const file of chosen) {
    if (draftNow(draft).files.length + taken.length >= MAX_SCREENSHOTS) {
      tell(t('support.attachTooMany', { n: MAX_SCREENSHOTS }));
      break;
    }
    const kind = ticketFileKind(file.type);
    if (!kind) tell(t('support.attachBadType'));
    else if (file.size > TICKET_FILES[kind].mostBytes)
      tell(t('support.attachTooBig', { limit: t(`support.attachLimit.${kind}`) }));
    else taken.push(file);
  }
  addRead(draft, await Promise.allSettled(taken.map(dataAddressOf)), t('chat.art.unreadable'));
}

/** One that can't be read any more keeps the others from nothing. */
function addRead(draft: string, read: readonly PromiseSettledResult<string>[], unreadable: string): void {
  addFiles(
    draft,
    read.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : [])),
  );
  if (read.some(({ status }) => status === 'rejected')) tell(unreadable);
}

/** Empties the picker, so that the same file can be chosen again. */
export function takeChosen(picker: HTMLInputElement): File[] {
  const chosen = [...(picker.files ?? [])];
  picker.value = '';
  return chosen;
}

function tell(message: string): void {
  showToast(message, { kind: 'error' });
}
