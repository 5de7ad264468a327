// A document's scripts ask for answers, by keys that stand in its text: whoever wrote it could put them there.
import { hash } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { parentRel } from '#shared/files/local-key.ts';
import { LocalApi } from '../local-api/local-api.ts';
import { localIdOf } from '../local-api/local-id.ts';
import { type ShareRecord, ShareRecords } from '../private-share/records.ts';
import { noteOtherWriter } from '../private-share/written-by-others.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { LocalDatasets } from './local-datasets.ts';

let folder: string;
let store: LocalStore;
let api: LocalApi;
let key: string;

// Each test gets its own folder, store and key. The dataset belongs to Survey.html, which is how
// that page counts as the form's own later; no such file is written here.
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-read-access-'));
  // The trash is replaced by a function that does nothing, so that a test can't put files into the
  // person's own.
  store = new LocalStore(folder, { moveToTrash: async () => {} });
  const datasets = new LocalDatasets(store);
  const identity = () => ({ user: null, cloudWorkspaces: [], localName: '', seenAnnouncements: [] });
  api = new LocalApi({ store, datasets, identity, preloadPath: '', staticRoot: folder });
  const id = await datasets.createDataset({ page: 'Survey.html' });
  key = (await datasets.mintWriteKey(id)).writeKey;
  await datasets.addAnswer(key, { mail: 'a' });
});
afterEach(() => rm(folder, { recursive: true, force: true }));

async function ask(docRel: string, path: string): Promise<number> {
  // Nothing listens at this host: the request is handed to the api as an object, and the url just
  // carries the path.
  const url = new URL(`http://x/api/v1${path}`);
  // The capability says which document the request comes from. The same key can so be tried from
  // several pages.
  const capability = { id: 'f', docRel, folderRel: parentRel(docRel) };
  return (await api.handle({ method: 'GET', url, capability })).status;
}

test.each([
  ['the form’s own page', 'Survey.html', true],
  ['a page of the person’s own that shows them', 'Figures.html', true],
  ['a page without the key', 'Plain.html', false],
  ['a copy that came', 'Private copies/From Ben/Trip/Trip.html', false],
  ['a copy that came and was moved', 'Notes/Trip.html', false],
  ['a page that others may change', 'Team/Plan.html', false],
  ['a page that others read', 'Club/Plan.html', true],
])('%s reads a form’s answers: %s, %s', async (_, page, isOpen) => {
  // The page without the key differs from the others in nothing but its text, so its refusal comes
  // from the missing key.
  await store.write(page, page.startsWith('Plain') ? '<p>' : `<p data-key="${key}">`);
  const record = {
    v: 1,
    title: '',
    root: '',
    base: {},
    owner: { userId: 'u', name: '' },
    createdAt: '',
    updatedAt: '',
  };
  // The role decides in the sent shares: with "edit" others may write the page, with "view" they
  // just read it.
  const to = (role: 'edit' | 'view') => [{ email: 'b@x', name: 'Ben', role }];
  const records = new ShareRecords(store);
  // The index goes into the id, so that the three records don't overwrite one another.
  for (const [at, more] of [
    { itemRel: 'Notes', side: 'received', recipients: to('view') },
    { itemRel: 'Team', side: 'sent', recipients: to('edit') },
    { itemRel: 'Club/Plan.html', side: 'sent', recipients: to('view') },
  ].entries())
    await records.save({ ...record, ...more, shareId: `share-${at}-0123456789abcdef` } as never);
  // Without this check the Club case would pass even if its record had been dropped, since a page
  // that was never shared may read the answers too.
  expect(await records.all()).toHaveLength(3);
  expect(await ask(page, `/ds/${key}`)).toBe(isOpen ? 200 : 403);
  // The lists for the person are no document's.
  expect(await ask(page, `/pages/${localIdOf(page)}/responses`)).toBe(404);
});

