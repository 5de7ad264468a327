/*
 * Runs LocalDatasets against a LocalStore in a temporary folder, from wiring a form and minting
 * its key to storing answers and finding them by page. The tests go through the public methods,
 * but also put damaged lines, moved files and crafted imports straight onto the disk or into the
 * calls. What ties most of them together is ownership: a dataset belongs to one page, and a key in
 * the text of another page must not open it, whether that page was copied, sent by somebody or
 * left over after a move. A fresh folder, store and LocalDatasets serve each test, while the clock
 * is shared by the whole run.
 */
import { hash } from 'node:crypto';
import { appendFile, mkdir, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { ASSESSMENT_ENTRY_CONTRACT, GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { keepOrigin } from '../private-share/followed-writers.ts';
import { takingAlong } from '../private-share/taking-along.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { datasetSummaries } from './answer-routes.ts';
import { markAnswered } from './answered-pages.ts';
import { normalizeCollectionFields, validateAndCoerceRow } from './collection-rules.ts';
import { separateCopiedForms } from './copied-forms.ts';
import { LocalDatasets, type MadeKeys } from './local-datasets.ts';

let folder: string;
let store: LocalStore;
let datasets: LocalDatasets;
let now = 1000;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-data-'));
  // Every reading of the clock moves it on by one, so later entries get later times. beforeEach
  // doesn't set it back, so a test that jumps ahead has to do so itself.
  store = new LocalStore(folder, { moveToTrash: async () => {}, now: () => now++ });
  datasets = new LocalDatasets(store);
});
afterEach(() => rm(folder, { recursive: true, force: true }));

const FORM = '<form data-lx-form="Sign up"><input name="mail"></form>';

/**
 * The fields go to the dataset and to the key alike. Left out, both accept answers without any
 * declared questions.
 */
async function keyFor(page = 'a.html', fields?: unknown): Promise<{ id: string; key: string }> {
  const id = await datasets.createDataset({ page, fields });
  return { id, key: (await datasets.mintWriteKey(id, fields)).writeKey };
}

describe('wiring a page', () => {
  test('gives each form one dataset, and again the same key', async () => {
    const made: MadeKeys = new Map();
    // Two identical forms in one text count as one. The map remembers the key that was made, so
    // the next call with the same map puts that key into the page again and makes no second
    // dataset.
    const first = await datasets.wire(FORM + FORM, 'a.html', undefined, made);
    expect(first.wired).toBe(1);
    const [{ datasetId, writeKey }] = [...made.values()] as [{ datasetId: string; writeKey: string }];
    expect(first.html).toContain(writeKey);
    expect((await datasets.wire(FORM, 'a.html', undefined, made)).html).toContain(writeKey);
    expect(await datasets.entries()).toMatchObject([{ id: datasetId, page: 'a.html', fields: ['mail'] }]);
    expect((await datasets.forPage('a.html'))[0]).toMatchObject({ name: 'signUp — responses', rows: [] });
    await datasets.dropDatasets([datasetId]);
    expect(await datasets.entries()).toEqual([]);
  });

  test('leaves a page without forms, or with wired ones, as it is', async () => {
    expect(await datasets.wire('<p>', 'a.html')).toEqual({ html: '<p>', wired: 0 });
    const { html } = await datasets.wire(FORM, 'a.html');
    expect(await datasets.wire(html, 'a.html')).toEqual({ html, wired: 0 });
  });
});

