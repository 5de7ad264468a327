// Reads files of other programs for the search, beside the program's own thread: a long or broken one holds nobody up.
import { readFile } from 'node:fs/promises';
import { fileText } from '../../teammate-agent/search/reading/file-text.ts';
import { answerAsks } from '../../threads/asked-thread.ts';
import { BOOK_CHARS } from './page-text.ts';

export interface WordsTasks {
  read: { task: { path: string; name: string }; result: string };
}

answerAsks<WordsTasks>({
  async read({ path, name }) {
    const read = await fileText(name, await readFile(path)).catch(() => null);
    return (read?.text ?? '').slice(0, BOOK_CHARS);
  },
});
