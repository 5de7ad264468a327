// How long somebody with very many answers waits for them: when their screen opens, for the next page, another order or a filter, and
// for the count that the screen asks for all the time.
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Measure } from '#shared/measure.ts';
import { GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { readCall } from '../../local-api/api-call.ts';
import { localIdOf } from '../../local-api/local-id.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { LocalDatasets } from '../local-datasets.ts';
import { localPages, responsesService } from './responses-service.ts';

/**
 * This and `list` must stand above `measures`: `measure` builds each name, with this number in it,
 * while that list is being made.
 */
const ANSWERS = 50_000;
const PAGE = 'Fair/Sign up/index.html';
/**
 * The last one is blank, so that every fifth answer has no place.
 */
const PLACES = ['North quay', 'South quay', 'The old net loft', 'Harbour office', ''];
/**
 * The phrase stands in reason 77 and in 770 to 779. As the reasons repeat after 997 answers, that
 * makes 551 of the 50,000.
 */
const FILTER = JSON.stringify({ conditions: [{ field: 'why', op: 'contains', value: 'number 77' }] });

const list = (query: string) => `?includeTest=true&limit=50&${query}`;

export const measures: Measure[] = [
  measure('opened', 1500, [
    '/forms?includeTest=true&includeSchema=true',
    '/analytics?includeTest=true',
    '/schema?',
    list('offset=0'),
  ]),
  measure('turned to another page', 150, [list('offset=24950')], true),
  measure('sorted by names', 150, [list('sortBy=name&sortDir=asc')], true),
  measure('filtered', 150, [list(`filter=${encodeURIComponent(FILTER)}`)], true),
  measure('counted', 10, ['?includeTest=true&limit=1'], true),
];

function measure(what: string, under: number, routes: string[], isOpen = false): Measure {
  return {
    name: `${ANSWERS.toLocaleString('en')} answers ${what}, ms`,
    async run() {
      const folder = await mkdtemp(join(tmpdir(), 'lx-bench-'));
      try {
        const ask = await served(folder);
        // Asked before the clock starts, so that loading the code with the first request is left
        // out of the time. Only the first measure goes without this.
        if (isOpen) await Promise.all(measures.length ? [ask(list('offset=0'))] : []);
        const began = performance.now();
        // All are sent at once, as by a screen that opens, and the time is that until the last is
        // answered.
        await Promise.all(routes.map(ask));
        const ours = performance.now() - began;
        return { ours, reference: 0, aim: { under } };
      } finally {
        await rm(folder, { recursive: true, force: true });
      }
    },
  };
}

/**
 * The dataset is created first, because its id names the file that the answers are written to.
 * They go there in one piece instead of being sent one by one.
 */
async function served(folder: string): Promise<(rest: string) => Promise<void>> {
  const store = new LocalStore(folder, { moveToTrash: async () => {}, now: Date.now });
  const datasets = new LocalDatasets(store);
  const id = await datasets.createDataset({ name: 'Sign up', page: PAGE, contract: GENERIC_ENTRY_CONTRACT });
  await mkdir(join(folder, 'Fair/Sign up'), { recursive: true });
  await writeFile(join(folder, PAGE), '<!doctype html>');
  // 7919 shares no factor with 50,000, so every name is different and they lie scattered: 0, 7919,
  // 15838 and, at the seventh step, 5433. Sorting by name then has real work to do.
  const rows = Array.from({ length: ANSWERS }, (_, at) => {
    const responses = {
      name: `Person ${(at * 7919) % ANSWERS}`,
      mail: `p${at}@example.com`,
      age: String(18 + (at % 70)),
      place: PLACES[at % 5],
      brings: at % 3 ? ['Cake', 'A lamp'] : [],
      why: `Because of reason number ${at % 997}`,
    };
    // Each answer has an entry of its own, so none are merged and the list keeps its full length.
    const data = { schemaContract: GENERIC_ENTRY_CONTRACT, entryId: `entry-${at}`, revision: 1, responses };
    return `${JSON.stringify({ id: `r_${at}`, at: Date.now() - (ANSWERS - at) * 60_000, data })}\n`;
  });
  await writeFile(await store.appPath('data', `${id}.jsonl`), rows.join(''));
  const route = responsesService({ datasets, placeOf: localPages(store) });
  return async (rest) => {
    const url = new URL(`http://local/api/v1/pages/${localIdOf(PAGE)}/responses${rest}`);
    const answer = await route(readCall({ method: 'GET', url }));
    // No answer at all counts as a failure too. Otherwise a quick refusal would pass for a good
    // time.
    if (answer?.status !== 200) throw new Error(`${rest}: ${answer?.status}`);
  };
}