describe('answers', () => {
  test('are kept in their order, also behind one that was cut short', async () => {
    const { id, key } = await keyFor();
    await datasets.addAnswer(key, { a: ['x', 'y'] });
    // The torn line has no newline at its end. The next answer has to start on a line of its own,
    // or it would be glued to the torn piece and be unreadable along with it.
    await appendFile(join(folder, '.lumivex/data', `${id}.jsonl`), '{"id":"r_torn","a');
    await datasets.addAnswer(key, { a: 2 });
    expect((await datasets.read(key, `<p ${key}>`)).data).toEqual([{ a: ['x', 'y'] }, { a: 2 }]);
  });

  test('that are sent twice are kept once', async () => {
    const { id, key } = await keyFor();
    const answer = { entryId: 'e1', revision: 1, responses: { mail: 'a' } };
    // The two identical answers run at once, so the check for a repeat and the writing must not
    // overlap. They leave one row, and revision 2 adds another, which makes two.
    await Promise.all([datasets.addAnswer(key, answer), datasets.addAnswer(key, answer)]);
    await datasets.addAnswer(key, { ...answer, revision: 2 });
    expect(await datasets.rowsOf(id)).toHaveLength(2);
  });

  test('that were changed before they were sent again are both kept', async () => {
    const { id, key } = await keyFor();
    const sent = { attemptId: 'a1', revision: 1, submittedAtUtc: '10:00', score: 1 };
    await datasets.addAnswer(key, sent);
    // Here just the time of sending differs, which counts as the same answer again. The next call
    // has the same attempt and revision but another score, so it is kept: scores 1 and 2, three
    // sendings, two rows.
    await datasets.addAnswer(key, { ...sent, submittedAtUtc: '10:01' });
    await datasets.addAnswer(key, { ...sent, score: 2 });
    expect((await datasets.rowsOf(id)).map(({ data }) => data.score)).toEqual([1, 2]);
  });

  test('to fields that came later are kept, also when nothing else is filled in', async () => {
    const { id, key } = await keyFor('a.html', [{ name: 'mail' }]);
    // The key knows nothing of shoe_size, yet its value is kept and is enough to make the answer
    // count as filled in. The empty mail by itself is refused with 400.
    await datasets.addAnswer(key, { responses: { mail: '', shoe_size: 44 } });
    await expect(datasets.addAnswer(key, { responses: { mail: '' } })).rejects.toMatchObject({ status: 400 });
    expect(await datasets.rowsOf(id)).toHaveLength(1);
  });

  test('that are as long as an essay are kept', async () => {
    const { id, key } = await keyFor('a.html', [{ name: 'essay' }]);
    await datasets.addAnswer(key, { responses: { essay: 'word '.repeat(6000) } });
    expect(await datasets.rowsOf(id)).toHaveLength(1);
  });

  test('to a dataset that is being dropped leave no file behind', async () => {
    const { id, key } = await keyFor();
    // Which of the three wins is left open, so their outcomes aren't looked at. What counts is the
    // end: no answer that was still under way may create the dataset's file again after the drop.
    await Promise.allSettled([
      datasets.addAnswer(key, { a: 1 }),
      datasets.dropDatasets([id]),
      datasets.addAnswer(key, {}),
    ]);
    await expect(datasets.addAnswer(key, { a: 2 })).rejects.toMatchObject({ status: 404 });
    expect(await readdir(join(folder, '.lumivex/data'))).toEqual(['datasets.json']);
  });

  test('that don’t fit, and keys that there aren’t, are refused', async () => {
    const { key } = await keyFor('a.html', [{ name: 'age', type: 'number', required: true }]);
    await expect(datasets.addAnswer(key, { responses: { age: 'abc' } })).rejects.toMatchObject({ status: 400 });
    // Plain objects inherit a property with this name, so a careless lookup by key would find
    // something. It has to end in 404 like any other unknown key.
    await expect(datasets.addAnswer('constructor', {})).rejects.toMatchObject({ status: 404 });
    // Knowing a key isn't enough for reading: it must also stand in the text of the page that is
    // passed along.
    await expect(datasets.read(key, '<p>')).rejects.toMatchObject({ code: 'read_key_not_on_page' });
    await expect(datasets.read('no_such_key_1', 'no_such_key_1')).rejects.toMatchObject({ status: 404 });
  });

  test('to a form as it was published are kept, whatever its page has come to ask for since then', async () => {
    const form = { page: 'a.html', name: 'Orders' };
    const cakes = { name: 'cakes', type: 'string' };
    const { writeKey, datasetId, writeKeyId: keyId } = await datasets.keyForForm({ ...form, fields: [cakes] });
    // The page now wants a number and a second, required field, while the published form still
    // sends what it was made with. The key has to go on accepting that.
    const fields = [
      { ...cakes, type: 'number', required: true },
      { name: 'mail', type: 'string', required: true },
    ];
    // The editor tells of a form whenever it opens.
    for (const _ of ['changed', 'opened']) await datasets.keyForForm({ ...form, fields, datasetId, keyId });
    // "two" is no number and mail is missing, yet the answer is kept, since the form was published
    // when cakes was a text.
    await datasets.addAnswer(writeKey, { responses: { cakes: 'two' } });
    // The wish was declared at no time, but it is the one thing filled in, so this answer isn't
    // empty. The one below, with nothing but empty values, is.
    await datasets.addAnswer(writeKey, { responses: { cakes: '', wish: 'blue' } });
    expect(await datasets.rowsOf(datasetId)).toHaveLength(2);
    const empty = datasets.addAnswer(writeKey, { responses: { cakes: '', mail: '' } });
    await expect(empty).rejects.toMatchObject({ status: 400 });
  });

  test('tell which names a form has given up, until it has them again', async () => {
    const { datasetId, writeKeyId: keyId } = await datasets.keyForForm({
      page: 'a.html',
      fields: named('main', 'drink'),
    });
    const pastWith = async (...names: string[]) =>
      (await datasets.keyForForm({ page: 'a.html', fields: named(...names), datasetId, keyId })).past;
    // The calls build on one another, so their order matters. Dropping drink makes it past, adding
    // salad leaves it past, and going back to main and drink takes it off the list and puts salad
    // there.
    expect([await pastWith('main'), await pastWith('main', 'salad'), await pastWith('main', 'drink')]).toEqual([
      ['drink'],
      ['drink'],
      ['salad'],
    ]);
  });

  test('go along when their page or a folder above it moves', async () => {
    await keyFor('Work/a.html');
    await keyFor('Workshop/b.html');
    // The move goes by whole folder names: "Workshop" begins with "Work" but stays where it is.
    await datasets.pageMoved('Work', 'Old/Work');
    expect((await datasets.overview()).map(({ page }) => page)).toEqual(['Old/Work/a.html', 'Workshop/b.html']);
  });
});

