// Tells by the system's own facts of a file whether it is one that was seen before, whatever its name is by now.
import type { FoundItem } from '../files/inside-folder.ts';

/** The same after a move, and another one after each change. */
export function fileOf(facts: FoundItem['facts']): string | null {
  return facts && `${facts.ino} ${facts.mtimeMs} ${facts.size} ${facts.birthtimeMs}`;
}

/** What begins each of its texts from `fileOf`. A file that is deleted may leave it to a new one. */
export function numberOf(file: string): string {
  return file.slice(0, file.indexOf(' '));
}

/**
 * Whether it is one file, also when it was changed in between. Where the disk doesn't know well when a file was made, only an unchanged one is:
 * sticks know it to the hundredth of a second, in which many pages are copied there, and number their files anew each time.
 */
export function isSameFile(one: string | null | undefined, other: string | null | undefined): boolean {
  if (!one || !other || numberOf(one) !== numberOf(other)) return false;
  const [, time, size, birth] = one.split(' ');
  const [, otherTime, otherSize, otherBirth] = other.split(' ');
  return (time === otherTime && size === otherSize) || (birth === otherBirth && Number(birth ?? 0) % 10 !== 0);
}
