// How long it takes from an ask to the offer, at a computer that shares 20,000 files, and whether its main process is held
// up meanwhile.
import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import { testAgent } from './test-agent.ts';

export const measures = [
  { name: 'from an ask to the offer, with 20,000 shared files', run: () => askMany('offer') },
  { name: 'the longest that the main process is held up by it', run: () => askMany('held') },
];

const WORDS =
  'harbour lease invoice roof budget coffee contract signed letter offer plan street window paint ticket school'.split(
    ' ',
  );
/** The first one also waits until everybody, the service among them, is ready to read asks. */
const ASKS = [
  'the school budget',
  'the signed lease for the harbour office',
  'latest invoice from the coffee roaster',
  'all invoices from March 2025',
  'the roof plan as a pdf',
  'what is our EIN',
];

/**
 * Holds the promise of the one run that both measures read, so the folder of 20,000 files is built
 * and searched once.
 */
let measured: ReturnType<typeof measure> | undefined;

async function askMany(which: 'offer' | 'held') {
  // The promise is stored before anything is awaited, so a second call made meanwhile joins the
  // same run. A failed run stays stored too, and fails both measures.
  measured ??= measure();
  const { offer, held, idle } = await measured;
  if (which === 'offer') return { ours: offer, reference: 0, aim: { under: 1000 } };
  // Other programs hold it up, too.
  return { ours: held, reference: idle, aim: { more: 50 } };
}

async function measure(): Promise<{ offer: number; held: number; idle: number }> {
  const folder = await mkdtemp(join(tmpdir(), 'lumivex-bench-'));
  const service = await serviceApart(join(folder, 'service'));
  const place = { origin: service.origin, folder };
  const [ada, ben] = [await testAgent(place, 'ada', 'Ada'), await testAgent(place, 'ben', 'Ben')];
  try {
    ben.write('Papers/first.txt', '');
    for (let n = 0; n < 20_000; n++) {
      // The words follow from n alone, so each run searches the same texts. For n = 1, words[0] is
      // WORDS[7], "signed", and words[3] is WORDS[(7 + 9) % 16], "harbour", which names the file
      // "signed harbour 1.txt".
      const words = Array.from({ length: 400 }, (_, at) => WORDS[(n * 7 + at * at) % WORDS.length]);
      await writeFile(join(ben.home, 'Papers', `${words[0]} ${words[3]} ${n}.txt`), words.join(' '));
    }
    await ben.core.folders.add(join(ben.home, 'Papers'));
    // Until the folder is listed there is no first entry, which counts as 0 and keeps the loop
    // waiting.
    while ((ben.core.folders.list()[0]?.total ?? 0) < 20_000) await setTimeout(100);
    // The first ask is answered while files are still being read.
    const delay = monitorEventLoopDelay({ resolution: 5 });
    const times: number[] = [];
    for (const text of ASKS) {
      const body = { workspaceId: 'ws-harbour', scope: 'person', toUserId: 'ben', text } as const;
      // Sampling is on only while an ask is under way. The histogram is not reset between asks, so
      // its maximum covers all of them, the first included.
      delay.enable();
      const startedAt = performance.now();
      const { ask } = await ada.core.service!.ask('POST /teammate/asks', {}, { body });
      while (!(await ben.call('agent:openOffer', [ask.targets[0]!.id]))) await setTimeout(5);
      times.push(performance.now() - startedAt);
      delay.disable();
    }
    // The histogram counts in nanoseconds. This must be read before the reset below wipes it.
    const held = delay.max / 1e6;
    delay.reset();
    delay.enable();
    // Idles for as long as all asks took together, so that both maximums come from equal spans:
    // six asks of 200 ms would give 1,200 ms.
    await setTimeout(times.reduce((sum, time) => sum + time, 0));
    return { offer: Math.max(...times.slice(1)), held, idle: delay.max / 1e6 };
  } finally {
    // Both agents end before the service they talk to, and the folder goes last because the
    // service was started inside it.
    await Promise.all([ada.end(), ben.end()]);
    await service.terminate();
    await rm(folder, { recursive: true, force: true });
  }
}

/** In a thread of its own: what holds it up is no computer's affair. */
async function serviceApart(folder: string): Promise<{ origin: string; terminate(): Promise<unknown> }> {
  const start = `
    const { parentPort, workerData } = require('node:worker_threads');
    import(workerData.module)
      .then(({ startService }) => startService(workerData.options))
      .then(({ origin }) => parentPort.postMessage(origin));
  `;
  // Resolved here because the evaluated code in the worker has no place of its own from which a
  // relative path would lead to the service.
  const module = new URL('../service.ts', import.meta.url).href;
  const options = { port: 0, folder, built: folder, desktopPort: 0 };
  const worker = new Worker(start, { eval: true, workerData: { module, options } });
  // Rejects if the worker emits an error first, so a failed start doesn't wait forever.
  const [origin] = await once(worker, 'message');
  return { origin, terminate: () => worker.terminate() };
}