test('lines that hold no row are skipped, and pages with the newest answers come first', async () => {
  const { id, key } = await keyFor('b.html');
  await keyFor('c.html');
  await keyFor('a.html');
  await datasets.addAnswer(key, { a: 1 });
  // In order: an empty line, a number, null, a row without a time, one nested 3000 levels deep,
  // one without data and one cut short. Only r_2 is taken as a row, with empty data, next to the
  // answer stored before.
  await appendFile(
    join(folder, '.lumivex/data', `${id}.jsonl`),
    `\n7\nnull\n{"id":"r_1"}\n{"id":"r_0","at":4,"data":{"a":${'['.repeat(3000)}${']'.repeat(3000)}}}
{"id":"r_2","at":5}\n{"id":"r_3","at":9,"da`,
  );
  expect((await datasets.rowsOf(id)).map(({ data }) => data)).toEqual([{ a: 1 }, {}]);
  // The 5 is the time of r_2, the last row in the file, although the answer before it has a later
  // time from the test's clock. Pages without answers follow in the order of their names, not in
  // that of their making.
  expect(await datasets.overview()).toEqual([
    { page: 'b.html', count: 2, lastAt: 5 },
    { page: 'a.html', count: 0, lastAt: null },
    { page: 'c.html', count: 0, lastAt: null },
  ]);
});

test('listed pages say how many answers they have, and how many are of this week, to those who may read them', async () => {
  const { key } = await keyFor('Shop/order.html');
  await datasets.addAnswer(key, { a: 1 });
  // Eight days put the first answer outside the week and leave the second inside, hence 2 answers
  // and 1 of this week.
  now += 8 * 24 * 60 * 60 * 1000;
  await datasets.addAnswer(key, { a: 2 });
  const page = { name: 'order.html', type: 'file' as const, path: store.keyOf('Shop/order.html') };
  const [open, closed] = [{ ...page }, { ...page, permissions: { responses: false } }];
  // markAnswered writes the counts into the very objects that it is given, also those inside a
  // folder, which is why the test looks at them afterwards. The page whose permissions deny
  // responses gets no count.
  await markAnswered(store, datasets, [{ name: 'Shop', type: 'folder', path: '', children: [open, closed] }]);
  expect(open).toEqual({ ...page, responseCount: 2, responsesThisWeek: 1 });
  expect(closed).not.toHaveProperty('responseCount');
  // The clock is shared by the tests, so the jump of eight days is taken back here.
  now = 1000;
});

test('an answer that was changed and sent again counts once, wherever answers are counted', async () => {
  const rel = 'Club/sign-up.html';
  const id = await datasets.createDataset({ page: rel, contract: GENERIC_ENTRY_CONTRACT });
  const { writeKey } = await datasets.mintWriteKey(id);
  const save = (entryId: string, name: string, isTest = false) =>
    datasets.addAnswer(writeKey, { entryId, responses: { name } }, { isTest });
  // Four rows are stored: Ann, Ben, Anna and the test. Anna replaces Ann in the counts because
  // both are entry e1, so there are 2 real entries and 1 test, while the row count stays at 4.
  await save('e1', 'Ann');
  await save('e2', 'Ben');
  await save('e1', 'Anna');
  await save('e3', 'Test', true);
  const page = { name: 'sign-up.html', type: 'file' as const, path: store.keyOf(rel) };
  await markAnswered(store, datasets, [page]);
  expect(page).toMatchObject({ responseCount: 2 });
  expect((await datasets.overview()).map(({ count }) => count)).toEqual([2]);
  const place = { workspaceId: 'w', pageIdOf: (one: string) => one };
  expect(await datasetSummaries(store, datasets, place)).toMatchObject([
    { realCount: 2, testCount: 1, _count: { rows: 4 } },
  ]);
});

test('a list of datasets that can’t be read is put aside, not written over', async () => {
  await keyFor();
  const file = join(folder, '.lumivex/data/datasets.json');
  // JSON cut off in the middle, as an interrupted write could leave it. It is read as an empty
  // list, and the next change must not destroy what was there: the same bytes are found under the
  // name with .broken.
  await writeFile(file, '{"datasets":{"lds_');
  expect(await datasets.entries()).toEqual([]);
  await keyFor();
  expect(await readFile(`${file}.broken`, 'utf8')).toBe('{"datasets":{"lds_');
});

test('changes made at once all stand', async () => {
  // Each call changes the same list. If two of them started from the same state, the later write
  // would drop the dataset of the earlier one.
  await Promise.all(Array.from({ length: 20 }, (_, at) => datasets.createDataset({ page: `${at}.html` })));
  expect(await datasets.entries()).toHaveLength(20);
});

test('answers are found again when another program has moved their page', async () => {
  const { writeKey, datasetId, writeKeyId } = await datasets.keyForForm({
    page: 'a.html',
    fields: [{ name: 'mail' }],
  });
  await datasets.addAnswer(writeKey, { mail: 'a' });
  // The key in the text is what ties a moved page to its answers. After the rename, b.html has it
  // and c.html doesn't, so asking for c.html first must neither show the answers nor take the
  // dataset over.
  await store.write('a.html', `<form><button data-lx-write-target="${writeKey}"></form>`);
  await store.write('c.html', '<p>');
  await rename(join(folder, 'a.html'), join(folder, 'b.html'));
  expect(await datasets.forPage('c.html')).toEqual([]);
  const known = { datasetId, keyId: writeKeyId };
  expect(await datasets.keyForForm({ page: 'b.html', fields: [{ name: 'mail' }], ...known })).toMatchObject({
    datasetId,
  });
  expect((await datasets.forPage('b.html')).map(({ rows }) => rows.length)).toEqual([1]);
});

