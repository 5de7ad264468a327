// What a request is answered that failed in a way which the person can do something about.
import { LocalPathError } from '#shared/files/local-key.ts';
import { codeOf } from '../files/atomic-write.ts';
import { isRefusal } from '../workspace/folder-listing.ts';
import { RevisionConflict } from '../workspace/write-fence.ts';
import { errorAnswer, json, type LocalApiAnswer, LocalHttpError, notFound } from './answers.ts';

const NOT_READABLE = "You don't have the right to read this on this computer";
const NOT_CHANGEABLE = 'This file or folder is read-only on this computer';

/** Null for a fault of the program, which is for its log. */
export function refusalOf(error: unknown, method: string): LocalApiAnswer | null {
  const message = messageOf(error);
  if (error instanceof LocalPathError) return errorAnswer(error.code === 'outside' ? 403 : 400, message);
  if (error instanceof RevisionConflict) return errorAnswer(409, message, { revision: error.revision });
  if (['ENOENT', 'ENOTDIR'].includes(codeOf(error) ?? '')) return notFound();
  if (isRefusal(error)) return errorAnswer(403, method === 'GET' ? NOT_READABLE : NOT_CHANGEABLE);
  const status = (error as { status?: unknown } | null)?.status;
  if (typeof status !== 'number') return null;
  return errorAnswer(status, message, error instanceof LocalHttpError ? error.more : {});
}

/** For the rest. */
export function ourFault(): LocalApiAnswer {
  return json(500, { statusCode: 500, message: 'Something went wrong on this computer' });
}

export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
