// For whoever translates the windows. The English texts lead: `npm run translations` drops what they no longer have from every
// language, and says how many texts each lacks. `npm run translations CODE` prints those of one language, a line for each:
// "key|English". `npm run translations CODE FILE` takes in such lines with the translations in place of the English.
import { globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { LOCALES } from '../apps/desktop/app/core/words/locales.ts';
import { COMMENT_STRINGS } from '../shared/frame/comment-strings.ts';
import { FRAME_STRINGS, frameTextKey } from '../shared/frame/frame-strings.ts';
import { READER_WORDS, readerWordKey } from '../shared/page/reader-words.ts';
import { saidKey } from '../shared/service/said.ts';
import { ROOT } from './folders.ts';
import { SAID_SENTENCES } from './said-sentences.ts';

type Texts = Record<string, string>;

const FOLDER = join(ROOT, 'apps/desktop/app/i18n');
export const OTHER_LOCALES = LOCALES.filter((code) => code !== 'en');

/**
 * Every text that other languages have: those of the app, those that it gives the tools in a page, what pages say to their readers, what
 * the program says to the app, and the names of its ready-made pages.
 */
export function englishTexts(): Texts {
  const inFrames = Object.entries({ ...FRAME_STRINGS, ...COMMENT_STRINGS });
  return Object.assign(
    Object.fromEntries(inFrames.map(([key, text]) => [frameTextKey(key), text])),
    Object.fromEntries(Object.entries(READER_WORDS).map(([word, text]) => [readerWordKey(word), text])),
    readyPages(),
    Object.fromEntries(SAID_SENTENCES.map((sentence) => [saidKey(sentence).key, sentence])),
    ...globSync('en/**/*.json', { cwd: FOLDER }).map((name) => read(join(FOLDER, name))),
  );
}

/** What the pages are called that come with the program, for whoever begins with one. */
function readyPages(): Texts {
  const files = globSync('apps/desktop/templates/*/template.json', { cwd: ROOT });
  return Object.fromEntries(
    files.flatMap((path) => {
      const { name = '', description = '' } = read(join(ROOT, path));
      const key = `readyPages.${basename(dirname(path))}`;
      return [
        [`${key}.name`, name],
        [`${key}.description`, description],
      ];
    }),
  );
}

/** A language's texts lie in one file for the app and one for the teammate. */
export function textsOf(code: string): Texts {
  return Object.assign({}, ...filesOf(code).map(read));
}

/** Why a translation can't stand for the English text; null when it can. */
export function misfit(text: string, english: string | undefined): string | null {
  if (english === undefined) return 'English has no such text';
  const parts: [what: string, pattern: RegExp][] = [
    ['gaps', /\{\w+\}/g],
    ['tags', /<[^>]*>/g],
    ['bars', /\|/g],
    ['blanks at the ends', /^\s|\s$/g],
  ];
  const found = parts.find(([, pattern]) => marksIn(text, pattern) !== marksIn(english, pattern));
  return found ? `Its ${found[0]} differ` : null;
}

function marksIn(text: string, pattern: RegExp): string {
  return (text.match(pattern) ?? []).sort().join();
}

/** Lines "key|translation", where "\n" stands for a new line. Answers those that don't fit. */
function takeIn(code: string, lines: string): string[] {
  const english = englishTexts();
  const misfits: string[] = [];
  const added: Texts = {};
  for (const line of lines.split('\n').filter((one) => one.trim())) {
    const key = line.slice(0, line.indexOf('|'));
    const text = line.slice(key.length + 1).replaceAll('\\n', '\n');
    const problem = misfit(text, english[key]);
    if (problem) misfits.push(`${problem}: ${line}`);
    else if (text) added[key] = text;
  }
  const isMate = (key: string): boolean => key.startsWith('teammate.');
  for (const path of [join(FOLDER, 'main', `${code}.json`), join(FOLDER, MATE, `${code}.json`)]) {
    const isHere = Object.entries(added).filter(([key]) => isMate(key) === path.includes(MATE));
    if (isHere.length > 0) write(path, { ...read(path), ...Object.fromEntries(isHere) });
  }
  return misfits;
}

function dropWhatIsGone(): void {
  const english = englishTexts();
  for (const path of OTHER_LOCALES.flatMap(filesOf)) {
    const texts = read(path);
    const kept = Object.entries(texts).filter(([key, text]) => !misfit(text, english[key]));
    if (kept.length < Object.keys(texts).length) write(path, Object.fromEntries(kept));
  }
}

function lackedBy(code: string): [key: string, text: string][] {
  const texts = textsOf(code);
  return Object.entries(englishTexts()).filter(([key]) => !texts[key]);
}

const MATE = join('teammate-w3', 'screens');

function filesOf(code: string): string[] {
  return globSync([`main/${code}.json`, `teammate-w3/*/${code}.json`], { cwd: FOLDER }).map((name) =>
    join(FOLDER, name),
  );
}

function read(path: string): Texts {
  return globSync(path).length > 0 ? JSON.parse(readFileSync(path, 'utf8')) : {};
}

function write(path: string, texts: Texts): void {
  const sorted = Object.entries(texts).sort(([one], [other]) => (one < other ? -1 : 1));
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, `${JSON.stringify(Object.fromEntries(sorted), null, 2)}\n`);
}

function run(code?: string, file?: string): void {
  if (code && !OTHER_LOCALES.includes(code)) throw new Error(`No language ${code}`);
  if (code && file) {
    for (const line of takeIn(code, readFileSync(file, 'utf8'))) console.log(line);
  } else if (code) {
    for (const [key, text] of lackedBy(code)) console.log(`${key}|${text.replaceAll('\n', '\\n')}`);
  } else {
    dropWhatIsGone();
    for (const one of OTHER_LOCALES) console.log(`${one} lacks ${lackedBy(one).length} texts`);
  }
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) run(...process.argv.slice(2));