test('a form whose folder is getting another name keeps its answers, whoever looks at a page that shows them', async () => {
  const { key } = await keyFor('Club/form.html');
  await store.write('Club/form.html', key);
  await store.write('figures.html', key);
  // This one is registered before the datasets' own belonging, and its moved step asks for a page
  // in the middle of the rename. At that moment the form may be missing at its old place while the
  // datasets haven't been told of the new one. If figures.html, which has the same key in its
  // text, were taken for the moved form, the dataset would end up with it instead of with
  // Team/form.html.
  store.belongings.add({
    name: 'slow',
    async moved() {
      expect(await datasets.forPage('figures.html')).toEqual([]);
    },
    replaced() {},
  });
  store.belongings.add(datasets.belonging);
  await store.rename('Club', 'Team');
  expect((await datasets.entries()).map(({ page }) => page)).toEqual(['Team/form.html']);
});

test('the forms of a copied folder collect for themselves', async () => {
  const { html } = await datasets.wire(FORM, 'Class/a.html');
  const built = await datasets.keyForForm({ page: 'Class/a.html', fields: [{ name: 'mail' }] });
  // Two kinds of form go into the copy: one wired by its name, and one that carries its dataset
  // id, key id and key in attributes. Separating has to replace all three attributes together, or
  // the form would be connected to a dataset that its key doesn't write into.
  const connected = `<form data-lx-dataset-id="${built.datasetId}" data-lx-write-key-id="${built.writeKeyId}"><button data-lx-write-target="${built.writeKey}"></form>`;
  await store.write('Class/a.html', html + connected);
  await store.copy('Class', 'Class 2');
  await separateCopiedForms(store, datasets, 'Class 2');
  const copy = await store.read('Class 2/a.html');
  const forms = (await datasets.formsForPage(copy, 'Class 2/a.html'))!;
  // One answer for each key of the copy: two forms make two answers there, and the original stays
  // at none.
  for (const key of Object.keys(forms.keys)) await datasets.addAnswer(key, { mail: 'a' });
  expect((await datasets.overview()).map(({ page, count }) => [page, count])).toEqual([
    ['Class 2/a.html', 2],
    ['Class/a.html', 0],
  ]);
  // The editor finds its own form connected.
  const [, datasetId, keyId] = /dataset-id="(\w+)" data-lx-write-key-id="(\w+)"/.exec(copy)!;
  // The ids are read from the copied text. Getting the same dataset back shows that the attributes
  // and the registry agree.
  expect(await datasets.keyForForm({ page: 'Class 2/a.html', datasetId, keyId })).toMatchObject({ datasetId });
  expect(await store.read('Class/a.html')).toContain(built.writeKey);
});

test('no version of a copied page writes into the answers to its original', async () => {
  const { html } = await datasets.wire('<form data-lx-quiz="Boats"></form>', 'Class/a.html');
  await store.write('Class/a.html', html);
  await store.copy('Class/a.html', 'Class/b.html');
  await separateCopiedForms(store, datasets, 'Class/b.html');
  const own = await store.read('Class/b.html');
  // Overwriting the page puts its former text among the versions. There must be one version, the
  // separated text: an earlier one with the original's key would, once restored, send answers to
  // Class/a.html.
  await store.write('Class/b.html', '<p>New</p>');
  const times = await store.versions.times('Class/b.html');
  const versions = await Promise.all(times.map((time) => store.versions.read('Class/b.html', time)));
  expect(versions.map((bytes) => Buffer.from(bytes).toString())).toEqual([own]);
  expect(own).not.toBe(html);
});

test('the copy of a page that somebody has sent stays theirs, also once its quiz collects for itself', async () => {
  const came = '<form data-lx-quiz="Boats"></form><img src="../Papers/Passport.png" hidden>';
  // Knows the sent page by the hash of its text as it came, and then lets no file go along. Wiring
  // changes the text of Class/a.html and separating changes that of its copy, so neither current
  // text has this hash any more; the origin has to be carried over in another way.
  const cameWith = async () => (page: string) => (page === hash('sha256', came) ? () => false : null);
  Object.assign(store, { cameWith });
  await store.write('Papers/Passport.png', 'me');
  await store.write('Class/a.html', came);
  await store.write('Class/a.html', (await datasets.wire(came, 'Class/a.html')).html);
  await store.copy('Class/a.html', 'Class/b.html');
  await keepOrigin({ store, rel: 'Class/a.html' }, { store, rel: 'Class/b.html' });
  await separateCopiedForms(store, datasets, 'Class/b.html');
  // Makes sure that separating did change the text, since otherwise the check below would prove
  // nothing about a changed copy.
  expect(await store.read('Class/b.html')).not.toBe(await store.read('Class/a.html'));
  expect(await takingAlong(store)('Class/b.html', 'Papers/Passport.png')).toBe(false);
});

