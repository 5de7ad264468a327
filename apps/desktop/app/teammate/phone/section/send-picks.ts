// Sends the picked photos: each is taken out of the phone's library, one after the other, and all go together.
import { b64ToBytes } from '#shared/crypto/base64.ts';
import { photoSearchRun } from '../../model/stores/search-run.ts';
import type { PhoneFile } from '../native/capabilities.ts';
import { callCode, log } from '../native/phone-log.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import { type SendTarget, sendLimit } from './send-targets.ts';

export type SendLine =
  | { kind: 'tooMany' }
  | { kind: 'sending'; n: number }
  | { kind: 'sent'; n: number }
  | { kind: 'tooBig' }
  | { kind: 'failed' };

/** True when they have gone. */
export async function sendPicks(
  ids: readonly string[],
  photos: Pick<PhonePhotos, 'export'>,
  target: Pick<SendTarget, 'send'>,
  say: (line: SendLine) => void,
): Promise<boolean> {
  const limit = sendLimit(ids.length);
  if (limit === 'many') say({ kind: 'tooMany' });
  if (limit !== null) return false;
  say({ kind: 'sending', n: ids.length });
  try {
    const files: File[] = [];
    for (const id of ids) files.push(fileOf(await photos.export(id)));
    await target.send(files);
    photoSearchRun.used();
    say({ kind: 'sent', n: files.length });
    return true;
  } catch (error) {
    const isTooBig = String(Object(error).message).includes('too_big');
    log.warn('[phone-media] send failed', { code: isTooBig ? 'too_big' : callCode(error) });
    say({ kind: isTooBig ? 'tooBig' : 'failed' });
    return false;
  }
}

function fileOf({ name, mime, dataBase64 }: PhoneFile): File {
  const bytes = b64ToBytes(dataBase64);
  if (!bytes?.length) throw new Error('no file');
  return new File([bytes], name, { type: mime });
}
