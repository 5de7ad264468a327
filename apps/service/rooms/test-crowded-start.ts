// For tests: a change of a page that the shared document works on for minutes.
import type * as Y from 'yjs';

/** Letters of one writer that all stand at the very start of the text, each with another right neighbour. */
export function crowdedStart(doc: Y.Doc, letters: number): Uint8Array {
  const [author] = [...doc.store.clients.keys()] as [number];
  const bytes: number[] = [];
  const write = (number: number) => {
    let rest = number;
    for (; rest > 127; rest = Math.floor(rest / 128)) bytes.push(128 + (rest % 128));
    bytes.push(rest);
  };
  for (const number of [1, letters, 99, 0]) write(number);
  for (let at = letters - 1; at >= 0; at--) {
    // A text with a right neighbour and no left one.
    bytes.push(0x44);
    for (const number of [author, at, 1]) write(number);
    bytes.push(97);
  }
  write(0);
  return Uint8Array.from(bytes);
}