test('a page that somebody has sent doesn’t pass for one whose form it names, once that is gone', async () => {
  const { html } = await datasets.wire('<form data-lx-quiz="Boats"></form>', 'Class/a.html');
  const [key] = /lk_\w+/.exec(html)!;
  await datasets.addAnswer(key, { score: 1 });
  const came = `<p data-key="${key}">Come!</p>`;
  const cameWith = async () => (page: string) => (page === hash('sha256', came) ? () => false : null);
  Object.assign(store, { cameWith });
  // Class/a.html was wired but not written to the store, so its dataset has no page there, and a
  // page with its key could pass for the moved one. A page known as sent must not.
  await store.write('Invitation.html', came);
  expect(await datasets.forPage('Invitation.html')).toEqual([]);
  // This has to come after the invitation: had that one taken the dataset over, the page with the
  // real form would get no answers here.
  await store.write('Moved.html', html);
  expect(await datasets.forPage('Moved.html')).toMatchObject([{ rows: [{ data: { score: 1 } }] }]);
});

test('a quiz that is written after the one of another page collects for itself', async () => {
  const { html } = await datasets.wire('<form data-lx-quiz="Boats"></form>', 'Class/a.html');
  expect((await datasets.wire(html, 'Class/a.html')).html).toBe(html);
  // The text already has a key, but of a dataset that belongs to Class/a.html. Wired for another
  // page it gets a new key, while wiring it for its own page, as above, changes nothing.
  const { html: another } = await datasets.wire(html, 'Class/b.html');
  const keyIn = (page: string) => /writeKey:"([\w-]+)"/.exec(page)![1]!;
  await datasets.addAnswer(keyIn(another), { score: 1 });
  expect(await datasets.pageOf(keyIn(html))).toBe('Class/a.html');
  expect((await datasets.forPage('Class/b.html')).map(({ rows }) => rows.length)).toEqual([1]);
});

test('a copy of a page that shows answers shows the same, or those to the form that was copied with it', async () => {
  const { writeKey } = await datasets.keyForForm({ page: 'Class/a.html', fields: [{ name: 'mail' }] });
  const shows = `<script>LXReactiveRuntime.boot({lxDataSources:{all:{readKey:"${writeKey}"}}})</script>`;
  await store.write('Class/a.html', `<form><button data-lx-write-target="${writeKey}"></form>`);
  await store.write('Class/Answers.html', shows);
  await store.copy('Class/Answers.html', 'Class/Answers 2.html');
  // Without a form copied along there is nothing else to show, so the text stays the same, byte
  // for byte, and goes on reading the original's answers.
  await separateCopiedForms(store, datasets, 'Class/Answers 2.html');
  expect(await store.read('Class/Answers 2.html')).toBe(shows);
  await store.copy('Class', 'Class 2');
  // Now the form is copied too and gets a new key. The page that shows its answers has to change
  // to that same key, or the new folder would show the old one's answers.
  await separateCopiedForms(store, datasets, 'Class 2');
  const [, own] = /target="([\w-]+)"/.exec(await store.read('Class 2/a.html'))!;
  expect(own).not.toBe(writeKey);
  expect(await store.read('Class 2/Answers.html')).toBe(shows.replace(writeKey, own!));
});

test('a form that was copied to another workspace collects there', async () => {
  const { html } = await datasets.wire('<form data-lx-quiz="Boats"></form>', 'Class/a.html');
  const there = new LocalStore(join(folder, 'there'), { moveToTrash: async () => {} });
  const others = new LocalDatasets(there);
  await there.write('Class/a.html', html);
  // The last argument is the registry that the text comes from. The keys in the page are unknown
  // to the other workspace, so that is where the forms behind them can be looked up.
  await separateCopiedForms(there, others, 'Class', datasets);
  const copy = await there.read('Class/a.html');
  const [key] = Object.keys((await others.formsForPage(copy, 'Class/a.html'))!.keys);
  await others.addAnswer(key!, { score: 1 });
  expect(copy).not.toBe(html);
  expect((await others.overview()).map(({ page, count }) => [page, count])).toEqual([['Class/a.html', 1]]);
  // The new key belongs to the other workspace alone, so the first one answers 404.
  await expect(datasets.addAnswer(key!, {})).rejects.toMatchObject({ status: 404 });
});

test('a page that shows answers shows those to the form that was copied to another workspace with it', async () => {
  const { writeKey } = await datasets.keyForForm({ page: 'Class/a.html', fields: [{ name: 'mail' }] });
  const there = new LocalStore(join(folder, 'there'), { moveToTrash: async () => {} });
  const others = new LocalDatasets(there);
  const shows = `<script>LXReactiveRuntime.boot({lxDataSources:{all:{readKey:"${writeKey}"}}})</script>`;
  await there.write('Class/a.html', `<form><button data-lx-write-target="${writeKey}"></form>`);
  for (const page of ['Class/Answers.html', 'Class/b.html', 'Alone.html']) await there.write(page, shows);
  // Each item is separated by itself. In Class the form comes along, so both pages that show
  // answers get its new key, whichever side of it they come in the order of names. Alone.html has
  // no form with it, and the old key has to go from its text.
  for (const item of ['Class', 'Alone.html']) await separateCopiedForms(there, others, item, datasets);
  const [, own] = /target="([\w-]+)"/.exec(await there.read('Class/a.html'))!;
  expect(own).not.toBe(writeKey);
  for (const page of ['Class/Answers.html', 'Class/b.html'])
    expect(await there.read(page)).toBe(shows.replace(writeKey, own!));
  expect(await there.read('Alone.html')).not.toContain(writeKey);
});

