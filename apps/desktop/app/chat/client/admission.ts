// Which of the files that somebody picks, drops or pastes go with their message.
import { attachKind, CHAT_ATTACH_MAX_BYTES, CHAT_ATTACH_MAX_FILES } from '#shared/chat/attachment-rules.ts';

export interface AttachRefusal {
  reason: 'unsupported' | 'tooMany' | 'tooBig';
  name: string;
}

export interface Admission {
  /** The places of those that may come, in their order. */
  accept: number[];
  refused: AttachRefusal[];
}

/** `held`: how many the message has already. A refused file takes no place. */
export function admitFiles(files: readonly Pick<File, 'name' | 'size'>[], held: number): Admission {
  const accept: number[] = [];
  const refused: AttachRefusal[] = [];
  for (const [at, { name, size }] of files.entries()) {
    const kind = attachKind(name);
    const refuse = (reason: AttachRefusal['reason']) => refused.push({ reason, name });
    if (!kind) refuse('unsupported');
    else if (held + accept.length >= CHAT_ATTACH_MAX_FILES) refuse('tooMany');
    // Pictures are made smaller before they leave.
    else if (kind !== 'image' && size > CHAT_ATTACH_MAX_BYTES) refuse('tooBig');
    else accept.push(at);
  }
  return { accept, refused };
}

const PICTURE_ENDINGS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/gif': 'gif',
};

/** What is pasted or dropped may come without a name. */
export function nameForBlob(given: string | undefined, type: string, at = new Date()): string {
  if (given && /[^./\\]\.[^./\\]+$/.test(given)) return given;
  const stamp = at.toISOString().replace(/\D/g, '').slice(0, 12);
  return `pasted-${stamp}.${PICTURE_ENDINGS[type] ?? 'png'}`;
}
