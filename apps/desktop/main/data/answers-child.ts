// The program that `kept-answers.test.ts` kills. It sends answers like a page: one that wasn't confirmed is sent again at the next start.
// What is confirmed it notes in a file, in one step for each.
import { appendFileSync, existsSync, readFileSync } from 'node:fs';
import { LocalStore } from '../workspace/local-store.ts';
import { LocalDatasets } from './local-datasets.ts';

const [root = '', key = '', noted = ''] = process.argv.slice(2);
const datasets = new LocalDatasets(new LocalStore(root, { moveToTrash: async () => {} }));
const confirmed = new Set(existsSync(noted) ? readFileSync(noted, 'utf8').split('\n').filter(Boolean) : []);
let next = 0;

async function answer(): Promise<never> {
  for (;;) {
    const entryId = `e${next++}`;
    if (confirmed.has(entryId)) continue;
    await datasets.addAnswer(key, { entryId, revision: 1, responses: { text: entryId.repeat(next % 900) } });
    appendFileSync(noted, `${entryId}\n`);
  }
}

/** Meanwhile other forms come and go, and pages move. */
async function changeRegistry(): Promise<never> {
  for (let at = 0; ; at++) {
    const id = await datasets.createDataset({ page: `Other/${at}.html` });
    await datasets.mintWriteKey(id);
    await datasets.pageMoved('Other', `Other ${at % 2}`);
    await datasets.dropDatasets([id]);
  }
}

for (let at = 0; at < 6; at++) void answer();
void changeRegistry();
process.send?.('working');
