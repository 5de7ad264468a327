// The words of players and drawn blocks in the languages of their readers, a small file for each beside the scripts of pages.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { READER_WORDS, readerWordKey, readerWordsAddress } from '../shared/page/reader-words.ts';
import { OTHER_LOCALES, textsOf } from './translations.ts';

export function readerWords(): Plugin {
  return {
    name: 'reader-words',
    writeBundle({ dir = '' }) {
      for (const code of OTHER_LOCALES) {
        const path = join(dir, readerWordsAddress(code).replace('/static/', ''));
        mkdirSync(join(path, '..'), { recursive: true });
        writeFileSync(path, JSON.stringify(readerWordsIn(code)));
      }
    },
  };
}

/** Those that are translated. */
export function readerWordsIn(code: string): Record<string, string> {
  const texts = textsOf(code);
  return Object.fromEntries(
    Object.keys(READER_WORDS).flatMap((word) => {
      const text = texts[readerWordKey(word)];
      return text ? [[word, text]] : [];
    }),
  );
}