test.each([
  ['as it came', false],
  ['changed', true],
])('a page that somebody has sent stays theirs once it is copied or moved: %s', async (_, isChanged) => {
  const came = `<form data-lx-quiz="Boats"></form><p data-key="${key}">`;
  await store.write('Notes/Trip.html', came);
  // The hash of the text as it came. In the changed case the file no longer matches it, so that a
  // refusal there can't rest on equal content alone.
  const written = { 'Trip.html': hash('sha256', came) };
  const record = { v: 1, shareId: 'share-1', side: 'received', itemRel: 'Notes', root: 'Trip.html' };
  await new ShareRecords(store).save({ ...record, base: written, written } as unknown as ShareRecord);
  if (isChanged) await store.write('Notes/Trip.html', `${came}<p>Yes!</p>`);
  // With `docRel` the request comes from that document's scripts. Without it the spread of `false`
  // adds nothing, and it carries no capability, as for the person's own actions.
  const post = async (path: string, body: object, docRel?: string) => {
    const url = new URL(`http://x/api/v1${path}`);
    const frame = docRel !== undefined && { capability: { id: 'f', docRel, folderRel: parentRel(docRel) } };
    const sent = { method: 'POST', url, body: Buffer.from(JSON.stringify(body)), ...frame };
    const answer = await api.handle(sent);
    expect(answer.status).toBe(200);
  };
  // The copy has to come before the move, which takes Trip.html out of Notes: the other way round,
  // Own would have no Trip.html to be asked about.
  await post('/files/copy-item', { sourcePath: '~local/Notes', destPath: '~local/Own' });
  await post('/items/move', { sourcePath: '~local/Notes/Trip.html', destinationFolder: '~local' });
  // Its scripts may make pages beside it, and the person has it translated.
  const next = { folderPath: '~local', fileName: 'Next.html', content: `<p data-key="${key}">` };
  // Three ways to make a page out of the moved one: by folder and file name, by a path in the
  // address, and without a capability but with the source named in `pagePath`.
  await post('/files', next, 'Trip.html');
  await post('/files/~local/Later.html', next, 'Trip.html');
  await post('/files?pagePath=~local%2FTrip.html', { ...next, fileName: 'Resa.html' });
  // The page is compared along with its status, so that a failure tells which of the five it was.
  for (const page of ['Own/Trip.html', 'Trip.html', 'Next.html', 'Later.html', 'Resa.html'])
    expect([page, await ask(page, `/ds/${key}`)]).toEqual([page, 403]);
  // The counterpart: a page with the same key in the same folder, but written straight to the
  // store, may read. The refusals above are therefore due to where those pages came from.
  await store.write('Mine.html', `<p data-key="${key}">`);
  expect(await ask('Mine.html', `/ds/${key}`)).toBe(200);
});

test('a page that others have changed makes none that is the person’s own', async () => {
  await store.write('Brand/logo.png', 'logo');
  await store.write('Plan.html', '<img src="Brand/logo.png">');
  // Here no share record exists. The note alone marks Plan.html as written by others.
  await noteOtherWriter(store, 'Plan.html');
  const content = `<img src="Brand/logo.png"><p data-key="${key}">`;
  const made = { folderPath: '~local', fileName: 'Next.html', content };
  const url = new URL('http://x/api/v1/files');
  const capability = { id: 'f', docRel: 'Plan.html', folderRel: '' };
  await api.handle({ method: 'POST', url, body: Buffer.from(JSON.stringify(made)), capability });
  // The text is changed after the page was made, so that the mark has to hold for the page itself
  // and not just for the content that it was made with.
  await store.write('Next.html', `${content}Since then`);
  // The answers stay closed, while the picture that Plan.html already showed can still be loaded.
  expect([
    await ask('Next.html', `/ds/${key}`),
    await ask('Next.html', '/preview/~local/Brand/logo.png'),
  ]).toEqual([403, 200]);
});
