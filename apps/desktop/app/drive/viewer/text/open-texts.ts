// The text files that somebody writes in, or whose last words aren't in their file yet. Whoever moves or deletes files asks
// here first: a save on the way would bring a text back at its old place.
import { isInside } from '#shared/files/drive-path.ts';

export interface OpenText {
  readonly filePath: string;
  /** Leads to the file on the service, also when another one has its name by now. */
  readonly lastingId?: string;
  /** The file holds all that was typed. */
  readonly isSaved: boolean;
  /** True once all that was typed until then is in the file. */
  save(): Promise<boolean>;
  /** Settles once what was typed until then is saved, or kept here, and nothing more is written. */
  hold(): Promise<void>;
  goOn(): void;
  moveTo(path: string): void;
  /** Takes in what was changed in the file elsewhere. */
  followFile(): Promise<void>;
  /** Its file is gone: nothing is written any more. */
  giveUp(): void;
}

export const openTexts = new Set<OpenText>();

/** The file or folder has another path: what is written there goes on at the new one. With `lastingId`, what is written in that file alone. */
export function moveTexts(oldPath: string, newPath: string, lastingId?: string): void {
  for (const text of textsIn(oldPath)) {
    if (lastingId && text.lastingId && text.lastingId !== lastingId) continue;
    text.moveTo(newPath + text.filePath.slice(oldPath.length));
  }
}

export function giveUpTexts(path?: string): void {
  for (const text of textsIn(path)) text.giveUp();
}

/** Others, or the person elsewhere, may have written in the files meanwhile, or in that one. */
export function followTextFiles(path?: string): void {
  for (const text of textsIn(path)) void text.followFile();
}

/** Those in a file or folder, or all of them. */
export async function saveTexts(path?: string): Promise<boolean> {
  return (await Promise.all(textsIn(path).map((text) => text.save()))).every(Boolean);
}

/** Saves them, and none of them again until the answered function is called. */
export async function holdTexts(path?: string): Promise<() => void> {
  const held = textsIn(path);
  await Promise.all(held.map((text) => text.hold()));
  return () => {
    for (const text of held) text.goOn();
  };
}

function textsIn(path?: string): OpenText[] {
  return [...openTexts].filter((text) => path === undefined || isInside(text.filePath, path));
}
