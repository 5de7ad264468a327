// Opens one of other people's files and notes all that asks can be held against.
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { documentPeriods } from '#shared/asks/documents/periods.ts';
import { isAboutPerson, labelsOfColumns } from '#shared/asks/sensitive/about-person.ts';
import { detectSensitive, MAX_SCAN } from '#shared/asks/sensitive/checks.ts';
import { columnsIn } from '#shared/asks/sensitive/columns.ts';
import { isFamilyOfThings, reliableFamily } from '#shared/teammate/rules/reliable-family.ts';
import type { FileReading } from '../file-index.ts';
import { liesIn } from '../lies-in.ts';
import { type FileText, fileText } from './file-text.ts';
import { mediaFacts } from './media-facts.ts';
import { literalsOf, paperFacts } from './paper-facts.ts';
import { type FileToRead, NOTHING } from './read-files.ts';

/** Null for a file that isn't where it was. */
export async function readingOf({ path, name, root, isLarge }: FileToRead): Promise<FileReading | null> {
  if (!(await liesIn(path, root))) return null;
  // A large file isn't loaded here, so it gets no hash and no words, and mediaFacts has only the
  // path to go by.
  if (isLarge) return { ...NOTHING, media: await mediaFacts(path, null) };
  const bytes = await readFile(path);
  const sha256 = createHash('sha256').update(bytes).digest('hex');
  const media = await mediaFacts(path, bytes);
  // A file whose words can't be extracted is treated like one without words: its state is "none",
  // but its hash, its media facts and what its name tells are kept.
  const found = await fileText(name, bytes).catch(() => null);
  return {
    ...aboutText(name, found),
    sha256,
    media: { ...media, ...(found?.pages && { pages: found.pages }) },
  };
}

/** What is known of a file by its name and its words; null for one without words. */
export function aboutText(name: string, found: FileText | null): Omit<FileReading, 'sha256' | 'media'> {
  const text = found?.text.slice(0, MAX_SCAN) ?? '';
  // Only the search for sensitive content gets the hidden words joined to the text. Periods,
  // family and literals come from the visible text, so a comment or script can't change what the
  // file is taken for.
  const all = found?.hidden ? `${text}\n${found.hidden}` : text;
  // Text cut at MAX_SCAN makes the file "part", even if the extractor saw everything. Hidden words
  // count towards the same limit: visible text that just fits is "part" as soon as anything hidden
  // follows it.
  const isWhole = found?.whole && found.text.length <= MAX_SCAN && all.length <= MAX_SCAN;
  const { form, invoice } = found ?? {};
  const laidOut = found?.laidOut?.slice(0, MAX_SCAN);
  const columns = columnsIn(laidOut ?? text, /\.[ct]sv$/i.test(name));
  const family = reliableFamily(name, text);
  const isOfThings = isFamilyOfThings(family);
  // A page may hold its tables in a script.
  const hidden = found?.hiddenWords ?? found?.hidden ?? '';
  // Hidden words are judged apart, without the name and columns, which belong to the visible text.
  // hiddenWords goes first because style sheets name fonts that can look like people.
  const isAbout = isAboutPerson(text, { columns, isOfThings, name }) || isAboutPerson(hidden);
  return {
    state: found ? (isWhole ? 'whole' : 'part') : 'none',
    text,
    ...(laidOut && { laidOut }),
    family,
    periods: documentPeriods({ name, text }),
    sensitive: [...new Set([...detectSensitive({ fileName: name }, all), ...labelsOfColumns(columns)])],
    paper: {
      ...paperFacts(name, text),
      ...(isAbout && { isAboutPerson: true }),
      ...(form && { form }),
      ...(invoice && { invoice }),
    },
    literals: literalsOf(name, text),
  };
}
