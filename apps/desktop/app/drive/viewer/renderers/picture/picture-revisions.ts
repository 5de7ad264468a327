// A picture that was written again keeps its name, and the browser would show what it has kept. Its address counts up.
import { fileAddress } from '../../read-file.ts';

const revisions = new Map<string, number>();

export function pictureAddress(key: string): string {
  return fileAddress(key, revisions.get(key));
}

export function notePictureWritten(key: string): void {
  revisions.set(key, (revisions.get(key) ?? 0) + 1);
}