describe('the forms of a copy that came', () => {
  const asked = async (page: string) => (await datasets.forPage(page)).flatMap(({ rows }) => rows);
  const COPY = 'Private copies/From Ben/Form/a.html';

  test('are taken in once, and go on with each new version', async () => {
    const forms = (rows: object[]) =>
      ({
        datasets: { lds_sent01: { name: 'Sign up' } },
        keys: { 'key-of-a-form': { id: 'lwk_1', datasetId: 'lds_sent01' } },
        rows: { lds_sent01: rows },
      }) as never;
    const first = { id: 'r1', at: 5, data: { a: 2 } };
    // The row r2 has no time and is left out, so one row is counted.
    expect(await datasets.importForms(COPY, forms([first, { id: 'r2' }]))).toEqual({
      datasets: 1,
      keys: 1,
      rows: 1,
    });
    // The same version again: the dataset and the key are counted anew, but r1 is known by its id
    // and isn't added twice.
    expect(await datasets.importForms(COPY, forms([first]))).toEqual({ datasets: 1, keys: 1, rows: 0 });
    await datasets.addAnswer('key-of-a-form', { a: 3 }, undefined, COPY);
    expect((await asked(COPY)).map(({ data }) => data)).toEqual([{ a: 2 }, { a: 3 }]);
  });

  test('still know what they asked before, when a new version asks for less', async () => {
    // Each import compares the new fields with those known here. Drink becomes past with the
    // second version and has to stay so through the third, although that one is compared with a
    // list that no longer has it.
    for (const names of [['main', 'drink'], ['main'], ['main', 'salad']]) {
      const sent = { name: 'Orders', fields: named(...names) };
      await datasets.importForms(COPY, { datasets: { lds_sent01: sent } } as never);
    }
    expect(await datasets.entries()).toMatchObject([{ fields: ['main', 'salad'], past: ['drink'] }]);
  });

  test('bring no answer that would keep all others from being listed', async () => {
    // Built by JSON.parse because data of this depth can arrive the same way. Code that goes
    // through it by calling itself could run out of stack.
    const deep = JSON.parse('['.repeat(9000) + ']'.repeat(9000));
    const rows = [
      { id: 'r1', at: 1e20 },
      { id: 'r2', at: 5, data: { deep } },
      { id: 'r3', at: 5 },
    ];
    const forms = { datasets: { lds_sent01: { name: 'Sign up' } }, rows: { lds_sent01: rows } };
    // The time 1e20 is past what a Date can hold and r2 is nested too deeply, so r3 alone is taken
    // in.
    expect(await datasets.importForms(COPY, forms as never)).toMatchObject({ rows: 1 });
    // It may have come before.
    await appendFile(join(folder, '.lumivex/data/lds_sent01.jsonl'), '{"id":"r4","at":1e20}\n');
    const summaries = await datasetSummaries(store, datasets, { workspaceId: 'w', pageIdOf: String });
    // The row r4 was put into the file past the import, so reading has to leave it out as well.
    // Turning its time into a date text would throw and take the whole list with it.
    expect(summaries).toMatchObject([{ _count: { rows: 1 } }]);
  });

  test('collect apart from the form here that they were copied from', async () => {
    const { id, key } = await keyFor('a.html', [{ name: 'mail' }]);
    await datasets.addAnswer(key, { mail: 'mine' });
    const html = `<form data-lx-dataset-id="${id}"><button data-lx-write-target="${key}"></form>`;
    // The true brings the rows along, which is why the copy starts with "mine". The dataset's id
    // is already taken by a.html here, so importDatasets stores the copy under a new id and
    // remembers the one it was sent with.
    const sent = (await datasets.formsForPage(html, 'a.html', true))!;
    for (const _ of ['first', 'next version'])
      expect(await datasets.importForms(COPY, sent)).toMatchObject({ datasets: 1, keys: 1 });
    // The same key now leads to two datasets, and the page given last decides which. That is why
    // the copy's text can keep the key that it came with.
    await datasets.addAnswer(key, { mail: 'theirs' }, undefined, COPY);
    await datasets.addAnswer(key, { mail: 'mine, too' }, undefined, 'a.html');
    expect((await asked('a.html')).map(({ data }) => data.mail)).toEqual(['mine', 'mine, too']);
    expect((await asked(COPY)).map(({ data }) => data.mail)).toEqual(['mine', 'theirs']);
    expect((await datasets.read(key, html, COPY)).total).toBe(2);
    // The editor finds the form connected, and what goes back bears the names that it came with.
    const keyId = sent.keys[key]!.id;
    const declared = { fields: [{ name: 'age', required: true }], datasetId: id, keyId };
    expect(await datasets.keyForForm({ page: COPY, ...declared })).toMatchObject({
      writeKey: key,
      datasetId: id,
    });
    // The copy asks for a required age, but the original doesn't: what the copy's form declares
    // must not reach the dataset of a.html.
    await datasets.addAnswer(key, { mail: 'no age here' }, undefined, 'a.html');
    // What leaves the copy has the outside names again, not the new id used in here, so whoever
    // sent it recognizes the forms.
    const back = (await datasets.formsForPage(html, COPY))!;
    expect([Object.keys(back.datasets), Object.keys(back.keys)]).toEqual([[id], [key]]);
    for (const page of ['a.html', COPY]) expect(await datasets.ownForms(html, page)).toBe(html);
    // And a copy of the copy is one of its own.
    const own = await datasets.ownForms(html, 'c.html');
    // For c.html the names in the text belong to other pages, so both the key and the dataset id
    // have to be replaced.
    expect(own).not.toContain(key);
    expect(own).not.toContain(id);
  });

  test.each(['is there', 'was deleted'])(
    'get none of the answers here, also when their page %s',
    async (fate) => {
      const { id, key } = await keyFor('a.html');
      // In the other case a.html isn't in the store at all. Its dataset still belongs to it, and
      // the import must not take the missing page for permission.
      if (fate === 'is there') await store.write('a.html', `<p ${key}>`);
      await datasets.addAnswer(key, { secret: 1 });
      const own = { 'a-key-of-theirs': { id: 'lwk_1', datasetId: id } };
      // Uses the id of the dataset here together with a key of its own. If the id were taken as it
      // stands, the key would open the secret answer, and the name "Taken" would replace
      // "Responses".
      const crafted = {
        datasets: { [id]: { name: 'Taken' } },
        keys: own,
        rows: { [id]: [{ id: 'r1', at: 1 }] },
      };
      await datasets.importForms(COPY, crafted as never);
      // The keys come without a dataset this time. importKeys looks a key's dataset up among those
      // taken in with it, so this one is skipped and the key still leads to the copy's own
      // dataset.
      await datasets.importForms(COPY, { keys: own } as never);
      const html = `a-key-of-theirs ${key}`;
      await store.write(COPY, html);
      expect((await datasets.read('a-key-of-theirs', html, COPY)).data).toEqual([{}]);
      expect((await asked(COPY)).map(({ data }) => data)).toEqual([{}]);
      expect((await asked('a.html')).map(({ data }) => data)).toEqual([{ secret: 1 }]);
      expect(await datasets.entries()).toContainEqual(
        expect.objectContaining({ id, page: 'a.html', name: 'Responses' }),
      );
    },
  );
});

