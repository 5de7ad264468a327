// The icons that each row of the drive has, every one drawn as a single path: the browser styles and lays out each element of them
// anew for each row that comes into view.
import { createLucideIcon } from 'lucide-react';

const DOT = 'a1 1 0 1 0 2 0a1 1 0 1 0-2 0';

/** A page with three lines of text. */
export const WrittenPage = onePath(
  'written-page',
  'M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.704.706l3.588 3.588A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2z' +
    'M14 2v5a1 1 0 0 0 1 1h5M10 9H8M16 13H8M16 17H8',
);

/** Three dots in a row. */
export const Dots = onePath('dots', `M4 12${DOT}M11 12${DOT}M18 12${DOT}`);

function onePath(name: string, d: string) {
  return createLucideIcon({ name, size: 24, node: [['path', { d, key: name }]] });
}
