// The files and links that wait in a draft: they are uploaded while the person writes.
import { type ChatDraft, changeDraft, draftOf, type HeldAttachment } from '../store/drafts.ts';

/** There is something to send, and nothing of it is still uploaded. */
export function canSend(draft: ChatDraft): boolean {
  return !isUploading(draft) && (draft.text.trim() !== '' || readyAttachments(draft).length > 0);
}

export function isUploading({ attachments }: ChatDraft): boolean {
  return attachments.some(({ state }) => state === 'uploading' || state === 'waiting');
}

export function readyAttachments({ attachments }: ChatDraft): readonly HeldAttachment[] {
  return attachments.filter(({ state }) => state === 'ready');
}

/** Those that are ready go with the message that is sent now. */
export function takeAttachments(key: string): readonly HeldAttachment[] {
  const ready = readyAttachments(draftOf(key));
  changeDraft(key, ({ attachments }) => ({ attachments: attachments.filter((one) => !ready.includes(one)) }));
  return ready;
}
