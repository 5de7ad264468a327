// A workbook or a Word file of a megabyte can take gigabytes once it is read: however many are asked for, two are read at once.
import { expect, test, vi } from 'vitest';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';

/**
 * One function for each conversion that has begun, in the order of their beginning. A conversion
 * ends when its function is called, so the length tells how many have ever begun, not how many
 * run.
 */
const reading: (() => void)[] = [];
// Vitest lifts this above the imports. The factory may still name `reading`, since that is touched
// only once a conversion is asked for.
vi.mock('../../desktop/main/sheets/in-worker.ts', () => ({
  convertInWorker: () =>
    new Promise((resolve) => reading.push(() => resolve({ rows: [], pictures: [], html: '' }))),
}));

const service = testService();

async function signedInAs(...people: string[]) {
  const cookies = async (person: string) => {
    return await cookieOf(service.origin, person);
  };
  return Promise.all(people.map(cookies));
}

const ask = (cookie: string, path: string, body?: object) =>
  fetch(`${service.origin}/api/v1${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { cookie, 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });

test('two workbooks are read at once, and all else is answered meanwhile', async () => {
  const [ada, ben] = await signedInAs('ada', 'ben');
  await ask(ada!, '/files', { folderPath: 'harbour', fileName: 'Fees.xlsx', content: 'x' });
  const preview = async (cookie: string) =>
    (await ask(cookie, '/sheet-preview/harbour/Fees.xlsx?sheet=0')).status;
  const answers = [ada!, ada!, ada!, ben!].map(preview);
  // Four are asked for: two begin, and the others wait for their turn.
  await vi.waitFor(() => expect(reading).toHaveLength(2));
  // Answered while both readings are held open, so whatever waits for a turn holds up nothing
  // else.
  expect((await ask(ben!, '/workspaces')).status).toBe(200);
  expect(reading).toHaveLength(2);
  // `read` counts those that have ended, so the difference is what runs now. With `read` at 1 and
  // three begun, two are running.
  for (let read = 0; read < answers.length; read++) {
    await vi.waitFor(() => expect(reading.length).toBeGreaterThan(read));
    expect(reading.length - read).toBeLessThanOrEqual(2);
    reading[read]!();
  }
  expect(await Promise.all(answers)).toEqual(answers.map(() => 200));
});

test('so are Word files, also one that is renamed while it waits', async () => {
  // The list is shared with the test before, whose ended conversions would count here.
  reading.length = 0;
  const [ada, ben] = await signedInAs('ada', 'ben');
  await ask(ada!, '/files', { folderPath: 'harbour', fileName: 'Lease.docx', content: 'x' });
  const convert = async (cookie: string): Promise<string> => {
    const begun = await ask(cookie, '/files/convert-to-doc', { path: 'harbour/Lease.docx' });
    return ((await begun.json()) as { jobId: string }).jobId;
  };
  const jobs = [await convert(ada!), await convert(ada!), await convert(ben!)];
  await vi.waitFor(() => expect(reading).toHaveLength(2));
  // While it waits, it has another name.
  await ask(ben!, '/items/rename', { path: 'harbour/Lease.docx', newName: 'Lease 2.docx' });
  const phases = () =>
    Promise.all(
      jobs.map(async (id) => {
        const answer = await ask(ada!, `/files/convert-to-doc/${id}`);
        return ((await answer.json()) as { phase: string }).phase;
      }),
    );
  // The third hasn't begun, yet its job says the same as the others.
  expect(await phases()).toEqual(['reading', 'reading', 'reading']);
  reading[0]!();
  await vi.waitFor(() => expect(reading).toHaveLength(3));
  // The first is ended a second time, which does nothing: a promise settles once.
  for (const end of reading) end();
  await vi.waitFor(async () => expect(await phases()).toEqual(['done', 'done', 'done']));
});
