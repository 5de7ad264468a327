// What the demo's computer finds when it looks once more.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { CandidateFields } from '../world/world.ts';

const BOARD = 'Documents/Finance/Board';
const NAME_MAX = 60;
/** How people begin when they say what a file is called. */
const LEAD = /^(?:it['’]?s called|the)\s+/i;

/** With words, files that are called so; without any, one that was overlooked. */
export function findFor({ text }: Pick<ReceivedAsk, 'text'>, words: string, now: number): CandidateFields[] {
  // Words win over the text of the ask, which then only decides whether the known letter is added.
  // An empty string counts as no words.
  if (words) return calledSo(words, now, /\bEIN\b/.test(text));
  if (/offsite|photo/i.test(text)) {
    const folder = 'Documents/Clients/Events';
    const facts = { kind: 'archive', sizeBytes: 48_000_000, days: 7, score: 0.9 };
    return [{ ref: `o-${now}`, name: 'Offsite pictures.zip', folder, snippet: '', ...facts }];
  }
  return [
    {
      ref: `g-${now}`,
      name: 'Board minutes, Protokoll.pdf',
      folder: BOARD,
      kind: 'pdf',
      sizeBytes: 204_800,
      days: 3,
      snippet: 'The board agrees to the budget. Der Vorstand stimmt dem Budget zu.',
      score: 0.93,
    },
  ];
}

function calledSo(words: string, now: number, isAboutEin: boolean): CandidateFields[] {
  // Only one lead is taken off, so "It’s called The Lease" keeps its article and becomes "The
  // Lease".
  const title = words
    .replace(LEAD, '')
    .replace(/['"‘’“”]/g, '')
    .trim();
  // The cut comes after the trimming, so a name can end in a space: forty times "a " gives 59
  // characters and a space. The endings added below aren't counted in the 60.
  const name = (title.charAt(0).toUpperCase() + title.slice(1)).slice(0, NAME_MAX);
  // Best score first, and the letter added below scores lowest, so the lists come out in falling
  // order. `now` in the refs keeps the files of looks at different moments apart.
  const found: CandidateFields[] = [
    {
      ref: `w-${now}`,
      name: `${name}.pdf`,
      folder: BOARD,
      kind: 'pdf',
      sizeBytes: 311_000,
      days: 14,
      snippet: `${name}, as it was agreed with everybody.`,
      score: 0.94,
    },
    {
      ref: `w2-${now}`,
      name: `${name} (draft).docx`,
      folder: BOARD,
      kind: 'doc',
      sizeBytes: 88_000,
      days: 40,
      snippet: 'A first draft, with remarks in the margin.',
      score: 0.71,
    },
  ];
  // The letter's ref has no `now` in it: it must stay the same from look to look to be known as
  // the same file.
  if (!isAboutEin) return found;
  // The computer has offered it before.
  const known = { ref: 'r2', name: 'EIN confirmation letter.pdf', folder: 'Documents/Archive', kind: 'pdf' };
  const facts = { sizeBytes: 96_100, days: 1800, score: 0.52 };
  return [...found, { ...known, ...facts, snippet: 'We have assigned you an Employer Identification Number.' }];
}
