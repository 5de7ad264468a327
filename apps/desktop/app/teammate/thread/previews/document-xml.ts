// Takes the one part out of a Word document's archive that holds its words. The archive is a stranger's: it is read from
// its beginning, only as far as needed, and a damaged one gives what stands before the damage.
import { Unzip, UnzipInflate } from 'fflate';

/** Some programs number it. */
const PART = /^word\/document\d*\.xml$/;
const SLICE_BYTES = 64 * 1024;

/** At most the first `maxBytes`. Null for an archive without such a part. */
export function documentXml(archive: Uint8Array, maxBytes: number): Uint8Array | null {
  const chunks: Uint8Array[] = [];
  let room = maxBytes;
  let isFound = false;
  let isDone = false;
  const reader = new Unzip((part) => {
    if (isFound || !PART.test(part.name)) return;
    isFound = true;
    part.ondata = (error, chunk, isLast) => {
      if (isDone) return;
      isDone = Boolean(error) || isLast || chunk.length >= room;
      if (error) return;
      chunks.push(chunk.subarray(0, room));
      room -= Math.min(room, chunk.length);
      if (isDone) part.terminate();
    };
    part.start();
  });
  reader.register(UnzipInflate);
  try {
    for (let at = 0; at < archive.length && !isDone; at += SLICE_BYTES) {
      reader.push(archive.subarray(at, at + SLICE_BYTES), at + SLICE_BYTES >= archive.length);
    }
  } catch {
    if (chunks.length === 0) return null;
  }
  return isFound ? joined(chunks, maxBytes - room) : null;
}

function joined(chunks: readonly Uint8Array[], length: number): Uint8Array {
  const whole = new Uint8Array(length);
  let at = 0;
  for (const chunk of chunks) {
    whole.set(chunk, at);
    at += chunk.length;
  }
  return whole;
}
