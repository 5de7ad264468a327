/** As the hosts' screens branch on it. */
export function mockRefusal(words: string, more: { status?: number; code?: string } = {}): Error {
  return Object.assign(new Error(`[teammate-mock] ${words}`), more);
}
