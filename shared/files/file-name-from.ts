// Names that every disk takes, made from what people type and from what their own disks allow.
import { BAD_CHARS, MAX_NAME_BYTES, nameProblem, RESERVED } from './local-key.ts';

/**
 * A name that every disk takes, as near as can be to the typed one: "Budget 2024/25?" becomes "Budget 2024-25". Empty
 * when nothing is left.
 */
export function fileNameFrom(typed: string): string {
  const name = typed
    .slice(0, MOST_READ)
    .normalize('NFC')
    .replace(/[<>"|?*\p{Cc}\p{Cs}]+/gu, '')
    // A sentence from right to left may begin with a mark that nobody sees.
    .replace(/^[\u200e\u200f]+/, '')
    .replace(/\s*:\s+/g, ' - ')
    .replace(/[/\\:]+/g, '-')
    .replace(/\s+/g, ' ')
    .replace(/^[.\s]+|[.\s]+$/g, '');
  const short = shortened(name);
  return RESERVED.test(short) ? `${short}_` : short;
}

/** The same for a file or folder that has a name already: one that is taken everywhere stays, and an ending is kept. */
export function fileNameLike(name: string): string {
  if (!nameProblem(name)) return name;
  const [, stem = '', ending = ''] = /^(.*?)(\.[^. ]{1,12})?$/s.exec(name) ?? [];
  const isEnding = !BAD_CHARS.test(ending);
  return (fileNameFrom(isEnding ? stem : name) || 'file') + (isEnding ? ending : '');
}

/** Whole texts come here as names, also from people whom nobody knows. */
const MOST_READ = 1000;

/** Leaves room for an ending and a number. */
function shortened(name: string): string {
  const encoder = new TextEncoder();
  let short = name;
  while (encoder.encode(short).length > MAX_NAME_BYTES - 20) short = [...short].slice(0, -1).join('');
  return short.trimEnd();
}
