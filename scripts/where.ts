// Finds the room: `npm run where share link expires` prints what ARCHITECTURE.md and the READMEs say of it, then the
// folders and files that are likeliest about it, by their paths, their first comments and the English texts that they show, and the
// constants that may be the figure which is asked for.
// Given a path of former days, it says where that file lies now.
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { ROOT } from './folders.ts';
import { textsNamedIn } from './texts-with-code.ts';

const MOST_SHOWN = 10;
const MOST_ANSWERS = 3;
const MOST_CONSTANTS = 3;
const PLACES = ['apps', 'shared', 'scripts', 'e2e'];
/** Of a question, they tell nothing of what it is about. */
const SMALL_WORDS = new Set(
  (
    'a an and are at be by can do does for from go goes happens how i if in into is it its large long many may much my of ' +
    'on one or that the their there they this to what when where which who why will with'
  ).split(' '),
);

/** Words that mean the same here: newcomers know the first, or another one of their line. */
const SAME_MEANING = [
  'colour color',
  'caret cursor presence',
  'mail outbox',
  'font typeface face',
  'picture image photo',
  'sound audio',
];
const MEANS = new Map(
  SAME_MEANING.flatMap((line) => {
    const words = line.split(' ').map(bare);
    return words.map((word) => [word, words[0]!] as const);
  }),
);

/** A figure, with the comment right above it. */
const CONSTANT =
  /(?:\/\*\*((?:(?!\*\/)[\s\S])*)\*\/\n)?(?:export )?const ([A-Z][A-Z\d_]+)\b[^=\n]*= (-?[\d(][^;\n]*);/g;

const asked = process.argv.slice(2).join(' ');
if (!asked) console.log('npm run where WORDS, or an old path');
else if (/\/|\.tsx?$/.test(asked) && !asked.includes(' ')) console.log(placeNow(asked));
else {
  const question = withoutSmallWords(asked);
  const sources = sourceFiles();
  const [rows, files, constants] = [
    answers(question),
    likeliest(question, sources),
    likelyConstants(question, sources),
  ];
  if (rows.length + files.length + constants.length === 0) console.log('Nothing here seems to be about it.');
  for (const { says, paths } of rows) console.log(`${says}\n    ${paths}`);
  for (const [folder, inside] of Map.groupBy(files, ({ path }) => dirname(path))) {
    console.log(`\n${folder}/`);
    for (const { path, about } of inside) console.log(`  ${path.slice(folder.length + 1)}\n    ${about}`);
  }
  if (constants.length > 0) console.log();
  for (const { line, path } of constants) console.log(`${line}\n    ${path}`);
}

/** The file's present path, found through every rename that git knows. */
function placeNow(asked: string): string {
  const old = asked.replace(/^\.\//, '');
  const files = git('ls-files', '--cached', '--others', '--exclude-standard');
  const matches = (path: string): boolean => path === old || path.endsWith(`/${old}`);
  const present = files.filter(matches).filter((path) => existsSync(join(ROOT, path)));
  if (present.length) return present.join('\n');
  const renames = git('log', '--reverse', '--diff-filter=R', '-M40', '--name-status', '--format=')
    .map((line) => line.split('\t'))
    .filter((parts) => parts.length === 3);
  const follow = new Set<string>();
  for (const [, from, to] of renames) {
    if (!matches(from!) && !follow.has(from!)) continue;
    follow.delete(from!);
    follow.add(to!);
  }
  return [...follow].filter((path) => existsSync(join(ROOT, path))).join('\n') || `Nothing is known of ${old}.`;
}

function withoutSmallWords(asked: string): string {
  const words = asked.split(/\s+/).filter((word) => !SMALL_WORDS.has(word.toLowerCase()));
  return words.join(' ') || asked;
}

/** Rows of the tables "To change" and "Area" that hold at least half of what the question asks for, by the weight of its words. */
function answers(asked: string): { says: string; paths: string }[] {
  const wanted = [...new Set(wordsOf(asked))];
  const documents = git(
    'ls-files',
    '--cached',
    '--others',
    '--exclude-standard',
    '*README.md',
    'ARCHITECTURE.md',
  );
  const rows = documents
    .filter((path) => !path.includes('/repositories/') && existsSync(join(ROOT, path)))
    .flatMap((path) => {
      const text = readFileSync(join(ROOT, path), 'utf8');
      return [...tableUnder('To change', text), ...tableUnder('Area', text)];
    })
    .map((row) => ({ ...row, words: wordsOf(row.says) }));
  const weights = new Map(
    wanted.map((word) => {
      const having = rows.filter(({ words }) => words.includes(word)).length;
      return [word, having ? 1 / (1 + having) : 0];
    }),
  );
  const weigh = (words: readonly string[]) => words.reduce((sum, word) => sum + weights.get(word)!, 0);
  return rows
    .map((row) => ({ ...row, share: weigh(wanted.filter((word) => row.words.includes(word))) / weigh(wanted) }))
    .filter(({ share }) => share >= 0.5)
    .sort((one, other) => other.share - one.share)
    .slice(0, MOST_ANSWERS);
}

/** Its rows. A column whose head is a folder ("`main/`") holds places in that folder. */
function tableUnder(head: string, text: string): { says: string; paths: string }[] {
  const lines = text.split('\n');
  const start = lines.findIndex((line) => line.startsWith(`| ${head} `));
  if (start < 0) return [];
  const cellsOf = (line: string) => line.split('|').map((cell) => cell.trim());
  const folders = cellsOf(lines[start]!).map((cell) => /^`(.+\/)`$/.exec(cell)?.[1] ?? '');
  const rest = lines.slice(start + 2);
  return rest
    .slice(
      0,
      rest.findIndex((line) => !line.startsWith('|')),
    )
    .map((line) => {
      const [, says = '', ...places] = cellsOf(line);
      const named = places.map((cell, i) => cell.replace(/`([^`]+)`/g, `\`${folders[i + 2]}$1\``));
      return { says, paths: named.filter(Boolean).join(', ') };
    });
}

