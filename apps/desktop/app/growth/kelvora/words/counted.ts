/** "1 belief", "3 beliefs". */
export function counted(count: number, word: string): string {
  // Only 1 goes without the s; zero gives "0 beliefs".
  return `${count} ${word}${count === 1 ? '' : 's'}`;
}
