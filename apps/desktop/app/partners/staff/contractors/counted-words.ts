/** "1 task", "3 tasks". */
export function countedWords(count: number, noun: string): string {
  // Only exactly 1 is singular: 0 gives "0 tasks".
  return `${count} ${noun}${count === 1 ? '' : 's'}`;
}
