// Makes a name that a file can have out of whatever a window or a model sends: without folders, and with its ending.

import { extensionOf } from '#shared/files/file-kind.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '#shared/text/one-line.ts';

/** Empty for a name without an ending. Of a long one, the ending stays. */
export function safeFileName(given: unknown, most: number): string {
  const name = oneLine(
    String(typeof given === 'string' ? given : '')
      .split(/[/\\]/)
      .at(-1)!
      // To compose thousands of accents on one letter takes minutes.
      .slice(-1000)
      .normalize('NFC')
      .replace(/[\u0000-\u001f\u007f<>:"|?*]/g, ''),
  ).replace(/^\.+/, '');
  const ending = extensionOf(name).length;
  if (ending === 0) return '';
  if (name.length <= most) return name;
  return `${cutWhole(name, most - ending - 1).trim()}${name.slice(-ending - 1)}`;
}
