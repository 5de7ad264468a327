import type { LibraryFile } from '../world/world.ts';

/** The first line by which one knows a file again: a sentence of it, or what its picture shows. */
export function tellingLine({ text, picture }: LibraryFile): string {
  const lines = text.split('\n').map((line) => line.replace(/^[#•-]+ /, '').trim());
  const isSentence = (line: string): boolean => /^\p{Lu}(?:\S* ){6}.*[.?!]$/u.test(line);
  const hasWords = (line: string): boolean => /(?:\S+ ){2}/.test(line);
  return (picture ? lines[0] : (lines.find(isSentence) ?? lines.find(hasWords))) ?? '';
}
