import type { FrameHeader } from '../../crypto/stream/format.ts';
import { sanitizeFileName } from '../../crypto/stream/safe-file-name.ts';
import type { AskBinding } from '../records/offers.ts';

/** The names of a hundred files fit in a header, in any script. */
const NAME_IN_SET_MAX = 120;

/** Of one file, or of a set that travels together. `role`: which of several things that were asked for a file of a set is. */
export function streamHeader(
  files: readonly { name: string; type: string; role?: string | undefined }[],
  { askId, targetId }: AskBinding,
): FrameHeader {
  const isSet = files.length > 1;
  const entries = files.map(({ name, type, role = 'file' }) => {
    return { role, name: sanitizeFileName(name, isSet ? NAME_IN_SET_MAX : undefined), type };
  });
  const { name, type } = entries[0]!;
  const binding = { askId, targetId };
  return isSet
    ? { f: 2, kind: 'bundle', name, type: 'application/octet-stream', ...binding, manifest: { entries } }
    : { f: 2, kind: 'file', name, type, ...binding };
}
