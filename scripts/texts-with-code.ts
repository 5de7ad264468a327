// English texts load with the code that shows them. Every file that names a key of `app/i18n/en` as a string gets the
// text written in, so a screen's texts lie in the screen's own chunk and the first screen holds none of them.
import { globSync, readFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import type { Plugin } from 'vite';
import { ROOT } from './folders.ts';

const TEXTS = join(ROOT, 'apps/desktop/app/i18n/en');
const REGISTRY = join(ROOT, 'apps/desktop/app/core/words/english.ts');

type Texts = Record<string, string>;

/** Strings such as 'drive.rename' or `drive.sort.${order}`, up to the first gap, and whether there is one. */
const DOTTED_STRING = /(?<=['"`])([a-zA-Z]\w*\.[\w.-]*)(\$\{)?/g;

export function textsWithCode(): Plugin {
  return {
    name: 'texts-with-code',
    // Before types are stripped and strings folded.
    enforce: 'pre',
    buildStart: () => known.clear(),
    watchChange: () => known.clear(),
    transform: {
      filter: { id: { include: /\.tsx?$/, exclude: /node_modules/ } },
      handler(code, id) {
        const texts = textsNamedIn(code, (file) => this.addWatchFile(file));
        if (Object.keys(texts).length === 0) return null;
        const registry = relative(dirname(id), REGISTRY).split(sep).join('/');
        // On the first line: the others keep their numbers.
        const call = `import { addEnglish as $addEnglish } from './${registry}'; $addEnglish(${JSON.stringify(texts)}); `;
        return { code: call + code, map: null };
      },
    },
  };
}

/** A string that is no key itself, or goes on, names all keys that begin with it. `onFile` hears of each file of texts. */
export function textsNamedIn(code: string, onFile?: (path: string) => void): Texts {
  const named: Texts = {};
  for (const [, begin = '', gap] of code.matchAll(DOTTED_STRING)) {
    const texts = textsUnder(begin.split('.')[0]!, onFile);
    for (const key of begin in texts && !gap ? [begin] : Object.keys(texts)) {
      if (key.startsWith(begin)) named[key] = texts[key]!;
    }
  }
  return named;
}

/** What was read of each first word, until a build begins. */
const known = new Map<string, { texts: Texts; paths: string[] }>();

/** The texts whose keys have that first word: in a file of that name, and for a large area in a folder beside it. */
function textsUnder(word: string, onFile?: (path: string) => void): Texts {
  let found = known.get(word);
  if (!found) {
    const paths = globSync([`${word}.json`, `${word}/*.json`], { cwd: TEXTS }).map((name) => join(TEXTS, name));
    const texts = Object.assign({}, ...paths.map((path) => JSON.parse(readFileSync(path, 'utf8'))));
    known.set(word, (found = { texts, paths }));
  }
  for (const path of found.paths) onFile?.(path);
  return found.texts;
}
