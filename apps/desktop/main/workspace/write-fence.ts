// What keeps a save from overwriting words that its author never saw.
import { createHash } from 'node:crypto';

/** The file is no longer what the save was based on. Nothing was written; `revision` is the one on disk now. */
export class RevisionConflict extends Error {
  override name = 'RevisionConflict';
  readonly revision: string;

  constructor(revision: string) {
    super('The file has changed since it was read');
    this.revision = revision;
  }
}

/** Handed over with a save whose right to save can end, such as that of a running AI edit. */
export interface WriteFence {
  jobId?: string;
  /** SHA-256, in lower-case hexadecimal, of the exact text that the edit was made from. */
  expectedSha?: string;
  /** Throws when the edit may no longer save. */
  guard?: () => void | Promise<void>;
  /** The page as it is now stays among its versions, however new the last one is. Else nothing is written. */
  keepsVersion?: boolean;
  /** The id of whoever has written the text, where there are several people; null where nobody is to be named. Else it is whoever asks. */
  by?: string | null;
  /** The program itself brings the page up to date: its last writer stays the one who has written it, and one that is gone stays so. */
  isUpkeep?: boolean;
  /** The folder that the file is for: once that is gone, or has another name, nothing makes it anew. */
  within?: string;
}

/** `texts` are the forms in which an edit may know the file as it is now; none when it can't be read. */
export async function passFence(fence: WriteFence, texts: string[], revision: string): Promise<void> {
  if (fence.expectedSha && !texts.some((text) => sha256(text) === fence.expectedSha)) {
    throw new RevisionConflict(revision);
  }
  await fence.guard?.();
}

function sha256(text: string): string {
  return createHash('sha256').update(text, 'utf8').digest('hex');
}
