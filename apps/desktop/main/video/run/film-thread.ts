// The way to the thread that does a film's heavy work.
import { type AskedThread, startThread } from '../../threads/asked-thread.ts';
import type { FilmTasks } from './film-worker.ts';

export type FilmThread = AskedThread<FilmTasks>;

const MOST_MEMORY_MB = 4096;

export function startFilmThread(): FilmThread {
  return startThread(new URL('./film-worker.ts', import.meta.url), { maxOldGenerationSizeMb: MOST_MEMORY_MB });
}
