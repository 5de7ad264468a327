// A file's name as any computer can keep it, whatever the sender's computer allowed.
import { TEAMMATE_LIMITS } from '../teammate-limits.ts';

/** Never fails and never gives an empty name; lengths count UTF-16 code units. */
export function sanitizeFileName(value: unknown, max: number = TEAMMATE_LIMITS.fileNameMax): string {
  const last =
    (typeof value === 'string' ? value.normalize('NFC') : '').split(/[/\\]/).filter(Boolean).at(-1) ?? '';
  const name = last
    .replace(/[\u0000-\u001f\u007f-\u009f\u200b-\u200f\u202a-\u202e\u2066-\u2069\ufeff]/g, '')
    .replace(/[<>:"|?*]/g, '_')
    .replace(/\s+/g, ' ')
    .replace(/^[.\s]+|[.\s]+$/g, '');
  const safe = (WIN_RESERVED.test(name) ? `_${name}` : name) || 'file';
  return safe.length > max ? shortened(safe, max) : safe;
}

/** Windows keeps these names for devices, with any extension. */
const WIN_RESERVED = /^(con|prn|aux|nul|com[1-9¹²³]|lpt[1-9¹²³]|conin\$|conout\$)(\.|$)/i;

function shortened(name: string, max: number): string {
  const found = /\.[^.]*$/.exec(name)?.[0] ?? '';
  const extension = found.length >= 2 && found.length <= 16 ? found : '';
  const stem = name
    .slice(0, Math.max(0, max - extension.length))
    .replace(/[\ud800-\udbff]$/, '')
    .replace(/[.\s]+$/, '');
  return stem + extension;
}