interface SourceFile {
  path: string;
  code: string;
}

function sourceFiles(): SourceFile[] {
  return git('ls-files', '--cached', '--others', '--exclude-standard', ...PLACES)
    .filter((path) => /\.(?:tsx?|css)$/.test(path) && !/\.(?:test|bench|fixture)\./.test(path))
    .filter((path) => existsSync(join(ROOT, path)))
    .map((path) => ({ path, code: readFileSync(join(ROOT, path), 'utf8') }));
}

/** "How many steps can be undone" asks for a figure: those whose names, comments and places have most of the question's words. */
function likelyConstants(asked: string, sources: readonly SourceFile[]): { line: string; path: string }[] {
  const wanted = [...new Set(wordsOf(asked))];
  const constants = sources.flatMap(({ path, code }) =>
    Array.from(code.matchAll(CONSTANT), ([, comment = '', name = '', value = '']) => ({
      path,
      line: `${name} = ${value}`,
      parts: [
        { words: wordsOf(name), weight: 3 },
        { words: wordsOf(comment), weight: 2 },
        { words: wordsOf(path), weight: 1 },
      ],
    })),
  );
  return ranked(constants, wanted).slice(0, MOST_CONSTANTS);
}

function likeliest(asked: string, sources: readonly SourceFile[]): { path: string; about: string }[] {
  const phrase = wordsOf(asked).join(' ');
  const wanted = [...new Set(wordsOf(asked))];
  const files = sources.map(({ path, code }) => {
    const about = /^(?:\/\/[^\n]*\n)+|^\/\*[\s\S]*?\*\//
      .exec(code)?.[0]
      .replace(/^[/* ]+|\n[/* ]*/gm, ' ')
      .trim();
    const texts = path.startsWith('apps/desktop/app') ? Object.values(textsNamedIn(code)) : [];
    const parts = [
      { words: wordsOf(path), weight: 3 },
      { words: wordsOf(about ?? ''), weight: 2 },
      // A file that names hundreds of texts is about none of them.
      { words: wordsOf(texts.join(' · ')), weight: 3 / (1 + texts.length / 60) },
    ];
    return { path, about: about ?? '', parts };
  });
  return ranked(files, wanted, phrase)
    .slice(0, MOST_SHOWN)
    .map(({ path, about }) => ({ path, about: about.length > 140 ? `${about.slice(0, 139)}…` : about }));
}

interface Described {
  parts: readonly { words: readonly string[]; weight: number }[];
}

/** Those that have at least half of the words; rare ones count most, and all of them side by side three times. */
function ranked<T extends Described>(all: readonly T[], wanted: readonly string[], phrase = ''): T[] {
  const has = ({ parts }: Described, word: string) => parts.some(({ words }) => words.includes(word));
  const rarity = new Map(
    wanted.map((word) => {
      const having = all.filter((one) => has(one, word)).length;
      return [word, having ? Math.log(1 + all.length / having) : 0];
    }),
  );
  return all
    .filter((one) => wanted.filter((word) => has(one, word)).length * 2 >= wanted.length)
    .map((one) => {
      const score = one.parts.reduce((sum, { words, weight }) => {
        const found = wanted.filter((word) => words.includes(word));
        const isWhole = phrase !== '' && found.length > 1 && ` ${words.join(' ')} `.includes(` ${phrase} `);
        return sum + found.reduce((all, word) => all + rarity.get(word)!, 0) * weight * (isWhole ? 3 : 1);
      }, 0);
      return { one, score };
    })
    .filter(({ score }) => score > 0)
    .sort((one, other) => other.score - one.score)
    .map(({ one }) => one);
}

/** In small letters, without the endings that differ between a question and a file: "links" and "link" are one. */
function wordsOf(text: string): string[] {
  const parts =
    text
      .replace(/([a-z])([A-Z])/g, '$1 $2')
      .toLowerCase()
      .match(/[\p{L}\d]+/gu) ?? [];
  return parts.map((part) => {
    const word = bare(part);
    return MEANS.get(word) ?? word;
  });
}

function bare(word: string): string {
  if (word === 'undone') return 'undo';
  return word.length > 3 ? word.replace(/(?:ies|es|s|ing|ed|e)$/, '') : word;
}

function git(...asked: string[]): string[] {
  return execFileSync('git', asked, { cwd: ROOT, encoding: 'utf8', maxBuffer: 2 ** 28 })
    .split('\n')
    .filter(Boolean);
}
