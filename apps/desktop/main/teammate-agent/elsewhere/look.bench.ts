// How soon a look shows a file among 100,000 that were never met before, and whether the main process is held up meanwhile.
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout } from 'node:timers/promises';
import type { AgentCore } from '../agent-core.ts';
import { understandAsk } from '../search/understood-ask.ts';
import { beginLook } from './looks.ts';

export const measures = [
  { name: 'to the first hit among 100,000 files that nobody shares', run: () => lookOnce('found') },
  { name: 'the longest that the main process is held up by that look', run: () => lookOnce('held') },
];

const FOLDERS = 400;
const IN_EACH = 250;

/**
 * Both measures share one run: the first call starts it and the second awaits the same promise, so
 * the 100,000 files are written and walked once.
 */
let measured: ReturnType<typeof measure> | undefined;

async function lookOnce(which: 'found' | 'held') {
  measured ??= measure();
  const { found, held, idle } = await measured;
  if (which === 'found') return { ours: found, reference: 0, aim: { under: 3000 } };
  // Other programs hold it up, too.
  return { ours: held, reference: idle, aim: { more: 50 } };
}

async function measure(): Promise<{ found: number; held: number; idle: number }> {
  const root = await mkdtemp(join(tmpdir(), 'lumivex-bench-'));
  const over = new AbortController();
  const core = { log: console, ended: over.signal } as Partial<AgentCore> as AgentCore;
  try {
    for (let folder = 0; folder < FOLDERS; folder++) {
      const place = join(root, `Papers ${folder}`);
      await mkdir(place);
      // One folder's 250 writes run together, but the next folder waits for them, so no more than
      // 250 files are being written at a time.
      await Promise.all(
        Array.from({ length: IN_EACH }, (_, at) => writeFile(join(place, `Notes ${folder}-${at}.txt`), '')),
      );
    }
    // Whichever folder is looked at last, it has one.
    await Promise.all(
      Array.from(
        { length: FOLDERS },
        (_, at) => at % 40 === 0 && writeFile(join(root, `Papers ${at}/Lease ${at}.txt`), ''),
      ),
    );
    const ask = understandAsk('the signed lease', new Date());
    const delay = monitorEventLoopDelay({ resolution: 5 });
    delay.enable();
    const startedAt = performance.now();
    const look = beginLook(core, {
      root,
      name: 'Home',
      others: new Set(),
      places: { home: root, own: join(root, 'own') },
      ask,
      people: { asker: 'Ada', asked: 'Ben' },
      // Nothing is held back here, so the first file that the thread reports counts as a hit at
      // once.
      shown: (files) => [...files],
    });
    // The look tells its news by messages from a worker thread, and these arrive only while this
    // loop lets go of the main thread. Waiting 5 ms a turn makes the time found up to about that
    // much too long.
    while (look.view().hits.length === 0) await setTimeout(5);
    const found = performance.now() - startedAt;
    while (look.view().files! < FOLDERS * IN_EACH) await setTimeout(5);
    const walked = performance.now() - startedAt;
    // The histogram counts in nanoseconds, and this makes milliseconds of them. It has to be read
    // before the reset below.
    const held = delay.max / 1e6;
    look.end('closed');
    delay.reset();
    // Idling for as long as the walk took gives other programs the same span in which to cause a
    // delay, so the two maxima can be compared.
    await setTimeout(walked);
    return { found, held, idle: delay.max / 1e6 };
  } finally {
    // If something above threw before the look was closed, this ends it and its thread before the
    // folder is removed.
    over.abort();
    await rm(root, { recursive: true, force: true });
  }
}