test('a page takes along its own forms only, whichever keys stand in its text', async () => {
  const [own, other] = [await keyFor('a.html'), await keyFor('HR/Survey.html')];
  await datasets.addAnswer(other.key, { salary: 1 });
  const html = `${own.key} ${other.key}`;
  // Both keys stand in the text, but a.html owns one of the two datasets. For b.html, which owns
  // neither, the answer is null and not an empty set of forms.
  expect(Object.keys((await datasets.formsForPage(html, 'a.html', true))!.datasets)).toEqual([own.id]);
  expect(await datasets.formsForPage(html, 'b.html', true)).toBeNull();
  const { datasetId, writeKeyId: keyId } = await datasets.keyForForm({
    page: 'a.html',
    fields: named('why_leave'),
  });
  // Replaces why_leave by mail. The dataset remembers the old name as past, but that must not go
  // out with the page, since it would tell what was once asked.
  const { writeKey } = await datasets.keyForForm({ page: 'a.html', fields: named('mail'), datasetId, keyId });
  const sent = JSON.stringify(await datasets.formsForPage(writeKey, 'a.html', true));
  expect([sent.includes('mail'), sent.includes('why_leave')], 'nor a question that is gone').toEqual([
    true,
    false,
  ]);
  // Of the two keys in the text, the one of HR/Survey.html belongs to another page, hence 1.
  expect(await datasets.countOfOthers(html, 'a.html')).toBe(1);
});

test.each(['workspace', 'system'])(
  'the answers of a page wait for it in the trash of the %s',
  async (whose) => {
    const place = '.trash/u-me-1-a.html';
    const [path, trashed] = [join(folder, 'a.html'), join(folder, place)];
    await mkdir(join(folder, '.trash'));
    const isOwn = whose === 'workspace';
    const moveToTrash = (item: string) => rename(item, trashed);
    // With placeInTrash the store itself knows where the page goes. With moveToTrash something
    // outside moves the file, and the store isn't told where to.
    const own = new LocalStore(folder, isOwn ? { placeInTrash: () => place } : { moveToTrash });
    datasets = new LocalDatasets(own);
    own.belongings.add(datasets.belonging);
    const { key } = await keyFor('a.html');
    await datasets.addAnswer(key, { a: 1 });
    // Both pages have the key in their text. While a.html is in the trash, b.html could pass for
    // the page that has moved, and must not get its answers.
    for (const page of ['a.html', 'b.html']) await own.write(page, `<p ${key}>`);
    const counts = async (page: string) => (await datasets.forPage(page)).map(({ rows }) => rows.length);

    await own.trash('a.html');
    expect(await counts('b.html')).toEqual([]);
    await rename(trashed, path);
    // The workspace's own trash reports that the page is back. In the other case nobody does, and
    // the page has to be recognized by being at its path again.
    if (isOwn) await own.belongings.moved(place, 'a.html', true);
    expect([await counts('b.html'), await counts('a.html')]).toEqual([[], [1]]);
    if (whose === 'system') {
      // Written anew from an earlier version, it still has its key.
      await own.trash('a.html');
      await own.write('a.html', `<p ${key}>`);
      expect([await counts('b.html'), await counts('a.html')]).toEqual([[], [1]]);
    }
    // It is here again: another program may move it as before.
    await rename(path, join(folder, 'c.html'));
    expect(await counts('c.html')).toEqual([1]);
  },
);

test('a copy may call its datasets and keys anything', async () => {
  // An object literal would take __proto__ as the prototype and not as a key. Putting the name
  // into the JSON text and parsing that makes it a real property, as it would arrive from outside.
  const text = JSON.stringify({
    datasets: {
      lds_1: { name: 'One' },
      constructor: { name: 'Two' },
      'lds/../x': { name: 'Three' },
      lds_22: 'four',
    },
    keys: { '__proto__-key': { datasetId: 'constructor', id: '../x' }, constructor: { datasetId: 'toString' } },
    rows: { constructor: [{ id: 'r', at: 1 }, { id: 'r', at: 2 }, null], toString: [{ id: 'r', at: 1 }] },
  }).replaceAll('lds_1', '__proto__');
  const counts = await datasets.importForms('a.html', JSON.parse(text));
  // Two datasets are taken: the id with slashes and the entry that is no object are not. One key
  // is, since the other one names toString, which wasn't taken in. One row is left, because the
  // second has the same id and null is none.
  expect(counts).toEqual({ datasets: 2, keys: 1, rows: 1 });
  expect((await datasets.entries()).map(({ id }) => id)).toEqual(['__proto__', 'constructor']);
  const forms = (await datasets.formsForPage('<p __proto__-key>', 'a.html', true))!;
  expect(Object.entries(forms.rows)).toEqual([['constructor', [{ id: 'r', at: 1, data: {} }]]]);
});

// Names are trimmed, so " a " and "a" are the same and the first one wins. The type date becomes
// string, the text 'true' doesn't make a field required, and entries without a name are dropped.
test.each([
  [
    [{ name: ' a ' }, { name: 'a', type: 'number' }, { name: 'b', type: 'date', required: 'true' }, {}, null],
    ['a string', 'b string'],
  ],
  ['a', []],
])('the fields %j', (declared, fields) => {
  expect(
    normalizeCollectionFields(declared).map(
      ({ name, type, required }) => `${name} ${type}${required ? '!' : ''}`,
    ),
  ).toEqual(fields);
});

// Form values arrive as text: "4" becomes 4, "on" true and "no" false, while a list given for a
// text field becomes its JSON. The undeclared "more" is dropped at this step.
test.each([
  [[], 'data must be an object'],
  [{}, 'no valid fields in data'],
  [{ n: 'abc' }, 'field n must be a number'],
  [
    { n: '4', yes: 'on', more: 1 },
    { n: 4, yes: true },
  ],
  [
    { yes: 'no', text: [1] },
    { yes: false, text: '[1]' },
  ],
])('the answer %j', (answer, result) => {
  const fields = normalizeCollectionFields([
    { name: 'n', type: 'number' },
    { name: 'yes', type: 'boolean' },
    { name: 'text' },
  ]);
  const checked = validateAndCoerceRow(answer, fields);
  expect(checked.ok ? checked.value : checked.error).toEqual(result);
});

test('visitors can’t give a page any number of quizzes', async () => {
  const sent = { schemaContract: ASSESSMENT_ENTRY_CONTRACT, responses: [] };
  for (let n = 0; n < 52; n++) await datasets.keepSubmitted('a.html', { ...sent, assessmentId: `quiz ${n}` });
  // There is a limit of 50 datasets here: quizzes 0 to 48 get one each with a single answer, and
  // the last three of the 52 share the fiftieth. No answer is lost to the limit.
  expect((await datasets.forPage('a.html')).map(({ rows }) => rows.length)).toEqual([...Array(49).fill(1), 3]);
});

test('a form keeps its dataset while it grows, and a copy of its page gets another', async () => {
  const first = await datasets.keyForForm({ page: 'a.html', name: 'Sign up', fields: [{ name: 'mail' }] });
  const known = { datasetId: first.datasetId, keyId: first.writeKeyId };
  const fields = [{ name: 'mail' }, { name: 'age', type: 'number' }];
  // The new field changes neither the dataset nor the key, so the answer equals the first one as a
  // whole.
  expect(await datasets.keyForForm({ page: 'a.html', fields, ...known })).toEqual(first);
  expect((await datasets.keyForForm({ page: 'b.html', fields, ...known })).datasetId).not.toBe(first.datasetId);
  await datasets.keepSubmitted('a.html', { q: 1 });
  // Also what a published page sends, once for each entry.
  const entry = { schemaContract: GENERIC_ENTRY_CONTRACT, entryId: 'e1', revision: 1, responses: { q: 2 } };
  for (const _ of ['sent', 'sent again']) await datasets.keepSubmitted('a.html', entry);
  // What the page submits without a key goes into a second dataset, apart from the form's, which
  // stays at 0. The 2 are the plain answer and entry e1, whose second sending adds nothing.
  expect((await datasets.forPage('a.html')).map(({ rows }) => rows.length)).toEqual([0, 2]);
});

function named(...names: string[]) {
  return names.map((name) => ({ name }));
}
